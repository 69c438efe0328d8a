import { $, el } from './elementos.js';
import { camadaDeCima } from './mensagens.js';

const recados = new Map<string, HTMLElement>();

function lugar(): HTMLElement {
  const existente = $('recados');
  if (existente) return existente;
  const novo = el('div', undefined, 'recados');
  novo.id = 'recados';
  novo.setAttribute('role', 'status');
  camadaDeCima().append(novo);
  return novo;
}

/**
 * Says something above the page, whatever page is open, until it is no longer true: nothing moves for it, and nobody
 * loses the focus. Without words, what was said under this name goes.
 */
export function recado(nome: string, ...palavras: readonly (string | Node)[]): void {
  const antes = recados.get(nome);
  const novo = el('div', undefined, 'recado');
  novo.append(...palavras);
  // What stays true is found out again every few seconds.
  if (antes?.textContent === novo.textContent) return;
  antes?.remove();
  recados.delete(nome);
  if (!palavras.length) return;
  recados.set(nome, novo);
  lugar().append(novo);
}
