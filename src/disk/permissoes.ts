import { chmodSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { mensagemDe } from '../shared/texto.js';

/** Leaves a folder and its files to their owner alone, whatever a copy made by hand has brought. */
export function fecharAosOutros(pasta: string): void {
  // There the user's folders are closed to others by themselves.
  if (process.platform === 'win32') return;
  const arquivos = readdirSync(pasta, { withFileTypes: true }).filter((item) => item.isFile());
  for (const caminho of [pasta, ...arquivos.map(({ name }) => join(pasta, name))]) {
    const { mode } = statSync(caminho);
    try {
      if (mode & 0o077) chmodSync(caminho, mode & 0o700);
    } catch (erro) {
      // Somebody else's file may still be read, and some memory sticks know no owners.
      console.warn('Permissões não alteradas:', mensagemDe(erro));
    }
  }
}
