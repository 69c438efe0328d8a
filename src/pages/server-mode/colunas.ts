import { btn, el } from '../base/elementos.js';

interface Coluna<T> {
  nome: string;
  /** What stands above its cards. */
  titulo: string | HTMLElement;
  itens: readonly T[];
}

/** Thousands of cards at once would hold the page up. */
const POR_VEZ = 50;

/**
 * Draws the columns of a board. Drawn again, each list is as long as its reader had let it grow, and stands where he had
 * scrolled it to; the keyboard goes on from the same card.
 */
export function desenharColunas<T>(
  caixa: HTMLElement,
  colunas: readonly Coluna<T>[],
  desenhar: (item: T) => HTMLElement,
): void {
  const cartao = caixa.contains(document.activeElement) && document.activeElement?.closest('li')?.dataset.id;
  const antes = [...caixa.children].map((coluna) => {
    const lista = coluna.querySelector('ul');
    return { altura: lista?.scrollTop ?? 0, tamanho: lista?.childElementCount ?? 0 };
  });
  const novas = colunas.map(({ nome, titulo, itens }, indice) => {
    const coluna = el('section');
    const cabecalho = el('h3');
    cabecalho.append(titulo);
    coluna.append(cabecalho);
    if (itens.length) coluna.append(...lista(nome, itens, desenhar, antes[indice]?.tamanho));
    else coluna.append(el('p', '—', 'dica'));
    return coluna;
  });
  caixa.replaceChildren(...novas);
  for (const [indice, coluna] of novas.entries()) {
    coluna.querySelector('ul')?.scrollTo(0, antes[indice]?.altura ?? 0);
  }
  if (!cartao) return;
  const mesmo = [...caixa.querySelectorAll('li')].find(({ dataset }) => dataset.id === cartao);
  mesmo?.querySelector<HTMLElement>('button, select')?.focus({ preventScroll: true });
}

function lista<T>(nome: string, itens: readonly T[], desenhar: (item: T) => HTMLElement, tamanho = 0): HTMLElement[] {
  const nova = el('ul');
  nova.tabIndex = 0;
  nova.ariaLabel = nome;
  const mais = btn('', () => crescer(POR_VEZ));
  function crescer(quantos: number): void {
    const de = nova.childElementCount;
    nova.append(...itens.slice(de, de + quantos).map(desenhar));
    const faltam = itens.length - nova.childElementCount;
    mais.hidden = !faltam;
    mais.textContent = `Mostrar mais (faltam ${faltam.toLocaleString('pt-BR')})`;
  }
  crescer(Math.max(tamanho, POR_VEZ));
  return [nova, mais];
}
