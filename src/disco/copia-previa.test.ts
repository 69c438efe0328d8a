/*
 * Runs a guard and a late recovery on real files. One of the four names is left alone, one
 * changed, one deleted and one created after the copies are made, so the restoring loop takes a
 * different path for each.
 */
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testes/pasta-de-testes.js';
import { resguardar, restaurar } from './copia-previa.js';

test('a late recovery brings the guarded files back and throws nothing away', () => {
  const pasta = novaPasta();
  const ler = (nome: string): string => readFileSync(join(pasta, nome), 'utf8');
  const arquivos = ['igual.json', 'mudado.json', 'apagado.json', 'novo.json'];
  for (const nome of arquivos.slice(0, 3)) writeFileSync(join(pasta, nome), 'antes');
  resguardar(pasta, 'guarda', arquivos);
  // The folder already exists, so `mkdirSync` throws before the `try` whose cleanup would delete
  // the first copies.
  expect(() => resguardar(pasta, 'guarda', arquivos)).toThrow();
  // `guarda` is a folder and can't be read as a file; the listing below lacks `incompleta`, so the
  // half copy was removed.
  expect(() => resguardar(pasta, 'incompleta', ['igual.json', 'guarda'])).toThrow('EISDIR');

  writeFileSync(join(pasta, 'mudado.json'), 'trabalho');
  writeFileSync(join(pasta, 'novo.json'), 'mais trabalho');
  rmSync(join(pasta, 'apagado.json'));
  restaurar(pasta, 'guarda', arquivos);
  expect(readdirSync(pasta).sort()).toEqual(['apagado.json', 'guarda', 'igual.json', 'mudado.json']);
  expect(arquivos.slice(0, 3).map(ler)).toEqual(['antes', 'antes', 'antes']);
  const guardados = readdirSync(join(pasta, 'guarda')).map((nome) => ler(join('guarda', nome)));
  expect(guardados.sort()).toEqual(['antes', 'antes', 'antes', 'mais trabalho', 'trabalho']);
});
