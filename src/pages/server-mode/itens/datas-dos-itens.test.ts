/*
 * Checks that lerMomento brings stored and typed dates into one form, and answers impossible or
 * incomplete ones with an empty string.
 */
import { expect, test } from 'vitest';
import { lerMomento } from './datas-dos-itens.js';

test.each([
  ['2027-01-05', '2027-01-05'],
  ['2027-01-12T10:00', '2027-01-12T10:00'],
  ['5/1/2027', '2027-01-05'],
  [' 12/01/2027, 9h30 ', '2027-01-12T09:30'],
  ['12/01/2027 14:00 às 15:30', '2027-01-12T14:00'],
  ['31/02/2027', ''],
  ['12/01', ''],
  ['na próxima segunda', ''],
  ['', ''],
])('%j is %j', (texto, momento) => expect(lerMomento(texto)).toBe(momento));
