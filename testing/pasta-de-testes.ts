import { chmodSync, mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Whatever the tests leave behind lies in one temporary folder, which goes with them. */
export default function prepararPastaDeTestes(): () => Promise<void> {
  const pasta = mkdtempSync(join(tmpdir(), 'testes-'));
  // Where tests run as the administrator, the courts' browser runs as nobody and must find its folder in here.
  chmodSync(pasta, 0o755);
  for (const nome of ['TMPDIR', 'TEMP', 'TMP']) process.env[nome] = pasta;
  // A browser that is ending may still write there for a while.
  return () => rm(pasta, { recursive: true, force: true, maxRetries: 20 }).catch(() => undefined);
}

/** A new folder for a test, which needs no clearing away. */
export const novaPasta = (): string => mkdtempSync(join(tmpdir(), 'vestorin-'));
