import { createHash, randomUUID } from 'node:crypto';
import { existsSync, linkSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { agoraIso } from '../shared/datas.js';
import { comoRegistro } from '../shared/texto.js';
import {
  criarPasta,
  descarregarArquivo,
  descarregarPasta,
  gravarArquivo,
  ilegivel,
  insistir,
  type OpcoesDeEscrita,
  remover,
  renomear,
} from './arquivo.js';
import { estaLegivel } from './arquivos-guardados.js';
import { serializar } from './json.js';

// Several data files that change as one. The new ones wait in a guard folder, beside copies of the old ones; a marker
// exists while they change places. Whoever finds the marker at a start undoes the change.

/** For files in a guard folder: `trocar` flushes them together. */
const EM_LOTE: OpcoesDeEscrita = { criarPasta: true, modo: 0o600, modoDaPasta: 0o700, semDescarga: true };

const PREPARO = 'preparo';

/** Where the new content of a data file waits for its place. */
export const preparado = (pasta: string, guarda: string, arquivo: string): string =>
  join(pasta, guarda, PREPARO, arquivo);

/** Writes the new content of a data file, and reads it back. */
export function preparar(pasta: string, guarda: string, arquivo: string, conteudo: Uint8Array): void {
  const caminho = preparado(pasta, guarda, arquivo);
  gravarArquivo(caminho, conteudo, EM_LOTE);
  if (!readFileSync(caminho).equals(conteudo))
    throw new Error(`O disco não guardou ${arquivo} como devia. Nada foi mudado.`);
}

interface Lote {
  /** The name of the guard folder. */
  guarda: string;
  marcador: string;
  /** What the marker says beside the name of the guard folder. */
  anotacao?: object;
  /** Collections to copy; those that were prepared change. */
  colecoes: readonly string[];
  /** Stored files that were prepared and flushed: their names are given once, so there is hardly ever an old one. */
  guardados?: readonly string[];
}

/** Milliseconds for which giving files back, or ending a change, may wait for other programs. */
const PACIENCIA = 6000;

/** It is a new file, which some programs hold for seconds: all that was changed would be undone for its sake. */
const removerMarcador = (pasta: string, marcador: string): void =>
  insistir(() => remover(join(pasta, marcador)), performance.now() + PACIENCIA);

const resumoDe = (bytes: Uint8Array): string => createHash('sha256').update(bytes).digest('hex');

const pastasDe = (raiz: string, arquivos: readonly string[]): Set<string> =>
  new Set(arquivos.map((arquivo) => dirname(join(raiz, arquivo))));

const descarregarPastas = (raiz: string, arquivos: readonly string[]): void => {
  for (const pasta of pastasDe(raiz, arquivos)) descarregarPasta(pasta);
};

/** Those of the files that lie there, flushed. */
function descarregar(raiz: string, arquivos: readonly string[]): string[] {
  const presentes = arquivos.filter((arquivo) => existsSync(join(raiz, arquivo)));
  for (const arquivo of presentes) descarregarArquivo(join(raiz, arquivo));
  descarregarPastas(raiz, arquivos);
  return presentes;
}

/** Removes what nobody needs any more; whatever can't go now stays until a later start. */
export function descartar(caminho: string): void {
  try {
    rmSync(caminho, { recursive: true, force: true });
  } catch {
    // Some systems keep a file that another program shows.
  }
}

/** Whether files still wait in a guard folder: when no marker leads to it, their change never began. */
export function incompleta(pasta: string, guarda: string): boolean {
  const preparo = join(pasta, guarda, PREPARO);
  return (
    existsSync(preparo) && readdirSync(preparo, { recursive: true, withFileTypes: true }).some((item) => item.isFile())
  );
}

/** Gives a data file a second name, which takes no room: such files are only ever replaced whole. */
function ligar(arquivo: string, copia: string): void {
  const novo = `${copia}.${randomUUID()}.tmp`;
  linkSync(arquivo, novo);
  renomear(novo, copia);
}

/** Copies a data file; on a full disk, or of a file that can't be read, a second name has to do. Answers whether it had. */
function copiar(arquivo: string, copia: string, opcoes: OpcoesDeEscrita): boolean {
  const bytes = lerSeDer(arquivo);
  try {
    if (bytes) {
      gravarArquivo(copia, bytes, opcoes);
      return false;
    }
  } catch (erro) {
    if ((erro as NodeJS.ErrnoException).code !== 'ENOSPC') throw erro;
  }
  ligar(arquivo, copia);
  return true;
}

/** The same the other way round, for files that may be as large as the office: some disks know no second names. */
export function guardarGrande(arquivo: string, copia: string): void {
  criarPasta(dirname(copia), EM_LOTE.modoDaPasta);
  try {
    ligar(arquivo, copia);
  } catch {
    gravarArquivo(copia, readFileSync(arquivo), EM_LOTE);
  }
}

/** Copies the old files and puts the prepared ones in their places. After a failure the marker may be there still. */
export function trocar(pasta: string, { guarda, marcador, anotacao, colecoes, guardados = [] }: Lote): void {
  const arquivos = [...guardados, ...colecoes];
  const existe = (arquivo: string): boolean => existsSync(join(pasta, arquivo));
  /** Nothing can be done with them but to give them a second name. */
  const ilegiveis = new Set<string>();
  for (const arquivo of guardados.filter(existe)) {
    guardarGrande(join(pasta, arquivo), join(pasta, guarda, arquivo));
    if (!estaLegivel(join(pasta, arquivo))) ilegiveis.add(arquivo);
  }
  for (const arquivo of colecoes.filter(existe)) {
    const antes = lerSeDer(join(pasta, arquivo));
    if (antes) gravarArquivo(join(pasta, guarda, arquivo), antes, EM_LOTE);
    else {
      guardarGrande(join(pasta, arquivo), join(pasta, guarda, arquivo));
      ilegiveis.add(arquivo);
    }
  }
  descarregar(
    join(pasta, guarda),
    arquivos.filter((arquivo) => !ilegiveis.has(arquivo)),
  );
  const novas = descarregar(join(pasta, guarda, PREPARO), colecoes);
  descarregarPastas(join(pasta, guarda, PREPARO), guardados);
  const resumos = novas.map((arquivo) => [arquivo, resumoDe(readFileSync(preparado(pasta, guarda, arquivo)))]);

  const marca = { pasta: guarda, ...anotacao, resumos: Object.fromEntries(resumos), em: agoraIso() };
  const novos = [...guardados, ...novas];
  for (const destino of pastasDe(pasta, novos)) criarPasta(destino, 0o700);
  gravarArquivo(join(pasta, marcador), serializar(marca));
  for (const arquivo of novos) renomear(preparado(pasta, guarda, arquivo), join(pasta, arquivo));
  descarregarPastas(pasta, novos);
  descartar(join(pasta, guarda, PREPARO));
  removerMarcador(pasta, marcador);
  descarregarPasta(pasta);
}

/** A marker that a start found, as far as it can be read. */
export function lerMarcador(pasta: string, marcador: string): Record<string, unknown> {
  try {
    return comoRegistro(JSON.parse(readFileSync(join(pasta, marcador), 'utf8'))) ?? {};
  } catch {
    return {};
  }
}

/** The bytes of a file; nothing where the disk doesn't give them. */
function lerSeDer(arquivo: string): Buffer | undefined {
  try {
    return readFileSync(arquivo);
  } catch (erro) {
    if (ilegivel(erro)) return undefined;
    throw erro;
  }
}

/** Whether a marker names a folder that lies in the data folder. */
export function ehGuarda(pasta: string, nome: unknown): nome is string {
  if (typeof nome !== 'string') return false;
  const caminho = relative(pasta, resolve(pasta, nome));
  if (!caminho || isAbsolute(caminho) || caminho.split(sep)[0] === '..') return false;
  return statSync(join(pasta, nome), { throwIfNoEntry: false })?.isDirectory() ?? false;
}

interface Desfeito {
  guarda: string;
  colecoes: readonly string[];
  guardados?: readonly string[];
  /** Of the new collections, as the marker has them. Older markers have none. */
  resumos: unknown;
  /** Leaves a collection alone that somebody has written since: for changes that each of them can do without. */
  soIntactas?: boolean;
}

/**
 * Makes the files what they were before; one without a copy didn't exist. It may come late, after more work was done:
 * what a collection holds then stays in the guard folder under a new name, and the answer is true.
 */
export function desfazer(pasta: string, { guarda, colecoes, guardados = [], resumos, soIntactas }: Desfeito): boolean {
  const devolvidos: string[] = [];
  const ate = performance.now() + PACIENCIA;
  // Flushed together in the end: as long as the marker is there, a second attempt finds the same copies.
  const devolver = (arquivo: string): void => {
    const antes = join(pasta, guarda, arquivo);
    let ligado = false;
    insistir(() => {
      if (existsSync(antes)) ligado = copiar(antes, join(pasta, arquivo), { semDescarga: true, modo: 0o600 });
      else rmSync(join(pasta, arquivo), { force: true });
    }, ate);
    if (!ligado) devolvidos.push(arquivo);
  };
  // The prepared files go first: the disk may be full.
  rmSync(join(pasta, guarda, PREPARO), { recursive: true, force: true });
  const novos = comoRegistro(resumos);
  for (const arquivo of novos ? colecoes.filter((outro) => Object.hasOwn(novos, outro)) : colecoes) {
    if (mesmoArquivo(join(pasta, guarda, arquivo), join(pasta, arquivo))) continue;
    const agora = existsSync(join(pasta, arquivo)) ? readFileSync(join(pasta, arquivo)) : undefined;
    if (agora && resumoDe(agora) !== novos?.[arquivo]) {
      if (soIntactas) continue;
      copiar(join(pasta, arquivo), join(pasta, guarda, `${randomUUID()}-${basename(arquivo)}`), { modo: 0o600 });
    }
    devolver(arquivo);
  }
  for (const arquivo of guardados) {
    const antes = join(pasta, guarda, arquivo);
    // A new one that can't go now may stay: no record names it any more.
    if (!existsSync(antes)) descartar(join(pasta, arquivo));
    else if (!mesmoArquivo(antes, join(pasta, arquivo))) devolver(arquivo);
  }
  descarregar(pasta, devolvidos);
  descarregarIntactos(
    pasta,
    [...colecoes, ...guardados].filter((arquivo) => !devolvidos.includes(arquivo)),
  );
  return guardaTrabalho(pasta, guarda);
}

/** Whether two names lead to one file, as a stored file's copy does until another takes its place, or to equal ones. */
function mesmoArquivo(um: string, outro: string): boolean {
  const [a, b] = [um, outro].map((caminho) => statSync(caminho, { bigint: true, throwIfNoEntry: false }));
  if (!a || !b) return false;
  if (a.ino === b.ino && a.dev === b.dev) return true;
  const bytes = a.size === b.size ? lerSeDer(um) : undefined;
  return bytes?.equals(readFileSync(outro)) ?? false;
}

/**
 * An attempt that was cut short may have given these back already. One that another program holds was never changed,
 * which is often why the change failed: the marker must not stay for its sake.
 */
function descarregarIntactos(pasta: string, arquivos: readonly string[]): void {
  for (const arquivo of arquivos.map((nome) => join(pasta, nome)).filter((caminho) => existsSync(caminho))) {
    try {
      descarregarArquivo(arquivo);
    } catch {
      // As it was.
    }
  }
  descarregarPastas(pasta, arquivos);
}

/** Whether a guard folder keeps work that was done after a change had failed, perhaps since an earlier attempt to undo it. */
export const guardaTrabalho = (pasta: string, guarda: string): boolean =>
  readdirSync(join(pasta, guarda)).some((nome) => /^[0-9a-f-]{36}-/.test(nome));

/** Removes a guard folder to which a marker still leads: in one step, for half of the copies would be worse than all. */
function esconder(pasta: string, guarda: string): void {
  const escondida = join(pasta, guarda.replace(/[0-9a-f-]{36}$/, randomUUID()));
  try {
    renomear(join(pasta, guarda), escondida);
  } catch {
    return;
  }
  descartar(escondida);
}

/** Ends an undone change; answers the guard folder when it keeps newer work, and removes it otherwise. */
export function encerrar(pasta: string, marcador: string, guarda: string, comTrabalho: boolean): string | undefined {
  // A marker could name any folder.
  const passageira = !comTrabalho && /-[0-9a-f-]{36}$/.test(guarda);
  try {
    removerMarcador(pasta, marcador);
  } catch (erro) {
    // All is as it was. Where the marker leads to no copies, no later start takes back what is done from now on.
    if (passageira) esconder(pasta, guarda);
    throw erro;
  }
  descarregarPasta(pasta);
  if (comTrabalho) return join(pasta, guarda);
  if (passageira) descartar(join(pasta, guarda));
  return undefined;
}
