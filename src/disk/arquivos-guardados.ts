/** What attachments, task proofs and the repository share: files copied into a folder of the store under new names. */

import { randomUUID } from 'node:crypto';
import {
  chmodSync,
  closeSync,
  constants,
  copyFileSync,
  existsSync,
  lstatSync,
  openSync,
  readFileSync,
  readSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs';
import { basename, dirname, extname, join, win32 } from 'node:path';
import { agoraIso } from '../shared/datas.js';
import type { Cancelado, Sucesso } from '../shared/pedidos.js';
import type { AbrirCaminho, Dialogos } from '../shared/sistema.js';
import type { AnexoArquivo } from '../shared/store/arquivos.js';
import { comoTexto, mensagemDe } from '../shared/texto.js';
import { criarPasta, descarregarArquivo, descarregarPasta, gravarArquivo, ilegivel } from './arquivo.js';

export interface Contexto {
  /** The data folder. */
  pasta: string;
  dialogos: Dialogos;
  abrirCaminho: AbrirCaminho;
}

/** The largest file of a document request or a task: 15 MiB. */
export const TAMANHO_MAXIMO_ANEXO = 15 * 1024 * 1024;

const EXTENSOES = ['.pdf', '.png', '.jpg', '.jpeg', '.txt', '.docx'];

/**
 * Whether a recorded name is one that the store gave. Records also come from backups and imports: a name of this
 * form has no separator, so its path lies inside the folder that it is joined to.
 */
export const nomeGuardadoValido = (nome: unknown): nome is string =>
  typeof nome === 'string' && /^[0-9a-f-]{36}$/.test(nome.slice(0, 36)) && EXTENSOES.includes(nome.slice(36));

/** With its dot, in lower case. */
export const extensaoDe = (caminho: string): string => extname(caminho).toLowerCase();

export const formatoAceito = (caminho: string): boolean => EXTENSOES.includes(extensaoDe(caminho));

/** Whether a regular file stands there whose size lies within the limits. */
export function tamanhoAceito(caminho: string, maximo: number, minimo = 0): boolean {
  const estado = statSync(caminho, { throwIfNoEntry: false });
  if (!estado?.isFile()) return false;
  return estado.size >= minimo && estado.size <= maximo;
}

/** Copies a file into the store and has it recorded with its size; a copy that could not be recorded doesn't stay. */
export function guardar<T>(origem: string, destino: string, registrar: (tamanho: number) => T): T {
  criarPasta(dirname(destino), 0o700);
  copyFileSync(origem, destino, constants.COPYFILE_EXCL);
  try {
    // The copy brings the permissions of its source, which may be read-only or open to everyone.
    chmodSync(destino, 0o600);
    // The record is flushed when it is written; the file that it names must not be lost to a power cut either.
    descarregarArquivo(destino);
    descarregarPasta(dirname(destino));
    return registrar(statSync(destino).size);
  } catch (erro) {
    rmSync(destino, { force: true });
    throw erro;
  }
}

/** Stores the file that the user chose for a record; the one that it replaces goes once the new one is recorded. */
export function substituir<T>(
  pasta: string,
  escolhido: string,
  registrar: (anexo: AnexoArquivo) => T,
  apagarAnterior: () => void,
): T {
  const arquivo = randomUUID() + extensaoDe(escolhido);
  const registro = guardar(escolhido, join(pasta, arquivo), (tamanho) =>
    registrar({ arquivo, nome: basename(escolhido), tamanho, anexadoEm: agoraIso() }),
  );
  try {
    apagarAnterior();
  } catch (erro) {
    // Some systems keep a file that another program shows. The new one is in place, which is what was asked.
    console.warn('Arquivo substituído não foi apagado:', mensagemDe(erro));
  }
  return registro;
}

/**
 * Refuses where another program has the stored file of a record open and lets nobody delete it, as Windows does: the
 * record would let go of a file that stays for good.
 */
export function exigirFechado(pasta: string, anexo: AnexoArquivo): void {
  if (!nomeGuardadoValido(anexo.arquivo)) return;
  const caminho = join(pasta, anexo.arquivo);
  try {
    // What may be renamed may be deleted; to its own name nothing changes.
    if (estaGuardado(caminho)) renameSync(caminho, caminho);
  } catch (erro) {
    throw new Error(`“${anexo.nome}” está aberto em outro programa. Feche-o e tente de novo.`, { cause: erro });
  }
}

/**
 * Deletes the stored file of a record, and no other file ever. A damaged backup may have brought the record twice: the
 * file then stays for the one among `restantes` that still names it.
 */
export function apagarSemDono(
  pasta: string,
  anexo: AnexoArquivo | null | undefined,
  restantes: readonly (AnexoArquivo | null | undefined)[],
): void {
  if (!nomeGuardadoValido(anexo?.arquivo)) return;
  if (restantes.some((outro) => outro?.arquivo === anexo?.arquivo)) return;
  rmSync(join(pasta, anexo.arquivo), { force: true });
}

/** Whether a stored file stands there. A link in its place may have been planted, and would give any file away. */
export const estaGuardado = (caminho: string): boolean => existsSync(caminho) && lstatSync(caminho).isFile();

/** The same, if it can be read: the disk may have lost it, or a virus scanner taken it. One in use elsewhere is there. */
export function estaLegivel(caminho: string): boolean {
  if (!estaGuardado(caminho)) return false;
  let descritor: number | undefined;
  try {
    descritor = openSync(caminho, 'r');
    readSync(descritor, Buffer.alloc(1));
    return true;
  } catch (erro) {
    if (ilegivel(erro)) return false;
    throw erro;
  } finally {
    if (descritor !== undefined) closeSync(descritor);
  }
}

/** The path of a stored file, or the caller's own refusal. */
export function caminhoGuardado(pasta: string, nome: unknown, recusas: { invalido: string; ausente: string }): string {
  if (!nomeGuardadoValido(nome)) throw new Error(recusas.invalido);
  const caminho = join(pasta, nome);
  if (!estaGuardado(caminho)) throw new Error(recusas.ausente);
  return caminho;
}

export async function abrirNoSistema(abrirCaminho: AbrirCaminho, caminho: string): Promise<Sucesso> {
  const erro = await abrirCaminho(caminho);
  if (erro) throw new Error(erro);
  return { sucesso: true };
}

/**
 * Saves a copy where the user chooses. `nomes` are the names to propose, the first usable one first; records may come
 * from elsewhere, so the copy is proposed with the stored file's own extension: a contract never becomes a program.
 */
export async function salvarCopia(
  dialogos: Dialogos,
  caminho: string,
  opcoes: { janela: unknown; titulo: string; nomes: readonly unknown[] },
): Promise<Sucesso | Cancelado> {
  // Read before the dialog opens: while it is open, the stored file may be replaced or removed.
  const bytes = readFileSync(caminho);
  const simples = opcoes.nomes.map(nomeSimples).find(Boolean) ?? basename(caminho);
  const extensao = extensaoDe(caminho);
  const destino = await dialogos.salvar({
    janela: opcoes.janela,
    titulo: opcoes.titulo,
    nome: extensaoDe(simples) === extensao ? simples : simples + extensao,
    // Under a name that somebody types without it, the copy still opens.
    filtro: { nome: 'Arquivo', extensoes: [extensao.slice(1)] },
  });
  if (!destino) return { cancelado: true };
  // The user may be replacing a file of his own: on a full disk it stays as it is.
  gravarArquivo(destino, bytes);
  return { sucesso: true };
}

/** A recorded name without any folder before it, of whatever system; empty when no file can have it. */
function nomeSimples(nome: unknown): string {
  const simples = win32.basename(comoTexto(nome)).trim();
  return /^\.*$/.test(simples) ? '' : simples;
}
