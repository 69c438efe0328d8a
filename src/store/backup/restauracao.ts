import { randomUUID } from 'node:crypto';
import { closeSync, existsSync, openSync, readFileSync, statSync, writev } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { setImmediate as cederVez } from 'node:timers/promises';
import { promisify } from 'node:util';
import { AO_MESMO_TEMPO, criarPasta, descarregarTodos, ilegivel } from '../../disk/arquivo.js';
import { estaGuardado, nomeGuardadoValido } from '../../disk/arquivos-guardados.js';
import { ehParte } from '../../disk/colecao.js';
import { serializar } from '../../disk/json.js';
import { descartar, desfazer, ehGuarda, encerrar, lerMarcador, preparado, preparar, trocar } from '../../disk/lote.js';
import { ARQUIVO_DO_BANCO } from '../../shared/research/banco-processos.js';
import { comoRegistro } from '../../shared/texto.js';
import { PASTA_ANEXOS, PASTA_COMPROVANTES } from '../arquivos/anexos.js';
import { PASTA_REPOSITORIO } from '../arquivos/repositorio.js';
import { arquivosSumidos } from '../arquivos-sumidos.js';
import { TODAS } from '../colecoes.js';
import type { ConteudoBackup } from './conteudo-a-restaurar.js';
import { desempacotarBanco } from './copia.js';
import { INDICE } from './formato-backup.js';
import type { BackupAberto } from './leitura-backup.js';

/** It exists only while a restore changes files: one that a start finds was interrupted. */
export const MARCADOR = '.restauracao-em-andamento.json';

const tamanhoDe = (partes: readonly Uint8Array[]): number => partes.reduce((total, parte) => total + parte.length, 0);

/** One that can't be read is as good as gone: the backup brings another. */
function jaTem(arquivo: string, partes: readonly Uint8Array[]): boolean {
  if (!estaGuardado(arquivo) || statSync(arquivo).size !== tamanhoDe(partes)) return false;
  try {
    return readFileSync(arquivo).equals(Buffer.concat(partes));
  } catch (erro) {
    if (ilegivel(erro)) return false;
    throw erro;
  }
}

/** Writes a new file while other work goes on. */
async function escrever(arquivo: string, partes: readonly Uint8Array[]): Promise<void> {
  const descritor = openSync(arquivo, 'wx', 0o600);
  const { bytesWritten } = await promisify(writev)(descritor, partes).finally(() => closeSync(descritor));
  if (bytesWritten !== tamanhoDe(partes)) throw new Error('Não há espaço no disco para restaurar o backup');
}

/** Writes the stored files of a backup into the guard folder, but for those that are in their places already. */
async function separar(pasta: string, guarda: string, backup: BackupAberto, guardados: ConteudoBackup['guardados']) {
  const novos: string[] = [];
  const presentes: string[] = [];
  const escritas = new Set<Promise<void>>();
  let falha: unknown;
  try {
    for (const [arquivo, valor] of guardados) {
      const recebidas = [...backup.bytesDe(valor)];
      const partes = arquivo === ARQUIVO_DO_BANCO ? [await desempacotarBanco(recebidas)] : recebidas;
      // Mostly it is there, and some program may show it.
      if (jaTem(join(pasta, arquivo), partes)) {
        presentes.push(arquivo);
        await cederVez();
        continue;
      }
      const novo = preparado(pasta, guarda, arquivo);
      criarPasta(dirname(novo), 0o700);
      // The disk works while the next file is decrypted.
      const escrita = escrever(novo, partes)
        .catch((erro) => {
          falha ??= erro;
        })
        .finally(() => escritas.delete(escrita));
      escritas.add(escrita);
      novos.push(arquivo);
      if (escritas.size === AO_MESMO_TEMPO) await Promise.race(escritas);
      if (falha) break;
    }
  } finally {
    await Promise.all(escritas);
  }
  if (falha) throw falha;
  await backup.conferirAteOFim();
  await descarregarTodos(novos.map((arquivo) => preparado(pasta, guarda, arquivo)));
  return { novos, presentes };
}

/**
 * Puts a backup in the place of the stored data, whole or not at all. Stored files that it doesn't name stay. Work goes
 * on while the files are read; from the call of `guardarEstado`, which keeps what is about to change, nothing yields.
 */
export async function restaurar(
  pasta: string,
  backup: BackupAberto,
  { colecoes, guardados }: ConteudoBackup,
  guardarEstado: () => void,
): Promise<void> {
  const guarda = `restauracao-${randomUUID()}`;
  try {
    const { novos, presentes } = await separar(pasta, guarda, backup, guardados);
    const arquivos = new Map([...colecoes].flatMap(([arquivo, valor]) => [...repartir(pasta, arquivo, valor)]));
    for (const [arquivo, valor] of arquivos) preparar(pasta, guarda, arquivo, Buffer.from(serializar(valor)));
    if (!presentes.every((arquivo) => estaGuardado(join(pasta, arquivo)))) {
      throw new Error('Um arquivo sumiu durante a restauração. Nada foi mudado; tente de novo');
    }
    guardarEstado();
    trocar(pasta, {
      guarda,
      marcador: MARCADOR,
      anotacao: { guardados: novos },
      colecoes: [...arquivos.keys()],
      guardados: novos,
    });
  } catch (erro) {
    if (!recuperarRestauracao(pasta).trabalho) descartar(join(pasta, guarda));
    throw erro;
  }
  descartar(join(pasta, guarda));
}

/** The files that a collection becomes. A part of it that had gone is empty from now on, and missed no more. */
function repartir(pasta: string, arquivo: string, valor: unknown): Iterable<readonly [string, unknown]> {
  const linha = TODAS.find((outra) => outra.arquivo === arquivo);
  if (!linha?.repartir) return [[arquivo, valor]];
  const sumidas = arquivosSumidos(pasta).filter((parte) => dirname(parte) === arquivo.replace(/\.json$/, ''));
  return new Map([...sumidas.map((parte) => [parte, []] as const), ...linha.repartir(pasta, valor)]);
}

/**
 * Takes an interrupted restore back. For the start of the core, before anything reads the store. `trabalho` is the
 * folder that keeps what was done after the restore had failed.
 */
export function recuperarRestauracao(pasta: string): { restaurado: boolean; trabalho?: string } {
  if (!existsSync(join(pasta, MARCADOR))) return { restaurado: false };
  const { pasta: guarda, guardados, resumos } = lerMarcador(pasta, MARCADOR);
  const novos = Array.isArray(guardados) ? guardados.map(String) : [];
  if (!ehGuarda(pasta, guarda) || !novos.every(ehGuardado)) {
    throw new Error('O registro do que havia antes está danificado');
  }
  const partes = Object.keys(comoRegistro(resumos) ?? {}).filter(ehParte);
  const colecoes = [...new Set([...TODAS.map(({ arquivo }) => arquivo), INDICE, ...partes])];
  const comTrabalho = desfazer(pasta, { guarda, colecoes, guardados: novos, resumos });
  return { restaurado: true, trabalho: encerrar(pasta, MARCADOR, guarda, comTrabalho) };
}

const ehGuardado = (arquivo: string): boolean =>
  arquivo === ARQUIVO_DO_BANCO ||
  ([PASTA_ANEXOS, PASTA_COMPROVANTES, PASTA_REPOSITORIO].includes(dirname(arquivo)) &&
    nomeGuardadoValido(basename(arquivo)));
