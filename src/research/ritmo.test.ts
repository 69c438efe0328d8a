/*
 * Runs criarRitmo on a fake clock and checks at which second each request may start. The helper
 * inicios asks for many turns at once, runs the clock on and returns the rounded start times,
 * counted from its own call. Calls in one test share a ritmo, so earlier starts, rests and
 * refusals shape later results.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarRitmo, type Vez } from './ritmo.js';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance', 'Date'] }));
afterEach(() => void vi.useRealTimers());

const DJEN: Vez = { intervaloMs: 450, porMinuto: 10 };
const cabecalhos = (um: Record<string, string> = {}) => new Headers(um);

/** The seconds at which so many requests start. */
async function inicios(ritmo: ReturnType<typeof criarRitmo>, quantos: number, vez = DJEN): Promise<number[]> {
  const inicio = performance.now();
  const todos = Array.from({ length: quantos }, () =>
    ritmo.aguardar(vez).then(() => Math.round((performance.now() - inicio) / 1000)),
  );
  // These ten minutes also pass for the next call: by then the last minute's starts are out of the
  // window and a brake has grown by ten.
  await vi.advanceTimersByTimeAsync(600_000);
  return Promise.all(todos);
}

test('a minute’s requests may come at once, the next ones wait for the next minute', async () => {
  // Starts lie 450 ms apart, so the tenth comes at 4.05 s; the eleventh waits until the first is a
  // minute old.
  expect(await inicios(criarRitmo(), 12)).toEqual([0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 60, 60]);
});

test('what the host says of its limits counts', async () => {
  const ritmo = criarRitmo();
  // Half of the limit of 6 is used, so three start from second 20 and the fourth a minute after
  // the first.
  ritmo.aprender(cabecalhos({ 'x-ratelimit-limit': '6', 'x-ratelimit-remaining': '0', 'x-ratelimit-reset': '20' }));
  expect(await inicios(ritmo, 4)).toEqual([20, 20, 21, 80]);
});

test.each<Record<string, string>>([{ 'retry-after': '-12' }, {}])(
  'after a refusal everybody rests, and asks less for a while: %o',
  async (um) => {
    const ritmo = criarRitmo();
    await inicios(ritmo, 10);
    ritmo.recuar(cabecalhos(um));
    const ouvinte = vi.fn();
    // The refusal halves 10 to 5, and the minute of rest adds one: six start, then the seventh
    // waits.
    expect(await inicios(ritmo, 8, { ...DJEN, aoAguardar: ouvinte })).toEqual([60, 60, 61, 61, 62, 62, 120, 120]);
    expect(ouvinte).toHaveBeenCalledWith(60_000);
    expect(await inicios(ritmo, 10)).toEqual([0, 0, 1, 1, 2, 2, 3, 3, 4, 4]);
  },
);

test('of requests that were under way together, one that was refused counts, whatever the others bring', async () => {
  const ritmo = criarRitmo();
  await inicios(ritmo, 10);
  // Others behind the same connection have used up what there was.
  const esgotado = cabecalhos({ 'x-ratelimit-remaining': '0', 'x-ratelimit-reset': '20' });
  ritmo.aprender(esgotado);
  // Only the first refusal halves. Twice would leave 2, and 3 after the rest, instead of these
  // six.
  ritmo.recuar(cabecalhos());
  ritmo.recuar(cabecalhos());
  ritmo.aprender(esgotado);
  expect(await inicios(ritmo, 7)).toEqual([60, 60, 61, 61, 62, 62, 120]);
});

test('whoever waits before a screen passes those in no haste, who leave room for him', async () => {
  const ritmo = criarRitmo();
  const ordem: string[] = [];
  const pedir = (nome: string, semPressa: boolean) =>
    ritmo.aguardar({ ...DJEN, semPressa }).then(() => ordem.push(`${nome} ${Math.round(performance.now() / 1000)}`));
  const antes = Math.round(performance.now() / 1000);
  for (let vez = 0; vez < 8; vez++) void pedir('monitor', true);
  await vi.advanceTimersByTimeAsync(10_000);
  // Six of ten places are open to requests without haste, so this one still finds room at second
  // 10.
  void pedir('pesquisa', false);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(ordem.map((uma) => uma.split(' ')[0])).toEqual([
    ...Array(6).fill('monitor'),
    'pesquisa',
    ...Array(2).fill('monitor'),
  ]);
  expect(Number(ordem[6]!.split(' ')[1]) - antes).toBe(10);
});
