import { expect, test } from 'vitest';
import type { Controle } from '../base/erros-de-campo.js';
import { semDeixarSegredos } from './senhas.js';

test('after a refusal nothing secret is left, and the keyboard is at what has to be typed again', async () => {
  const focos: string[] = [];
  const campo = (name: string, required: boolean) =>
    ({ name, required, value: '123456', focus: () => focos.push(name) }) as unknown as Controle;
  // The password is remembered.
  const campos = [campo('senha', false), campo('codigo', true)];
  const recusar = () => Promise.reject(new Error('E-mail, senha ou código incorretos'));
  await expect(semDeixarSegredos(campos, recusar)).rejects.toThrow('código');
  // One comparison covers both halves: two emptied values, then the single recorded focus. The
  // optional password is emptied too, but doesn't get the focus.
  expect([...campos.map(({ value }) => value), ...focos]).toEqual(['', '', 'codigo']);
});
