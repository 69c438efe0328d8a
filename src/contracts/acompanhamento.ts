import { createHash } from 'node:crypto';
import {
  AVISO_MS,
  type Conferencia,
  cobrir,
  PUBLICADOS_MOSTRADOS,
  publicadoAntes,
  respondeuNaVez,
  somar,
} from '../shared/consultation/conferencia.js';
import { maiorTexto } from '../shared/research/novidades.js';
import type {
  EventoMonitor,
  FonteDoMonitor,
  PainelMonitor,
  PublicadoAntes,
} from '../shared/server/monitor-do-servidor.js';
import { comoTexto, ordemDeTexto, somenteDigitos } from '../shared/texto.js';

/** What the movement monitors of both office servers have in common. */

/** One movement or communication of a lawsuit, as a source tells it. */
export interface EntradaMonitor {
  /** The source's own key, where it has a lasting one. */
  chave?: string;
  /** By which earlier versions knew it: what is stored under it goes on under the lasting one. */
  chaveAntiga?: string;
  codigo?: string;
  titulo?: string;
  data?: string;
  detalhes?: string;
}

/** All that a source has on a lawsuit; where it has more elsewhere, `falta` says what. */
export type RespostaDeFonte = readonly EntradaMonitor[] & { falta?: string };

/** Reads it, or fails: a part would pass for the whole. */
export type ConsultaDeFonte = (numero: string) => Promise<RespostaDeFonte>;

/**
 * By what an entry is known again. What is stored outlives every release: a change of this text would make each old
 * movement of every lawsuit new.
 */
export const assinatura = (fonte: FonteDoMonitor, numero: string, entrada: EntradaMonitor): string =>
  createHash('sha256')
    .update(
      JSON.stringify([fonte, numero, ...[entrada.chave, entrada.data, entrada.titulo, entrada.codigo].map(comoTexto)]),
    )
    .digest('hex');

/** The same as earlier versions stored it, where that was otherwise. */
export const assinaturaAntiga = (
  fonte: FonteDoMonitor,
  numero: string,
  { chaveAntiga, ...entrada }: EntradaMonitor,
): string | undefined => (chaveAntiga ? assinatura(fonte, numero, { ...entrada, chave: chaveAntiga }) : undefined);

/** A source's date in the form that sorts: some write the day first. */
export const dataDaFonte = (texto: string | null | undefined): string =>
  comoTexto(texto).replace(/^(\d{2})\/(\d{2})\/(\d{4})/, '$3-$2-$1');

interface Datada {
  data: string | null;
  detectadoEm: string;
}

/** By their own dates, not by when a source was read: a long history comes at once. */
export const maisRecentes = <M extends Datada>(movimentacoes: readonly M[], quantas: number): readonly M[] => {
  const quando = ({ data, detectadoEm }: Datada) => dataDaFonte(data) || detectadoEm;
  const dia = (movimentacao: Datada) => quando(movimentacao).slice(0, 10);
  return movimentacoes
    .toSorted(
      (a, b) =>
        ordemDeTexto(dia(b), dia(a)) ||
        ordemDeTexto(b.detectadoEm, a.detectadoEm) ||
        ordemDeTexto(quando(b), quando(a)),
    )
    .slice(0, quantas);
};

/** Lawsuits that were registered since then may have had a publication of which no alert speaks. */
export const desdeQuandoAvisar = (agora: string): string => new Date(Date.parse(agora) - AVISO_MS).toISOString();

/** Of each lawsuit the newest publication that it had when it was registered, the latest first. */
export function maisNovosAntes(
  publicados: readonly (PublicadoAntes & { cadastradoEm: string })[],
  agora: string,
): NonNullable<PainelMonitor['publicadosAntes']> {
  const porProcesso = new Map<string, PublicadoAntes>();
  const naOrdem = publicados
    .map((publicado) => ({ ...publicado, data: dataDaFonte(publicado.data) }))
    .filter(({ data, cadastradoEm }) => publicadoAntes(data, cadastradoEm, Date.parse(agora)))
    .sort((a, b) => ordemDeTexto(b.data, a.data));
  for (const { registroId, processo, data } of naOrdem) {
    if (!porProcesso.has(registroId)) porProcesso.set(registroId, { registroId, processo, data });
  }
  return { total: porProcesso.size, ultimos: [...porProcesso.values()].slice(0, PUBLICADOS_MOSTRADOS) };
}

/** The first of some values that holds the twenty digits of a lawsuit's number. */
export const primeiroNumero = (valores: readonly unknown[]): string =>
  valores.map(somenteDigitos).find((digitos) => digitos.length === 20) ?? '';

const PRIORITARIAS = /intimação|sentença|liminar|tutela|audiência|prazo/i;

/** Some movements are worth a look before the others. */
export const prioridadeDe = (titulo: string): EventoMonitor['prioridadeTriagem'] =>
  PRIORITARIAS.test(titulo) ? 'revisar_com_prioridade' : 'normal';

const MINUTO = 60_000;

/** How long a source is left alone after so many failures in a row. */
export const esperaApos = (falhas: number): number => Math.min(60 * MINUTO, MINUTO * 2 ** Math.min(falhas, 6));

/** The newest of many alerts; one that was read gives way to an unread one. They stay in their order. */
export function escolherAlertas<A extends { lido: boolean }>(alertas: readonly A[], quantos: number): readonly A[] {
  const naOrdem = alertas.toSorted((a, b) => Number(a.lido) - Number(b.lido));
  const escolhidos = new Set(naOrdem.slice(0, quantos));
  return alertas.filter((alerta) => escolhidos.has(alerta));
}

/** When each source last answered for a lawsuit, and which of them were asked in vain since. */
export interface RespostasDoProcesso extends Record<FonteDoMonitor, string | null> {
  falhou: boolean | 0 | 1;
  djenFalhou: boolean | 0 | 1;
}

const ultimaDe = ({ datajud, djen, tribunal }: RespostasDoProcesso): string =>
  maiorTexto(datajud ?? '', djen ?? '', tribunal ?? '');

/** Who has answered for what an office follows, as a single desktop reckons it: any source answers for its lawsuit. */
export function conferir(processos: readonly RespostasDoProcesso[], em: string): Conferencia {
  const agora = Date.parse(em);
  const respostas = processos.map((um) => ({ em: ultimaDe(um), emVao: Boolean(um.falhou) }));
  const lidos = processos.filter((um) => respondeuNaVez(ultimaDe(um), agora));
  const noDiario = processos.map(({ djen, djenFalhou }) => ({ em: djen ?? '', emVao: Boolean(djenFalhou) }));
  const djen = cobrir(noDiario, agora);
  return {
    processos: cobrir(respostas, agora),
    tribunais: cobrir(
      lidos.map(({ tribunal }) => ({ em: tribunal ?? '', emVao: false })),
      agora,
    ),
    oabs: cobrir([], agora),
    djen,
    publicacoes: djen,
    falha: '',
  };
}

export const juntarConferencias = (uma: Conferencia, outra: Conferencia): Conferencia => ({
  ...uma,
  processos: somar([uma.processos, outra.processos]),
  tribunais: somar([uma.tribunais, outra.tribunais]),
  djen: somar([uma.djen, outra.djen]),
  publicacoes: somar([uma.publicacoes, outra.publicacoes]),
});
