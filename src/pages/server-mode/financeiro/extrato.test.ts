/*
 * Pins down which statement lines lerExtrato accepts, what it makes of them, and the messages of
 * its refusals.
 */
import { expect, test } from 'vitest';
import { lerExtrato } from './extrato.js';

// A dot before three digits separates thousands, so 1.234 is 123_400 centavos, while 1234.56 is
// 123_456.
test.each([
  ['2026-11-05;1234,56;receita', '2026-11-05', 123_456, 'receita'],
  ['05/11/2026; R$ 1.234,5 ; Despesa\r', '2026-11-05', 123_450, 'despesa'],
  [';1234.56', '', 123_456, 'receita'],
  ['15/12/2026; 500,00; débito', '2026-12-15', 50_000, 'despesa'],
  [';500;D', '', 50_000, 'despesa'],
  [';1.234;Crédito', '', 123_400, 'receita'],
  [';1.234;C', '', 123_400, 'receita'],
])('%j', (linha, data, valorCentavos, tipo) =>
  expect(lerExtrato(`\n${linha}\n`)).toEqual([{ data, valorCentavos, tipo }]),
);

// The leading line break puts the tested line second: blank lines count in the numbering.
test.each([
  ['2026-11-05;-10,00', 'Linha 2 do extrato: Informe um valor maior que zero.'],
  ['data;valor;tipo', 'Linha 2 do extrato: Informe uma data'],
  ['30/02/2026;1', 'Linha 2 do extrato: Informe uma data'],
  [';1.234;saldo', 'Linha 2 do extrato: “saldo” não diz se o dinheiro entrou ou saiu.'],
  ['', 'Cole ao menos uma linha'],
])('%j is refused', (linha, mensagem) => expect(() => lerExtrato(`\n${linha}`)).toThrow(mensagem));
