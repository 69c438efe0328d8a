import { randomUUID } from 'node:crypto';
import {
  closeSync,
  fstatSync,
  fsync,
  fsyncSync,
  mkdirSync,
  openSync,
  renameSync,
  rmSync,
  unlinkSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { setImmediate as cederVez } from 'node:timers/promises';
import { promisify } from 'node:util';

export interface OpcoesDeEscrita {
  /** Creates the folder chain of the target first. */
  criarPasta?: boolean;
  modo?: number;
  modoDaPasta?: number;
  /** A fixed temporary name; a leftover of that name is overwritten and stays after a failure. */
  temporario?: string;
  /** Nothing is flushed yet: the caller writes more files and flushes all of them before any of them counts. */
  semDescarga?: boolean;
}

interface OpcoesAosPoucos extends OpcoesDeEscrita {
  /** Gives the file up while it is being written: nothing of it stays. */
  sinal?: AbortSignal;
}

/** A long content may come in pieces, which are written one after another. */
export type Conteudo = string | Uint8Array | Iterable<string | Uint8Array>;

/** Lets new, changed and removed names in a folder outlast a power cut. Windows doesn't offer it, and needs it less. */
export function descarregarPasta(pasta: string): void {
  let descritor: number | undefined;
  try {
    descritor = openSync(pasta, 'r');
    fsyncSync(descritor);
  } catch {
    // Nor do some network folders. The file itself is whole either way.
  } finally {
    if (descritor !== undefined) closeSync(descritor);
  }
}

/** Lets the content of a file outlast a power cut. */
export function descarregarArquivo(arquivo: string): void {
  // Some systems flush only what was opened for writing.
  const descritor = openSync(arquivo, 'r+');
  try {
    fsyncSync(descritor);
  } finally {
    closeSync(descritor);
  }
}

/** How many files a disk takes at once sooner than one after another. */
export const AO_MESMO_TEMPO = 4;

/** The same for many files, while other work goes on. */
export async function descarregarTodos(arquivos: readonly string[]): Promise<void> {
  const fila = arquivos.values();
  const esvaziar = async (): Promise<void> => {
    for (const arquivo of fila) {
      const descritor = openSync(arquivo, 'r+');
      await promisify(fsync)(descritor).finally(() => closeSync(descritor));
    }
  };
  await Promise.all(Array.from({ length: AO_MESMO_TEMPO }, esvaziar));
}

/** A first wait of 10 ms, each next one twice as long: more than a second in all. */
const ESPERAS = [10, 20, 40, 80, 160, 320, 640];
const RECUSAS_DO_MOMENTO = ['EPERM', 'EACCES', 'EBUSY'];

const doMomento = (erro: unknown): boolean => RECUSAS_DO_MOMENTO.includes((erro as NodeJS.ErrnoException).code ?? '');

/** Whether a file lies there that can't be read: a bad sector, a virus scanner, another owner. One that is in use can. */
export const ilegivel = (erro: unknown): boolean =>
  ['EIO', 'EACCES', 'EPERM', 'UNKNOWN'].includes((erro as NodeJS.ErrnoException).code ?? '');

/**
 * Changes a name on the disk. Windows refuses for a moment while a virus scanner, the search index or a synchronised
 * folder has the file open.
 */
function comPaciencia(mudar: () => void, sistema: NodeJS.Platform): void {
  for (const espera of sistema === 'win32' ? ESPERAS : []) {
    try {
      mudar();
      return;
    } catch (erro) {
      if (!doMomento(erro)) throw erro;
    }
    esperar(espera);
  }
  mudar();
}

/** Nothing may happen between an operation's first read and its last write, so this waits without letting go. */
const esperar = (ms: number) => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);

/** Goes on trying until a moment of `performance.now()`: for what a day's work hangs on. */
export function insistir(mudar: () => void, ate: number, sistema: NodeJS.Platform = process.platform): void {
  for (;;) {
    try {
      mudar();
      return;
    } catch (erro) {
      if (sistema !== 'win32' || !doMomento(erro) || performance.now() > ate) throw erro;
    }
    esperar(100);
  }
}

/** Gives a file or a folder its name, in place of whatever had it. */
export const renomear = (de: string, para: string, sistema: NodeJS.Platform = process.platform): void =>
  comPaciencia(() => renameSync(de, para), sistema);

/** Removes a file that must not stay. */
export const remover = (arquivo: string, sistema: NodeJS.Platform = process.platform): void =>
  comPaciencia(() => unlinkSync(arquivo), sistema);

/** Creates a folder with all above it that are missing, to outlast a power cut. */
export function criarPasta(pasta: string, modo?: number): void {
  const primeira = mkdirSync(pasta, { recursive: true, mode: modo });
  if (!primeira) return;
  for (let nova = pasta; nova.length >= primeira.length; nova = dirname(nova)) descarregarPasta(dirname(nova));
}

/**
 * Writes a file in steps. Yields its descriptor after each part, and nothing when all are written and only the flush is
 * left. Answers by what number the disk knows the new file.
 */
function* escrever(
  arquivo: string,
  conteudo: Conteudo,
  opcoes: OpcoesDeEscrita,
): Generator<number | undefined, bigint> {
  if (opcoes.criarPasta) criarPasta(dirname(arquivo), opcoes.modoDaPasta);
  // A name that the user chose may be as long as a name can be.
  const proprio = join(dirname(arquivo), `${basename(arquivo).slice(0, 60)}.${randomUUID()}.tmp`);
  const temporario = opcoes.temporario ?? proprio;
  const descritor = openSync(temporario, opcoes.temporario ? 'w' : 'wx', opcoes.modo ?? 0o666);
  const { ino } = fstatSync(descritor, { bigint: true });
  let noLugar = false;
  try {
    try {
      const partes = typeof conteudo === 'string' || conteudo instanceof Uint8Array ? [conteudo] : conteudo;
      for (const parte of partes) {
        writeFileSync(descritor, parte);
        yield descritor;
      }
      yield;
      // Without the flush a power cut can leave the new name on an empty file.
      if (!opcoes.semDescarga) fsyncSync(descritor);
    } finally {
      closeSync(descritor);
    }
    renomear(temporario, arquivo);
    noLugar = true;
  } finally {
    if (!noLugar && !opcoes.temporario) rmSync(temporario, { force: true });
  }
  if (!opcoes.semDescarga) descarregarPasta(dirname(arquivo));
  return ino;
}

/**
 * Replaces a whole file in one step: after a crash it holds the old or the new content, never a part. Answers by what
 * number the disk knows it.
 */
export function gravarArquivo(arquivo: string, conteudo: Conteudo, opcoes: OpcoesDeEscrita = {}): bigint {
  const passos = escrever(arquivo, conteudo, opcoes);
  for (;;) {
    const passo = passos.next();
    if (passo.done) return passo.value;
  }
}

/** A damaged file's other name. */
export const nomeDeLado = (arquivo: string): string => `${arquivo}.danificado-${randomUUID()}`;

/** Gives a damaged file a name of its own, so that a new one can take its place. Answers it. */
export function porDeLado(arquivo: string): string {
  const deLado = nomeDeLado(arquivo);
  renomear(arquivo, deLado);
  return deLado;
}

const longas = new Set<Promise<unknown>>();

/** Remembers a long operation on the disk, which the core must not end before. */
export function acompanhar<T>(operacao: Promise<T>): Promise<T> {
  const acompanhada = operacao.finally(() => longas.delete(acompanhada));
  longas.add(acompanhada);
  return acompanhada;
}

/** Whether the core, asked to end, has to wait for a long operation. */
export const haEscritas = (): boolean => longas.size > 0;

export async function terminarEscritas(): Promise<void> {
  await Promise.allSettled(longas);
}

/** Milliseconds for which a long operation may hold everything else up. */
const VEZ = 20;
/** Milliseconds within which a small file is written. */
const PEQUENO = 300;

/** The same for a file of gigabytes: the core goes on answering while it is written. */
export const gravarAosPoucos = (arquivo: string, conteudo: Conteudo, opcoes: OpcoesAosPoucos = {}): Promise<void> =>
  acompanhar(aosPoucos(escrever(arquivo, conteudo, opcoes), opcoes.sinal));

async function aosPoucos(passos: Iterable<number | undefined>, sinal?: AbortSignal): Promise<void> {
  const inicio = performance.now();
  let cedida = inicio;
  let descarga: Promise<void> | undefined;
  let falha: unknown;
  const terminada = (erro?: unknown): void => {
    descarga = undefined;
    falha ??= erro;
  };
  for (const descritor of passos) {
    if (descritor === undefined) {
      await descarga;
      if (falha) throw falha;
    } else if (performance.now() - cedida > VEZ) {
      // The disk works while the next parts are made: all at once in the end, a large file would stop everything for
      // seconds. A small one is written sooner without.
      if (cedida - inicio > PEQUENO) descarga ??= promisify(fsync)(descritor).then(() => terminada(), terminada);
      await cederVez();
      if (sinal?.aborted) {
        await descarga;
        throw sinal.reason;
      }
      cedida = performance.now();
    }
  }
}
