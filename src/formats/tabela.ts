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
