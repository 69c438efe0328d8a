/*
 * Indexes the courts when the module loads, by abbreviation and by the code inside a CNJ number,
 * and prepares once the listing that every caller of listar then shares.
 */
import type { BuscaNoTribunal, Tribunal, TribunalListado } from '../../shared/research/tribunais.js';
import { somenteDigitos } from '../../shared/texto.js';
import { SISTEMAS } from './sistemas.js';
import { TRIBUNAIS } from './tribunais.js';

const porSigla = new Map(TRIBUNAIS.map((tribunal) => [tribunal.sigla, tribunal]));
const porCodigo = new Map(TRIBUNAIS.map((tribunal) => [tribunal.j + tribunal.tr, tribunal]));

/**
 * The outer buscas starts with "numero", so even a court without pages offers it; the Set drops
 * what several pages repeat. The functions inside a page, such as enderecoDoProcesso, are left
 * out.
 */
const LISTADOS: readonly TribunalListado[] = TRIBUNAIS.map(({ consultas, uf = '', ...tribunal }) => ({
  ...tribunal,
  uf,
  consultas: consultas.map(({ sistema, rotulo, url, buscas, dica = '' }) => ({
    sistema,
    sistemaNome: SISTEMAS[sistema].nome,
    rotulo,
    url,
    buscas,
    dica,
  })),
  buscas: [...new Set<BuscaNoTribunal>(['numero', ...consultas.flatMap(({ buscas }) => buscas)])],
}));

export const listar = (): readonly TribunalListado[] => LISTADOS;

/**
 * Upper-cases its input because the keys are matched exactly: "tre-df" finds "TRE-DF".
 */
export const obter = (sigla: string): Tribunal | null => porSigla.get(sigla.toUpperCase()) ?? null;

/** The court whose code a CNJ number carries. */
export function doNumero(numero: string): Tribunal | null {
  const digitos = somenteDigitos(numero);
  // Positions 13 to 15 hold branch and court: 0001234-00.2024.8.26.0001 gives "826", the key of
  // TJSP. The length check comes first because a missing digit would shift them.
  return (digitos.length === 20 && porCodigo.get(digitos.slice(13, 16))) || null;
}
