/*
 * Formats and checks 20-digit CNJ numbers, treating empty input as acceptable.
 */
import { somenteDigitos } from './texto.js';

function formatar(valor) {
  const digitos = somenteDigitos(valor);
  if (!digitos) return '';
  if (digitos.length !== 20) throw new Error('Número judicial deve conter exatamente 20 dígitos');
  return digitos.replace(/^(.{7})(..)(.{4})(.)(..)(.{4})$/, '$1-$2.$3.$4.$5.$6');
}
/**
 * BigInt is needed because the 20-digit operand exceeds exact Number range. A remainder of 95
 * gives 98-95, padded to '03'.
 */
const digitosVerificadores = (sequencial, origem) =>
  String(98n - (BigInt(`${sequencial}${origem}00`) % 97n)).padStart(2, '0');
function validar(valor) {
  const digitos = somenteDigitos(valor);
  if (!digitos) return true;
  if (digitos.length !== 20 || digitos[13] === '0') return false;
  return digitosVerificadores(digitos.slice(0, 7), digitos.slice(9)) === digitos.slice(7, 9);
}
/**
 * Unlike `formatar`, returns other text unchanged instead of throwing.
 */
const formatarCNJ = (texto) => (/^\d{20}$/.test(texto) ? formatar(texto) : texto);

export { digitosVerificadores, formatar, formatarCNJ, validar };
