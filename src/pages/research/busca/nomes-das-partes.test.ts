/*
 * Checks that trailing sides are cut, a parenthesis inside a name survives, and one name from two
 * lawsuits appears once.
 */
import { expect, test } from 'vitest';
import { nomesDasPartes } from './nomes-das-partes.js';

test('a client is registered by his name, without his side in the lawsuit', () => {
  const partes = ['ANA LIMA', 'Ana Lima (AUTORA) (Polo ativo)', 'Banco Um (Brasil) S.A. (Réu)'];
  expect(nomesDasPartes([{ partes }, { partes: ['ANA LIMA (Autor)'] }])).toEqual([
    'ANA LIMA',
    'Banco Um (Brasil) S.A.',
  ]);
});
