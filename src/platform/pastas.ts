import { homedir } from 'node:os';
import { join } from 'node:path';

/** The folder in which the operating system keeps the data of the user's applications. */
export function pastaDeAplicativos(ambiente = process.env, sistema: NodeJS.Platform = process.platform): string {
  const casa = ambiente.HOME || homedir();
  if (sistema === 'win32') return ambiente.APPDATA || join(homedir(), 'AppData', 'Roaming');
  if (sistema === 'darwin') return join(casa, 'Library', 'Application Support');
  // The XDG rules ignore a relative folder.
  return ambiente.XDG_CONFIG_HOME?.startsWith('/') ? ambiente.XDG_CONFIG_HOME : join(casa, '.config');
}

/** The browser's own folder lies beside the data folder, whose copies and backups it has no place in. */
export const pastaDeExecucao = (ambiente = process.env, sistema: NodeJS.Platform = process.platform): string =>
  join(pastaDeAplicativos(ambiente, sistema), 'Vestorin Janelas');
