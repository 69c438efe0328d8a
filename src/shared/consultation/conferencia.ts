import { diaDoCarimbo } from '../datas.js';
import { local } from '../pedidos.js';
import { ordemDeTexto } from '../texto.js';

/** Who has answered for what the office follows, and who is silent: an empty list means nothing without it. */

/** Everything has its turn once a day; the rest is for an office that opens at another hour. */
const VEZ_MS = 36 * 3_600_000;

/** Clocks are put right by minutes, and a check from just before was made all the same. */
const ADIANTADO_MS = 3_600_000;

/** When an answer came. One from the future comes of a clock that was wrong: nobody knows then. */
export const respondidoEm = (em: string | null | undefined, agora = Date.now()): string =>
  em && Date.parse(em) <= agora + ADIANTADO_MS ? em : '';

/** Whether an answer is of this turn. */
export const respondeuNaVez = (em: string | null | undefined, agora = Date.now()): boolean =>
  agora - Date.parse(respondidoEm(em, agora)) < VEZ_MS;

/** When somebody last answered, and whether he was asked in vain since. */
export interface Resposta {
  em: string;
  emVao: boolean;
}

export interface Cobertura {
  total: number;
  /** Answered for since midnight. */
  hoje: number;
  /** Without an answer for longer than its turn. */
  calados: number;
  /** Of these, asked in vain: that is a failure. The others are still to be asked, which happens by itself. */
  falharam: number;
  /** The oldest answer: among those that failed, else among the silent ones, where there are any. Empty when they never had one. */
  desde: string;
}

export interface Conferencia {
  /** The followed lawsuits and the office's own, by whatever source. */
  processos: Cobertura;
  /** Of those that were answered for in this turn, their own courts, but for those that wait for the lawyer there. */
  tribunais: Cobertura;
  /** The lawyers' registrations in the national gazette. */
  oabs: Cobertura;
  /** All these lawsuits there. */
  djen: Cobertura;
  /** The office's own lawsuits there. */
  publicacoes: Cobertura;
  /** Why news that was found could not be kept. */
  falha: string;
}

export function cobrir(respostas: readonly Resposta[], agora = Date.now()): Cobertura {
  const dia = diaDoCarimbo(new Date(agora).toISOString());
  const calados = respostas.filter(({ em }) => !respondeuNaVez(em, agora));
  const falharam = calados.filter(({ emVao }) => emVao);
  const antigas = falharam.length ? falharam : calados.length ? calados : respostas;
  const [desde = ''] = antigas
    .map(({ em }) => respondidoEm(em, agora))
    .filter(Boolean)
    .sort(ordemDeTexto);
  return {
    total: respostas.length,
    hoje: respostas.filter(({ em }) => respondeuNaVez(em, agora) && diaDoCarimbo(em) === dia).length,
    calados: calados.length,
    falharam: falharam.length,
    desde,
  };
}

export const maisAntiga = (coberturas: readonly Cobertura[]): string =>
  coberturas.flatMap(({ desde }) => desde || []).sort(ordemDeTexto)[0] ?? '';

/** Of lawsuits that were looked at apart. */
export function somar(coberturas: readonly Cobertura[]): Cobertura {
  const total = (campo: Exclude<keyof Cobertura, 'desde'>) =>
    coberturas.reduce((soma, { [campo]: quantos }) => soma + quantos, 0);
  const com = (campo: 'falharam' | 'calados') => coberturas.filter(({ [campo]: quantos }) => quantos > 0);
  const antigas = [com('falharam'), com('calados'), coberturas].find(({ length }) => length)!;
  return {
    total: total('total'),
    hoje: total('hoje'),
    calados: total('calados'),
    falharam: total('falharam'),
    desde: maisAntiga(antigas),
  };
}

/**
 * Up to when nothing has happened where no news is listed: empty unless everything was answered for in its turn. The
 * courts themselves may be silent about lawsuits of which other sources have answered.
 */
export function conferidoAte({ falha, processos, oabs, djen }: Conferencia): string {
  const coberturas = [processos, oabs, djen];
  return falha || coberturas.some(({ calados }) => calados > 0) ? '' : maisAntiga(coberturas);
}

const DIA_MS = 24 * 3_600_000;
/** How long the office is told of it, and how old a publication may be whose deadline still runs. */
export const AVISO_MS = 7 * DIA_MS;
const PRAZO_MS = 31 * DIA_MS;
/** So many of them are named. */
export const PUBLICADOS_MOSTRADOS = 3;

/** A lawsuit of whose registration somebody may still come because of a summons. */
export const cadastradoHaPouco = (cadastradoEm: string, agora = Date.now()): boolean =>
  agora - Date.parse(cadastradoEm) < AVISO_MS;

export const publicadoHaPouco = (publicadoEm: string, agora = Date.now()): boolean =>
  agora - Date.parse(publicadoEm.slice(0, 10)) < PRAZO_MS;

/**
 * What the gazette had already when a lawsuit was registered makes no alert: without a word, the summons because of which
 * a client came would be told nowhere.
 */
export const publicadoAntes = (publicadoEm: string, cadastradoEm: string, agora = Date.now()): boolean =>
  cadastradoHaPouco(cadastradoEm, agora) &&
  publicadoHaPouco(publicadoEm, agora) &&
  publicadoEm.slice(0, 10) <= diaDoCarimbo(cadastradoEm);

export const pedidosDeConferencia = {
  conferencia: local<() => Conferencia>('acompanhamento:conferencia'),
};
