import type { Colecao } from '../../disk/colecao.js';
import type { Cadastros, Categoria } from '../../shared/store/cadastros.js';
import { COLECOES } from '../colecoes.js';
import type { LeitorDeCampo } from './campos.js';

/** The fields of a kind, without what the store itself sets. */
export type Campos<C extends Categoria> = Omit<Cadastros[C], 'id' | 'criadoEm' | 'atualizadoEm'>;

/** A record about to be stored, with the list and the record that it changes. */
export interface Mudanca<C extends Categoria> {
  lista: readonly Cadastros[C][];
  antigo: Cadastros[C] | undefined;
  registro: Cadastros[C];
}

/** Everything that one kind of record has of its own. */
export interface Especie<C extends Categoria> {
  /** In the order in which they are checked and stored. */
  campos: { readonly [K in keyof Campos<C>]?: LeitorDeCampo };
  obrigatorios: readonly (keyof Campos<C>)[];
  /** Completes a record whose fields are read, or refuses it with the sentence that the user reads. */
  conferir?(pasta: string, registro: Campos<C>): Campos<C>;
  /** Stores a change and what it brings along; without it only the list is written. */
  gravar?(pasta: string, mudanca: Mudanca<C>): Cadastros[C];
  /** Refuses to delete what is still in use, and takes links to it out of what may stay. */
  liberar?(pasta: string, id: string): void;
}

/** The list as it will stand: an updated record keeps its place, a new one comes last. */
export const comMudanca = <C extends Categoria>({ lista, antigo, registro }: Mudanca<C>): readonly Cadastros[C][] =>
  antigo ? lista.map((item) => (item === antigo ? registro : item)) : [...lista, registro];

/** The collections of the generic records, by their kind. */
export const CADASTROS: { readonly [C in Categoria]: Colecao<readonly Cadastros[C][]> } = COLECOES;

export const idsDe = (pasta: string, categoria: Categoria): ReadonlySet<string> =>
  new Set(CADASTROS[categoria].ler(pasta).map(({ id }) => id));
