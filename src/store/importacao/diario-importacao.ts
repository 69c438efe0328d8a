import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { isAbsolute, join, relative, resolve, sep } from 'node:path';
import { gravarArquivo } from '../../disco/arquivo.js';
import { nomeGuardadoValido } from '../../disco/arquivos-guardados.js';
import { resguardar, restaurar } from '../../disco/copia-previa.js';
import { lerJson, serializar } from '../../disco/json.js';
import { agoraIso } from '../../shared/datas.js';
import { comoRegistro } from '../../shared/texto.js';
import { PASTA_ANEXOS } from '../arquivos/anexos.js';
import { COLECOES } from '../colecoes.js';
import type { ArquivoNovo } from './registros-pacote.js';

/** The collections that an import may change. */
const ALTERADAS = ['processos', 'clientes', 'sequencia', 'solicitacoes', 'prazos', 'financeiro'] as const;
export const ARQUIVOS: readonly string[] = ALTERADAS.map((nome) => COLECOES[nome].arquivo);

/** It exists only while an import writes: one that a start finds was interrupted. */
const DIARIO = '.migracao-em-andamento.json';
/** Inside the backup folder, whole new files wait here until all of them can take their places. */
const PREPARO = 'preparo';
const AUDITORIA = 'auditoria-importacao.json';

interface Gravacao {
  /** The new content of those collections that change. */
  colecoes: Partial<Record<(typeof ALTERADAS)[number], unknown>>;
  anexos: readonly ArquivoNovo[];
  auditoria: object;
}

/** Writes an import whole or not at all; answers the name of the folder with the copies of what was there before. */
export function gravarImportacao(pasta: string, gravacao: Gravacao): string {
  const guarda = `backup-migracao-${agoraIso().replace(/[.:]/g, '-')}-${randomUUID()}`;
  resguardar(pasta, guarda, ARQUIVOS);
  const anexosNovos = gravacao.anexos.map(({ arquivo }) => arquivo);
  gravarArquivo(join(pasta, DIARIO), serializar({ pasta: guarda, anexosNovos, em: agoraIso() }));
  try {
    gravar(pasta, join(pasta, guarda), gravacao);
    rmSync(join(pasta, DIARIO));
  } catch (erro) {
    recuperar(pasta);
    throw erro;
  }
  return guarda;
}

/** Everything is written and read back before the first data file changes, so a full disk changes none. */
function gravar(pasta: string, guarda: string, { colecoes, anexos, auditoria }: Gravacao): void {
  mkdirSync(join(guarda, PREPARO), { mode: 0o700 });
  const novas = ALTERADAS.filter((nome) => colecoes[nome]).map(
    (nome) => [COLECOES[nome].arquivo, colecoes[nome]] as const,
  );
  for (const [nome, valor] of novas) {
    const conteudo = Buffer.from(serializar(valor));
    gravarArquivo(join(guarda, PREPARO, nome), conteudo);
    conferir(join(guarda, PREPARO, nome), conteudo, `Falha de reconciliação em ${nome}`);
  }
  if (anexos.length) mkdirSync(join(pasta, PASTA_ANEXOS), { recursive: true, mode: 0o700 });
  for (const { arquivo, bytes } of anexos) {
    criarArquivo(join(pasta, PASTA_ANEXOS, arquivo), bytes);
    conferir(join(pasta, PASTA_ANEXOS, arquivo), bytes, 'Anexo divergente após gravar');
  }
  criarArquivo(join(guarda, AUDITORIA), serializar(auditoria));
  for (const [nome] of novas) renameSync(join(guarda, PREPARO, nome), join(pasta, nome));
  rmSync(join(guarda, PREPARO), { recursive: true });
}

const criarArquivo = (arquivo: string, conteudo: string | Uint8Array): void =>
  writeFileSync(arquivo, conteudo, { flag: 'wx', mode: 0o600, flush: true });

function conferir(arquivo: string, conteudo: Buffer, falha: string): void {
  if (!readFileSync(arquivo).equals(conteudo)) throw new Error(falha);
}

/**
 * Takes an interrupted import back: the data files are as before it, its attachments gone. For the start of the core,
 * before anything reads the store.
 */
export function recuperar(pasta: string): { restaurado: boolean } {
  if (!existsSync(join(pasta, DIARIO))) return { restaurado: false };
  const { guarda, anexosNovos } = lerDiario(pasta);
  // No import took place, so nothing may say that it did. The prepared files go first: the disk may be full.
  for (const nome of [PREPARO, AUDITORIA]) rmSync(join(pasta, guarda, nome), { recursive: true, force: true });
  restaurar(pasta, guarda, ARQUIVOS);
  for (const nome of anexosNovos.map(String)) {
    if (!nomeGuardadoValido(nome.toLowerCase())) throw new Error('Anexo inseguro no registro de recuperação');
    rmSync(join(pasta, PASTA_ANEXOS, nome), { force: true });
  }
  rmSync(join(pasta, DIARIO));
  return { restaurado: true };
}

function lerDiario(pasta: string): { guarda: string; anexosNovos: readonly unknown[] } {
  let diario: Record<string, unknown> | undefined;
  try {
    diario = comoRegistro(lerJson(join(pasta, DIARIO)));
  } catch {
    // Not JSON: refused below like any other journal that names no folder.
  }
  const guarda = typeof diario?.pasta === 'string' ? relative(pasta, resolve(pasta, diario.pasta)) : '';
  const dentro = guarda && !isAbsolute(guarda) && guarda.split(sep)[0] !== '..';
  if (!dentro || !statSync(join(pasta, guarda), { throwIfNoEntry: false })?.isDirectory()) {
    throw new Error('Marcador de recuperação de migração inválido');
  }
  return { guarda, anexosNovos: Array.isArray(diario?.anexosNovos) ? diario.anexosNovos : [] };
}
