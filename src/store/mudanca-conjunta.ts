import { randomUUID } from 'node:crypto';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { type Colecao, ehParte } from '../disk/colecao.js';
import { serializar } from '../disk/json.js';
import { descartar, desfazer, ehGuarda, encerrar, lerMarcador, preparar, trocar } from '../disk/lote.js';
import { comoRegistro } from '../shared/texto.js';
import { TODAS } from './colecoes.js';

/** Collections as they will stand together. */
export interface Conjunto {
  ler<T>(colecao: Colecao<readonly T[]>): readonly T[];
  gravar<T>(colecao: Colecao<readonly T[]>, lista: readonly T[]): void;
}

/** It exists only while several collections change: one that a start finds was interrupted. */
export const MARCADOR = '.mudanca-em-andamento.json';

const iguais = (uma: readonly unknown[], outra: readonly unknown[]): boolean =>
  uma.length === outra.length && uma.every((registro, indice) => registro === outra[indice]);

/** Changes several lists of the office: all of them hold what was written here, or none does. */
export function emConjunto(pasta: string, mudar: (conjunto: Conjunto) => void): void {
  const novas = new Map<Colecao<readonly unknown[]>, readonly unknown[]>();
  const ler = <T>(colecao: Colecao<readonly T[]>) => (novas.get(colecao) as readonly T[]) ?? colecao.ler(pasta);
  mudar({
    ler,
    gravar(colecao, lista) {
      if (!iguais(lista, ler(colecao))) novas.set(colecao, lista);
    },
  });
  const [primeira, ...outras] = novas;
  if (!primeira) return;
  if (!outras.length) {
    const [colecao, lista] = primeira;
    colecao.gravar(pasta, lista);
    return;
  }

  const guarda = `mudanca-${randomUUID()}`;
  const arquivos = new Map(
    [...novas].flatMap(([colecao, lista]) => [...(colecao.repartir?.(pasta, lista) ?? [[colecao.arquivo, lista]])]),
  );
  try {
    for (const [arquivo, valor] of arquivos) preparar(pasta, guarda, arquivo, Buffer.from(serializar(valor)));
    trocar(pasta, { guarda, marcador: MARCADOR, colecoes: [...arquivos.keys()] });
  } catch (erro) {
    if (!reverter(pasta).trabalho) descartar(join(pasta, guarda));
    throw erro;
  }
  descartar(join(pasta, guarda));
}

/** A restore has replaced what an unfinished change had left: nothing of it is to come back. */
export const esquecer = (pasta: string): void => rmSync(join(pasta, MARCADOR), { force: true });

/** Takes an interrupted change back. `trabalho` is the folder that keeps what was done after it had failed. */
export function reverter(pasta: string): { trabalho?: string } {
  if (!existsSync(join(pasta, MARCADOR))) return {};
  const { pasta: guarda, resumos } = lerMarcador(pasta, MARCADOR);
  if (!ehGuarda(pasta, guarda)) throw new Error('O registro do que havia antes está danificado');
  const colecoes = [
    ...TODAS.map(({ arquivo }) => arquivo),
    ...Object.keys(comoRegistro(resumos) ?? {}).filter(ehParte),
  ];
  // Half a change of names is a small thing beside a day's work that would go with the other half.
  const comTrabalho = desfazer(pasta, { guarda, colecoes, resumos, soIntactas: true });
  return { trabalho: encerrar(pasta, MARCADOR, guarda, comTrabalho) };
}
