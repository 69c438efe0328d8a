/*
 * Pins down the stopwatch arithmetic with moments that are passed in and derived from AGORA, so no
 * result depends on when the tests run. The helper de fills in a paused, empty stopwatch, and each
 * test states just the fields it is about.
 */
import { expect, test } from 'vitest';
import { type CronometroProcesso, vestorinTimerCore } from './cronometro.js';

const { segundos, pausar, iniciar, pausarOutros, migrarLegado, formato } = vestorinTimerCore;
const AGORA = Date.parse('2025-06-11T10:00:00Z');
const de = (mais: Partial<CronometroProcesso>) =>
  ({ id: 'a', acumulado: 0, ativo: false, inicio: null, ...mais }) as CronometroProcesso;

test('a run counts from its start, over what was counted before, up to a whole day', () => {
  // Ten seconds short of a day: 5,999 ms are floored to 5 s and give 86,395, while a full minute
  // is cut off at 86,400.
  const cronometro = iniciar(de({ acumulado: 86_390 }), AGORA);
  expect([0, 5_999, 60_000].map((depois) => segundos(cronometro, AGORA + depois))).toEqual([86_390, 86_395, 86_400]);
  // A clock that was set back adds nothing, and takes nothing away from what was counted.
  expect(segundos(cronometro, AGORA - 60_000)).toBe(86_390);
  expect(pausar(cronometro, AGORA + 3_000)).toMatchObject({ acumulado: 86_393, ativo: false, inicio: null });
  expect(segundos(undefined)).toBe(0);
  expect(segundos({ acumulado: Number.NaN, ativo: true, inicio: null })).toBe(0);
});

test('starting one pauses every other at that moment', () => {
  const todos = { a: iniciar(de({}), AGORA), b: de({ id: 'b', acumulado: 7 }) };
  const depois = pausarOutros(todos, 'b', AGORA + 90_000);
  expect(depois).toEqual({ a: de({ acumulado: 90 }), b: todos.b });
  expect(todos.a.ativo).toBe(true);
});

test('the one stopwatch of former versions counts up to its last sign of life', () => {
  const legado = {
    processoId: 7,
    running: true,
    since: AGORA,
    lastBeat: AGORA + 30 * 60_000,
    elapsed: 600,
    description: 'Réplica',
  };
  // 600 s from before plus the 30 minutes up to lastBeat make 2400; the hours after it don't
  // count.
  expect(migrarLegado(legado, AGORA + 10 * 3_600_000)).toMatchObject({
    id: '7',
    acumulado: 2400,
    ativo: false,
    faturavel: true,
    categoria: 'Atividade jurídica',
    descricao: 'Réplica',
  });
  expect(migrarLegado({ ...legado, running: false })?.acumulado).toBe(600);
  expect(migrarLegado(undefined)).toBeUndefined();
});

test.each([
  [0, '00:00:00'],
  [5400.9, '01:30:00'],
  [360_061, '100:01:01'],
  [-1, '00:00:00'],
])('%s seconds read %s', (total, texto) => expect(formato(total)).toBe(texto));
