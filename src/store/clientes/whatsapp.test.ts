/*
 * Checks the link `montar` builds: which telephones it completes or refuses, and how it trims,
 * encodes and limits the message.
 */
import { expect, test } from 'vitest';
import { montar } from './whatsapp.js';

// Ten or eleven digits get 55 in front, so the last case, with eleven, becomes 5555991203344.
test.each([
  ['(11) 97765-1020', '5511977651020'],
  ['11 3021-4400', '551130214400'],
  ['+55 (11) 97765-1020', '5511977651020'],
  // 55 is an area code too, in the south.
  ['(55) 99120-3344', '5555991203344'],
])('telefone %s', (telefone, numero) => {
  expect(montar(telefone, ' Olá, Marta & Cia.\n')).toBe(
    `https://wa.me/${numero}?text=Ol%C3%A1%2C%20Marta%20%26%20Cia.`,
  );
});

// The third has thirteen digits, a valid length, but doesn't begin with 55; the last has fourteen.
test.each([undefined, '97765-1020', '+1 (202) 555-0100 12', '+55 (11) 97765-10201'])(
  'telefone recusado: %s',
  (telefone) => expect(() => montar(telefone, 'Olá')).toThrow('Confira o telefone: DDD e número'),
);

test('mensagem de 1 a 1500 caracteres', () => {
  expect(montar('1130214400', 'a'.repeat(1500))).toMatch(/=a{1500}$/);
  for (const mensagem of [' \n', undefined, 'a'.repeat(1501)]) {
    expect(() => montar('1130214400', mensagem)).toThrow('A mensagem vai até 1.500 caracteres');
  }
});
