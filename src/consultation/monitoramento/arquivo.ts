import type { Colecao } from '../../disk/colecao.js';
import { gravarJson } from '../../disk/json.js';

/** Whatever names clients' lawsuits is for the owner of this computer alone. */
const PRIVADO = { criarPasta: true, modo: 0o600 } as const;

export const gravar = (arquivo: string, valor: unknown): void => gravarJson(arquivo, valor, PRIVADO);

/** One of the office's collections, where it lies. */
export interface Guardado<T> {
  ler(): T;
  gravar(valor: T): void;
}

export const guardado = <T>(pasta: string, colecao: Colecao<T>): Guardado<T> => ({
  ler: () => colecao.ler(pasta),
  gravar: (valor) => colecao.gravar(pasta, valor, PRIVADO),
});
