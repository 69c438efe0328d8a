/*
 * Checks the figures behind the financial charts with a fixed clock, so that no expectation
 * depends on the day of the run. Small factories build entries from the few fields that extrair
 * and separar read, and tables of cases go through extrair, niceMax and tick. The last test sends
 * one mixed list through separar and looks at both the groups and their sums.
 */
import { expect, test } from 'vitest';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { VestorinGraficos } from './graficos-financeiros.js';
import { VestorinPrevisoes } from './previsoes-financeiras.js';

const { extrair, niceMax, tick } = VestorinGraficos;
/**
 * Without a zone this is local time, and intervalo reads local months, so the current month is
 * March 2026 wherever the tests run.
 */
const agora = new Date('2026-03-15T12:00:00');
const hoje = '2026-03-15';

/**
 * The cast lets an entry carry only the fields under test; outros comes last and can add a
 * settlement date or override a field.
 */
const lancamento = (tipo: string, situacao: string, vencimento: string, valor = 10, outros = {}) =>
  ({ tipo, situacao, vencimento, valor, ...outros }) as LancamentoFinanceiro;
const aReceber = (vencimento: string) => lancamento('Receita', 'Pendente', vencimento);
const recebida = (vencimento: string) => lancamento('Receita', 'Recebido', vencimento);

// The expected columns are first label, last label, number of labels and income. In the first case
// the window is October to March, so the September entry is left out and the total is 10, not 20.
// From 2024-01 to 2026-12 the months differ by 35 and stay months; one month more makes 36, which
// turns the labels into the four years 2024 to 2027.
test.each([
  ['the six months until now', [recebida('2025-09-30'), recebida('2025-10-01')], {}, '2025-10', '2026-03', 6, 10],
  ['at least six months from now', [aReceber('2026-05-01')], { futuro: true }, '2026-03', '2026-08', 6, 10],
  ['up to the last instalment', [aReceber('2027-01-31')], { futuro: true }, '2026-03', '2027-01', 11, 10],
  ['six months without anything', [], { futuro: true }, '2026-03', '2026-08', 6, 0],
  ['36 months', [], { inicio: '2024-01-01', fim: '2026-12-31' }, '2024-01', '2026-12', 36, 0],
  ['37 months as years', [recebida('2027-01-31')], { inicio: '2024-01-01', fim: '2027-01-31' }, '2024', '2027', 4, 10],
  ['an open end', [recebida('2026-01-10')], { inicio: '2025-12-01' }, '2025-12', '2026-01', 2, 10],
  ['an open end without anything', [], { inicio: '2025-12-01' }, '2025-12', '2025-12', 1, 0],
  ['an open start', [recebida('2025-11-10')], { fim: '2026-01-31' }, '2025-11', '2026-01', 3, 10],
])('the chart shows %s', (_nome, lancamentos, opcoes, primeiro, ultimo, quantos, total) => {
  const { labels, totais, semDados } = extrair(lancamentos, { agora, ...opcoes });
  expect([labels[0]?.id, labels.at(-1)?.id, labels.length]).toEqual([primeiro, ultimo, quantos]);
  expect([totais.receitas, semDados]).toEqual([total, total === 0]);
});

test('only what was settled on a real day is in the chart, in the month in which it was settled', () => {
  // The 100 was due in January but settled in February, and counts there. The 40 has no settlement
  // date and goes by its due date. The other three drop out: 30 February isn't a day, an expense
  // can't be Recebido, and an empty situation isn't settled.
  const { labels, quantidadeRegistros } = extrair(
    [
      lancamento('Receita', 'Recebido', '2026-01-20', 100, { dataLiquidacao: '2026-02-03' }),
      lancamento('Despesa', 'Pago', '2026-02-20', 40),
      lancamento('Receita', 'Recebido', '2026-02-20', 1, { dataLiquidacao: '2026-02-30' }),
      lancamento('Despesa', 'Recebido', '2026-02-20'),
      lancamento('Receita', '', '2026-02-20'),
    ],
    { agora, quantidade: 2 },
  );
  expect(labels).toMatchObject([
    { id: '2026-02', rotulo: 'fev. de 26', receitas: 100, despesas: 40 },
    { id: '2026-03', receitas: 0, despesas: 0 },
  ]);
  expect(quantidadeRegistros).toBe(2);
});

// For 2600 the power of ten is 1000 and the ratio 2.6, so the next step is 5 and the top 5000. For
// 99 the ratio 9.9 is above 5 and falls through to 10.
test.each([
  [-1, 1],
  [0.03, 0.05],
  [99, 100],
  [1000, 1000],
  [1234, 2000],
  [2500, 2500],
  [2600, 5000],
])('the axis for %d ends at %d', (valor, topo) => expect(niceMax(valor)).toBeCloseTo(topo, 10));

test.each([
  [0, 'R$ 0'],
  [999, 'R$ 999'],
  [1000, 'R$ 1 mil'],
  [12_345, 'R$ 12,3 mil'],
  [1_500_000, 'R$ 1,5 mi'],
])('%d is written %s beside the axis', (valor, texto) => expect(tick(valor)).toBe(texto));

test('late, to come, settled and undated entries are told apart, each instalment by itself', () => {
  const comId = (id: string, ...resto: Parameters<typeof lancamento>) => ({ ...lancamento(...resto), id });
  const { atrasados, futuros, realizados, semVencimento, ...somas } = VestorinPrevisoes.separar(
    [
      comId('hoje', 'Receita', 'Pendente', hoje, 3),
      comId('ontem', 'Despesa', 'Pendente', '2026-03-14', 5),
      comId('antes', 'Receita', 'Pendente', '2026-03-01', 7),
      comId('antes', 'Receita', 'Pendente', '2026-03-01', 7),
      comId('sem data', 'Receita', 'Pendente', ''),
      comId('31 de abril', 'Receita', 'Pendente', '2026-04-31'),
      comId('sem situação', 'Receita', '', '2026-03-02', 11),
      comId('paga', 'Despesa', 'Pago', '2026-03-02'),
      comId('paga antes', 'Despesa', 'Pago', '2026-03-02', 10, { dataLiquidacao: '2026-02-28' }),
      comId('de graça', 'Despesa', 'Pago', '2026-03-02', 0),
      null,
    ],
    { hoje, inicio: '2026-03-01' },
  );
  const ids = [atrasados, futuros, realizados, semVencimento].map((lista) => lista.map(({ id }) => id));
  // An entry due today is still to come. The late ones are in order of due date, not of input, and
  // the repeated id appears once. The one paid on 28 February is before the period, though it was
  // due within it.
  expect(ids).toEqual([['antes', 'sem situação', 'ontem'], ['hoje'], ['paga'], ['sem data', '31 de abril']]);
  // The late income is 7 + 11: the repeated 7 counts once, and an empty situation counts as
  // pending.
  expect(somas).toEqual({ receberAtrasado: 18, pagarAtrasado: 5, receberFuturo: 3, pagarFuturo: 0 });
});
