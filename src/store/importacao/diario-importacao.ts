import { randomUUID } from 'node:crypto';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { descarregarArquivo, gravarArquivo } from '../../disk/arquivo.js';
import { nomeGuardadoValido } from '../../disk/arquivos-guardados.js';
import { serializar } from '../../disk/json.js';
import { descartar, desfazer, ehGuarda, encerrar, lerMarcador, preparado, preparar, trocar } from '../../disk/lote.js';
import { agoraIso } from '../../shared/datas.js';
import { PASTA_ANEXOS } from '../arquivos/anexos.js';
import { COLECOES } from '../colecoes.js';
import type { ArquivoNovo } from './registros-pacote.js';

/** The collections that an import may change. */
const ALTERADAS = ['processos', 'clientes', 'sequencia', 'solicitacoes', 'prazos', 'financeiro'] as const;
export const ARQUIVOS: readonly string[] = ALTERADAS.map((nome) => COLECOES[nome].arquivo);

/** It exists only while an import changes files: one that a start finds was interrupted. */
export const DIARIO = '.migracao-em-andamento.json';
const AUDITORIA = 'auditoria-importacao.json';

interface Gravacao {
  /** The new content of those collections that change. */
  colecoes: Partial<Record<(typeof ALTERADAS)[number], unknown>>;
  anexos: readonly ArquivoNovo[];
  auditoria: object;
}

const caminhoDe = (anexo: string): string => join(PASTA_ANEXOS, anexo);

/** Writes an import whole or not at all; answers the name of the folder with the copies of what was there before. */
export function gravarImportacao(pasta: string, { colecoes, anexos, auditoria }: Gravacao): string {
  const guarda = `backup-migracao-${agoraIso().replace(/[.:]/g, '-')}-${randomUUID()}`;
  const anexosNovos = anexos.map(({ arquivo }) => arquivo);
  try {
    // Everything is on the disk before the first data file changes, so a full one changes none.
    for (const nome of ALTERADAS.filter((outra) => colecoes[outra])) {
      preparar(pasta, guarda, COLECOES[nome].arquivo, Buffer.from(serializar(colecoes[nome])));
    }
    for (const { arquivo, bytes } of anexos) {
      preparar(pasta, guarda, caminhoDe(arquivo), bytes);
      descarregarArquivo(preparado(pasta, guarda, caminhoDe(arquivo)));
    }
    gravarArquivo(join(pasta, guarda, AUDITORIA), serializar(auditoria), { modo: 0o600 });
    trocar(pasta, {
      guarda,
      marcador: DIARIO,
      anotacao: { anexosNovos },
      colecoes: ARQUIVOS,
      guardados: anexosNovos.map(caminhoDe),
    });
  } catch (erro) {
    // Nothing was imported, and a full disk has no room for copies of what is there.
    if (!recuperar(pasta).trabalho) descartar(join(pasta, guarda));
    throw erro;
  }
  return guarda;
}

/** A restore has replaced everything that a failed import had left behind: nothing of it is to come back. */
export const esquecer = (pasta: string): void => rmSync(join(pasta, DIARIO), { force: true });

/**
 * Takes an interrupted import back: the data files are as before it, its attachments gone. For the start of the core,
 * before anything reads the store. `trabalho` is the folder that keeps what was done after the import had failed.
 */
export function recuperar(pasta: string): { restaurado: boolean; trabalho?: string } {
  if (!existsSync(join(pasta, DIARIO))) return { restaurado: false };
  const { pasta: guarda, anexosNovos, resumos } = lerMarcador(pasta, DIARIO);
  if (!ehGuarda(pasta, guarda)) throw new Error('O registro do que havia antes está danificado');
  // No import took place, so nothing may say that it did.
  rmSync(join(pasta, guarda, AUDITORIA), { force: true });
  const novos = Array.isArray(anexosNovos) ? anexosNovos.map(String) : [];
  const seguros = novos.filter((nome) => nomeGuardadoValido(nome.toLowerCase()));
  const comTrabalho = desfazer(pasta, { guarda, colecoes: ARQUIVOS, guardados: seguros.map(caminhoDe), resumos });
  if (seguros.length < novos.length) throw new Error('O registro do que havia antes está danificado');
  return { restaurado: true, trabalho: encerrar(pasta, DIARIO, guarda, comTrabalho) };
}
