/*
 * Checks where application data goes on each system, and how temporary folders are named, cleared
 * and replaced when missing. The clearing test works in the real temporary folder and relies on
 * the process number inside each folder's name.
 */
import { existsSync, mkdirSync, rmdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import {
  garantirTemporaria,
  limparPassageiras,
  novaPastaPassageira,
  pastaDeAplicativos,
  pastaDeExecucao,
} from './pastas.js';

test.each([
  ['linux', { HOME: '/home/ana' }, '/home/ana/.config'],
  ['linux', { HOME: '/home/ana', XDG_CONFIG_HOME: '/dados/ana' }, '/dados/ana'],
  ['linux', { HOME: '/home/ana', XDG_CONFIG_HOME: 'dados' }, '/home/ana/.config'],
  ['darwin', { HOME: '/Users/ana' }, '/Users/ana/Library/Application Support'],
  ['win32', { HOME: '/c/ana', APPDATA: 'C:\\Users\\ana\\AppData\\Roaming' }, 'C:\\Users\\ana\\AppData\\Roaming'],
] as const)('applications of %s with %o', (sistema, ambiente, pasta) => {
  expect(pastaDeAplicativos(ambiente, sistema)).toBe(pasta);
  expect(pastaDeExecucao(ambiente, sistema)).toBe(`${pasta}/Vestorin Janelas`);
});

test('a start clears what killed processes have left in the temporary folder, and nothing of living ones', async () => {
  // Carries this test's own process number, which is alive, so the clearing must spare it.
  const viva = novaPastaPassageira('tribunais');
  // No system gives a process so high a number.
  const morta = join(tmpdir(), 'vestorin-tribunais-2000000000-abcdef');
  mkdirSync(join(morta, 'Default'), { recursive: true });
  await limparPassageiras();
  expect([existsSync(viva), existsSync(morta)]).toEqual([true, false]);
});

test('a temporary folder that is gone is no reason not to open', () => {
  // All three names are set because Node reads different ones on different systems.
  for (const nome of ['TMPDIR', 'TEMP', 'TMP']) vi.stubEnv(nome, join(tmpdir(), 'ausente'));
  garantirTemporaria();
  // Which fails where there is none.
  rmdirSync(novaPastaPassageira('impressao'));
  // Also undoes what `garantirTemporaria` wrote to these variables, since the values from before
  // the first stub come back.
  vi.unstubAllEnvs();
});
