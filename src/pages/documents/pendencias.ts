import { el } from '../base/elementos.js';

/** What the drafter still has to see to: beside the text, for no document carries it. */
export function listaDePendencias(): HTMLElement {
  const lista = el('ul', undefined, 'faixa pendencias');
  lista.setAttribute('aria-label', 'O que ainda falta');
  lista.hidden = true;
  return lista;
}

export function mostrarPendencias(lista: HTMLElement, pendencias: readonly string[]): void {
  lista.replaceChildren(...pendencias.map((frase) => el('li', frase)));
  lista.hidden = !pendencias.length;
}
