import { hoje } from '../../shared/datas.js';

/** Often enough for whoever wakes his computer: timers may have stood still, and no event tells of it. */
const ENTRE_OLHADAS_MS = 10_000;

/**
 * Runs `redesenhar` once another day has begun, until `saida`: offices leave their computers on, and what says "amanhã"
 * must not say so on the last day. What lies behind an open dialog waits until that has closed.
 */
export function aoVirarODia(redesenhar: () => unknown, saida = new AbortController().signal): void {
  if (saida.aborted) return;
  let dia = hoje();
  function olhar(): void {
    if (dia === hoje() || document.querySelector('dialog:modal')) return;
    dia = hoje();
    redesenhar();
  }
  const relogio = setInterval(olhar, ENTRE_OLHADAS_MS);
  saida.addEventListener('abort', () => clearInterval(relogio));
  window.addEventListener('focus', olhar, { signal: saida });
  document.addEventListener('visibilitychange', olhar, { signal: saida });
  // A dialog's closing doesn't bubble.
  document.addEventListener('close', olhar, { signal: saida, capture: true });
}

/**
 * Draws an area anew around whoever works in it: a form with an id goes on as it stands once something was typed in it,
 * and the keyboard stays in its field.
 */
export async function redesenharEmUso(area: HTMLElement, desenhar: () => Promise<unknown>): Promise<void> {
  const foco = document.activeElement as HTMLElement;
  const emUso = [...area.querySelectorAll<HTMLFormElement>('form[id]')].filter((formulario) =>
    digitados.has(formulario),
  );
  await desenhar();
  for (const formulario of emUso) area.querySelector(`form#${formulario.id}`)?.replaceWith(formulario);
  const campos = [...area.querySelectorAll<HTMLElement>('input, select')];
  const campo = foco.isConnected ? foco : campos.find(({ ariaLabel }) => ariaLabel && ariaLabel === foco.ariaLabel);
  campo?.focus({ preventScroll: true });
}

const digitados = new WeakSet<HTMLFormElement>();
document.addEventListener('input', ({ target }) => {
  const { form } = target as HTMLInputElement;
  if (form) digitados.add(form);
});
