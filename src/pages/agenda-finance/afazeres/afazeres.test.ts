/*
 * Pins down how things to do are sorted into groups by date, kind and stage, how each group is
 * ordered, and how the copies are summed up in words. A fixed day stands in for today, so the
 * limits between groups can be tested exactly.
 */
import { expect, test, vi } from 'vitest';
import { emVista } from '../../../shared/store/tarefas.js';
import { type Afazer, agrupar, contarCopias, grupoDe } from './afazeres.js';

const HOJE = '2027-01-01';
/**
 * The id repeats the date, so the order of a group can be read from its ids.
 */
const novo = (quando: string, mais: Partial<Afazer> = {}): Afazer => ({
  id: quando,
  especie: 'Prazo',
  titulo: 'Réplica',
  sobre: [],
  quando,
  ate: quando,
  responsavel: '',
  etapa: 'a_fazer',
  abrir: async () => undefined,
  ...mais,
});
const compromisso = { especie: 'Compromisso' } as const;

// The seventh day from today, 2027-01-08, still counts as near, and the day after it doesn't. The
// last row is an appointment that began yesterday and ends tomorrow, so it belongs to today.
test.each([
  ['2026-12-31', {}, 'atrasados'],
  ['2027-01-01', {}, 'hoje'],
  ['2027-01-08', {}, 'proximos'],
  ['2027-01-09', {}, 'depois'],
  ['', {}, 'semData'],
  ['2026-12-31', { etapa: 'feito' }, 'feitos'],
  ['2026-12-31', { etapa: 'fazendo' }, 'atrasados'],
  ['2026-12-31', { copia: {} as Afazer['copia'] }, 'copiados'],
  // An hour that has passed doesn't make a day's hearing late, nor does anything else.
  ['2027-01-01T08:00', compromisso, 'hoje'],
  ['2026-12-31T14:00', compromisso, 'feitos'],
  // A deadline is one wherever it was entered.
  ['2026-12-31T09:00', { ...compromisso, tipo: 'Prazo' }, 'atrasados'],
  ['2026-12-31T14:00', { ...compromisso, ate: '2027-01-02T12:00' }, 'hoje'],
] as const)('%j, %j: %s', (quando, mais, grupo) => expect(grupoDe(novo(quando, mais), HOJE)).toBe(grupo));

test('what comes first stands first, of what is late or done the latest', () => {
  const feito = { etapa: 'feito' } as const;
  const datas = ['2027-01-05', '2027-01-02T09:00', '2027-01-02'].map((quando) => novo(quando));
  const grupos = agrupar([...datas, novo('2026-10-01', feito), novo('2026-12-01', feito)], HOJE);
  // An entry without an hour counts as due at the end of its day, which puts 09:00 before it.
  expect(grupos.proximos.map(({ id }) => id)).toEqual(['2027-01-02T09:00', '2027-01-02', '2027-01-05']);
  expect(grupos.feitos.map(({ id }) => id)).toEqual(['2026-12-01', '2026-10-01']);
  // Where not all that is late has room, yesterday's stands for it.
  expect(emVista([1, 2, 3, 4, 5], [6, 7, 8, 9, 10], 7)).toEqual([3, 4, 5, 6, 7, 8, 9]);
});

test('of what a desktop had, the next deadline is told, and stands before the old ones', () => {
  // `contarCopias` words the distance through `distancia`, which isn't given `HOJE`, so the clock
  // itself has to be set.
  vi.setSystemTime(`${HOJE}T12:00`);
  const copia = {} as Afazer['copia'];
  const copiados = ['2020-01-05', '2027-01-02', '2026-03-01', '2027-02-01'].map((dia) => novo(dia, { copia }));
  const naOrdem = agrupar(copiados, HOJE).copiados;
  expect(naOrdem.map(({ id }) => id)).toEqual(['2027-01-02', '2027-02-01', '2026-03-01', '2020-01-05']);
  expect(contarCopias(naOrdem, HOJE)).toBe('4 copiados a conferir, 1 vence amanhã');
  // Without the first, the next date is 2027-02-01. That lies beyond the seven days up to
  // 2027-01-08, so just the count remains.
  expect(contarCopias(naOrdem.slice(1), HOJE)).toBe('3 copiados a conferir');
  const comHoje = agrupar([...copiados, novo(HOJE, { copia })], HOJE).copiados;
  expect([comHoje[0]?.id, contarCopias(comHoje, HOJE)]).toEqual([HOJE, '5 copiados a conferir, 1 vence hoje']);
  const audiencia = novo('2027-01-02T14:00', { ...compromisso, copia, tipo: 'Audiência' });
  // A hearing takes place and doesn't fall due, hence “é”; a single copy isn't counted a second
  // time.
  expect(contarCopias([audiencia], HOJE)).toBe('1 copiado a conferir, é amanhã');
  vi.useRealTimers();
});
