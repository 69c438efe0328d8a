/*
 * Follows one folder from no address at all to an existing account, checking at each stage which
 * source of the owner's e-mail wins.
 */
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { criar } from './conta-local.js';
import { definir, obter } from './email-proprietario.js';

test('the account’s own address holds before the setting, and the setting before the one asked for', () => {
  const pasta = novaPasta();
  const configurado = ' Bia@Escritorio.example ';
  expect(obter(pasta)).toBe('');
  expect(() => definir(pasta, 'ana@escritorio')).toThrow('Confira o e-mail');

  definir(pasta, ' Ana@Escritorio.example ');
  expect(obter(pasta)).toBe('ana@escritorio.example');
  expect(obter(pasta, configurado)).toBe('bia@escritorio.example');
  // A setting that is no valid address counts as absent, so the address asked for holds again.
  expect(obter(pasta, 'bia')).toBe('ana@escritorio.example');

  criar(pasta, 'segredo da Ana', 'ana@escritorio.example');
  // From here the account's address outranks even a valid setting.
  expect(obter(pasta, configurado)).toBe('ana@escritorio.example');
  expect(() => definir(pasta, 'bia@escritorio.example')).toThrow('A conta deste computador já existe. Entre com ela');
});
