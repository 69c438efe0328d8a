/*
 * Reads and writes JSON files in a folder that is new for each test, since values are remembered
 * by path. Some tests plant text directly, as another program would, and ask the readers what they
 * make of it. Others save first, then look at the bytes or at whether the remembered value still
 * stands for the file.
 */
import fs, { readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { gravarJson, lerJson, lerLista } from './json.js';

let pasta: string;
let arquivo: string;
beforeEach(() => {
  pasta = novaPasta();
  arquivo = join(pasta, 'lista.json');
});

test('a missing file is an empty list and reading creates nothing', () => {
  expect(lerLista(arquivo)).toEqual([]);
  expect(readdirSync(pasta)).toEqual([]);
});

test('writes whole files, indented, with nothing left beside them', () => {
  gravarJson(arquivo, [{ nome: 'Márcia', vazio: undefined }]);
  expect(readFileSync(arquivo, 'utf8')).toBe('[\n  {\n    "nome": "Márcia"\n  }\n]');
  expect(readdirSync(pasta)).toEqual(['lista.json']);
  // `toStrictEqual` tells a missing member from an undefined one: the value in memory must have
  // lost `vazio` too.
  expect(lerJson(arquivo)).toStrictEqual([{ nome: 'Márcia' }]);
});

test('a file of another shape or with broken text fails and stays as it was', () => {
  // The first two parse but are no lists, the third breaks off, and the last is nested far beyond
  // the hundred levels allowed.
  for (const [texto, mensagem] of [
    ['{}', 'O arquivo lista.json está danificado.'],
    ['null', 'O arquivo lista.json está danificado.'],
    ['[{"nome":', 'O arquivo lista.json está danificado.'],
    ['['.repeat(10_000) + ']'.repeat(10_000), 'O arquivo lista.json está danificado.'],
  ] as const) {
    writeFileSync(arquivo, texto);
    expect(() => lerLista(arquivo)).toThrow(mensagem);
    expect(readFileSync(arquivo, 'utf8')).toBe(texto);
  }
});

test('nulls among the records are passed over and go with the next save', () => {
  writeFileSync(arquivo, '[null,{"nome":"Ana"},null]');
  const lista = lerLista(arquivo);
  expect(lista).toEqual([{ nome: 'Ana' }]);
  gravarJson(arquivo, [...lista, { nome: 'Bia' }]);
  expect(JSON.parse(readFileSync(arquivo, 'utf8'))).toEqual([{ nome: 'Ana' }, { nome: 'Bia' }]);
});

test('what a reader receives cannot be changed for the next one', () => {
  gravarJson(arquivo, [{ nome: 'Ana', dados: { uf: 'SP' } }]);
  const [ana] = lerLista<{ dados: { uf: string } }>(arquivo);
  expect(() => {
    ana!.dados.uf = 'RJ';
  }).toThrow(TypeError);
  expect(lerLista(arquivo)).toBe(lerLista(arquivo));
});

test("another writer's change is seen, also one of the same size and time", () => {
  gravarJson(arquivo, ['a']);
  const { atime, mtime } = statSync(arquivo);
  const outro = join(pasta, 'outro.json');
  // `["a"]` indented takes nine bytes, so the five of `["b"]` are filled up with spaces, which
  // JSON allows at the end.
  writeFileSync(outro, '["b"]'.padEnd(statSync(arquivo).size));
  rmSync(arquivo);
  writeFileSync(arquivo, readFileSync(outro));
  utimesSync(arquivo, atime, mtime);
  expect(lerLista(arquivo)).toEqual(['b']);
});

test('a file that takes the place of a new one while the disk is still busy with it is read', () => {
  const { fsyncSync } = fs;
  const outro = join(pasta, 'outro.json');
  // Acts only once `lista.json` has its name. The file there is then another than the one written,
  // so `gravarJson` must forget its value: remembered, `['a']` would answer for the other file.
  fs.fsyncSync = () => {
    if (readdirSync(pasta).includes('lista.json')) writeFileSync(outro, '["b"]');
    if (readdirSync(pasta).includes('outro.json')) fs.renameSync(outro, arquivo);
  };
  // Named imports of `node:fs` see a replaced function only after this call, hence the second one
  // below.
  syncBuiltinESMExports();
  try {
    gravarJson(arquivo, ['a']);
  } finally {
    fs.fsyncSync = fsyncSync;
    syncBuiltinESMExports();
  }
  expect(lerLista(arquivo)).toEqual(['b']);
});
