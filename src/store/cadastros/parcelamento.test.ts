/*
 * Checks how a total is split into dated monthly entries, and that a refused request leaves the
 * folder empty. A fresh folder for each test lets that emptiness be read straight from the
 * directory. The base entry is valid, and the refusal cases each change one field of it.
 */
import { readdirSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { listar } from './cadastros.js';
import { salvarParcelamento } from './parcelamento.js';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});
const entrada = { descricao: 'Honorários', tipo: 'Receita', valor: 1000, vencimento: '2023-12-31', parcelas: 3 };

test('the last instalment takes the remaining cents, short months their last day', () => {
  const novos = salvarParcelamento(pasta, entrada);
  expect(listar(pasta, 'financeiro')).toEqual(novos);
  // 100000 cents over 3 give 33333 each, and the last takes 33334 so that the sum is exact.
  expect(novos.map(({ valor, vencimento, numeroParcela }) => [valor, vencimento, numeroParcela])).toEqual([
    [333.33, '2023-12-31', '1'],
    [333.33, '2024-01-31', '2'],
    [333.34, '2024-02-29', '3'],
  ]);
  expect(new Set(novos.map(({ grupoId }) => grupoId)).size).toBe(1);
  expect(novos[0]).toMatchObject({ totalParcelas: '3', valorTotal: '1000' });
});

test.each([
  [{ parcelas: 25 }, 'Informe de 1 a 24 parcelas'],
  [{ parcelas: 1.5 }, 'Informe de 1 a 24 parcelas'],
  [{ valor: 0.02 }, 'Informe um valor maior que zero'],
  [{ valor: '1.000,00' }, 'Informe um valor maior que zero'],
  [{ valor: 1_000_000_000.01 }, 'Informe um valor de até 1 bilhão de reais'],
  [{ vencimento: '' }, 'Informe o primeiro vencimento'],
  [{ vencimento: '2023-02-29' }, 'Informe uma data válida'],
  [{ situacao: 'Pago' }, 'Receitas são recebidas; despesas, pagas'],
])('%o is refused and writes nothing', (mudanca, mensagem) => {
  // Against the base's 3 instalments, 0.02 is 2 cents: less than one cent each.
  expect(() => salvarParcelamento(pasta, { ...entrada, ...mudanca })).toThrow(mensagem);
  expect(readdirSync(pasta)).toEqual([]);
});
