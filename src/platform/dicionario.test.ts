/*
 * Checks on real temporary folders that a profile without a dictionary receives a copy of the one
 * an installed browser holds.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { trazerDicionario } from './dicionario.js';

test('the dictionary of the everyday browser checks the spelling here too', () => {
  const [perfil, aplicativos] = [novaPasta(), novaPasta()];
  const copia = join(perfil, 'Dictionaries', 'pt-BR-3-0.bdic');
  const deSempre = join(aplicativos, 'chromium', 'Dictionaries');
  mkdirSync(deSempre, { recursive: true });
  // The google-chrome folder, tried first, doesn't exist here, so the search moves on to chromium.
  writeFileSync(join(deSempre, 'pt-BR-3-0.bdic'), 'palavras');
  trazerDicionario(perfil, aplicativos);
  expect(readFileSync(copia, 'utf8')).toBe('palavras');
});
