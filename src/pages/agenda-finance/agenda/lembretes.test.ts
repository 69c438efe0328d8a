import { expect, test } from 'vitest';
import type { EventoAgenda } from '../../../shared/store/cadastros.js';
import { VestorinLembretes } from './lembretes.js';

const { devidos, perdidos } = VestorinLembretes;
const evento = (mais: Partial<EventoAgenda> = {}) =>
  ({ id: 'a', situacao: 'Agendado', inicio: '2025-06-11T10:00', lembreteMinutos: '15', ...mais }) as EventoAgenda;
const em = (momento: string) => new Date(`2025-06-${momento}`);

test.each([
  [{}, ['11T09:44:59', '11T09:45', '11T10:05', '11T10:05:01'], [false, true, true, false]],
  [{ lembreteMinutos: undefined }, ['11T09:44:59', '11T09:45'], [false, true]],
  [{ lembreteMinutos: '0' }, ['11T09:59:59', '11T10:00'], [false, true]],
  [{ lembreteMinutos: '1440' }, ['10T09:59', '10T10:00'], [false, true]],
  [{ lembreteMinutos: '10' }, ['11T10:00'], [false]],
  [{ situacao: 'Cancelado' }, ['11T10:00'], [false]],
  [{ inicio: '' }, ['11T10:00'], [false]],
])('an event with %j is due at %j: %j', (mais, momentos, esperado) => {
  expect(momentos.map((momento) => devidos([evento(mais)], em(momento)).length === 1)).toEqual(esperado);
});

test('a reminder is missed when its whole time passed unseen', () => {
  const perdeu = (de: string, ate: string) => perdidos([evento()], em(de), em(ate)).length === 1;
  expect(perdeu('11T09:00', '11T10:06')).toBe(true);
  expect(perdeu('11T09:50', '11T12:00')).toBe(false);
  expect(perdeu('11T09:00', '11T10:05')).toBe(false);
  expect(perdeu('11T10:06', '11T12:00')).toBe(false);
  expect(devidos(undefined)).toEqual([]);
});
