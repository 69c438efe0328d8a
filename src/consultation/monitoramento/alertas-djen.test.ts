/*
 * Runs the alert box against a folder of its own per test, through the functions that register,
 * list, mark and remove, and now and then through the JSON file beneath. The two helpers vary only
 * the keys, since the key decides whether news is already known. State lives on disk between
 * calls, so the order of the steps within a test matters.
 */
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import * as caixa from './alertas-djen.js';

/**
 * The empty tipo makes registrar fall back to 'Comunicação'. An empty chave makes it hash the
 * whole record, so two of these with '' count as the same news.
 */
const novidade = (chave: string) => ({ processo: '1', tipo: '', orgao: '', data: '2027-01-10', chave });
const lote = (...chaves: readonly string[]) => ({
  acompanhamentoId: 'a',
  origem: 'OAB 1/SP',
  novidades: chaves.map(novidade),
});

test('the same news makes one alert, in one batch, in two and without a key of its own', () => {
  const pasta = novaPasta();
  expect(caixa.registrar(pasta, lote('x', 'x', 'y'))).toHaveLength(2);
  // 'y' is known from the first batch, so only the keyless one is new; sent again below, it hashes
  // to the same key and adds nothing.
  expect(caixa.registrar(pasta, lote('y', ''))).toHaveLength(1);
  expect(caixa.registrar(pasta, lote(''))).toHaveLength(0);
  expect(caixa.listar(pasta).map(({ tipo }) => tipo)).toEqual(['Comunicação', 'Comunicação', 'Comunicação']);

  const arquivo = join(pasta, 'alertas-djen.json');
  expect(statSync(arquivo).mode & 0o777).toBe(0o600);
  expect(readdirSync(pasta)).toEqual(['alertas-djen.json']);
});

test('an alert stays until it is read, and keeps the moment when it was', () => {
  const pasta = novaPasta();
  caixa.registrar(pasta, lote('x', 'y', 'z'));
  const [primeiro] = caixa.listar(pasta);
  const lido = caixa.marcarLido(pasta, primeiro!.id);
  expect(caixa.marcarLido(pasta, primeiro!.id)).toEqual(lido);
  expect(caixa.contarNaoLidos(pasta)).toBe(2);
  // A limit of 0 is raised to 1. Giving any limit also ends the rule that unread alerts come
  // whole, so one of the two is listed.
  expect(caixa.listar(pasta, { apenasNaoLidos: true, limite: 0 })).toHaveLength(1);
  // Only what was on the screen.
  const naTela = caixa.listar(pasta).map(({ id }) => id);
  caixa.registrar(pasta, lote('depois'));
  expect(caixa.marcarTodosLidos(pasta, naTela)).toEqual({ marcados: 2 });
  expect(caixa.marcarTodosLidos(pasta, naTela)).toEqual({ marcados: 0 });
  expect(caixa.contarNaoLidos(pasta)).toBe(1);
  // Somebody was interrupted.
  expect(caixa.marcarTodosLidos(pasta, naTela.slice(0, 1), false)).toEqual({ marcados: 1 });
  expect(caixa.contarNaoLidos(pasta)).toBe(2);
  caixa.remover(pasta, primeiro!.id);
  expect(() => caixa.marcarLido(pasta, primeiro!.id)).toThrow('Esta novidade não existe mais.');
});

test('a full box lets read alerts go, and never one that nobody has read', () => {
  const pasta = novaPasta();
  caixa.registrar(pasta, lote(...Array.from({ length: 2000 }, (_, indice) => `${indice}`)));
  caixa.registrar(pasta, lote('sobra'));
  expect(caixa.ler(pasta)).toHaveLength(2001);
  // With 2002 alerts the excess is 2, but this is the only read one, so it alone goes and 2001
  // unread remain above the maximum of 2000.
  caixa.marcarLido(pasta, caixa.ler(pasta)[5]!.id);
  caixa.registrar(pasta, lote('outra'));
  expect(caixa.ler(pasta)).toHaveLength(2001);
  expect(caixa.contarNaoLidos(pasta)).toBe(2001);
  expect(caixa.listar(pasta, { apenasNaoLidos: true })).toHaveLength(2001);
});

test('a lawsuit finds its own, however many came after it', () => {
  const pasta = novaPasta();
  const processo = '0001234-72.2024.8.19.0001';
  caixa.registrar(pasta, { ...lote(), novidades: [{ ...novidade('a'), processo }] });
  caixa.registrar(pasta, lote(...Array.from({ length: 1200 }, (_, indice) => `${indice}`)));
  // Without numeros the default limit of 300 would apply, and 1200 newer alerts could hide this
  // one. The filter compares digits only.
  expect(caixa.listar(pasta, { numeros: ['00012347220248190001'] })).toMatchObject([{ processo }]);
  caixa.marcarTodosLidos(
    pasta,
    caixa.ler(pasta).map(({ id }) => id),
  );
  expect(caixa.listar(pasta, { apenasLidos: true })).toHaveLength(1201);
});

test('a damaged box fails and stays as it is; one of another shape counts as empty', () => {
  const pasta = novaPasta();
  const arquivo = join(pasta, 'alertas-djen.json');
  writeFileSync(arquivo, '[{"id":');
  expect(() => caixa.contarNaoLidos(pasta)).toThrow('O arquivo alertas-djen.json está danificado.');
  expect(() => caixa.registrar(pasta, lote('x'))).toThrow('O arquivo alertas-djen.json está danificado.');
  expect(readFileSync(arquivo, 'utf8')).toBe('[{"id":');
  writeFileSync(arquivo, '{"alertas":[]}');
  expect(caixa.registrar(pasta, lote('x'))).toHaveLength(1);
  // Puts a null before the stored alert by replacing the opening bracket. The null must be dropped
  // on reading, or taking its chave would throw; 'x' is still known, so only 'y' is new.
  writeFileSync(arquivo, `[null,${readFileSync(arquivo, 'utf8').slice(1)}`);
  expect(caixa.registrar(pasta, lote('x', 'y'))).toHaveLength(1);
});
