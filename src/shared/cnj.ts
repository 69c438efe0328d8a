import { somenteDigitos } from './texto.js';

/** NNNNNNN-DD.AAAA.J.TR.OOOO, or nothing for a lawsuit that has no number yet. */
export function formatar(valor: unknown): string {
  const digitos = somenteDigitos(valor);
  if (!digitos) return '';
  if (digitos.length !== 20) throw new Error('O número CNJ tem 20 dígitos');
  return digitos.replace(/^(.{7})(..)(.{4})(.)(..)(.{4})$/, '$1-$2.$3.$4.$5.$6');
}

/** ISO 7064 MOD 97-10, as CNJ Resolution 65/2008 asks. Twenty digits are more than a double holds exactly. */
export const digitosVerificadores = (sequencial: string, origem: string): string =>
  String(98n - (BigInt(`${sequencial}${origem}00`) % 97n)).padStart(2, '0');

/** A lawsuit may have no number; one that it has must be whole, and no segment of the judiciary is numbered 0. */
export function validar(valor: unknown): boolean {
  const digitos = somenteDigitos(valor);
  if (!digitos) return true;
  if (digitos.length !== 20 || digitos[13] === '0') return false;
  return digitosVerificadores(digitos.slice(0, 7), digitos.slice(9)) === digitos.slice(7, 9);
}

/** For display of whatever a source gave: only 20 digits take the national form. */
export const formatarCNJ = (texto: string): string => (/^\d{20}$/.test(texto) ? formatar(texto) : texto);
