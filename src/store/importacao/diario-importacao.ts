import { randomUUID } from 'node:crypto';
import { existsSync, rmSync, statSync } from 'node:fs';
import { isAbsolute, join, relative, resolve, sep } from 'node:path';
import { descarregarPasta, gravarArquivo } from '../../disco/arquivo.js';
import { nomeGuardadoValido } from '../../disco/arquivos-guardados.js';
import { lerJson, serializar } from '../../disco/json.js';
import { descartar, desfazer, preparar, trocar } from '../../disco/lote.js';
import { agoraIso } from '../../shared/datas.js';
import { comoRegistro } from '../../shared/texto.js';
import { PASTA_ANEXOS } from '../arquivos/anexos.js';
import { COLECOES } from '../colecoes.js';
import type { ArquivoNovo } from './registros-pacote.js';

/** The collections that an import may change. */
const ALTERADAS = ['processos', 'clientes', 'sequencia', 'solicitacoes', 'prazos', 'financeiro'] as const;
export const ARQUIVOS: readonly string[] = ALTERADAS.map((nome) => COLECOES[nome].arquivo);

/** It exists only while an import changes files: one that a start finds was interrupted. */
const DIARIO = '.migracao-em-andamento.json';
const AUDITORIA = 'auditoria-importacao.json';
const GUARDA = 'backup-migracao-';

interface Gravacao {
  /** The new content of those collections that change. */
  colecoes: Partial<Record<(typeof ALTERADAS)[number], unknown>>;
  anexos: readonly ArquivoNovo[];
  auditoria: object;
}

const caminhoDe = (anexo: string): string => join(PASTA_ANEXOS, anexo);

/** Writes an import whole or not at all; answers the name of the folder with the copies of what was there before. */
export function gravarImportacao(pasta: string, { colecoes, anexos, auditoria }: Gravacao): string {
  const guarda = `${GUARDA}${agoraIso().replace(/[.:]/g, '-')}-${randomUUID()}`;
  const anexosNovos = anexos.map(({ arquivo }) => arquivo);
  try {
    // Everything is on the disk before the first data file changes, so a full one changes none.
    for (const nome of ALTERADAS.filter((outra) => colecoes[outra])) {
      preparar(pasta, guarda, COLECOES[nome].arquivo, Buffer.from(serializar(colecoes[nome])));
    }
    for (const { arquivo, bytes } of anexos) preparar(pasta, guarda, caminhoDe(arquivo), bytes);
    gravarArquivo(join(pasta, guarda, AUDITORIA), serializar(auditoria), { modo: 0o600, emLote: true });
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

interface Recuperacao {
  restaurado: boolean;
  /** The folder that keeps what was done after the import had failed. */
  trabalho?: string;
}

/**
 * Takes an interrupted import back: the data files are as before it, its attachments gone. For the start of the core,
 * before anything reads the store.
 */
export function recuperar(pasta: string): Recuperacao {
  if (!existsSync(join(pasta, DIARIO))) return { restaurado: false };
  const { guarda, anexosNovos, resumos } = lerDiario(pasta);
  // No import took place, so nothing may say that it did.
  rmSync(join(pasta, guarda, AUDITORIA), { force: true });
  const seguros = anexosNovos.filter((nome) => nomeGuardadoValido(nome.toLowerCase()));
  const comTrabalho = desfazer(pasta, { guarda, colecoes: ARQUIVOS, guardados: seguros.map(caminhoDe), resumos });
  if (seguros.length < anexosNovos.length) throw new Error('Anexo inseguro no registro de recuperação');
  rmSync(join(pasta, DIARIO));
  descarregarPasta(pasta);
  if (comTrabalho) return { restaurado: true, trabalho: join(pasta, guarda) };
  if (guarda.startsWith(GUARDA)) descartar(join(pasta, guarda));
  return { restaurado: true };
}

function lerDiario(pasta: string) {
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
  const anexosNovos: unknown[] = Array.isArray(diario?.anexosNovos) ? diario.anexosNovos : [];
  return { guarda, anexosNovos: anexosNovos.map(String), resumos: comoRegistro(diario?.resumos) };
}
