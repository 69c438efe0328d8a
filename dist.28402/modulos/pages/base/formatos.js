/*
 * Converts stored values to Brazilian display text, and typed money back to numbers.
 */
import { validar } from '../../shared/cnj.js';
import { semAcentos, somenteDigitos } from '../../shared/texto.js';

const REAIS = new Intl.NumberFormat('pt-BR', { style: 'currency', currency: 'BRL' });
const norm = (valor) => semAcentos(valor).trim();
const money = (valor) => REAIS.format(Number(valor) || 0);
/**
 * Dots count as thousands separators: R$ 1.234,56 gives 1234.56, but 12.50 gives 1250. Unreadable
 * text gives 0.
 */
function parseReais(texto) {
  const limpo = String(texto ?? '')
    .replace(/[^\d,.-]/g, '')
    .replaceAll('.', '')
    .replace(',', '.');
  return Number(limpo) || 0;
}
function fmtDate(data) {
  const texto = String(data ?? '');
  // Works on the text, not a Date, so no time zone can shift the day.
  const [, ano, mes, dia] = /^(\d{4})-(\d{2})-(\d{2})/.exec(texto) ?? [];
  return ano ? `${dia}/${mes}/${ano}` : texto || '-';
}
const rotulo = ({ numeroInterno }) => String(numeroInterno ?? '').padStart(6, '0');
function situacaoCNJ(numero) {
  if (!somenteDigitos(numero)) return 'sem';
  return validar(numero) ? 'ok' : 'invalido';
}

export { fmtDate, money, norm, parseReais, rotulo, situacaoCNJ };
