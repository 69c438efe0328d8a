/*
 * Checks that an import which fails leaves the folder as it was, and that an interrupted one is
 * taken back from its journal. Each test gets a data folder with a current file ("agora") and a
 * backup of it ("antes"), so the content tells which of the two is in place. The recovery tests
 * write the journal by hand instead of interrupting a real import.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarImportacao, recuperar } from './diario-importacao.js';

/**
 * Must be the name that `recuperar` looks for; under another it would find no journal and report
 * nothing to restore.
 */
const DIARIO = '.migracao-em-andamento.json';
const ANEXO = '0f8fad5b-d9cb-469f-a165-70867728950e.pdf';

let raiz: string;
let pasta: string;
beforeEach(() => {
  raiz = novaPasta();
  // One level below `raiz`, so that a journal can point to a sibling folder that is still inside
  // the test's own.
  pasta = join(raiz, 'dados');
  mkdirSync(join(pasta, 'backup'), { recursive: true });
  writeFileSync(join(pasta, 'cadastro-clientes.json'), 'agora');
  writeFileSync(join(pasta, 'backup', 'cadastro-clientes.json'), 'antes');
});

const anotar = (diario: string) => writeFileSync(join(pasta, DIARIO), diario);
const clientes = () => readFileSync(join(pasta, 'cadastro-clientes.json'), 'utf8');

const anexo = { arquivo: ANEXO, bytes: Buffer.from('%PDF-') };
// A file name of 300 characters is too long for the file system, and a BigInt can't be written as
// JSON. The audit comes after the collections and attachments are prepared, so its failure leaves
// the most to clear away.
test.each([
  ['attachment', { anexos: [{ ...anexo, arquivo: 'x'.repeat(300) }] }, 'ENAMETOOLONG'],
  ['audit, the last file to write', { auditoria: { total: 1n } }, 'BigInt'],
])('an import that fails at its %s touches no data file and leaves nothing', (_, falha, mensagem) => {
  const havia = readdirSync(pasta);
  // With the time set to 0, even a rewrite with the same content would show.
  utimesSync(join(pasta, 'cadastro-clientes.json'), 0, 0);
  const colecoes = { clientes: [], processos: [] };
  const gravacao = { colecoes, anexos: [anexo], auditoria: {}, ...falha };
  expect(() => gravarImportacao(pasta, gravacao)).toThrow(mensagem);
  // Bringing a changed file back would take room that a full disk doesn't have.
  expect(statSync(join(pasta, 'cadastro-clientes.json')).mtimeMs).toBe(0);
  expect(readdirSync(pasta)).toEqual(havia);
  expect(recuperar(pasta)).toEqual({ restaurado: false });
});

test.each([
  'pela metade: {"pas',
  'null',
  '{"pasta":""}',
  '{"pasta":"."}',
  '{"pasta":"../dados-2"}',
  '{"pasta":"ausente"}',
  '{"pasta":"cadastro-clientes.json"}',
])('a journal that names no backup of this folder changes nothing: %s', (diario) => {
  // This folder exists, so "../dados-2" is refused for where it lies and not for being absent.
  mkdirSync(join(raiz, 'dados-2'));
  anotar(diario);
  expect(() => recuperar(pasta)).toThrow('O registro do que havia antes está danificado');
  expect(clientes()).toBe('agora');
  expect(existsSync(join(pasta, DIARIO))).toBe(true);
});

test('a recovery deletes only attachments, and keeps the work that it undoes', () => {
  writeFileSync(join(pasta, 'segredo.pdf'), '');
  // One valid name and one that leaves the folder: `recuperar` sets the second aside, undoes the
  // rest and only then throws. That is why the clients are back at "antes" despite the error.
  anotar(JSON.stringify({ pasta: 'backup', anexosNovos: [ANEXO, '../segredo.pdf'] }));
  expect(() => recuperar(pasta)).toThrow('O registro do que havia antes está danificado');
  expect(existsSync(join(pasta, 'segredo.pdf'))).toBe(true);
  expect(clientes()).toBe('antes');

  // The office worked on after the failed recovery; the next one comes at the next start.
  writeFileSync(join(pasta, 'cadastro-clientes.json'), 'trabalho novo');
  anotar(JSON.stringify({ pasta: 'backup', anexosNovos: [ANEXO] }));
  expect(recuperar(pasta)).toEqual({ restaurado: true, trabalho: join(pasta, 'backup') });
  expect(clientes()).toBe('antes');
  const guardados = readdirSync(join(pasta, 'backup')).map((nome) => readFileSync(join(pasta, 'backup', nome), 'utf8'));
  // Three contents mean that each recovery kept what it displaced, and that the second didn't
  // overwrite what the first had put there.
  expect(guardados.sort()).toEqual(['agora', 'antes', 'trabalho novo']);
});
