/*
 * Tests the office's books, their summaries and the matching of bank statements against a test
 * office, through the same functions the server exports. Each test calls livro for its office and
 * adds entries with lancar, whose defaults it overrides where they matter. The clock stands at 10
 * November 2026, and the expected dates, overdue sums and matches depend on it. Within a test the
 * order of calls counts, since later expectations build on entries that were settled or cancelled
 * before.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { escritorioNoServidor, novaPessoa } from '../../../testing/escritorio-no-servidor.js';
import { repetirLancamento } from '../../../testing/livro-caixa.js';
import { criarRegistro } from '../registros/registros.js';
import { conciliar } from './conciliacao.js';
import { criarLancamento, listarLancamentos, mudarSituacao, registrarHoras } from './livro-caixa.js';
import { resumo } from './resumo.js';
import { saudeFinanceira } from './saude-financeira.js';

// Only Date is faked, so real timers go on running. Noon UTC leaves hours on both sides before the
// calendar day changes with the time zone.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-11-10T12:00:00Z'), toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

/**
 * Gives the test office together with lancar, which enters a fee of 100 centavos as helena. What a
 * test passes is spread last and so wins over the defaults.
 */
function livro() {
  const escritorio = escritorioNoServidor();
  const { db, helena } = escritorio;
  const lancar = (dados: object) =>
    criarLancamento(db, helena.token, { natureza: 'honorario_exito', descricao: 'Êxito', valorCentavos: 100, ...dados })
      .lancamento;
  return { ...escritorio, lancar };
}

// 90 minutes are 1.5 hours, so 15 000. One minute at 30 is 0.5 and rounds up to 1. Eleven minutes
// at 150 are 27.5 on paper, but 11 / 60 is a little low as a floating-point number, so the product
// stays under 27.5 and becomes 27. Multiplying before dividing would give 28.
test.each([
  [90, 10_000, 15_000],
  [1, 30, 1],
  [11, 150, 27],
])('%i minutes at %i centavos an hour are %i', (minutos, valorHoraCentavos, valorCentavos) => {
  const { db, helena } = livro();
  expect(registrarHoras(db, helena.token, { minutos, valorHoraCentavos }).lancamento).toMatchObject({
    valorCentavos,
    minutos,
    descricao: 'Honorários por hora trabalhada',
    situacao: 'pendente',
  });
});

test('the nature decides what an entry is, and what can not be is refused', () => {
  const { db, lancar } = livro();
  // A custa is always an expense, so the tipo of the body is ignored. The next line shows that
  // despesa_reembolsavel sets the flag by itself.
  expect(lancar({ natureza: 'custa', tipo: 'receita' })).toMatchObject({ tipo: 'despesa', reembolsavel: false });
  expect(lancar({ natureza: 'despesa_reembolsavel' })).toMatchObject({ tipo: 'despesa', reembolsavel: true });
  // An empty nature counts as outro, and outro is an expense unless the body says receita, as the
  // next line does.
  expect(lancar({ natureza: '' }).tipo).toBe('despesa');
  expect(lancar({ natureza: 'outro', tipo: 'receita' }).tipo).toBe('receita');
  // Settled without a date means settled today, the faked 10 November.
  expect(lancar({ situacao: 'liquidado' })).toMatchObject({ situacao: 'liquidado', dataLiquidacao: '2026-11-10' });
  // An entry can't be born cancelled: any situation other than liquidado starts as pendente.
  expect(lancar({ situacao: 'cancelado' }).situacao).toBe('pendente');
  // toThrow looks for a part of the message, so fragments are enough. One minute at 1 centavo an
  // hour is about 0.017 and rounds to 0. An hourly rate of 10 ** 13 is accepted by itself, but 100
  // 000 minutes of it come to about 1.67 * 10 ** 16 and pass the limit. 2026-02-30 has the form of
  // a date but is on no calendar.
  for (const [dados, mensagem] of [
    [{ natureza: 'constructor' }, 'Escolha a natureza.'],
    [{ descricao: ' x ' }, 'Escreva a descrição'],
    [{ valorCentavos: 0 }, 'maior que zero'],
    [{ minutos: 1, valorHoraCentavos: 1 }, 'As horas não dão nenhum valor.'],
    [{ minutos: 100_001, valorHoraCentavos: 1 }, 'Informe os minutos trabalhados.'],
    [{ minutos: 100_000, valorHoraCentavos: 10 ** 13 }, 'grande demais'],
    [{ vencimento: '5/11/2026' }, 'Informe uma data válida'],
    [{ vencimento: '2026-02-30' }, 'Informe uma data válida'],
    [{ situacao: 'liquidado', dataLiquidacao: '2026-02-30' }, 'Informe uma data válida'],
  ] as const) {
    expect(() => lancar(dados)).toThrow(mensagem);
  }
  // The minutes are checked before the session, so even a token without a session gets the message
  // about the minutes.
  expect(() => registrarHoras(db, 'sem sessão', {})).toThrow('Informe os minutos trabalhados.');
});

test('an entry is settled, settled again and cancelled, and then stays', () => {
  const { db, escritorioId, helena, lancar } = livro();
  // Rita may edit the finances but is no manager, so she can settle and not cancel.
  const rita = novaPessoa(db, escritorioId, 'Rita', ['financeiro.editar', 'processos.visualizar']);
  const { id } = lancar({});
  const baixar = (dados = {}) => mudarSituacao(db, rita.token, id, 'liquidar', dados);
  expect(baixar()).toMatchObject({ dataLiquidacao: '2026-11-10', jaBaixado: false });
  // Settling again is allowed and moves the date; jaBaixado tells that it was settled before.
  expect(baixar({ dataLiquidacao: '2026-11-03' })).toMatchObject({ jaBaixado: true });
  expect(() => mudarSituacao(db, rita.token, id, 'cancelar')).toThrow('Só o gerente cancela lançamentos.');
  // Cancelling keeps the day of the last settlement, 3 November, as a trace.
  expect(mudarSituacao(db, helena.token, id, 'cancelar')).toMatchObject({ dataLiquidacao: '2026-11-03' });
  expect(() => mudarSituacao(db, rita.token, id, 'liquidar')).toThrow('Um lançamento cancelado não muda.');
  // A cancelled entry leaves the sums although it still has a settlement date.
  expect(resumo(db, helena.token)).toMatchObject({ receitaRecebidaCentavos: 0, porNatureza: {} });
});

test('the figures hold every entry, however old, and the list all that is still open', () => {
  const { db, helena, lancar } = livro();
  lancar({ valorCentavos: 100, vencimento: '2019-01-01' });
  lancar({ valorCentavos: 7, vencimento: '2026-11-10' });
  const pago = lancar({ situacao: 'liquidado', valorCentavos: 1, dataLiquidacao: '2026-10-31' });
  // Repeats the paid entry of 1 centavo 2 099 times, which makes 2 100 settled ones: more than the
  // short list holds.
  repetirLancamento(db, pago.id, 2_099);
  lancar({ natureza: 'despesa_reembolsavel', valorCentavos: 40 });
  // Receivable is 100 + 7 = 107, of which 100 was due in 2019; the 7 due today isn't overdue yet.
  // The projected balance is 2 100 + 107 - 40 = 2 167. The default rate fits overdue against
  // received plus overdue: 100 / 2 200 is 4.5 %.
  expect(resumo(db, helena.token)).toMatchObject({
    receitaRecebidaCentavos: 2_100,
    aReceberCentavos: 107,
    vencidoReceberCentavos: 100,
    aPagarCentavos: 40,
    aReembolsarCentavos: 40,
    saldoProjetadoCentavos: 2_167,
    inadimplencia: 4.5,
    porNatureza: { honorario_exito: { recebidoCentavos: 2_100, pendenteCentavos: 107 } },
  });
  // From November on, the payments of 31 October drop out, but what is open stays whatever its
  // date. With nothing received the rate is 100 / 100.
  expect(resumo(db, helena.token, { inicio: '2026-11-01' })).toMatchObject({
    receitaRecebidaCentavos: 0,
    aReceberCentavos: 107,
    inadimplencia: 100,
  });
  const { lancamentos } = listarLancamentos(db, helena.token);
  // Three pending entries and the latest 2 000 of the 2 100 settled ones. The full list below has
  // 3 + 2 100.
  expect(lancamentos).toHaveLength(2_003);
  // Whoever looks for an old payment gets all.
  expect(listarLancamentos(db, helena.token).cortado).toBe(true);
  expect(listarLancamentos(db, helena.token, {}, true)).toMatchObject({
    cortado: false,
    lancamentos: { length: 2_103 },
  });
  // The oldest due date comes last but isn't cut off, because the limit doesn't touch pending
  // entries.
  expect(lancamentos.at(-1)!.vencimento).toBe('2019-01-01');
  expect(listarLancamentos(db, helena.token, { natureza: 'despesa_reembolsavel' }).lancamentos).toHaveLength(1);
  // The 7 due today falls into the next 30 days and not into the overdue range. No entry belongs
  // to a lawsuit, so there is no profitability to show.
  expect(saudeFinanceira(db, helena.token)).toMatchObject({
    caixa: { recebidoCentavos: 2_100, pagoCentavos: 0, saldoRealizadoCentavos: 2_100 },
    inadimplencia: { valorCentavos: 100, quantidade: 1 },
    projecaoRecebiveis: [
      { faixa: 'Vencidos', valorCentavos: 100 },
      { faixa: 'Próximos 30 dias', valorCentavos: 7 },
    ],
    receitaPorNatureza: [{ natureza: 'Honorários de êxito', valorCentavos: 2_100 }],
    rentabilidadePorProcesso: [],
  });
});

test('nobody learns from a list, a sum or a title about lawsuits that he may not read', () => {
  const { db, escritorioId, helena, ana, beto, lancar } = livro();
  // Rita may read lawsuits in general, but the restricted one isn't open to her. Davi has no
  // permission for lawsuits at all.
  const rita = novaPessoa(db, escritorioId, 'Rita', ['financeiro.editar', 'processos.visualizar']);
  const semProcessos = novaPessoa(db, escritorioId, 'Davi', ['financeiro.editar']);
  const processo = (titulo: string, visibilidade: string) =>
    criarRegistro(db, helena.token, 'processos', { titulo, visibilidade }).id;
  // The restricted lawsuit gets a pending and a settled entry of 1 000 each, so a leak would show
  // in both the receivable and the received sums.
  const sigiloso = { processoId: processo('Sigiloso', 'restrito'), valorCentavos: 1_000 };
  const fechado = lancar(sigiloso);
  lancar({ ...sigiloso, situacao: 'liquidado', dataLiquidacao: '2026-11-05' });
  lancar({ processoId: processo('Aberto', 'escritorio'), valorCentavos: 30, situacao: 'liquidado' });
  lancar({ valorCentavos: 5 });
  // Left for Rita are the 30 of the open lawsuit and the 5 that belong to none.
  expect(listarLancamentos(db, rita.token).lancamentos).toHaveLength(2);
  expect(resumo(db, rita.token)).toMatchObject({ receitaRecebidaCentavos: 30, aReceberCentavos: 5 });
  expect(saudeFinanceira(db, rita.token)).toMatchObject({
    projecaoRecebiveis: [{ faixa: 'Sem vencimento', valorCentavos: 5 }],
    rentabilidadePorProcesso: [{ titulo: 'Aberto', receitaCentavos: 30, despesaCentavos: 0, resultadoCentavos: 30 }],
  });
  expect(saudeFinanceira(db, helena.token).rentabilidadePorProcesso).toHaveLength(2);
  const linhas = [{ data: '', valorCentavos: 1_000, tipo: 'receita' }];
  // Rita's search doesn't reach the pending 1 000, while helena's does. The settled 1 000 doesn't
  // use the line up for helena, since an undated line counts as today and that payment was on the
  // 5th.
  expect(conciliar(db, rita.token, { linhas }).conciliados).toBe(0);
  expect(conciliar(db, helena.token, { linhas }).conciliados).toBe(1);
  expect(() => mudarSituacao(db, rita.token, fechado.id, 'liquidar')).toThrow(
    'Peça ao gerente do escritório o acesso a isto',
  );

  // The summary refuses who may not read lawsuits, but a statement still matches the 5 that belong
  // to none. That line has no kind and no date, so it counts as a receita that fits any due date.
  expect(() => resumo(db, semProcessos.token)).toThrow('Seu perfil não permite consultar processos');
  expect(conciliar(db, semProcessos.token, { linhas: [{ valorCentavos: 5 }] }).conciliados).toBe(1);
  for (const { token } of [ana, beto])
    expect(() => saudeFinanceira(db, token)).toThrow('Peça ao gerente do escritório');
});

test('a statement settles what its user saw, not what stepped in for it', () => {
  const { db, helena, lancar } = livro();
  // Two entries alike in kind, amount and missing due date; Ana's was entered first and is
  // therefore the one suggested.
  const [ana, bruno] = ['Mensalidade Ana', 'Mensalidade Bruno'].map((descricao) => lancar({ descricao }).id);
  const linhas = [{ data: '2026-11-10', valorCentavos: 100, tipo: 'receita' }];
  const lancamentos = conciliar(db, helena.token, { linhas }).sugestoes.map(({ lancamentoId }) => lancamentoId);
  expect(lancamentos).toEqual([ana]);
  // Settled on the 11th, so that this payment doesn't use up the line of the 10th. Only the list
  // of seen ids then keeps Bruno's entry from being taken.
  mudarSituacao(db, helena.token, ana!, 'liquidar', { dataLiquidacao: '2026-11-11' });
  expect(conciliar(db, helena.token, { linhas, lancamentos, confirmar: true }).conciliados).toBe(0);
  const pendentes = listarLancamentos(db, helena.token, { situacao: 'pendente' }).lancamentos;
  expect(pendentes.map(({ id }) => id)).toEqual([bruno]);
});

test('a statement settles the entries of its amounts, the oldest first and each once', () => {
  const { db, escritorioId, helena, lancar } = livro();
  // Lia may only view, which is enough to search a statement but not to settle it.
  const leitora = novaPessoa(db, escritorioId, 'Lia', ['financeiro.visualizar', 'processos.visualizar']);
  const novo = (descricao: string, dados: object) => lancar({ descricao, valorCentavos: 12_345, ...dados });
  novo('primeiro', { vencimento: '2026-11-05' });
  novo('segundo', { vencimento: '2026-11-10' });
  novo('despesa', { natureza: 'custa' });
  const de = (data: string, tipo = 'receita') => ({ data, valorCentavos: 12_345, tipo });
  const achados = (linhas: readonly unknown[], outros = {}) =>
    conciliar(db, leitora.token, { linhas, ...outros }).sugestoes.map(({ descricao }) => descricao);

  // The 8th is within five days of both due dates, and age decides: the one due on the 5th goes
  // first although the 10th is nearer. The third line finds nothing left.
  expect(achados([de('2026-11-08'), de('2026-11-08'), de('2026-11-08')])).toEqual(['primeiro', 'segundo']);
  // 31 October is exactly five days before 5 November, the default tolerance; 30 October is six
  // and needs toleranciaDias to match.
  expect(achados([de('2026-10-31')])).toEqual(['primeiro']);
  expect(achados([de('2026-10-30')])).toEqual([]);
  expect(achados([de('2026-10-30')], { toleranciaDias: 6 })).toEqual(['primeiro']);
  // Six days after the 5th but one after the 10th, so the older entry is out of reach.
  expect(achados([de('2026-11-11')])).toEqual(['segundo']);
  // Only the line without a date counts: the others have an impossible date, no fields or a
  // fraction of a centavo, and are dropped without an error.
  expect(achados([de(''), de('2026-13-45'), null, 'x', { ...de(''), valorCentavos: 1.5 }])).toEqual(['primeiro']);
  // The expense has no due date, so a line from years before still fits.
  expect(achados([de('2020-01-01', 'despesa')])).toEqual(['despesa']);

  const linhas = [de('2026-11-06'), de('', 'despesa'), de('2026-12-31')];
  // Confirming needs the permission to edit. The next line shows that only true confirms; a text
  // such as 'sim' just searches.
  expect(() => conciliar(db, leitora.token, { linhas, confirmar: true })).toThrow('Peça ao gerente do escritório');
  expect(conciliar(db, leitora.token, { linhas, confirmar: 'sim' }).aplicado).toBe(false);
  expect(() => conciliar(db, helena.token, { linhas: Array(1_501).fill(null) })).toThrow('Cole no máximo 1500 linhas');
  // The line of the 6th takes primeiro and the undated one the expense; 31 December is too far
  // from what is left.
  expect(conciliar(db, helena.token, { linhas, confirmar: true })).toMatchObject({
    conciliados: 2,
    naoConciliadas: 1,
    aplicado: true,
  });
  // The undated line settled its entry today, the 10th, so it stands above the one settled on the
  // 6th.
  const liquidados = listarLancamentos(db, helena.token, { situacao: 'liquidado' }).lancamentos;
  expect(liquidados.map(({ descricao, dataLiquidacao }) => [descricao, dataLiquidacao])).toEqual([
    ['despesa', '2026-11-10'],
    ['primeiro', '2026-11-06'],
  ]);

  // The same lines once more, and a second payment of that day: the others still owe their money.
  novo('terceiro', { vencimento: '2026-11-07' });
  // The line equals primeiro in kind, amount and settlement day, so it is used up there instead of
  // paying terceiro.
  expect(conciliar(db, helena.token, { linhas: [de('2026-11-06')], confirmar: true })).toMatchObject({
    conciliados: 0,
    jaBaixadas: 1,
  });
  // The first line is used up by primeiro. The second goes to segundo, four days off but older
  // than terceiro, which is due one day after the line.
  expect(achados([de('2026-11-06'), de('2026-11-06')])).toEqual(['segundo']);
  const { baixadas } = conciliar(db, leitora.token, { linhas: [de('2026-11-06')] });
  expect(baixadas).toEqual([{ descricao: 'primeiro', valorCentavos: 12_345, dataExtrato: '2026-11-06' }]);
  // What was taken back has paid for nobody.
  mudarSituacao(db, helena.token, liquidados[1]!.id, 'cancelar');
  // With primeiro cancelled, its payment no longer uses up the line, so the line is free for
  // segundo.
  expect(achados([de('2026-11-06')])).toEqual(['segundo']);
  // A line without a date settles its entry today.
  const semData = () => conciliar(db, helena.token, { linhas: [de('')], confirmar: true }).conciliados;
  // The first call settles segundo today. The second finds that payment of today, which uses the
  // line up, so terceiro stays open.
  expect([semData(), semData()]).toEqual([1, 0]);
});
