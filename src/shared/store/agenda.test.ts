/*
 * Checks the calendar's pure functions on plain records. Two builders fill in a valid event or
 * task, each case changes only what it is about, and a fixed moment stands in for the clock, so
 * the groups don't depend on the day of the run. The expected values pin the edges: the minute an
 * event becomes late, the seventh day ahead, the last day of a deadline.
 */
import { expect, test } from 'vitest';
import { acabaEm, momentoDoEvento, moverMes, VestorinPainelAgenda } from './agenda.js';
import type { EventoAgenda, Tarefa } from './cadastros.js';

const { preparar, incluiDia, mesGrade } = VestorinPainelAgenda;

/**
 * The start doubles as the id, so two events with the same start count as one record repeated
 * unless `mais` gives another id.
 */
const evento = (inicio: string, fim: string, mais: Partial<EventoAgenda> = {}) =>
  ({ id: inicio, titulo: 'Audiência', tipo: 'Audiência', situacao: 'Agendado', inicio, fim, ...mais }) as EventoAgenda;
const tarefa = (data: string, mais: Partial<Tarefa> = {}) =>
  ({ id: data, titulo: 'Réplica', status: 'Aberto', data, hora: '', ...mais }) as Tarefa;

/**
 * Without a zone this is local time, like the text of the records. Today is then 2025-06-11 and
 * the seven days reach 2025-06-18, which still counts as `proximos`.
 */
const AGORA = new Date('2025-06-11T09:01');
const grupoDe = (registros: Parameters<typeof preparar>[0]) =>
  preparar(registros, AGORA).itens.map(({ grupo, diaLembrete }) => [grupo, diaLembrete]);

test.each([
  ['2025-06-10T09:00', '2025-06-12T18:00', 'Agendado', ['hoje', '2025-06-11']],
  ['2025-06-11T08:00', '2025-06-11T09:00', 'Agendado', ['atrasados', '2025-06-11']],
  ['2025-06-11T08:00', '2025-06-11T09:01', 'Agendado', ['hoje', '2025-06-11']],
  ['2025-06-12T08:00', '2025-06-12T09:00', 'Realizado', ['historico', '2025-06-12']],
  ['2025-06-18T08:00', '2025-06-18T09:00', 'Agendado', ['proximos', '2025-06-18']],
  // Made by hand, it may lack its end.
  ['2025-06-12T08:00', '', 'Agendado', ['proximos', '2025-06-12']],
  ['2025-06-19T08:00', '2025-06-19T09:00', 'Agendado', ['posteriores', '2025-06-19']],
])('event from %s to %s, %s', (inicio, fim, situacao, esperado) => {
  expect(grupoDe({ agenda: [evento(inicio, fim, { situacao })] })).toEqual([esperado]);
});

// Only the date makes a task late: one for 08:00 is still of today at 09:01. A finished one goes
// to `historico` however its status is spelled.
test.each([
  ['2025-06-11', { hora: '08:00' }, 'hoje'],
  ['2025-06-10', { hora: '23:00' }, 'atrasados'],
  ['2025-06-10', { status: 'Concluído' }, 'historico'],
  ['2025-06-10', { status: 'CONCLUIDO' }, 'historico'],
  ['2025-06-10', { status: 'Realizado' }, 'historico'],
  ['2025-06-12', { status: 'Em andamento' }, 'proximos'],
])('task of %s with %j', (data, mais, grupo) => {
  expect(grupoDe({ prazos: [tarefa(data, mais)] })).toEqual([[grupo, data]]);
});

test('reminders come by group, day, hour and title; impossible and repeated records are left out', () => {
  const agenda = [
    evento('2025-06-13T10:00', '2025-06-13T11:00', { titulo: 'Ônibus' }),
    evento('2025-06-13T10:00', '2025-06-13T11:00', { titulo: 'repetido' }),
    evento('2025-06-13T10:00', '2025-06-13T11:00', { id: 'outro', titulo: 'Oitiva' }),
    evento('2025-06-12T10:00', '2025-06-12T09:00'),
    evento('2025-02-30T10:00', '2025-03-02T11:00'),
    evento('2025-06-11T15:00', '2025-06-11T16:00', { titulo: 'Hoje' }),
  ];
  // The task without an hour counts as 23:59, so it follows the event at 15:00.
  const { lembretes, totais } = preparar({ agenda, prazos: [tarefa('2025-06-11'), tarefa('2025-06-01')] }, AGORA);
  expect(lembretes.map(({ titulo }) => titulo)).toEqual(['Réplica', 'Hoje', 'Réplica', 'Oitiva', 'Ônibus']);
  expect(totais).toEqual({ atrasados: 1, hoje: 2, proximos: 2 });
});

test('a month stands in whole weeks, and an event on each of its days', () => {
  const limites = (dia: string) => [mesGrade(dia).length, mesGrade(dia)[0]];
  expect(limites('2026-02-14')).toEqual([28, '2026-02-01']);
  expect(limites('2025-06-30')).toEqual([35, '2025-06-01']);
  // March 2025 begins on a Saturday: six days of February and 31 of March need six weeks.
  expect(limites('2025-03-31')).toEqual([42, '2025-02-23']);
  expect([moverMes('2025-01-31', -1), moverMes('2025-12-31', 1)]).toEqual(['2024-12-01', '2026-01-01']);
  const viagem = { dia: '2025-06-10', fim: '2025-06-12T00:30' };
  expect(['2025-06-09', '2025-06-10', '2025-06-12', '2025-06-13'].map((dia) => incluiDia(viagem, dia))).toEqual([
    false,
    true,
    true,
    false,
  ]);
});

// A span must exceed 24 hours to move the due moment to its end; exactly one day keeps the start.
// An empty end parses to NaN, which exceeds nothing, so the start holds too.
test.each([
  ['2027-01-08T09:00', '2027-01-08T10:00', '2027-01-08T09:00'],
  // The form makes it an hour long.
  ['2027-01-08T23:59', '2027-01-09T00:59', '2027-01-08T23:59'],
  ['2027-01-08T00:00', '2027-01-09T00:00', '2027-01-08T00:00'],
  ['2026-12-20T09:00', '2027-01-08T18:00', '2027-01-08T18:00'],
  ['2026-12-20T00:00', '2027-01-09T00:00', '2027-01-08T23:59'],
  ['2027-01-08T09:00', '', '2027-01-08T09:00'],
])('a deadline from %s to %s is due at %s, never a day later', (inicio, fim, momento) => {
  expect(momentoDoEvento('Prazo', inicio, fim)).toBe(momento);
  expect(momentoDoEvento('Audiência', inicio, fim)).toBe(inicio);
  expect(acabaEm({ rotulo: 'Prazo', inicio, fim })).toBe(`2027-01-08T23:59`);
});
