import { join } from 'node:path';
import { nomeGuardadoValido } from '../../disk/arquivos-guardados.js';
import type { ItemRepositorio } from '../../shared/store/arquivos.js';
import { comoRegistro } from '../../shared/texto.js';
import { PASTA_REPOSITORIO, vinculoValido } from '../arquivos/repositorio.js';

/** The tag of a backup's content. */
export const FORMATO = 'vestorin-v3-backup';

/** The index of the repository, by its path in the data folder. */
export const INDICE = join(PASTA_REPOSITORIO, 'indice.json');

/** What keeps a backup from being restored; `onde` helps whoever looks into it. */
export const danificado = (onde: string, cause?: unknown): Error =>
  new Error(`Este backup está danificado (${onde}). Use outra cópia.`, { cause });

export function itemValido(item: unknown): item is ItemRepositorio {
  const { escopo, entidadeId, id, tipo } = comoRegistro(item) ?? {};
  return (
    vinculoValido({ escopo, entidadeId }) &&
    typeof id === 'string' &&
    id.length === 36 &&
    typeof tipo === 'string' &&
    nomeGuardadoValido(id + tipo)
  );
}
