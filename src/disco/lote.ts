import { createHash, randomUUID } from 'node:crypto';
import { existsSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { agoraIso } from '../shared/datas.js';
import { criarPasta, descarregarPasta, gravarArquivo, type OpcoesDeEscrita } from './arquivo.js';
import { serializar } from './json.js';

// Several data files that change as one. The new ones wait in a guard folder, beside copies of the old ones; a marker
// exists while they change places. Whoever finds the marker at a start undoes the change.

/** For files in a row, whose folders are flushed once in the end. */
export const EM_LOTE: OpcoesDeEscrita = { criarPasta: true, modo: 0o600, modoDaPasta: 0o700, emLote: true };

const PREPARO = 'preparo';

/** Where the new content of a data file waits for its place. */
export const preparado = (pasta: string, guarda: string, arquivo: string): string =>
  join(pasta, guarda, PREPARO, arquivo);

/** Writes the new content of a data file, and reads it back. */
export function preparar(pasta: string, guarda: string, arquivo: string, conteudo: Uint8Array): void {
  const caminho = preparado(pasta, guarda, arquivo);
  gravarArquivo(caminho, conteudo, EM_LOTE);
  if (!readFileSync(caminho).equals(conteudo)) throw new Error(`Falha de reconciliação em ${arquivo}`);
}

interface Lote {
  /** The name of the guard folder. */
  guarda: string;
  marcador: string;
  /** What the marker says beside the name of the guard folder. */
  anotacao?: object;
  /** Collections to copy; those that were prepared change. */
  colecoes: readonly string[];
  /** Stored files that were prepared: their names are given once, so there is hardly ever an old one. */
  guardados?: readonly string[];
}

const resumoDe = (bytes: Uint8Array): string => createHash('sha256').update(bytes).digest('hex');

const pastasDe = (raiz: string, arquivos: readonly string[]): Set<string> =>
  new Set(arquivos.map((arquivo) => dirname(join(raiz, arquivo))));

const descarregar = (raiz: string, arquivos: readonly string[]): void => {
  for (const pasta of pastasDe(raiz, arquivos)) descarregarPasta(pasta);
};

/** Removes what nobody needs any more; whatever can't go now stays until a later start. */
export function descartar(caminho: string): void {
  try {
    rmSync(caminho, { recursive: true, force: true });
  } catch {
    // Some systems keep a file that another program shows.
  }
}

/** Copies the old files and puts the prepared ones in their places. After a failure the marker may be there still. */
export function trocar(pasta: string, { guarda, marcador, anotacao, colecoes, guardados = [] }: Lote): void {
  const arquivos = [...guardados, ...colecoes];
  for (const arquivo of arquivos.filter((outro) => existsSync(join(pasta, outro)))) {
    gravarArquivo(join(pasta, guarda, arquivo), readFileSync(join(pasta, arquivo)), EM_LOTE);
  }
  const novas = colecoes.filter((arquivo) => existsSync(preparado(pasta, guarda, arquivo)));
  const resumos = novas.map((arquivo) => [arquivo, resumoDe(readFileSync(preparado(pasta, guarda, arquivo)))]);
  descarregar(join(pasta, guarda), arquivos);
  descarregar(join(pasta, guarda, PREPARO), arquivos);

  const marca = { pasta: guarda, ...anotacao, resumos: Object.fromEntries(resumos), em: agoraIso() };
  gravarArquivo(join(pasta, marcador), serializar(marca));
  const mudam = [...guardados, ...novas];
  for (const destino of pastasDe(pasta, mudam)) criarPasta(destino, 0o700);
  for (const arquivo of mudam) renameSync(preparado(pasta, guarda, arquivo), join(pasta, arquivo));
  descarregar(pasta, mudam);
  rmSync(join(pasta, marcador));
  descarregarPasta(pasta);
  descartar(join(pasta, guarda, PREPARO));
}

interface Desfeito {
  guarda: string;
  colecoes: readonly string[];
  guardados: readonly string[];
  /** Of the new collections, as the marker has them. Older markers have none. */
  resumos: Readonly<Record<string, unknown>> | undefined;
}

/**
 * Makes the files what they were before; one without a copy didn't exist. It may come late, after more work was done:
 * what a collection holds then stays in the guard folder under a new name, and the answer is true.
 */
export function desfazer(pasta: string, { guarda, colecoes, guardados, resumos }: Desfeito): boolean {
  const copiaDe = (arquivo: string): Buffer | undefined => lerSeHouver(join(pasta, guarda, arquivo));
  const devolver = (arquivo: string, antes: Buffer | undefined): void => {
    if (antes) gravarArquivo(join(pasta, arquivo), antes, { emLote: true });
    else rmSync(join(pasta, arquivo), { force: true });
  };
  // The prepared files go first: the disk may be full.
  rmSync(join(pasta, guarda, PREPARO), { recursive: true, force: true });
  let comTrabalho = false;
  const mudadas = resumos ? colecoes.filter((arquivo) => Object.hasOwn(resumos, arquivo)) : colecoes;
  for (const arquivo of mudadas) {
    const antes = copiaDe(arquivo);
    const agora = lerSeHouver(join(pasta, arquivo));
    if (agora && antes?.equals(agora)) continue;
    if (agora && resumoDe(agora) !== resumos?.[arquivo]) {
      gravarArquivo(join(pasta, guarda, `${randomUUID()}-${basename(arquivo)}`), agora, EM_LOTE);
      comTrabalho = true;
    }
    devolver(arquivo, antes);
  }
  for (const arquivo of guardados) devolver(arquivo, copiaDe(arquivo));
  descarregar(pasta, [...mudadas, ...guardados]);
  return comTrabalho;
}

const lerSeHouver = (arquivo: string): Buffer | undefined => (existsSync(arquivo) ? readFileSync(arquivo) : undefined);
