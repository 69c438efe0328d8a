import { criarBusca } from '../base/busca.js';
import { card, toolbarInput, vazio } from '../base/elementos.js';
import { redesenhar, redesenharJa } from '../base/listas-em-uso.js';
import { aVista } from '../base/salvo.js';
import { tab } from '../base/tabela.js';

interface Lista<T> {
  titulo: string;
  /** What the search box asks for. */
  pesquisar: string;
  /** What a search finds a record by. */
  textosDe(registro: T): readonly unknown[];
  colunas: readonly string[];
  pintar(linha: HTMLTableRowElement, registro: T): void;
  /** What is said where there is none at all. */
  nenhum: string;
  ferramentas?: readonly HTMLElement[];
  /** Runs when somebody begins to search, for what isn't in the list yet. */
  aoPesquisar?(): unknown;
}

/**
 * A card with the records of a server and the search that narrows them down. `mostrar` puts newer ones in their place:
 * search, page, row and button at hand stay as they were. Whoever looks for something else begins at the first page.
 * `revelar` brings what was just entered into sight: a search that hides it gives way.
 */
export function criarLista<T extends { id: string }>(
  opcoes: Lista<T>,
): {
  quadro: HTMLElement;
  mostrar(registros: readonly T[], outraProcura?: boolean): void;
  revelar(id: string): void;
} {
  const { titulo, pesquisar, textosDe, colunas, pintar, nenhum, ferramentas = [], aoPesquisar } = opcoes;
  const busca = toolbarInput(pesquisar);
  const quadro = card(titulo, busca, ...ferramentas);
  let encontrar = (_texto: string): readonly T[] => [];
  let achados: readonly T[] = [];
  let total = 0;
  let tabela = vazio('');
  quadro.append(tabela);

  const linhas = () => [...tabela.querySelectorAll<HTMLTableRowElement>('tbody tr')];

  function desenhar(inicio = 0): void {
    achados = encontrar(busca.value);
    const pintarComId = (linha: HTMLTableRowElement, registro: T) => {
      linha.dataset.registro = registro.id;
      pintar(linha, registro);
    };
    const nova = achados.length
      ? tab(colunas, achados, pintarComId, Math.max(0, Math.min(inicio, achados.length - 1)))
      : vazio(total ? 'Nada encontrado.' : nenhum);
    tabela.replaceWith(nova);
    tabela = nova;
  }
  busca.addEventListener('input', () => desenhar());
  busca.addEventListener('focus', () => aoPesquisar?.());

  return {
    quadro,
    mostrar(registros, outraProcura = false) {
      const trocar = () => {
        const primeira = linhas()[0]?.dataset.registro;
        const inicio = outraProcura ? 0 : achados.findIndex(({ id }) => id === primeira);
        encontrar = criarBusca(registros, textosDe);
        total = registros.length;
        busca.hidden = !total;
        desenhar(inicio);
      };
      (outraProcura ? redesenharJa : redesenhar)(quadro, trocar, registros);
    },
    revelar(id) {
      if (aVista(id)) return;
      const vezDele = () => encontrar(busca.value).findIndex((registro) => registro.id === id);
      if (vezDele() < 0) busca.value = '';
      desenhar(vezDele());
    },
  };
}
