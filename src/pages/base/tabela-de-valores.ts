import { el } from './elementos.js';
import { money } from './formatos.js';
import { addTD, tab } from './tabela.js';

type Celula = string | number | HTMLElement;

/**
 * A table of figures. Numbers are amounts; what is only counted comes as text. `textos` are the first columns, which
 * hold names; with `total` the last row sums up.
 */
export function tabelaDeValores(
  colunas: readonly string[],
  linhas: readonly (readonly Celula[])[],
  { textos = 1, total = false } = {},
): HTMLElement {
  const tabela = tab(colunas, linhas, (linha, celulas) => {
    for (const celula of celulas) addTD(linha, typeof celula === 'number' ? money(celula) : celula);
    if (total && celulas === linhas.at(-1)) linha.className = 'total';
  });
  tabela.classList.add('valores');
  tabela.dataset.textos = String(textos);
  return tabela;
}

/** An amount that should be somewhere else by now. */
export const atrasado = (valor: number): HTMLElement => el('b', money(valor), 'mau');
