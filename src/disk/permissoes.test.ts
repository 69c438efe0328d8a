/*
 * Opens a folder and a file in it to group and others, and expects `fecharAosOutros` to take just
 * those bits away.
 */
import { chmodSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { fecharAosOutros } from './permissoes.js';

test('what a copy made by hand opened to others is its owner’s alone again', () => {
  const pasta = join(novaPasta(), 'Vestorin');
  mkdirSync(pasta);
  const colecao = join(pasta, 'cadastro-clientes.json');
  writeFileSync(colecao, '[]');
  chmodSync(pasta, 0o755);
  chmodSync(colecao, 0o644);
  fecharAosOutros(pasta);
  // The owner's bits stay as they were: 0o755 becomes 0o700, and 0o644 becomes 0o600.
  expect([pasta, colecao].map((caminho) => statSync(caminho).mode & 0o777)).toEqual([0o700, 0o600]);
});
