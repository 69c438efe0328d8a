import { el } from '../../base/elementos.js';

interface Item {
  titulo: string;
  detalhe: string;
  /** Stands before both, where the list is by date. */
  data?: string;
  /** What is new in it. */
  selo?: string;
  abrir(): unknown;
}

function desenhar({ titulo, detalhe, data, selo, abrir }: Item): HTMLElement {
  const botao = el('button', undefined, 'item');
  botao.type = 'button';
  const texto = el('span');
  const nome = el('b', titulo);
  if (selo) nome.append(' ', el('span', selo, 'selo bom'));
  texto.append(nome, el('small', detalhe));
  botao.append(...(data === undefined ? [] : [el('span', data, 'prazo numero')]), texto);
  botao.addEventListener('click', abrir);
  return botao;
}

/** A short list of ways on: each what it is, and whose. */
export function listaDeItens(itens: readonly Item[]): HTMLElement {
  const lista = el('div', undefined, 'lista-itens');
  lista.append(...itens.map(desenhar));
  return lista;
}
