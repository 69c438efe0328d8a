/*
 * Checks notices from creation to reading, each test in an empty folder of its own. Results are
 * compared both with what the functions return and with what the collection holds afterwards.
 */
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { COLECOES } from '../colecoes.js';
import { criar, listar, marcarLida } from './avisos.js';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});

// The three may be created within the same millisecond. Their order then rests on `listar`
// reversing the list before its stable sort by time.
test('each collaborator reads the own notices, newest first', () => {
  for (const titulo of ['Primeiro', 'Segundo', 'Terceiro']) criar(pasta, { destinatarioId: 'ana', titulo });
  criar(pasta, { destinatarioId: 'bia', titulo: 'Outro' });
  expect(listar(pasta, 'ana').map(({ titulo }) => titulo)).toEqual(['Terceiro', 'Segundo', 'Primeiro']);
  expect(listar(pasta, null)).toEqual([]);
});

test('only the recipient marks a notice as read', () => {
  const { id, ...aviso } = criar(pasta, { destinatarioId: 'ana', titulo: 'Prazo' });
  expect(aviso).toMatchObject({ tipo: 'manual', mensagem: '', lida: false });
  // Somebody else's notice gives the same error as a missing one, and the next line shows that
  // nothing was written.
  expect(() => marcarLida(pasta, id, 'bia')).toThrow('Este aviso não existe mais');
  expect(COLECOES.avisos.ler(pasta)).toMatchObject([{ lida: false }]);
  expect(marcarLida(pasta, id, 'ana').lidaEm).toBeTruthy();
  expect(COLECOES.avisos.ler(pasta)).toMatchObject([{ lida: true }]);
});

// The limits are inclusive: 200 and 2000 characters pass, one more of either fails.
test.each([
  [{ titulo: 'x'.repeat(200), mensagem: 'x'.repeat(2000) }, true],
  [{ titulo: 'x'.repeat(201) }, false],
  [{ mensagem: 'x'.repeat(2001) }, false],
  [{ titulo: '' }, false],
  [{ destinatarioId: null }, false],
])('a notice with other members, case %#', (mudanca, aceito) => {
  const salvar = () => criar(pasta, { destinatarioId: 'ana', titulo: 'Prazo', ...mudanca });
  if (aceito) expect(salvar().titulo).toHaveLength(200);
  else expect(salvar).toThrow('Escolha o destinatário e escreva o assunto');
});
