import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { mensagemDe } from '../shared/texto.js';
import type { OpcoesDeEscrita } from './arquivo.js';
import { danificado, gravarJson, lerJson, lerLista, serializar } from './json.js';

/** A JSON file of the data folder and what it holds. Services receive the collections that they read or write. */
export interface Colecao<T> {
  /** Its path in the data folder. */
  readonly arquivo: string;
  /** What a missing file stands for. */
  readonly padrao: T;
  ler(pasta: string): T;
  gravar(pasta: string, valor: T, opcoes?: OpcoesDeEscrita): void;
  /** The files that hold it, by their paths in the data folder; its own alone, when nothing is said. */
  partes?(pasta: string): readonly string[];
  /** What each of its files holds when it is replaced as a whole. */
  repartir?(pasta: string, valor: T): ReadonlyMap<string, unknown>;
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
  return (pasta, valor, opcoes) =>
    gravarJson(join(pasta, arquivo), valor, { criarPasta: true, modoDaPasta: 0o700, ...opcoes });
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

/** Whether a path is that of a collection's further part. */
export const ehParte = (arquivo: string): boolean => /^([a-z-]+)\/\1-\d+\.json$/.test(arquivo);

/** Above this size a part is left as it is, and what comes new begins the next one. */
const MAIOR_PARTE = 2 * 1024 * 1024;

/**
 * A list that only grows, by long texts: a save writes its last part. The first part is the file that earlier versions
 * had, of whatever size; the others lie in a folder of its name.
 */
export function colecaoEmPartes<T>(arquivo: string, maiorParte = MAIOR_PARTE): Required<Colecao<readonly T[]>> {
  const guarda = arquivo.replace(/\.json$/, '');
  const parteDe = (numero: number): string => `${guarda}/${guarda}-${numero}.json`;
  const numeroDe = (parte: string): number => Number(/-(\d+)\.json$/.exec(parte)?.[1] ?? 1);

  function partes(pasta: string): string[] {
    const numeros = nomesEm(join(pasta, guarda)).map(numeroDe);
    const outras = numeros.filter((numero) => numero > 1).sort((a, b) => a - b);
    return [arquivo, ...outras.map(parteDe)];
  }
  const lerParte = (pasta: string, parte: string): readonly T[] => lendo(() => lerLista<T>(join(pasta, parte)));
  const cheia = (pasta: string, parte: string): boolean =>
    (statSync(join(pasta, parte), { throwIfNoEntry: false })?.size ?? 0) >= maiorParte;

  let ultima: { listas: readonly (readonly T[])[]; inteira: readonly T[] } | undefined;

  return {
    arquivo,
    padrao: [],
    partes,

    ler(pasta) {
      const listas = partes(pasta).map((parte) => lerParte(pasta, parte));
      const [primeira = [], segunda] = listas;
      if (!segunda) return primeira;
      // As long as nothing changes, the answer is the same one.
      const igual = listas.length === ultima?.listas.length && listas.every((lista, i) => lista === ultima?.listas[i]);
      if (!ultima || !igual) ultima = { listas, inteira: Object.freeze(listas.flat() as T[]) };
      return ultima.inteira;
    },

    gravar(pasta, valor, opcoes) {
      const gravar = gravador<readonly T[]>;
      const atuais = partes(pasta);
      let inicio = 0;
      for (const parte of atuais) {
        const antes = lerParte(pasta, parte);
        const cresce = parte === atuais.at(-1) && !cheia(pasta, parte);
        const depois = valor.slice(inicio, cresce ? undefined : inicio + antes.length);
        inicio += depois.length;
        const mudou = depois.length !== antes.length || depois.some((registro, i) => registro !== antes[i]);
        if (mudou) gravar(parte)(pasta, depois, opcoes);
      }
      if (inicio < valor.length) gravar(parteDe(numeroDe(atuais.at(-1) ?? '') + 1))(pasta, valor.slice(inicio), opcoes);
    },

    repartir(pasta, valor) {
      const novas: T[][] = [[]];
      let tamanho = 0;
      for (const registro of valor) {
        if (tamanho >= maiorParte) {
          novas.push([]);
          tamanho = 0;
        }
        novas.at(-1)?.push(registro);
        tamanho += serializar(registro).length;
      }
      // A part that isn't needed any more is there still: it becomes an empty one.
      const vazias = partes(pasta).map((parte) => [parte, []] as const);
      return new Map<string, unknown>([
        ...vazias,
        ...novas.map((nova, i) => [i ? parteDe(i + 1) : arquivo, nova] as const),
      ]);
    },
  };
}

function nomesEm(pasta: string): string[] {
  try {
    return readdirSync(pasta).filter((nome) => /^[a-z-]+-\d+\.json$/.test(nome));
  } catch (erro) {
    if ((erro as NodeJS.ErrnoException).code === 'ENOENT') return [];
    throw erro;
  }
}
