/*
 * Checks that totals of money are exact and that a forecast of fees is never counted as overdue.
 */
import { expect, test } from 'vitest';
import type { LancamentoFinanceiro } from './cadastros.js';
import { filtrarFinanceiroIndicador, ORIGEM_DA_PREVISAO, totaisFinanceiros, vencido } from './lancamentos.js';

test('what came in and went out again leaves nothing, not a fraction of a cent less', () => {
  const receita = { tipo: 'Receita', situacao: 'Recebido', valor: 0.3 };
  // As floating-point numbers 0.1 + 0.2 exceeds 0.3; in cents it is 30 - 10 - 20 = 0.
  const despesas = [0.1, 0.2].map((valor) => ({ tipo: 'Despesa', situacao: 'Pago', valor }));
  const totais = totaisFinanceiros([receita, ...despesas] as LancamentoFinanceiro[]);
  expect(totais).toMatchObject({ recebido: 0.3, pago: 0.3, saldo: 0 });
});

test('a fee that may never come is late for nobody', () => {
  const devido = { tipo: 'Receita', situacao: 'Pendente', vencimento: '2026-12-31' } as LancamentoFinanceiro;
  // Only the origin differs: with it and the state Pendente, ePrevisao holds, and both checks for
  // lateness leave the entry out.
  const previsto = { ...devido, origem: ORIGEM_DA_PREVISAO };
  const atrasado = (um: LancamentoFinanceiro) => [
    vencido(um, '2027-01-02'),
    filtrarFinanceiroIndicador(um, 'Receitas vencidas', '2027-01-02'),
  ];
  expect([atrasado(devido), atrasado(previsto)]).toEqual([
    [true, true],
    [false, false],
  ]);
});
