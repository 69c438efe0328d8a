/*
 * Checks the figures of the portfolio with small hand-made entries and lawsuits whose sums can be
 * followed by hand. A fixed day stands for today, so the ages don't move with the clock. The
 * builders below fill in the fields that the rules read, and each test passes their entries to a
 * function of VestorinFinanceiroAnalise, with porCategoria and porArea tried on the same kind of
 * data. The last part covers atualizarDebito: one full account, then single rules, then the input
 * it refuses.
 */
import { expect, test } from 'vitest';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { porArea, porCategoria } from '../financeiro/composicao-financeira.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

const { aging, indicadores, dre, porCliente, carteiraProcessos, atualizarDebito } = VestorinFinanceiroAnalise;
const hoje = '2026-03-15';

type Campos = Partial<LancamentoFinanceiro>;
/**
 * The cast lets a test name just the fields it is about; a field left out is undefined, and an
 * entry with no situacao counts as pending in these tests.
 */
const receita = (valor: number, campos: Campos = {}) => ({ tipo: 'Receita', valor, ...campos }) as LancamentoFinanceiro;
const despesa = (valor: number, campos: Campos = {}) => ({ tipo: 'Despesa', valor, ...campos }) as LancamentoFinanceiro;
/**
 * Due on the day it was settled, hence on time, unless campos says otherwise: it is spread last
 * and wins.
 */
const recebida = (valor: number, dataLiquidacao: string, campos: Campos = {}) =>
  receita(valor, { situacao: 'Recebido', dataLiquidacao, vencimento: dataLiquidacao, ...campos });

// The dates sit on the edges of the buckets. From 13 February to 15 March are 30 days and from the
// 12th 31; from 15 December they are 90 and from the 14th 91. What is due today isn't late yet.
test.each([
  ['2026-03-16', 'A vencer'],
  [hoje, 'A vencer'],
  ['2026-03-14', '1 a 30 dias'],
  ['2026-02-13', '1 a 30 dias'],
  ['2026-02-12', '31 a 60 dias'],
  ['2025-12-15', '61 a 90 dias'],
  ['2025-12-14', 'Mais de 90 dias'],
])('what was due on %s stands under "%s"', (vencimento, faixa) => {
  // The same date goes in once as income and once as an expense, with different amounts, so a
  // mix-up of the two sides would show.
  const { receber, pagar } = aging([receita(10.1, { vencimento }), despesa(20.2, { vencimento })], hoje);
  // Keeps the buckets that got something, so that the comparison also proves the other four empty.
  const achadas = [receber, pagar].map((faixas) => faixas.filter(({ quantidade }) => quantidade));
  expect(achadas).toEqual([[{ faixa, quantidade: 1, valor: 10.1 }], [{ faixa, quantidade: 1, valor: 20.2 }]]);
});

test('settled and cancelled entries have no age, and those without a due date are only counted', () => {
  const { receber, semVencimento } = aging(
    [
      recebida(1, '2026-01-01'),
      receita(1, { situacao: 'Cancelado', vencimento: hoje }),
      despesa(1, { vencimento: '' }),
    ],
    hoje,
  );
  // The settled and the cancelled entry must leave no trace here; the expense without a due date
  // shows up in semVencimento alone.
  expect(receber.every(({ quantidade }) => quantidade === 0)).toBe(true);
  expect(semVencimento).toBe(1);
});

// The period is February. The receipt of 31 January falls outside it, the expense marked
// "Recebido" counts neither as paid nor as pending, and the paid expense without a settlement date
// is placed by its due date.
test('indicators: what was settled counts in the period, what is pending always', () => {
  const lancamentos = [
    recebida(100.1, '2026-02-13', { vencimento: '2026-02-10' }),
    recebida(200.2, '2026-02-20'),
    recebida(999, '2026-01-31'),
    despesa(50, { situacao: 'Pago', vencimento: '2026-02-05' }),
    despesa(70, { situacao: 'Recebido', vencimento: '2026-02-05' }),
    receita(40, { vencimento: '2025-01-01' }),
    receita(60, { situacao: 'Pendente', vencimento: hoje }),
    receita(10, { situacao: 'Pendente', vencimento: '' }),
    despesa(30, { situacao: 'Pendente', vencimento: '2025-01-01' }),
    receita(5000, { situacao: 'Cancelado', vencimento: '2026-02-10' }),
  ];
  // Received are 100.10 and 200.20, the first three days late, hence a punctuality of 50 and an
  // average ticket of 150.15. Overdue is 40, and 40 / (40 + 300.30) gives 11.8 %. The projected
  // balance is 250.30 + 110 - 30 = 330.30.
  expect(indicadores(lancamentos, { hoje, inicio: '2026-02-01', fim: '2026-02-28' })).toEqual({
    receitaRealizada: 300.3,
    despesaRealizada: 50,
    resultado: 250.3,
    margem: 83.3,
    ticketMedio: 150.15,
    inadimplencia: 11.8,
    atrasoMedioDias: 3,
    pontualidade: 50,
    aReceber: 110,
    vencidoReceber: 40,
    aPagar: 30,
    saldoProjetado: 330.3,
  });
  // Without entries the ratios that have nothing to divide by are null, which tells "no data" from
  // a real zero; the default rate is 0 instead.
  expect(indicadores(undefined, { hoje })).toMatchObject({ margem: null, pontualidade: null, inadimplencia: 0 });
  // A loss of one cent on 100 is -0.01 %, which rounds to zero. toBe tells 0 from -0, so the
  // margin must come out as plain 0.
  const porUmCentavo = [recebida(100, hoje), despesa(100.01, { situacao: 'Pago', vencimento: hoje })];
  expect(indicadores(porUmCentavo, { hoje }).margem).toBe(0);
});

// The name "__proto__" would be lost if it were assigned as a key of a plain object. The received
// 7 has no date at all and so belongs to no month.
test('the monthly statement adds whole cents by category; any name is a category', () => {
  const { linhas, total, categoriasReceita } = dre([
    recebida(0.1, '2026-02-01', { categoria: '__proto__' }),
    recebida(0.2, '2026-02-02', { categoria: '__proto__' }),
    recebida(100, '2026-02-03'),
    despesa(10, { situacao: 'Pago', vencimento: '2026-01-31', categoria: 'Custas' }),
    receita(7, { situacao: 'Recebido' }),
  ]);
  // January had expenses only: its margin is null, for there is no income to measure the loss of
  // 10 against.
  expect(linhas.map(({ mes, margem, resultado }) => [mes, margem, resultado])).toEqual([
    ['2026-01', null, -10],
    ['2026-02', 100, 100.3],
  ]);
  // 0.1 + 0.2 must be exactly 0.3, which holds because cents are added. Within a month the
  // categories keep the order in which they came.
  expect(Object.entries(linhas[1]!.receitas)).toEqual([
    ['__proto__', 0.3],
    ['Sem categoria', 100],
  ]);
  // The list of names is sorted by character code, where "S" comes before "_".
  expect(categoriasReceita).toEqual(['Sem categoria', '__proto__']);
  expect(total).toEqual({ receitas: 100.3, despesas: 10, resultado: 90.3 });
  expect(dre([]).total).toEqual({ receitas: 0, despesas: 0, resultado: 0 });
});

// The class depends on the share received before the client. With 50, 30, 15 and 5 that share is
// 0, 0.5, 0.8 and 0.95, which gives A, A, B and C. Who paid nothing is C, even if nobody paid.
test.each([
  [[70, 20, 10], 'AAB'],
  [[50, 30, 15, 5], 'AABC'],
  [[100, 0], 'AC'],
  [[0, 0], 'CC'],
])('clients who paid %j are of the classes %s', (valores, curvas) => {
  // One lawsuit and one client for each amount, already in falling order, so the letters come out
  // in the order of the amounts.
  const processos = valores.map((_, indice) => ({ id: `p${indice}`, cliente: `Cliente ${indice}` }) as Processo);
  const lancamentos = valores.map((valor, indice) => recebida(valor, hoje, { processoId: `p${indice}` }));
  const linhas = porCliente(lancamentos, processos, { hoje });
  expect(linhas.map(({ curva }) => curva).join('')).toBe(curvas);
});

// Lawsuits a and c share clienteId 1 and become one row of 100; b has the same name but another
// link. The id "apagado" matches no lawsuit, so its expense goes to the office.
test('a client is known by its link: namesakes stay apart, and other entries belong to the office', () => {
  const processos = [
    { id: 'a', clienteId: '1', cliente: 'José Souza' },
    { id: 'b', clienteId: '2', cliente: 'José Souza' },
    { id: 'c', clienteId: '1', cliente: 'José Souza' },
  ] as Processo[];
  const linhas = porCliente(
    [
      recebida(60, hoje, { processoId: 'a' }),
      recebida(40, hoje, { processoId: 'c' }),
      receita(15, { processoId: 'b', vencimento: '2026-03-14' }),
      despesa(5, { situacao: 'Pago', vencimento: hoje, processoId: 'apagado' }),
    ],
    processos,
    { hoje },
  );
  // The last two rows both received nothing, so they keep the order in which their entries came.
  expect(linhas).toMatchObject([
    { cliente: 'José Souza', processos: 2, recebido: 100, participacao: 100 },
    { cliente: 'José Souza', processos: 1, aReceber: 15, vencido: 15 },
    { cliente: 'Administrativo / sem cliente', processos: 0, despesas: 5, resultado: -5 },
  ]);
});

// The archived lawsuit isn't active but still counts in the amounts. "Civil" and "CÍVEL" fall into
// one area, and 10 % of 10.55 is 1.055, rounded to 1.06. The probable losses make the provision of
// 100, the possible ones the contingent 500.
test('the lawsuits by risk, area and status', () => {
  const processo = (campos: Partial<Processo>) => ({ valorCausa: 0, ...campos }) as Processo;
  expect(
    carteiraProcessos([
      processo({ status: 'ARQUIVADO', area: 'Civil', valorCausa: 10.55, percentualHonorarios: 10 }),
      processo({ area: 'CÍVEL', riscoPerda: 'Provável', valorCausa: 100 }),
      processo({ area: '', riscoPerda: 'Possível', valorCausa: 500, status: 'Em andamento' }),
    ]),
  ).toMatchObject({
    total: 3,
    ativos: 2,
    valorCausa: 610.55,
    honorariosPrevistos: 1.06,
    porRisco: [
      { risco: 'Provável', quantidade: 1, valorCausa: 100 },
      { risco: 'Possível', quantidade: 1, valorCausa: 500 },
      { risco: 'Remota', quantidade: 0, valorCausa: 0 },
      { risco: 'Não classificado', quantidade: 1, valorCausa: 10.55 },
    ],
    provisaoSugerida: 100,
    passivoContingente: 500,
    porArea: [{ area: 'Sem área' }, { area: 'Civil', quantidade: 2, valorCausa: 110.55, honorariosPrevistos: 1.06 }],
    porStatus: [{ status: 'ARQUIVADO' }, { status: 'Sem situação' }, { status: 'Em andamento' }],
  });
});

test('what was settled by category and by area of law', () => {
  const processos = [
    { id: 'p', area: 'Civil' },
    { id: 'q', area: '' },
  ] as Processo[];
  // The expense carries no date, and lawsuit q has no area, which puts its 90 under
  // "Administrativo".
  const lancamentos = [
    recebida(10.1, '2026-01-10', { processoId: 'p', categoria: 'Honorários' }),
    recebida(20.2, '2026-02-10', { processoId: 'p', categoria: 'Honorários' }),
    recebida(90, '2026-02-11', { processoId: 'q' }),
    despesa(5, { situacao: 'Pago', processoId: 'p' }),
  ];
  // The larger amount comes first, although "Honorários" was met earlier.
  expect(porCategoria(dre(lancamentos).linhas, 'receitas')).toEqual([
    { nome: 'Sem categoria', valor: 90 },
    { nome: 'Honorários', valor: 30.3 },
  ]);
  expect(porArea(lancamentos, processos, {})).toEqual([
    { area: 'Civil', receitas: 30.3, despesas: 5, resultado: 25.3 },
    { area: 'Administrativo', receitas: 90, despesas: 0, resultado: 90 },
  ]);
  // With a start date the January receipt of 10.10 drops out, and so does the expense that has no
  // day to compare.
  expect(porArea(lancamentos, processos, { inicio: '2026-02-10' })[0]).toMatchObject({ receitas: 20.2, despesas: 0 });
});

/**
 * From 15 January to 14 February is no whole month but 30 days, which counts as one month of
 * interest.
 */
const DEBITO = { valor: 5, vencimento: '2024-01-15', dataCalculo: '2024-02-14' };

test('an overdue debt with correction, interest, fine and fees', () => {
  // Given out of order on purpose: December lies before the due date and February is the month of
  // the calculation, so January alone applies.
  const indices = [
    { mes: '2024-02', percentual: 0.5 },
    { mes: '2024-01', percentual: 1 },
    { mes: '2023-12', percentual: 9 },
  ];
  const taxas = { jurosMensal: 1, multaPercentual: 2, honorariosPercentual: 10 };
  // In cents: 500 × 1.01 = 505, interest 5, fine 10, fees 10 % of 505 + 5 = 51, in total 571.
  expect(atualizarDebito({ ...DEBITO, indices, ...taxas })).toEqual({
    valorOriginal: 5,
    fatorCorrecao: 1.01,
    mesesCorrigidos: 1,
    correcao: 0.05,
    valorCorrigido: 5.05,
    diasAtraso: 30,
    atraso: { meses: 0, dias: 30 },
    juros: 0.05,
    multa: 0.1,
    honorarios: 0.51,
    total: 5.71,
    memoria: [{ mes: '2024-01', percentual: 1 }],
    semIndice: [],
  });
  // On the due date itself there is neither interest nor correction: 5 + 0.10 of fine + 0.50 of
  // fees.
  expect(atualizarDebito({ ...DEBITO, dataCalculo: DEBITO.vencimento, ...taxas }).total).toBe(5.6);
});

/**
 * Two whole months and 27 days late, so 2.9 months of interest: 1 % a month on 1100 makes 31.90.
 */
const MIL = { valor: 1000, vencimento: '2026-10-05', dataCalculo: '2027-01-01' };

test.each([
  ['fees are taken on the debt, not on its fine', { multaPercentual: 10, honorariosPercentual: 10 }, { total: 1200 }],
  ['1 % a month makes 12 % a year', { vencimento: '2026-01-01', jurosMensal: 1 }, { juros: 120, diasAtraso: 365 }],
  [
    'a month from its last day ends on the next one',
    { vencimento: '2026-01-31', dataCalculo: '2026-03-01', jurosMensal: 3 },
    { atraso: { meses: 1, dias: 1 }, juros: 31 },
  ],
  [
    'months that the index has not told yet are named',
    { indices: [{ mes: '2026-10', percentual: 1 }] },
    { correcao: 10, semIndice: ['2026-11', '2026-12'] },
  ],
  ['nothing is told of any month yet', { indices: [] }, { total: 1000, semIndice: ['2026-10', '2026-11', '2026-12'] }],
  [
    'interest is on what the debt has become',
    { indices: [{ mes: '2026-10', percentual: 10 }], jurosMensal: 1 },
    { valorCorrigido: 1100, juros: 31.9 },
  ],
  [
    'falling months count, but never below what was owed',
    {
      indices: [
        { mes: '2026-10', percentual: 1 },
        { mes: '2026-11', percentual: -3 },
      ],
      multaPercentual: 2,
    },
    { correcao: 0, fatorCorrecao: 0.9797, total: 1020 },
  ],
  ['within one month no index counts', { vencimento: '2027-01-01', indices: [] }, { semIndice: [] }],
])('a debt: %s', (_regra, campos, esperado) => {
  // Interest is switched off unless a case sets it, because atualizarDebito takes 1 % when none is
  // given.
  expect(atualizarDebito({ ...MIL, jurosMensal: 0, ...campos })).toMatchObject(esperado);
});

// The second case is wrong in two ways, which fixes the order of the checks: the amount before the
// dates. NaN has to be refused too, though no comparison with it is true.
test.each([
  [{ valor: 0 }, 'Informe um valor maior que zero.'],
  [{ valor: Number.NaN, vencimento: '' }, 'Informe um valor maior que zero.'],
  [{ vencimento: '' }, 'O cálculo vai até uma data depois do vencimento.'],
  [{ dataCalculo: '2024-01-14' }, 'O cálculo vai até uma data depois do vencimento.'],
  [{ jurosMensal: 20.01 }, 'Confira os juros: de 0 a 20%.'],
  [{ multaPercentual: -1 }, 'Confira a multa: de 0 a 100%.'],
  [{ honorariosPercentual: Number.NaN }, 'Confira os honorários: de 0 a 100%.'],
])('a debt with %j is refused', (campos, recusa) => {
  expect(() => atualizarDebito({ ...DEBITO, ...campos })).toThrow(recusa);
});
