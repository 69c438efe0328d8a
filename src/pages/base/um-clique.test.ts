/*
 * Sends hand-made events to `contarUmClique` on bare event targets, which need only a `closest` of
 * their own.
 */
import { expect, test } from 'vitest';
import { contarUmClique } from './um-clique.js';

// Each row holds the clicks' `detail`, what `closest` answers, and how many get through. Clicks
// with 0, as from the keyboard, both count.
test.each([
  [[1, 2], null, 1],
  [[1, 2, 3], 'the steps of a calendar', 3],
  [[1, 1], null, 2],
  [[0, 0], null, 2],
])('of clicks %j in %s, %i are heard', (cliques, onde, ouvidos) => {
  const pagina = Object.assign(new EventTarget(), { closest: () => onde });
  contarUmClique(pagina);
  let vezes = 0;
  pagina.addEventListener('click', () => vezes++);
  for (const detail of cliques)
    pagina.dispatchEvent(Object.assign(new Event('click', { cancelable: true }), { detail }));
  expect(vezes).toBe(ouvidos);
});

test('Enter presses once, however long it is held down', () => {
  const botao = Object.assign(new EventTarget(), {
    closest: (quais: string) => (quais === 'button, a' ? botao : null),
  });
  contarUmClique(botao);
  const apertar = (repeat: boolean) =>
    botao.dispatchEvent(Object.assign(new Event('keydown', { cancelable: true }), { key: 'Enter', repeat }));
  // `dispatchEvent` answers false once a cancelable event was prevented: the repeat is refused.
  expect([apertar(false), apertar(true)]).toEqual([true, false]);
});
