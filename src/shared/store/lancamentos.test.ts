import { expect, test } from 'vitest';
import type { LancamentoFinanceiro } from './cadastros.js';
import { totaisFinanceiros } from './lancamentos.js';

test('what came in and went out again leaves nothing, not a fraction of a cent less', () => {
  const receita = { tipo: 'Receita', situacao: 'Recebido', valor: 0.3 };
  const despesas = [0.1, 0.2].map((valor) => ({ tipo: 'Despesa', situacao: 'Pago', valor }));
  const totais = totaisFinanceiros([receita, ...despesas] as LancamentoFinanceiro[]);
  expect(totais).toMatchObject({ recebido: 0.3, pago: 0.3, saldo: 0 });
});
