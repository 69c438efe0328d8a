/*
 * Checks the parsed JSON of a backup before a restore may use it, with the stored files held as
 * Base64 text. A short look reads only the date and the number of lawsuits; the full check refuses
 * the whole backup at the first bad part. It goes from the format to the collections, whose gaps
 * are filled first, and then to the stored files. Size limits pass through the caller's limite.
 */
import { nomeGuardadoValido } from '../../disco/arquivos-guardados.js';
import type { ItemRepositorio } from '../../shared/arquivos.js';
import { ANTERIOR } from '../../shared/produto-anterior.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { nomeNoRepositorio } from '../arquivos/repositorio.js';
import { COLECOES, ehLista, type Limite, TODAS } from '../colecoes.js';
import { ehBase64 } from './envelope-backup.js';
import { FORMATO, itemValido, MAXIMO_DE_ITENS } from './formato-backup.js';

/** Stored files in Base64, by their names. */
type EmBase64 = Readonly<Record<string, string>>;

/** What a backup brings back, checked. */
export interface ConteudoBackup {
  arquivos: Readonly<Record<string, unknown>>;
  anexos: EmBase64;
  comprovantes: EmBase64;
  /** Absent in older backups, which leave the repository as it is. */
  repositorio?: { indice: readonly ItemRepositorio[]; arquivos: EmBase64 };
}

const formatoConhecido = (formato: unknown): boolean => formato === FORMATO || formato === ANTERIOR.formatoBackup;

/** What is told of a backup that is only looked at. */
export function resumir(conteudo: unknown): { geradoEm: string; processos: number } {
  const { formato, arquivos, geradoEm } = comoRegistro(conteudo) ?? {};
  const processos = comoRegistro(arquivos)?.[COLECOES.processos.arquivo];
  if (!formatoConhecido(formato) || !Array.isArray(processos)) throw new Error('Backup inválido');
  return { geradoEm: comoTexto(geradoEm), processos: processos.length };
}

/**
 * Checks everything that a restore would write. `existe` tells whether a repository file that the backup doesn't
 * carry is in its folder already.
 */
export function conferirConteudo(
  valor: unknown,
  limite: Limite,
  existe: (nomeNoRepositorio: string) => boolean,
): ConteudoBackup {
  const conteudo = comoRegistro(valor) ?? {};
  const recebidos = comoRegistro(conteudo.arquivos);
  // Attachments are required, while comprovantes and repositorio may be missing. versao must be
  // the number 1: the text '1' is refused.
  if (!formatoConhecido(conteudo.formato) || conteudo.versao !== 1 || !recebidos || !comoRegistro(conteudo.anexos)) {
    throw new Error('Formato de backup incompatível');
  }
  // Must precede the loop: an optional collection that an older backup lacks is then checked by
  // its default instead of as undefined.
  const arquivos = completar(recebidos);
  for (const { arquivo, aceita, recusaNoBackup } of TODAS) {
    if (!aceita(arquivos[arquivo], limite)) throw new Error(recusaNoBackup);
  }

  const maximoDeAnexo = limite(22 * 1024 * 1024);
  const anexos = conferirArquivos(conteudo.anexos, maximoDeAnexo, 'Anexo do backup inválido');
  const repositorio = conteudo.repositorio ? conferirRepositorio(conteudo.repositorio, limite, existe) : undefined;
  const provas = comoRegistro(conteudo.comprovantes ?? {});
  if (!provas) throw new Error('Comprovantes inválidos');
  const comprovantes = conferirArquivos(provas, maximoDeAnexo, 'Comprovante inválido');
  return { arquivos, anexos, comprovantes, repositorio };
}

/** Older backups lack what the application learned to store after them. */
function completar(arquivos: Record<string, unknown>): Record<string, unknown> {
  const padroes = TODAS.filter(({ exigida }) => !exigida).map(({ arquivo, padrao }) => [arquivo, padrao]);
  const ultimo = maiorNumeroInterno(arquivos[COLECOES.processos.arquivo]);
  // Later spreads win, so what the backup has beats both the defaults and the computed number.
  // Lawsuits numbered 3 and 17 give ultimo 17, but a stored sequence of 20 stays 20.
  return { ...Object.fromEntries(padroes), [COLECOES.sequencia.arquivo]: { ultimo }, ...arquivos };
}

function maiorNumeroInterno(processos: unknown): number {
  let maior = 0;
  // Runs before the lawsuits are checked, so it must bear other values: no list gives 0, and a
  // number that isn't finite is passed over.
  for (const processo of Array.isArray(processos) ? processos : []) {
    const numero = Number(comoRegistro(processo)?.numeroInterno);
    if (Number.isFinite(numero)) maior = Math.max(maior, numero);
  }
  return maior;
}

function conferirRepositorio(valor: unknown, limite: Limite, existe: (nome: string) => boolean) {
  const { indice, arquivos: recebidos } = comoRegistro(valor) ?? {};
  const arquivos = comoRegistro(recebidos);
  if (!ehLista(indice, limite(MAXIMO_DE_ITENS)) || !arquivos) throw new Error('Repositório de backup inválido');
  // A document may come with the backup or lie in the folder already; if neither has it, the
  // backup is refused.
  const presente = (nome: string): boolean => Object.hasOwn(arquivos, nome) || existe(nome);
  if (!indice.every((item): item is ItemRepositorio => itemValido(item) && presente(nomeNoRepositorio(item)))) {
    throw new Error('Arquivo documental inválido no backup');
  }
  return { indice, arquivos: conferirArquivos(arquivos, limite(29 * 1024 * 1024), 'Arquivo anexo inválido') };
}

function conferirArquivos(arquivos: unknown, maximo: number, recusa: string): EmBase64 {
  // One bad name or content refuses the whole group; an empty group passes. Callers first make
  // sure that it's an object, since Object.entries throws on null.
  const validos = Object.entries(arquivos as object).every(
    ([nome, base64]) => nomeGuardadoValido(nome) && ehBase64(base64, maximo),
  );
  if (!validos) throw new Error(recusa);
  return arquivos as EmBase64;
}
