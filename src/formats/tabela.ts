import { nomeComparavel } from '../shared/texto.js';

/** A row of a file: column or element name to text. Names come from outside: ask for them with `Object.hasOwn`. */
export type Linha = Record<string, string>;

/** The most rows of a file that are read. */
export const MAX_LINHAS = 20_000;

/** As many as A to OK in a spreadsheet. */
export const MAX_COLUNAS = 401;

/** The form in which column names are compared: "Nº Processo" is n_processo. */
export const chave = (nome: unknown): string =>
  nomeComparavel(nome)
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');

/** Whether a line holds the headings that its reader looks for. */
export type EhCabecalho = (celulas: readonly string[]) => boolean;

/** How many lines may stand above the headings. */
export const LINHAS_DE_TITULO = 20;

/** Where the table begins: titles may stand above its headings. Where no name is known, a lone cell is taken for a title. */
export function acharCabecalho(linhas: readonly (readonly string[])[], ehCabecalho: EhCabecalho): number {
  const primeiras = linhas.slice(0, LINHAS_DE_TITULO);
  const conhecida = primeiras.findIndex(ehCabecalho);
  if (conhecida >= 0) return conhecida;
  return Math.max(
    0,
    primeiras.findIndex((celulas) => celulas.filter((celula) => celula?.trim()).length > 1),
  );
}
