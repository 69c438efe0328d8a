import { btn, el } from './elementos.js';
import { comFoco } from './listas-em-uso.js';

export const POR_VEZ = 50;

interface Coluna<T> {
  nome: string;
  /** What stands above its cards. */
  titulo?: string | HTMLElement;
  itens: readonly T[];
  /** How many of its cards stand there at first, where that isn't what all have. */
  primeiros?: number;
}

interface Forma {
  /** Whether each list scrolls by itself, as on a board. */
  rolam?: boolean;
  /** How many cards stand there before somebody asks for more: thousands at once would hold the page up. */
  porVez?: number;
}

/**
 * Draws the columns of a board, or the parts of a list. Drawn again, each list is as long as its reader had let it grow,
 * and stands where he had scrolled it to; the keyboard goes on from the same card.
 */
export function desenharColunas<T>(
  caixa: HTMLElement,
  colunas: readonly Coluna<T>[],
  desenhar: (item: T) => HTMLElement,
  { rolam = true, porVez = POR_VEZ }: Forma = {},
): void {
  caixa.dataset.lista = '';
  const listas = () => [...caixa.querySelectorAll('ul')];
  const antes = new Map(
    listas().map(({ ariaLabel, scrollTop, childElementCount }) => [ariaLabel, { scrollTop, childElementCount }]),
  );
  const novas = colunas.map(({ nome, titulo, itens, primeiros = porVez }) => {
    const coluna = el('section');
    const cabecalho = el('h3');
    cabecalho.append(titulo ?? '');
    if (titulo) coluna.append(cabecalho);
    if (itens.length)
      coluna.append(
        ...lista(nome, itens, desenhar, porVez, Math.max(primeiros, antes.get(nome)?.childElementCount ?? 0)),
      );
    else coluna.append(el('p', '—', 'dica'));
    return coluna;
  });
  comFoco(() => caixa.replaceChildren(...novas));
  for (const nova of listas()) {
    const rolado = antes.get(nova.ariaLabel)?.scrollTop;
    // Scrolling has the browser lay out the page at once, and a search draws it at each letter.
    if (rolado) nova.scrollTo(0, rolado);
    if (rolam) nova.tabIndex = 0;
  }
}

function lista<T>(
  nome: string,
  itens: readonly T[],
  desenhar: (item: T) => HTMLElement,
  porVez: number,
  tamanho: number,
): HTMLElement[] {
  const nova = el('ul');
  nova.ariaLabel = nome;
  return [nova, porPartes(nova, itens, desenhar, porVez, tamanho)];
}

/** Fills a place with the first items; answers the button that adds as many again. */
export function porPartes<T>(
  lugar: HTMLElement,
  itens: readonly T[],
  desenhar: (item: T) => HTMLElement,
  porVez = POR_VEZ,
  primeiros = porVez,
): HTMLElement {
  const mais = btn('', () => crescer(porVez));
  function crescer(quantos: number): void {
    const de = lugar.childElementCount;
    lugar.append(...itens.slice(de, de + quantos).map(desenhar));
    const faltam = itens.length - lugar.childElementCount;
    mais.hidden = !faltam;
    mais.textContent = `Mostrar mais (faltam ${faltam.toLocaleString('pt-BR')})`;
  }
  crescer(primeiros);
  return mais;
}
