import { validar } from '../../shared/cnj.js';
import { dataPorExtenso } from '../../shared/datas.js';
import { formatarDocumento, validoDocumento } from '../../shared/identificadores.js';
import type { Processo } from '../../shared/store/processos.js';
import { nomeComparavel, somenteDigitos } from '../../shared/texto.js';

export { dataEscrita, fmtDate, momento, money, pctTxt, plural } from '../../shared/escrita.js';

/** The form in which pages compare names and searches. */
export const norm = nomeComparavel;

/** A month (YYYY-MM) as people write it. */
export const mesTxt = (mes: string): string => `${mes.slice(5, 7)}/${mes.slice(0, 4)}`;

/** An amount as it was typed, with points between thousands and a comma before the cents. */
export function parseReais(texto: unknown): number {
  const limpo = String(texto ?? '')
    .replace(/[^\d,.-]/g, '')
    .replaceAll('.', '')
    .replace(',', '.');
  return Number(limpo) || 0;
}

/** Today, with its day of the week. */
export function hojePorExtenso(): string {
  const dia = new Date();
  return `${dia.toLocaleDateString('pt-BR', { weekday: 'long' })}, ${dataPorExtenso(dia)}`;
}

export const rotulo = ({ numeroInterno }: Partial<Processo>): string => String(numeroInterno ?? '').padStart(6, '0');

/** Whether a lawsuit can be followed at its court by its number. */
export function situacaoCNJ(numero: unknown): 'sem' | 'ok' | 'invalido' {
  if (!somenteDigitos(numero)) return 'sem';
  return validar(numero) ? 'ok' : 'invalido';
}

export const fmtDocumento = (documento: string): string => formatarDocumento(documento);

/** What is wrong with a typed CPF or CNPJ; nothing for none. */
export const erroDeDocumento = (documento: string): string =>
  validoDocumento(documento) ? '' : 'CPF ou CNPJ inválido. Confira os números.';

const RELATIVO = new Intl.RelativeTimeFormat('pt-BR');
const MINUTO = 60_000;
const PASSOS = [
  ['day', 24 * 60 * MINUTO],
  ['hour', 60 * MINUTO],
  ['minute', MINUTO],
] as const;

/** How long ago a moment was, in its largest unit. */
export function haQuanto(instante: string): string {
  const passado = Date.now() - Date.parse(instante);
  const passo = PASSOS.find(([, duracao]) => passado >= duracao);
  return passo ? RELATIVO.format(-Math.floor(passado / passo[1]), passo[0]) : 'agora';
}

/** A number beside a name: nothing where there is nothing to tell. */
export const ate99 = (quantos: number): string => (quantos > 99 ? '99+' : String(quantos || ''));
