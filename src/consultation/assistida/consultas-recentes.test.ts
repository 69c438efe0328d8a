/*
 * Checks the short memory of answers and the sharing of one call by those who ask at once. Each
 * test makes a memory of its own, so the key 'a' carries nothing from one to the next. Stubs stand
 * for the question: how often they ran, or the text they answered, shows whether a request ran by
 * itself, joined a call or was served from memory.
 */
import { expect, test, vi } from 'vitest';
import { criar } from './consultas-recentes.js';

test('an answer serves for a minute, and everybody has a copy of his own', async () => {
  let hora = 0;
  const { consultar } = criar({ agora: () => hora });
  const executar = vi.fn(async () => ({ itens: ['lido'] }));
  const [primeira, segunda] = await Promise.all([consultar('a', executar), consultar('a', executar, { forcar: true })]);
  // The value is cloned when it is stored and again for each caller, so this change shows in
  // neither the second answer nor the remembered one.
  primeira.itens.push('mudado');
  hora = 59_999;
  expect([segunda, await consultar('a', executar)]).toEqual([{ itens: ['lido'] }, { itens: ['lido'] }]);
  expect(executar).toHaveBeenCalledTimes(1);
  await consultar('a', executar, { forcar: true });
  // The forced answer was stored at 59,999. At 119,999 its age is exactly 60,000, no longer under
  // the limit, so a third run follows.
  hora += 60_000;
  await consultar('a', executar);
  expect(executar).toHaveBeenCalledTimes(3);
});

test('a clock that was a day ahead makes no answer last longer', async () => {
  vi.useFakeTimers({ now: Date.parse('2027-01-16') });
  const { consultar } = criar();
  const executar = vi.fn(async () => 'lido');
  await consultar('a', executar);
  // Only the date goes back; the default clock, performance.now, runs on and counts the minute.
  // Reckoned by the date, the age would be negative and the answer would serve for another day.
  vi.setSystemTime(Date.parse('2027-01-15'));
  vi.advanceTimersByTime(60_000);
  await consultar('a', executar);
  vi.useRealTimers();
  expect(executar).toHaveBeenCalledTimes(2);
});

test('a failure reaches all who share the call, and is not remembered', async () => {
  const { consultar } = criar();
  const falhar = vi.fn(() => Promise.reject(new Error('fora do ar')));
  const pedidos = [consultar('a', falhar), consultar('a', falhar)];
  for (const pedido of pedidos) await expect(pedido).rejects.toThrow('fora do ar');
  expect(falhar).toHaveBeenCalledTimes(1);
  // The failed call took itself off the map and stored nothing, so this request runs its own.
  expect(await consultar('a', async () => 'lida')).toBe('lida');
});

test('who can’t wait for the lawyer asks for himself, and takes nobody’s window away', async () => {
  const { consultar } = criar();
  let resolver = (_lida: string) => {};
  const naJanela = () =>
    new Promise<string>((cumprir) => {
      resolver = cumprir;
    });
  const comAdvogado = { forcar: true, comAdvogado: true };
  const primeira = consultar('a', naJanela, comAdvogado);
  expect(await consultar('a', async () => 'sem janela')).toBe('sem janela');
  // By now 'sem janela' is remembered, but forcar skips it. The call that ran beside the window
  // didn't take its place in the map, so this one still finds the window to join.
  const segunda = consultar('a', async () => 'outra janela', comAdvogado);
  resolver('da janela');
  expect(await Promise.all([primeira, segunda])).toEqual(['da janela', 'da janela']);
});

test('who is waited for joins no call that lets others pass; one that does joins his', async () => {
  const { consultar } = criar();
  const semFim = () => new Promise<string>(() => {});
  // This never ends, so whoever joined it would hang. The first request below replaces it in the
  // map, and the second finds that one there.
  void consultar('a', semFim, { cedeAVez: true });
  const executar = vi.fn(async () => 'lida');
  const pedidos = [consultar('a', executar), consultar('a', executar, { cedeAVez: true })];
  expect(await Promise.all(pedidos)).toEqual(['lida', 'lida']);
  expect(executar).toHaveBeenCalledTimes(1);
});

test('emptied, the memory takes nothing from calls that were on their way', async () => {
  const { consultar, limpar } = criar();
  let responder = (_valor: string) => {};
  const antiga = consultar(
    'a',
    () =>
      new Promise<string>((cumprir) => {
        responder = cumprir;
      }),
  );
  // Lets the first call start, which sets responder. Before that it is the empty function, and
  // antiga would never settle.
  await Promise.resolve();
  limpar();
  const nova = consultar('a', async () => 'nova');
  responder('antiga');
  expect([await antiga, await nova, await consultar('a', async () => 'outra')]).toEqual(['antiga', 'nova', 'nova']);
});

test('the answer that was stored first makes room', async () => {
  const { consultar } = criar({ max: 2 });
  const pedir = (chave: string, valor: string, forcar = false) => consultar(chave, async () => valor, { forcar });
  await pedir('a', '1');
  await pedir('b', '1');
  // A key that a Map already holds keeps its place when it is set again. So 'a' still stands first
  // when 'c' makes three, and goes although its answer is newer than that of 'b'.
  await pedir('a', '2', true);
  await pedir('c', '1');
  expect([await pedir('b', 'de novo'), await pedir('a', 'de novo')]).toEqual(['1', 'de novo']);
});
