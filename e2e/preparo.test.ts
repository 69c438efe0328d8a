/*
 * Runs a Node.js version check in a sandbox with made-up versions and platforms, then does the
 * real build several times over in a temporary folder. Modification times tell a build that was
 * skipped from one that was done again.
 */
import { existsSync, mkdirSync, readFileSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { expect, test, vi } from 'vitest';
import { novaPasta } from '../testing/pasta-de-testes.js';
import { construir } from '../tools/construir.mjs';

const PRIMEIRO_PASSO = join(import.meta.dirname, '..', 'tools', 'exigir-node.cjs');

test.each([
  ['10.24.1', 'linux', 'e este computador tem o 10.24.1'],
  ['20.18.0', 'win32', 'e este computador tem o 20.18.0'],
  ['20.19.0', 'win32', undefined],
  ['24.0.0', 'linux', undefined],
  ['24.13.1', 'win32', 'não apaga arquivos em pastas com acento'],
  ['24.14.0', 'win32', undefined],
])('Node.js %s on %s', (node, platform, recado) => {
  const [error, exit] = [vi.fn(), vi.fn()];
  const mundo = {
    require: createRequire(PRIMEIRO_PASSO),
    process: { versions: { node }, platform, exit },
    console: { error },
  };
  // Apart from the language's own globals the script sees only the names in mundo. Its exit is a
  // mock that returns, so the test process lives on and whatever follows the call in the script
  // still runs.
  runInNewContext(readFileSync(PRIMEIRO_PASSO, 'utf8'), mundo);
  expect(exit.mock.calls).toEqual(recado ? [[1]] : []);
  if (recado) expect(error.mock.calls[0]![0]).toContain(recado);
});

test('a build is used as it is until something has changed, and clears away what an interrupted one left', async () => {
  const destino = join(novaPasta(), 'aplicativo');
  const programa = join(destino, 'vestorin.js');
  const sobra = `${destino}.4194305`;
  mkdirSync(sobra);
  await construir({ destino });
  expect(existsSync(sobra)).toBe(false);
  const { mtimeMs } = statSync(programa);
  await construir({ destino });
  expect(statSync(programa).mtimeMs).toBe(mtimeMs);
  // Another option counts as a change, so this time the file must be written anew.
  await construir({ destino, empacotado: true });
  expect(statSync(programa).mtimeMs).not.toBe(mtimeMs);
});
