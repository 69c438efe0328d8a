/*
 * Runs the local account through creation, sign-in, lockout, password change and a damaged file,
 * on real files in a new folder for each test. The count of failures is kept in the module's
 * memory by e-mail alone, not by folder, so it outlives a test. Tests that fail on purpose with
 * the owner's address therefore end with a successful sign-in, which clears it.
 */
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { alterarSenha, autenticar, criar, status } from './conta-local.js';

const EMAIL = 'ana@escritorio.example';
const SENHA = 'segredo da Ana';
const INCORRETOS = 'E-mail ou senha incorretos';
const AGUARDE = 'Muitas tentativas. Espere um minuto';

let pasta: string;
let arquivo: string;
beforeEach(() => {
  pasta = novaPasta();
  arquivo = join(pasta, 'acesso-local.json');
});
afterEach(() => {
  vi.useRealTimers();
});

test('the account is created once, for its owner alone to read, without the password', () => {
  expect(() => autenticar(pasta, EMAIL, SENHA)).toThrow('Crie primeiro a conta deste computador');
  expect(() => criar(pasta, '1234567', EMAIL)).toThrow('Escolha uma senha de 8 a 256 caracteres');
  expect(() => criar(pasta, 'x'.repeat(257), EMAIL)).toThrow('Escolha uma senha de 8 a 256 caracteres');
  expect(status(pasta)).toEqual({ inicializado: false, email: '' });

  criar(pasta, SENHA, EMAIL);
  expect(status(pasta)).toEqual({ inicializado: true, email: EMAIL });
  const conteudo = readFileSync(arquivo, 'utf8');
  // The salt is 32 random bytes and the hash 64 derived bytes, so in hex they take 64 and 128
  // digits.
  expect(JSON.parse(conteudo)).toEqual({
    email: EMAIL,
    salt: expect.stringMatching(/^[0-9a-f]{64}$/),
    hash: expect.stringMatching(/^[0-9a-f]{128}$/),
    algoritmo: 'scrypt-N32768',
  });
  // The mask drops the file-type bits of the mode and leaves the permissions.
  expect(statSync(arquivo).mode & 0o777).toBe(0o600);

  expect(() => criar(pasta, 'outra senha', 'outro@escritorio.example')).toThrow(
    'A conta deste computador já existe. Entre com ela',
  );
  expect(readFileSync(arquivo, 'utf8')).toBe(conteudo);
  expect(autenticar(pasta, ` ${EMAIL.toUpperCase()} `, SENHA)).toBe(true);
});

test('the fifth failure in a row locks the typed e-mail for a minute', () => {
  vi.useFakeTimers();
  criar(pasta, SENHA, EMAIL);
  const falhar = (email: string, vezes: number) => {
    for (let i = 0; i < vezes; i++) expect(() => autenticar(pasta, email, 'errada')).toThrow(INCORRETOS);
  };
  // The success between the two runs deletes the count: the owner stands at 4 failures after the
  // second run, not at 8.
  falhar(EMAIL, 4);
  autenticar(pasta, EMAIL, SENHA);
  falhar(EMAIL, 4);
  // Five failures lock this other address, while the owner's count stays at 4 and needs one more.
  falhar('anna@escritorio.example', 5);
  expect(() => autenticar(pasta, 'anna@escritorio.example', SENHA)).toThrow(AGUARDE);

  falhar(EMAIL, 1);
  // The computer's clock is set right meanwhile.
  vi.setSystemTime(Date.now() - 86_400_000);
  // The lock is measured with performance.now(), which the clock set back a day doesn't move.
  // After 59,999 ms one millisecond is left; at 60,000 the end of the lock is no longer greater
  // than the present moment, and the sign-in passes.
  vi.advanceTimersByTime(59_999);
  expect(() => autenticar(pasta, EMAIL, SENHA)).toThrow(AGUARDE);
  vi.advanceTimersByTime(1);
  expect(autenticar(pasta, EMAIL, SENHA)).toBe(true);
});

test('a new password replaces the old one, and only the current one allows it', () => {
  criar(pasta, SENHA, EMAIL);
  const { salt } = JSON.parse(readFileSync(arquivo, 'utf8'));
  // The new password's length is checked before the sign-in, so this refusal counts no failure.
  expect(() => alterarSenha(pasta, EMAIL, SENHA, 'curta')).toThrow('A nova senha tem de 8 a 256 caracteres');
  expect(() => alterarSenha(pasta, EMAIL, 'errada', 'senha nova')).toThrow(INCORRETOS);
  alterarSenha(pasta, EMAIL, SENHA, 'senha nova');
  expect(() => autenticar(pasta, EMAIL, SENHA)).toThrow(INCORRETOS);
  expect(autenticar(pasta, EMAIL, 'senha nova')).toBe(true);
  expect(JSON.parse(readFileSync(arquivo, 'utf8')).salt).not.toBe(salt);
});

test('a damaged account file says what helps, and is never taken for a missing account', () => {
  writeFileSync(arquivo, '{"email":"ana@escritorio.example"}');
  expect(status(pasta)).toEqual({ inicializado: true, email: '' });
  expect(() => autenticar(pasta, EMAIL, SENHA)).toThrow(`apague o arquivo ${arquivo}`);
  // Creation looks only at whether the file exists, so unreadable content still blocks a second
  // account.
  expect(() => criar(pasta, SENHA, EMAIL)).toThrow('A conta deste computador já existe. Entre com ela');
});
