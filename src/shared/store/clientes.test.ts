/*
 * Checks how acharCliente picks a lawsuit's client from a list, by link first and by name only
 * without one.
 */
import { expect, test } from 'vitest';
import { acharCliente, type Cliente } from './clientes.js';
import type { Processo } from './processos.js';

/**
 * The index becomes the id, so Ana is '2'. The first two spellings compare as one name, which
 * makes them namesakes.
 */
const [jose, outroJose, ana] = ['José  Lima', 'jose lima ', 'Ana'].map((nome, id) => ({ id: String(id), nome }));

test.each([
  ['the linked client, whatever the name', { clienteId: '1', cliente: 'Ana' }, '1'],
  ['nobody for a lost link', { clienteId: '9', cliente: 'Ana' }, undefined],
  ['the only one of that name', { clienteId: '', cliente: 'ANA' }, '2'],
  ['none of two namesakes', { clienteId: '', cliente: 'Jose Lima' }, undefined],
  ['nobody for a lawsuit without a name', { clienteId: '', cliente: '' }, undefined],
])('takes %s', (_caso, processo, id) => {
  expect(acharCliente([jose, outroJose, ana] as Cliente[], processo as Processo)?.id).toBe(id);
});
