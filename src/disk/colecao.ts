import { join } from 'node:path';
import { mensagemDe } from '../shared/texto.js';
import type { OpcoesDeEscrita } from './arquivo.js';
import { danificado, gravarJson, lerJson, lerLista } from './json.js';

/** A JSON file of the data folder and what it holds. Services receive the collections that they read or write. */
export interface Colecao<T> {
  /** Its path in the data folder. */
  readonly arquivo: string;
  /** What a missing file stands for. */
  readonly padrao: T;
  ler(pasta: string): T;
  gravar(pasta: string, valor: T, opcoes?: OpcoesDeEscrita): void;
}

/** A damaged file is told with the way out: a backup carries every collection. */
function lendo<T>(ler: () => T): T {
  try {
    return ler();
  } catch (erro) {
    if ((erro as NodeJS.ErrnoException).code) throw erro;
    throw new Error(`${mensagemDe(erro)} Restaure um backup.`, { cause: erro });
  }
}

const gravador = <T>(arquivo: string): Colecao<T>['gravar'] => {
  return (pasta, valor, opcoes) => gravarJson(join(pasta, arquivo), valor, { criarPasta: true, ...opcoes });
};

/** A file of any other shape than a list of at most `maximo` records fails and stays as it is. */
export const colecaoDeLista = <T>(arquivo: string, maximo = Number.POSITIVE_INFINITY): Colecao<readonly T[]> => ({
  arquivo,
  padrao: [],
  ler: (pasta) =>
    lendo(() => {
      const lista = lerLista<T>(join(pasta, arquivo));
      if (lista.length > maximo) throw danificado(arquivo);
      return lista;
    }),
  gravar: gravador(arquivo),
});

/** A file that holds one object, whose members its reader checks. */
export const colecaoDeObjeto = <T extends object>(arquivo: string, padrao: T): Colecao<T> => ({
  arquivo,
  padrao,
  ler: (pasta) => lendo(() => (lerJson(join(pasta, arquivo)) as T | undefined) ?? padrao),
  gravar: gravador(arquivo),
});
