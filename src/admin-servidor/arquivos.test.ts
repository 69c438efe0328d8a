/*
 * Checks that reading the end of a long log gives whole lines in the order they were written, and
 * an empty list before there is a log.
 */
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { abrirArquivos } from './arquivos.js';

test('of a log that has grown for years, the newest lines are read, whole', () => {
  const { anotar, ultimasNotas } = abrirArquivos(novaPasta());
  expect(ultimasNotas(500)).toEqual([]);
  // Each line takes about 300 bytes, so 500 of them need some 150,000: more than the first 64 KiB
  // read, which forces a second, larger one.
  for (let n = 1; n <= 900; n++) anotar({ n, detalhe: 'ação '.repeat(40) });
  const notas = ultimasNotas(500);
  // Of 900 entries the last 500 are 401 to 900.
  expect(notas.map(({ n }) => n)).toEqual(Array.from({ length: 500 }, (_, i) => 401 + i));
});
