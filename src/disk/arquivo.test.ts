/*
 * Checks how often a refused rename is tried again, and what is on disk afterwards. A spy on
 * `renameSync` fails a set number of times and then does the real rename; the platform is passed
 * in, so the Windows rules run anywhere.
 */
import fs, { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { insistir, renomear } from './arquivo.js';

afterEach(() => {
  vi.restoreAllMocks();
  // Must follow the restore: it copies the original function back into the named exports that
  // `arquivo.ts` imports.
  syncBuiltinESMExports();
});

/** As if another program had the file open for as many attempts. */
function recusar(vezes: number, code: string) {
  // Taken before the spy is set, or the mock would call itself.
  const { renameSync } = fs;
  const tentativas = vi.spyOn(fs, 'renameSync').mockImplementation((de, para) => {
    // The current call is already counted, so exactly the first `vezes` calls fail.
    if (tentativas.mock.calls.length <= vezes) throw Object.assign(new Error(code), { code });
    renameSync(de, para);
  });
  syncBuiltinESMExports();
  return tentativas;
}

// Windows makes seven waits and a last attempt, so 99 refusals end after 8 calls; other codes and
// other systems get a single call.
test.each([
  ['win32', 3, 'EPERM', 4, 'novo'],
  ['win32', 99, 'EBUSY', 8, 'antigo'],
  ['win32', 99, 'ENOSPC', 1, 'antigo'],
  ['linux', 99, 'EACCES', 1, 'antigo'],
] as const)('%s, where %i attempts fail with %s', (sistema, falhas, codigo, tentativas, conteudo) => {
  const [novo, arquivo] = ['novo', 'antigo'].map((nome) => join(novaPasta(), nome)) as [string, string];
  for (const caminho of [novo, arquivo]) writeFileSync(caminho, caminho === novo ? 'novo' : 'antigo');
  const chamadas = recusar(falhas, codigo);
  const trocar = () => renomear(novo, arquivo, sistema);
  if (conteudo === 'novo') trocar();
  else expect(trocar).toThrow(codigo);
  expect(chamadas).toHaveBeenCalledTimes(tentativas);
  expect(readFileSync(arquivo, 'utf8')).toBe(conteudo);
  expect(existsSync(novo)).toBe(conteudo === 'antigo');
});

test('what a day hangs on is tried again until its time is over', () => {
  const [novo, arquivo] = ['novo', 'antigo'].map((nome) => join(novaPasta(), nome)) as [string, string];
  writeFileSync(novo, 'novo');
  recusar(10, 'EBUSY');
  // As `linux`, each call renames once, leaving all the repeating to `insistir`.
  const trocar = () => renomear(novo, arquivo, 'linux');
  // A deadline already past still allows one attempt, which uses up one of the ten refusals; the
  // next call meets the other nine, 100 ms apart.
  expect(() => insistir(trocar, performance.now() - 1, 'win32')).toThrow('EBUSY');
  insistir(trocar, performance.now() + 60_000, 'win32');
  expect(readFileSync(arquivo, 'utf8')).toBe('novo');
});
