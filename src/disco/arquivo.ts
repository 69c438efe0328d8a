import { randomUUID } from 'node:crypto';
import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';

export interface OpcoesDeEscrita {
  /** Creates the folder chain of the target first. */
  criarPasta?: boolean;
  modo?: number;
  modoDaPasta?: number;
  /** A fixed temporary name; a leftover of that name is overwritten and stays after a failure. */
  temporario?: string;
}

/**
 * Replaces a whole file in one step: after a crash it holds the old or the new content, never a part.
 * A long content may come in pieces, which are written one after another.
 */
export function gravarArquivo(
  arquivo: string,
  conteudo: string | Uint8Array | Iterable<string | Uint8Array>,
  opcoes: OpcoesDeEscrita = {},
): void {
  if (opcoes.criarPasta) mkdirSync(dirname(arquivo), { recursive: true, mode: opcoes.modoDaPasta });
  // A name that the user chose may be as long as a name can be.
  const proprio = join(dirname(arquivo), `${basename(arquivo).slice(0, 60)}.${randomUUID()}.tmp`);
  const temporario = opcoes.temporario ?? proprio;
  try {
    const descritor = openSync(temporario, opcoes.temporario ? 'w' : 'wx', opcoes.modo ?? 0o666);
    try {
      const partes = typeof conteudo === 'string' || conteudo instanceof Uint8Array ? [conteudo] : conteudo;
      for (const parte of partes) writeFileSync(descritor, parte);
      // Without the flush a power cut can leave the new name on an empty file.
      fsyncSync(descritor);
    } finally {
      closeSync(descritor);
    }
    renameSync(temporario, arquivo);
  } catch (erro) {
    if (!opcoes.temporario) rmSync(temporario, { force: true });
    throw erro;
  }
}
