import type { Colecao } from '../../disco/colecao.js';
import type { Cadastros, Categoria } from '../../shared/cadastros.js';
import { COLECOES } from '../colecoes.js';

/** A record about to be stored, with the list and the record that it changes. */
export interface Mudanca<C extends Categoria> {
  lista: readonly Cadastros[C][];
  antigo: Cadastros[C] | undefined;
  registro: Cadastros[C];
}

/** The list as it will stand: an updated record keeps its place, a new one comes last. */
export const comMudanca = <C extends Categoria>({ lista, antigo, registro }: Mudanca<C>): readonly Cadastros[C][] =>
  antigo ? lista.map((item) => (item === antigo ? registro : item)) : [...lista, registro];

/** The collections of the generic records, by their kind. */
export const CADASTROS: { readonly [C in Categoria]: Colecao<readonly Cadastros[C][]> } = COLECOES;
