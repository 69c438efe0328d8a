/*
 * Pins down the Easter dates, the counting of business days and the input that is refused.
 */
import { expect, test } from 'vitest';
import { VestorinPrazoAproximado } from './prazo-aproximado.js';

const { calcular, pascoa } = VestorinPrazoAproximado;

test.each([
  [2024, '2024-03-31'],
  [2025, '2025-04-20'],
  [2026, '2026-04-05'],
  [2027, '2027-03-28'],
  [2038, '2038-04-25'],
])('Easter of %i', (ano, data) => expect(pascoa(ano).toISOString().slice(0, 10)).toBe(data));

// From Thursday 17 April 2025, one business day skips Good Friday, the weekend and the holiday on
// Monday 21, and ends on Tuesday 22. In December the 19th is day one, and with the recess day two
// has to wait until 21 January.
test.each([
  ['2025-04-17', 1, true, '2025-04-22'],
  ['2025-11-19', 1, true, '2025-11-21'],
  ['2025-06-06', '15', true, '2025-06-27'],
  ['2025-12-18', 2, true, '2026-01-21'],
  ['2025-12-18', 2, false, '2025-12-22'],
])('%s and %s business days, recess %s', (inicio, dias, recessoCpc, vencimento) => {
  expect(calcular(inicio, dias, { recessoCpc }).vencimento).toBe(vencimento);
});

test.each([
  ['2025-02-30', 1, 'Informe uma data válida'],
  ['', 1, 'Informe uma data válida'],
  ['0025-06-06', 1, 'Informe uma data válida'],
  ['2025-06-06', 731, 'Informe de 1 a 730 dias'],
  ['2025-06-06', '', 'Informe de 1 a 730 dias'],
  ['2025-06-06', '1.5', 'Informe de 1 a 730 dias'],
])('refuses %j and %j', (inicio, dias, recusa) => expect(() => calcular(inicio, dias)).toThrow(recusa));
