/*
 * Pins down how clienteInformado chooses: a document that is filled in decides by itself, and a
 * name counts only without one and when a single client bears it, whatever its accents, case or
 * spacing.
 */
import { expect, test } from 'vitest';
import type { Cliente } from '../../shared/store/clientes.js';
import { clienteInformado } from './cliente-informado.js';

/**
 * Two clients share a name on purpose, and one of them has no document.
 */
const clientes = [
  { id: 'marta', nome: 'Marta Oliveira', documento: '52998224725' },
  { id: 'jose-pai', nome: 'José Ramos', documento: '11144477735' },
  { id: 'jose-filho', nome: 'José Ramos', documento: '' },
] as Cliente[];

test.each([
  ['marta oliveira ', '', 'marta'],
  ['Márta  Oliveira', '', 'marta'],
  ['Marta Oliveira Lima', '', undefined],
  ['José Ramos', '', undefined], // two people
  ['José Ramos', '111.444.777-35', 'jose-pai'],
  ['Marta Oliveira', '123.456.789-09', undefined], // the name, but another person's document
  ['Outro nome', '52998224725', 'marta'],
])('"%s" with the document "%s" is %s', (nome, documento, id) =>
  expect(clienteInformado(clientes, nome, documento)?.id).toBe(id),
);
