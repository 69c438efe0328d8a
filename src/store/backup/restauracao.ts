import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { gravarArquivo } from '../../disco/arquivo.js';
import { nomeGuardadoValido } from '../../disco/arquivos-guardados.js';
import { serializar } from '../../disco/json.js';
import {
  descartar,
  desfazer,
  EM_LOTE,
  ehGuarda,
  encerrar,
  lerMarcador,
  preparado,
  preparar,
  trocar,
} from '../../disco/lote.js';
import { PASTA_ANEXOS } from '../arquivos/anexos.js';
import { PASTA_COMPROVANTES } from '../arquivos/comprovantes.js';
import { PASTA_REPOSITORIO } from '../arquivos/repositorio.js';
import { TODAS } from '../colecoes.js';
import type { ConteudoBackup } from './conteudo-backup.js';
import { INDICE } from './formato-backup.js';
import type { BackupAberto } from './leitura-backup.js';

/** It exists only while a restore changes files: one that a start finds was interrupted. */
const MARCADOR = '.restauracao-em-andamento.json';

const igual = (um: string, outro: string): boolean =>
  statSync(um).size === statSync(outro, { throwIfNoEntry: false })?.size &&
  readFileSync(um).equals(readFileSync(outro));

/**
 * Puts a backup in the place of the stored data, whole or not at all. Stored files that it doesn't name stay.
 * `guardarEstado` is called when nothing can be wrong with the backup any more and nothing has changed yet.
 */
export function restaurar(
  pasta: string,
  backup: BackupAberto,
  { colecoes, guardados }: ConteudoBackup,
  guardarEstado: () => void,
): void {
  const guarda = `restauracao-${randomUUID()}`;
  try {
    const novos: string[] = [];
    for (const [arquivo, valor] of guardados) {
      const novo = preparado(pasta, guarda, arquivo);
      gravarArquivo(novo, backup.bytesDe(valor), EM_LOTE);
      // Mostly it is there already, and some program may show it.
      if (igual(novo, join(pasta, arquivo))) rmSync(novo);
      else novos.push(arquivo);
    }
    backup.conferirAteOFim();
    for (const [arquivo, valor] of colecoes) preparar(pasta, guarda, arquivo, Buffer.from(serializar(valor)));
    guardarEstado();
    trocar(pasta, {
      guarda,
      marcador: MARCADOR,
      anotacao: { guardados: novos },
      colecoes: [...colecoes.keys()],
      guardados: novos,
    });
  } catch (erro) {
    if (!recuperarRestauracao(pasta).trabalho) descartar(join(pasta, guarda));
    throw erro;
  }
  descartar(join(pasta, guarda));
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
    throw new Error('Marcador de recuperação de restauração inválido');
  }
  const colecoes = [...TODAS.map(({ arquivo }) => arquivo), INDICE];
  const comTrabalho = desfazer(pasta, { guarda, colecoes, guardados: novos, resumos });
  return { restaurado: true, trabalho: encerrar(pasta, MARCADOR, guarda, comTrabalho) };
}

const ehGuardado = (arquivo: string): boolean =>
  [PASTA_ANEXOS, PASTA_COMPROVANTES, PASTA_REPOSITORIO].includes(dirname(arquivo)) &&
  nomeGuardadoValido(basename(arquivo));
