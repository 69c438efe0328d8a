/*
 * Follows one collection from a single old file through growth into parts, a change inside an old
 * part and a full replacement. Each stage works on what the one before left on disk, so their
 * order matters.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { colecaoEmPartes } from './colecao.js';
import { gravarJson } from './json.js';

interface Registro {
  id: number;
  texto: string;
}

test('a list in parts writes the last one alone, reads as one and is replaced whole', () => {
  const pasta = novaPasta();
  const colecao = colecaoEmPartes<Registro>('cadastro-pecas.json', 1000);
  const novo = (id: number): Registro => ({ id, texto: 'a'.repeat(400) });
  // As an earlier version left it.
  gravarJson(
    join(pasta, 'cadastro-pecas.json'),
    [0, 1, 2, 3].map((id) => novo(id)),
  );
  const antiga = statSync(join(pasta, 'cadastro-pecas.json'), { bigint: true });
  // Saves after each added record, so the list grows across parts one write at a time.
  for (let id = 4; id < 14; id++) colecao.gravar(pasta, [...colecao.ler(pasta), novo(id)]);
  const ids = () => colecao.ler(pasta).map(({ id }) => id);
  expect(ids()).toEqual(Array.from({ length: 14 }, (_, id) => id));
  // Compares identity: two reads with no write between give the same array, so callers build a new
  // list instead of changing it.
  expect(colecao.ler(pasta)).toBe(colecao.ler(pasta));
  // A file replaced through a temporary one gets a new inode number; the same number shows that
  // the old file was never rewritten.
  expect(statSync(join(pasta, 'cadastro-pecas.json'), { bigint: true }).ino).toBe(antiga.ino);
  const partes = colecao.partes(pasta);
  // The old file keeps its four records and counts as the first part; the ten added ones take four
  // files in the folder.
  expect(partes).toHaveLength(5);
  expect(readdirSync(join(pasta, 'cadastro-pecas'))).toHaveLength(4);

  // A change within an old part writes that one.
  const antes = partes.map((parte) => readFileSync(join(pasta, parte), 'utf8'));
  colecao.gravar(
    pasta,
    colecao.ler(pasta).map((registro) => (registro.id === 5 ? { ...registro, texto: 'b' } : registro)),
  );
  const mudaram = partes.filter((parte, i) => readFileSync(join(pasta, parte), 'utf8') !== antes[i]);
  // Record 5 was the second one added after the old file's 0 to 3, so it lies in the second part.
  expect(mudaram).toEqual([partes[1]]);
  expect(colecao.ler(pasta)[5]).toEqual({ id: 5, texto: 'b' });
  // Replaced as a whole, it keeps nothing of what any part had.
  const novas = colecao.repartir(pasta, [{ id: 99, texto: 'c' }]);
  // Parts left without records are still listed, as empty, so none keeps its old content.
  expect(partes.map((parte) => novas.get(parte))).toEqual([[{ id: 99, texto: 'c' }], [], [], [], []]);
});
