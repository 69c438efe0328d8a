/*
 * Checks when a reminder counts as due at one moment, and when it still counts as open since the
 * last look. Both tables lay a few changes over one sample event and ask whether the list that
 * comes back holds exactly that event. Moments carry no time zone, so they are read as local time,
 * like the event's own hours.
 */
import { expect, test } from 'vitest';
import type { EventoAgenda } from '../../../shared/store/cadastros.js';
import { VestorinLembretes } from './lembretes.js';

const { devidos, abertos } = VestorinLembretes;
/**
 * Unchanged, it starts at 10:00 with a lead of 15 minutes, so its window runs from 09:45 to 10:05,
 * both ends included.
 */
const evento = (mais: Partial<EventoAgenda> = {}) =>
  ({ id: 'a', situacao: 'Agendado', inicio: '2025-06-11T10:00', lembreteMinutos: '15', ...mais }) as EventoAgenda;
const em = (momento: string) => new Date(`2025-06-${momento}`);

// A row holds the changes, the moments asked about and one answer for each moment. A lead of 10
// minutes is not among the offered ones, so that event is not due even at its start.
test.each([
  [{}, ['11T09:44:59', '11T09:45', '11T10:05', '11T10:05:01'], [false, true, true, false]],
  [{ lembreteMinutos: undefined }, ['11T09:44:59', '11T09:45'], [false, true]],
  [{ lembreteMinutos: '0' }, ['11T09:59:59', '11T10:00'], [false, true]],
  [{ lembreteMinutos: '1440' }, ['10T09:59', '10T10:00'], [false, true]],
  [{ lembreteMinutos: '10' }, ['11T10:00'], [false]],
  [{ situacao: 'Cancelado' }, ['11T10:00'], [false]],
  [{ inicio: '' }, ['11T10:00'], [false]],
  // A deadline can be met until midnight, and one that runs for days until the last of them.
  [{ tipo: 'Prazo' }, ['11T09:44', '11T17:00', '12T00:01'], [false, true, false]],
  [{ tipo: 'Prazo', fim: '2025-06-20T10:00' }, ['11T10:00', '20T09:44', '20T23:59'], [false, false, true]],
  // Nobody is there a quarter of an hour before midnight.
  [{ tipo: 'Prazo', fim: '2025-06-20T23:59' }, ['19T23:59', '20T08:44', '20T08:45'], [false, false, true]],
  [{ tipo: 'Prazo', fim: '2025-06-21T00:00' }, ['20T08:45', '21T00:01'], [true, false]],
])('an event with %j is due at %j: %j', (mais, momentos, esperado) => {
  expect(momentos.map((momento) => devidos([evento(mais)], em(momento)).length === 1)).toEqual(esperado);
});

// The two times are the last look and the present. A look at 09:50 lies before the window's end at
// 10:05, so the reminder is still open four days later; a look at 10:06 settles it.
test.each([
  ['nobody has looked since', '11T09:00', '15T08:00', {}, true],
  ['somebody looked while it was due', '11T09:50', '15T08:00', {}, true],
  ['its time has not come', '11T09:00', '11T09:44', {}, false],
  ['somebody looked after it', '11T10:06', '15T08:00', {}, false],
  ['it was made within its own lead time', '11T09:00', '11T12:00', { atualizadoEm: '2025-06-11T09:50' }, true],
  ['it was entered after the fact', '11T09:00', '15T08:00', { atualizadoEm: '2025-06-12T09:00' }, false],
])('a reminder is open: %s', (_nome, desde, agora, mais, aberto) => {
  expect(abertos([evento(mais)], em(desde).getTime(), em(agora)).length === 1).toBe(aberto);
  expect(devidos(undefined)).toEqual([]);
});
