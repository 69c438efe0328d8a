import { join } from 'node:path';
import type { OpcoesDeEscrita } from './arquivo.js';
import { gravarJson, lerJson, lerLista } from './json.js';

/** A JSON file of the data folder and what it holds. Services receive the collections that they read or write. */
export interface Colecao<T> {
  /** Its path in the data folder. */
  readonly arquivo: string;
  /** What a missing file stands for. */
  readonly padrao: T;
  ler(pasta: string): T;
  gravar(pasta: string, valor: T, opcoes?: OpcoesDeEscrita): void;
}

const gravador = <T>(arquivo: string): Colecao<T>['gravar'] => {
  return (pasta, valor, opcoes) => gravarJson(join(pasta, arquivo), valor, { criarPasta: true, ...opcoes });
};

/** A file of any other shape than a list of at most `maximo` records fails with `recusa` and stays as it is. */
export const colecaoDeLista = <T>(
  arquivo: string,
  recusa: string,
  maximo = Number.POSITIVE_INFINITY,
): Colecao<readonly T[]> => ({
  arquivo,
  padrao: [],
  ler(pasta) {
    const lista = lerLista<T>(join(pasta, arquivo), recusa);
    if (lista.length > maximo) throw new Error(recusa);
    return lista;
  },
  gravar: gravador(arquivo),
});

/** A file that holds one object, whose members its reader checks. */
export const colecaoDeObjeto = <T extends object>(arquivo: string, padrao: T): Colecao<T> => ({
  arquivo,
  padrao,
  ler: (pasta) => (lerJson(join(pasta, arquivo)) as T | undefined) ?? padrao,
  gravar: gravador(arquivo),
});
