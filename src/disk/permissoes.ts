import { chmodSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** Leaves a folder and its files to their owner alone, whatever a copy made by hand has brought. */
export function fecharAosOutros(pasta: string): void {
  // There the user's folders are closed to others by themselves.
  if (process.platform === 'win32') return;
  const arquivos = readdirSync(pasta, { withFileTypes: true }).filter((item) => item.isFile());
  for (const caminho of [pasta, ...arquivos.map(({ name }) => join(pasta, name))]) {
    const { mode } = statSync(caminho);
    if (mode & 0o077) chmodSync(caminho, mode & 0o700);
  }
}
