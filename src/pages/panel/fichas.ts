import { $, card, vazio } from '../base/elementos.js';
import { intitular } from '../base/moldura.js';
import { seguirPara, veioDe } from '../base/saida.js';
import { tab } from '../base/tabela.js';
import { estado } from './estado.js';
import { enderecoDe, navegar, render } from './navegacao.js';

type Lista = 'clientes' | 'colaboradores' | 'departamentos' | 'financeiro';

/** Opens the sheet of a record, which stands in place of the list that it belongs to. */
export function abrirFicha(lista: Lista, { id }: { id: string }): unknown {
  if (estado.atual !== lista) return navegar(lista, { ficha: id });
  seguirPara(enderecoDe(lista, id));
  estado.ficha = id;
  render();
  // The row that was clicked is gone: the keyboard goes on from the way back to it.
  return $('voltar')!.focus();
}

/** The record of a list whose sheet is open. */
export const comFichaAberta = <L extends Lista>(lista: L): (typeof estado.dados)[L][number] | undefined =>
  estado.dados[lista].find(({ id }) => id === estado.ficha);

/** Names the page after the record whose sheet it shows, with the way back to its row in the list. */
export function intitularFicha(lista: Lista, nome: string, subtitulo: string): void {
  intitular(nome, subtitulo, {
    rotulo: `Voltar ${lista === 'financeiro' ? 'ao' : 'aos'} ${lista}`,
    para: () => (veioDe(enderecoDe(lista)) ? history.back() : navegar(lista, {}, estado.ficha ?? undefined)),
  });
}

/** A card with a table, or with the sentence that says why there is none. */
export function quadroDe<T>(
  titulo: string,
  colunas: readonly string[],
  itens: readonly T[],
  semItens: string,
  pintar: (linha: HTMLTableRowElement, item: T) => void,
): HTMLElement {
  const quadro = card(titulo);
  quadro.append(itens.length ? tab(colunas, itens, pintar) : vazio(semItens));
  return quadro;
}
