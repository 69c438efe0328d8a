import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { gravarArquivo } from './arquivo.js';

/** Copies those of the data files that exist into a new folder beside them, before an operation changes them. */
export function resguardar(pasta: string, guarda: string, arquivos: readonly string[]): void {
  mkdirSync(join(pasta, guarda), { mode: 0o700 });
  try {
    for (const arquivo of arquivos) {
      const atual = join(pasta, arquivo);
      if (existsSync(atual)) gravarArquivo(join(pasta, guarda, arquivo), readFileSync(atual), { modo: 0o600 });
    }
  } catch (erro) {
    // Half a copy guards nothing, and would keep a full disk full.
    rmSync(join(pasta, guarda), { recursive: true, force: true });
    throw erro;
  }
}

/**
 * Puts the data files back as they were; one that has no copy didn't exist. A recovery may run late, after more work
 * was done: what a file holds now, if it differs, stays in the guard folder under a new name.
 */
export function restaurar(pasta: string, guarda: string, arquivos: readonly string[]): void {
  for (const arquivo of arquivos) {
    const atual = join(pasta, arquivo);
    const copia = join(pasta, guarda, arquivo);
    const antes = existsSync(copia) ? readFileSync(copia) : undefined;
    const agora = existsSync(atual) ? readFileSync(atual) : undefined;
    if (agora && antes?.equals(agora)) continue;
    if (agora) gravarArquivo(join(pasta, guarda, `${randomUUID()}-${arquivo}`), agora, { modo: 0o600 });
    if (antes) gravarArquivo(atual, antes);
    else rmSync(atual, { force: true });
  }
}
