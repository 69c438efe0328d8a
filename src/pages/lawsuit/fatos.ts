import { btn, el } from '../base/elementos.js';
import { money } from '../base/formatos.js';

type Fato = readonly [nome: string, valor: unknown, classe?: 'largo'];

/** What is known, two facts a line; what isn't takes no room. */
export function fatos(itens: readonly Fato[]): HTMLElement {
  const lista = el('dl', undefined, 'dados fatos');
  for (const [nome, valor, classe] of itens) {
    if (!valor) continue;
    const par = el('div', undefined, classe);
    const dado = el('dd');
    dado.append(valor instanceof Node ? valor : String(valor));
    par.append(el('dt', nome), dado);
    lista.append(par);
  }
  return lista;
}

/** An amount is one word. */
export const valor = (reais: number): HTMLElement => el('span', money(reais), 'numero');

const LINHAS = 8;

/** A text of any length: the beginning of a long one, and all of it for whoever asks. */
export function recolhido(texto: string): HTMLElement {
  const caixa = el('div');
  const corpo = el('p', texto, 'texto-livre');
  caixa.append(corpo);
  if (texto.length < LINHAS * 50 && texto.trim().split('\n').length <= LINHAS) return caixa;
  corpo.classList.add('recolhido');
  const mais = btn('Mostrar tudo', () => {
    mais.textContent = corpo.classList.toggle('recolhido') ? 'Mostrar tudo' : 'Mostrar menos';
  });
  caixa.append(mais);
  return caixa;
}
