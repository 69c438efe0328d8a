/*
 * Pins calcularJudicial to dates worked out beforehand, then to the warnings and refusals it must
 * give, and checks the plain arithmetic of calcular beside it. The last test draws thousands of
 * random requests and calendars and compares each result with riscarDias, which reaches the date
 * by a separate route over a ready list of days. It runs in three time zones, because a date
 * handled in local time could slip by a day. All draws come from one seed, so they repeat from run
 * to run as long as the order of calls stays the same.
 */
import { afterAll, expect, test } from 'vitest';
import { contarDias } from '../../../testing/dias-contados.js';
import type { CalendarioJudicial, EntradaPrazoJudicial } from '../../shared/agenda-finance/prazos.js';
import { calcularJudicial } from './prazo-judicial.js';
import { calcular } from './simulacao.js';

const FORO = { tribunal: 'TJRJ', unidade: 'Comarca da Capital' };
/**
 * mais is spread last, so it can replace any default. With no regime or evento given, the
 * calculation falls back to working days and a confirmed starting day.
 */
const pedir = (inicio: string, dias: number, mais: Partial<EntradaPrazoJudicial> = {}) => ({
  ...FORO,
  inicio,
  dias,
  ...mais,
});
/**
 * Counts as reviewed as it stands, with a source, a reviewer and confirmed coverage, so a test
 * names just what differs.
 */
const calendario = (ano: number, dias: Partial<CalendarioJudicial>): CalendarioJudicial => ({
  ...FORO,
  ano,
  fonteUrl: 'https://www.tjrj.jus.br/',
  ato: 'Ato 1',
  revisor: 'Helena Prado',
  coberturaConfirmada: true,
  feriados: [],
  suspensoes: [],
  id: String(ano),
  conferidoEm: '2025-01-02T12:00:00.000Z',
  versao: 1,
  ...dias,
});

const [FIM_DE_SEMANA, NACIONAL, RECESSO, FERIADO, SUSPENSAO] = [
  'Fim de semana',
  'Feriado nacional',
  'Suspensão de 20/12 a 20/01 (CPC, art. 220)',
  'Feriado judicial informado para a unidade',
  'Suspensão informada do tribunal/unidade',
];
const suspenso = (...periodos: [string, string][]) =>
  calendario(2025, { suspensoes: periodos.map(([inicio, fim]) => ({ inicio, fim, motivo: '' })) });

// In the first row the count starts after Friday 6 June: 9 to 13 June gives 5 days, 16 to 20 gives
// 10, and 23 to 27 gives 15, so it ends on 27 June.
test.each([
  ['2025-06-06', 15, {}, [], ['2025-06-06', '2025-06-27', [FIM_DE_SEMANA]]],
  ['2024-12-20', 1, { evento: 'disponibilizacao_dje' }, [], ['2024-12-23', '2025-01-21', [FIM_DE_SEMANA, RECESSO]]],
  ['2025-03-01', 5, { evento: 'publicacao_dje' }, [], ['2025-03-03', '2025-03-10', [FIM_DE_SEMANA]]],
  ['2025-12-15', 15, {}, [], ['2025-12-15', '2026-02-04', [FIM_DE_SEMANA, RECESSO]]],
  ['2025-06-06', 2, { regime: 'corridos_especiais' }, [], ['2025-06-06', '2025-06-09', [FIM_DE_SEMANA]]],
  // Whatever calendars there are, no court sits on a national holiday, and nothing is published.
  ['2027-04-20', 1, { evento: 'publicacao_dje' }, [], ['2027-04-20', '2027-04-22', [NACIONAL]]],
  ['2026-09-04', 1, { evento: 'disponibilizacao_dje' }, [], ['2026-09-08', '2026-09-09', [FIM_DE_SEMANA, NACIONAL]]],
  ['2027-04-19', 2, { regime: 'corridos_especiais' }, [], ['2027-04-19', '2027-04-22', [NACIONAL]]],
  [
    '2025-06-05',
    1,
    { evento: 'disponibilizacao_dje' },
    [calendario(2025, { feriados: ['2025-06-06'] })],
    ['2025-06-09', '2025-06-10', [FERIADO, FIM_DE_SEMANA]],
  ],
  // A suspension doesn't keep the gazette from being published.
  [
    '2025-06-05',
    1,
    { evento: 'disponibilizacao_dje', unidade: 'COMARCA da capital' },
    [suspenso(['2025-06-06', '2025-06-06'], ['2025-06-09', '2025-06-10'])],
    ['2025-06-06', '2025-06-11', [FIM_DE_SEMANA, SUSPENSAO]],
  ],
] as const)('%s, %i days, %j', (inicio, dias, mais, calendarios, [termoInicial, vencimento, motivosIgnorados]) => {
  // The list of reasons must match whole and in order: a reason stands where the count first met
  // it.
  expect(calcularJudicial(pedir(inicio, dias, mais), calendarios)).toMatchObject({
    termoInicial,
    vencimento,
    motivosIgnorados,
  });
});

test('a preview says what it rests on and what is left to check', () => {
  // 13 December 2025 is a Saturday, so the count starts from Monday the 15th. The 16th to the 19th
  // give four days and the fifth falls on 21 January 2026, after the recess, which is why two
  // years are consulted.
  const entrada = pedir('2025-12-13', 5);
  // The cast gets past a type that admits only true. The 2026 calendar is there but unconfirmed,
  // so its year must still be reported as unchecked.
  const semConferencia = calendario(2026, { coberturaConfirmada: undefined as unknown as true });
  const { alertas, ...previa } = calcularJudicial(entrada, [calendario(2025, {}), semConferencia]);
  expect(previa).toMatchObject({
    publicacao: null,
    anosConsultados: [2025, 2026],
    anosSemCalendario: [2026],
    calendarioCompleto: false,
    fontes: [{ ano: 2025, ato: 'Ato 1', revisor: 'Helena Prado', versao: 1 }],
    estado: 'PREVIA_PENDENTE_CONFERENCIA',
  });
  expect(alertas.map((alerta) => alerta.split(' ').slice(0, 3).join(' '))).toEqual([
    'Confira os feriados',
    'Confira a data',
    'A data informada',
    'É uma estimativa:',
  ]);
  // Two running days from Thursday 5 June end on Saturday the 7th, and the end moves two more days
  // to Monday the 9th.
  expect(calcularJudicial(pedir('2025-06-05', 2, { regime: 'corridos_especiais' })).prorrogacaoDias).toBe(2);
  // Published is what was made available on the day before.
  expect(calcularJudicial(pedir('2026-09-04', 1, { evento: 'disponibilizacao_dje' })).publicacao).toBe('2026-09-08');
  const penal = calcularJudicial(pedir('2026-12-16', 10, { regime: 'corridos_especiais' }));
  expect(penal.alertas.join(' ')).toContain('CPP, art. 798-A');
  // A restored calendar may have lost its lists.
  const restaurado = { ...FORO, ano: 2025 } as CalendarioJudicial;
  expect(calcularJudicial(entrada, [restaurado]).anosSemCalendario).toEqual([2025, 2026]);
});

test.each([
  [{ inicio: '2025-6-6' }, 'Informe uma data válida'],
  [{ inicio: '2025-02-29' }, 'Informe uma data válida'],
  [{ dias: 731 }, 'Informe um prazo de 1 a 730 dias'],
  [{ dias: 1.5 }, 'Informe um prazo de 1 a 730 dias'],
  [{ regime: 'corridos' }, 'Escolha como o prazo é contado'],
  [{ evento: 'intimacao' }, 'Escolha a partir de quando o prazo é contado'],
  [{ regime: 'corridos_especiais', evento: 'publicacao_dje' }, 'informe o dia em que o prazo começa'],
  [{ tribunal: 'TJ/RJ' }, 'Informe o tribunal e a comarca'],
  [{ unidade: ' a ' }, 'Informe o tribunal e a comarca'],
])('refuses %j', (mudanca, recusa) => {
  // toThrow looks for the text inside the message, so the table may hold just part of it.
  expect(() => calcularJudicial({ ...pedir('2025-06-06', 15), ...mudanca })).toThrow(recusa);
});

test('plain arithmetic counts over the days that it is given', () => {
  const entrada = { inicio: '2025-06-06', dias: '10', feriados: ['2025-06-09', '2025-06-09'] };
  // The repeated holiday is skipped once but reported as two. From 10 to 13 June there are 4 days,
  // by the 20th there are 9, and Monday the 23rd is the tenth.
  expect(calcular(entrada)).toMatchObject({ vencimento: '2025-06-23', contados: 10, feriadosInformados: 2 });
  expect(calcular({ ...entrada, tipo: 'corridos' }).vencimento).toBe('2025-06-16');
  expect(() => calcular({ ...entrada, dias: 0 })).toThrow('Informe de 1 a 3650 dias');
  expect(() => calcular({ ...entrada, tipo: 'meses' })).toThrow('Escolha como o prazo é contado');
  // A default stands in for undefined but not for null, so null reaches the list check and is
  // refused.
  expect(() => calcular({ ...entrada, suspensoes: null })).toThrow('Calendário inválido');
});

const DIAS = contarDias(2029);
/**
 * Turns a date into its position in DIAS, where moving on by one day is adding 1.
 */
const INDICES = new Map(DIAS.map(({ data }, indice) => [data, indice]));
let semente = 7;
const sortear = (ate: number): number => {
  // A Lehmer generator: the first step gives 7 * 48271 = 337897. The products stay well below
  // 2^53, so the arithmetic is exact.
  semente = (semente * 48_271) % 2_147_483_647;
  return semente % ate;
};
/**
 * Adds 0 to 364 to the position of 1 January, so 31 December of a leap year is not drawn.
 */
const sortearDia = (ano: number): number => INDICES.get(`${ano}-01-01`)! + sortear(365);

const calendariosSorteados = (): CalendarioJudicial[] =>
  [2023, 2024, 2025, 2026, 2027, 2028].map((ano) => {
    const inicio = sortearDia(ano);
    const fim = Math.min(inicio + sortear(40), DIAS.length - 1);
    const feriados = Array.from({ length: sortear(25) }, () => DIAS[sortearDia(ano)]!.data);
    return calendario(ano, {
      feriados,
      suspensoes: [{ inicio: DIAS[inicio]!.data, fim: DIAS[fim]!.data, motivo: '' }],
    });
  });

const FERIADOS = ['01-01', '04-21', '05-01', '09-07', '10-12', '11-02', '11-15', '11-20', '12-25'];
/**
 * Good Friday moves with Easter, so it is listed by year; drawing later years means adding to this
 * list.
 */
const SEXTAS_SANTAS = [
  '2023-04-07',
  '2024-03-29',
  '2025-04-18',
  '2026-04-03',
  '2027-03-26',
  '2028-04-14',
  '2029-03-30',
];

/** The last day of a deadline, found by crossing out days on a list. */
function riscarDias(marco: number, { dias, evento, regime }: EntradaPrazoJudicial, calendarios: CalendarioJudicial[]) {
  const uteis = regime === 'cpc_uteis';
  // With contando false it asks whether a day can be the starting day, which a suspension or the
  // recess doesn't prevent; with true, whether it can be counted or be the last day.
  const livre = (indice: number, contando: boolean): boolean => {
    const { data, semana } = DIAS[indice]!;
    // Looks up the calendar of the day's own year, so the part of a suspension that runs past 31
    // December has no effect here.
    const doAno = calendarios.find(({ ano }) => data.startsWith(String(ano)));
    if (semana === 0 || semana === 6 || doAno?.feriados.includes(data)) return false;
    const diaDoAno = data.slice(5);
    if (FERIADOS.includes(diaDoAno) || SEXTAS_SANTAS.includes(data)) return false;
    if (!contando) return true;
    // The recess wraps around the new year, so a day is inside it when either comparison holds,
    // not both.
    if (uteis && (diaDoAno >= '12-20' || diaDoAno <= '01-20')) return false;
    return !doAno?.suspensoes.some(({ inicio, fim }) => data >= inicio && data <= fim);
  };
  let dia = evento === 'disponibilizacao_dje' ? marco + 1 : marco;
  while (!livre(dia, false)) dia++;
  // livre must stay first in the condition: its ++dia moves the count on, and with !uteis in front
  // running days would stay on the same day.
  for (let faltam = Number(dias); faltam > 0; ) if (livre(++dia, true) || !uteis) faltam--;
  // Changes nothing for working days, whose last counted day is already free; running days are
  // pushed past closed ones.
  while (!livre(dia, true)) dia++;
  return DIAS[dia]?.data;
}

const fuso = process.env.TZ;
afterAll(() => {
  process.env.TZ = fuso;
});

test.each([
  ['America/Sao_Paulo', 180],
  ['UTC', 0],
  ['Pacific/Kiritimati', -840],
])('agrees with a count by hand over random calendars in %s', (zona, minutos) => {
  process.env.TZ = zona;
  // Makes sure that the new zone took effect. The offset is positive west of UTC, so UTC-3 gives
  // 180 and UTC+14 gives -840.
  expect(new Date(2025, 5, 1).getTimezoneOffset()).toBe(minutos);
  for (let vez = 0; vez < 2000; vez++) {
    const calendarios = calendariosSorteados();
    const marco = sortearDia(2023 + sortear(4));
    const regime = sortear(4) ? 'cpc_uteis' : 'corridos_especiais';
    const marcos = ['marco_confirmado', 'disponibilizacao_dje', 'publicacao_dje'] as const;
    // Running days are refused with a gazette date, so they are drawn with a confirmed start
    // alone.
    const evento = regime === 'cpc_uteis' ? marcos[sortear(3)]! : 'marco_confirmado';
    // One round in ten asks for up to 300 days, enough to cross a recess and a change of year; the
    // others stay within 30.
    const entrada = pedir(DIAS[marco]!.data, 1 + sortear(vez % 10 ? 30 : 300), { regime, evento });
    const { vencimento } = calcularJudicial(entrada, calendarios);
    // The request sits on both sides so that a failure shows which one gave the wrong date.
    expect([entrada, vencimento]).toEqual([entrada, riscarDias(marco, entrada, calendarios)]);
  }
});
