/*
 * Holds passwords, authenticator codes and e-mail checks to fixed results. The tests share no
 * state and pass the time in, so none depends on the clock.
 */
import { expect, test } from 'vitest';
import { conferirSenha, conferirTotp, emailValido, hashSenha, secretTotp, totp } from './seguranca.js';

test('a password is kept as any other program would derive it', async () => {
  // Pins cost, key length and the reading of the salt: a change to one of them would lock out
  // every stored password.
  const guardada = {
    salt: '000102030405060708090a0b0c0d0e0f1011121314151617',
    hash: 'addaa12e6018029580f68837a489f60fea8d7e33e4a0c0586d756fd55fb33f84a8af2f698a3f518778f2f6b121220c377e514b20bea45cd66a3d9843dd4668f8',
  };
  expect(await hashSenha('cartório 2027', guardada.salt)).toEqual(guardada);
  expect(await conferirSenha('cartório 2027', guardada)).toBe(true);
  for (const [senha, onde] of [
    ['cartorio 2027', guardada],
    ['x'.repeat(257), guardada],
    [12345678, guardada],
    ['cartório 2027', { hash: guardada.hash }],
  ] as const) {
    expect(await conferirSenha(senha, onde)).toBe(false);
  }
  // 256 letters are still allowed, and 24 random bytes make 48 digits.
  expect((await hashSenha('x'.repeat(256))).salt).toMatch(/^[0-9a-f]{48}$/);
  for (const senha of ['x'.repeat(7), 'x'.repeat(257), 12345678]) {
    await expect(hashSenha(senha)).rejects.toMatchObject({ status: 400 });
  }
});

/** The examples of RFC 6238, whose last six digits count here. */
test.each([
  [1_234_567_890, '005924'],
  [1_111_111_109, '081804'],
  [20_000_000_000, '353130'],
])('the code of second %i', (segundo, codigo) => {
  const segredo = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ';
  const agora = segundo * 1_000;
  expect(totp(segredo.toLowerCase(), agora)).toBe(codigo);
  // Second 1,111,111,109 lies in step 37,037,036. A minute later it is step 37,037,038, which
  // accepts only its neighbours.
  expect([-60, -30, 0, 30, 60].map((passo) => conferirTotp(segredo, codigo, agora + passo * 1_000))).toEqual([
    false,
    true,
    true,
    true,
    false,
  ]);
  // As a number, 005924 would lose its zeros.
  for (const outro of [Number(codigo), `${codigo}0`, codigo.slice(1), '']) {
    expect(conferirTotp(segredo, outro, agora)).toBe(false);
  }
});

test('a new secret is one that an authenticator takes', () => {
  expect(secretTotp()).toMatch(/^[A-Z2-7]{32}$/);
  // Padding is not in the alphabet.
  expect(() => totp('ABC=')).toThrow('Segredo TOTP inválido');
});

// Length counts before trimming: 16 letters and 240 spaces exceed 254.
test.each([
  [' ana@prado.adv.br ', true],
  ['ana@prado', false],
  ['ana @prado.adv.br', false],
  ['ana@b@prado.adv.br', false],
  [`ana@prado.adv.br${' '.repeat(240)}`, false],
])('e-mail "%s"', (email, valido) => expect(emailValido(email)).toBe(valido));
