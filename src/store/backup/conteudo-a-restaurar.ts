import { nomeGuardadoValido } from '../../disk/arquivos-guardados.js';
import { guardavel } from '../../disk/json.js';
import { ARQUIVO_DO_BANCO } from '../../shared/research/banco-processos.js';
import type { ItemRepositorio } from '../../shared/store/arquivos.js';
import type { BackupVerificado } from '../../shared/store/backup.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { PASTA_ANEXOS, PASTA_COMPROVANTES } from '../arquivos/anexos.js';
import { nomeNoRepositorio, PASTA_REPOSITORIO } from '../arquivos/repositorio.js';
import { COLECOES, TODAS } from '../colecoes.js';
import { ANTERIOR } from '../produto-anterior.js';
import { danificado, FORMATO, INDICE, itemValido } from './formato-backup.js';
import type { BackupAberto } from './leitura-backup.js';

/** What a backup brings back, checked, by its place in the data folder. */
export interface ConteudoBackup {
  colecoes: ReadonlyMap<string, unknown>;
  /** Stored files with the value that stands for each, in the order of the backup. */
  guardados: ReadonlyMap<string, unknown>;
}

const formatoConhecido = (formato: unknown): boolean => formato === FORMATO || formato === ANTERIOR.formatoBackup;

/** Refuses what is no backup at all: the same dialog offers a list of lawsuits, which has a page of its own. */
export function exigirBackup({ cifrado, conteudo }: Pick<BackupAberto, 'cifrado' | 'conteudo'>): void {
  if (cifrado || formatoConhecido(comoRegistro(conteudo)?.formato)) return;
  throw new Error('Este arquivo não é um backup do Vestorin. Uma lista de processos entra por Migração de dados.');
}

/** What is told of a backup that is only looked at. */
export function resumir(conteudo: unknown): Pick<BackupVerificado, 'geradoEm' | 'processos' | 'perdidos'> {
  const { formato, arquivos, geradoEm, perdidos } = comoRegistro(conteudo) ?? {};
  const processos = comoRegistro(arquivos)?.[COLECOES.processos.arquivo];
  if (!formatoConhecido(formato) || !Array.isArray(processos)) throw danificado('formato');
  return {
    geradoEm: comoTexto(geradoEm),
    processos: processos.length,
    perdidos: Array.isArray(perdidos) ? perdidos.map(comoTexto) : [],
  };
}

/** Checks everything that a restore would write. `existe` tells whether the data folder has a stored file already. */
export function conferirConteudo(
  { conteudo: valor, ehArquivo }: Pick<BackupAberto, 'conteudo' | 'ehArquivo'>,
  existe: (guardado: string) => boolean,
): ConteudoBackup {
  const conteudo = comoRegistro(valor) ?? {};
  const recebidos = comoRegistro(conteudo.arquivos);
  if (!formatoConhecido(conteudo.formato) || conteudo.versao !== 1 || !recebidos || !comoRegistro(conteudo.anexos)) {
    throw danificado('formato');
  }
  const arquivos = completar(recebidos);
  const colecoes = new Map<string, unknown>();
  for (const { arquivo, aceita, recente } of TODAS) {
    if (recente && !Object.hasOwn(arquivos, arquivo)) continue;
    if (!guardavel(arquivos[arquivo]) || !aceita(arquivos[arquivo])) throw danificado(arquivo);
    colecoes.set(arquivo, arquivos[arquivo]);
  }

  const guardados = new Map<string, unknown>();
  function juntar(pasta: string, grupo: unknown): void {
    const membros = comoRegistro(grupo);
    if (!membros) throw danificado(pasta);
    for (const [nome, arquivo] of Object.entries(membros)) {
      if (!nomeGuardadoValido(nome) || !ehArquivo(arquivo)) throw danificado(pasta);
      guardados.set(`${pasta}/${nome}`, arquivo);
    }
  }
  juntar(PASTA_COMPROVANTES, conteudo.comprovantes ?? {});
  juntar(PASTA_ANEXOS, conteudo.anexos);
  // Older backups have no repository and leave it as it is.
  if (conteudo.repositorio) conferirRepositorio();
  if (conteudo.banco !== undefined) {
    if (!ehArquivo(conteudo.banco)) throw danificado(ARQUIVO_DO_BANCO);
    guardados.set(ARQUIVO_DO_BANCO, conteudo.banco);
  }
  return { colecoes, guardados };

  function conferirRepositorio(): void {
    const { indice, arquivos: vinculados } = comoRegistro(conteudo.repositorio) ?? {};
    if (!Array.isArray(indice) || !guardavel(indice)) throw danificado(INDICE);
    juntar(PASTA_REPOSITORIO, vinculados);
    // The safety copy of a large office once came without any file: a restore never deletes those that are there.
    const presente = guardados.size ? (arquivo: string) => guardados.has(arquivo) : existe;
    const completo = indice.every(
      (item: unknown): item is ItemRepositorio =>
        itemValido(item) && presente(`${PASTA_REPOSITORIO}/${nomeNoRepositorio(item)}`),
    );
    if (!completo) throw danificado(INDICE);
    colecoes.set(INDICE, indice);
  }
}

/** Older backups lack what the application learned to store after them. */
function completar(arquivos: Record<string, unknown>): Record<string, unknown> {
  const padroes = TODAS.filter(({ exigida, recente }) => !exigida && !recente).map(({ arquivo, padrao }) => [
    arquivo,
    padrao,
  ]);
  const ultimo = maiorNumeroInterno(arquivos[COLECOES.processos.arquivo]);
  return { ...Object.fromEntries(padroes), [COLECOES.sequencia.arquivo]: { ultimo }, ...arquivos };
}

function maiorNumeroInterno(processos: unknown): number {
  let maior = 0;
  for (const processo of Array.isArray(processos) ? processos : []) {
    const numero = Number(comoRegistro(processo)?.numeroInterno);
    if (Number.isFinite(numero)) maior = Math.max(maior, numero);
  }
  return maior;
}
