import { $, el } from '../base/elementos.js';
import { camadaDeCima } from '../base/mensagens.js';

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
  recados.get(nome)?.remove();
  recados.delete(nome);
  if (!palavras.length) return;
  const novo = el('div', undefined, 'recado');
  novo.append(...palavras);
  recados.set(nome, novo);
  lugar().append(novo);
}
