import { accessSync, constants, mkdirSync, mkdtempSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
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

/** The browser doesn't start without a temporary folder, and a setting may name one that is gone. */
export function garantirTemporaria(): void {
  const propria = join(pastaDeExecucao(), 'temporaria');
  const pasta = [tmpdir(), '/tmp'].find(aceitaGravacoes);
  if (pasta === tmpdir()) return;
  if (!pasta) mkdirSync(propria, { recursive: true, mode: 0o700 });
  for (const nome of ['TMPDIR', 'TEMP', 'TMP']) process.env[nome] = pasta ?? propria;
}

function aceitaGravacoes(pasta: string): boolean {
  try {
    accessSync(pasta, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/** A folder that is to go with this process. */
export const novaPastaPassageira = (nome: string): string =>
  mkdtempSync(join(tmpdir(), `vestorin-${nome}-${process.pid}-`));

/** Removes one whose browser has ended. Helpers of the browser may still write there for a moment. */
export const apagarPassageira = (pasta: string): Promise<void> =>
  rm(pasta, { recursive: true, force: true, maxRetries: 10 }).catch(() => undefined);

/** Removes the folders of processes that were killed: not every system ever empties its temporary folder. */
export async function limparPassageiras(): Promise<void> {
  for (const nome of await readdir(tmpdir())) {
    const [, processo] = /^vestorin-[a-z]+-(\d+)-\w{6}$/.exec(nome) ?? [];
    if (processo && !existe(Number(processo))) await apagarPassageira(join(tmpdir(), nome));
  }
}

function existe(processo: number): boolean {
  try {
    return process.kill(processo, 0);
  } catch (erro) {
    return (erro as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}
