import { criarBusca } from '../base/busca.js';
import { btn, type Clique, card, el, toolbarInput, vazio } from '../base/elementos.js';
import { plural } from '../base/formatos.js';
import { estado, periodoDaPagina } from './estado.js';
import { verTodoOPeriodo } from './navegacao.js';

interface Lista<T> {
  titulo: string;
  /** What the search box asks for. */
  pesquisar: string;
  registros: readonly T[];
  /** What a search finds a record by. */
  textosDe(registro: T): readonly unknown[];
  /** Draws those that were found; there is at least one. */
  desenhar(achados: readonly T[]): HTMLElement;
  /** What is said where there is none. */
  nenhum: string;
  /** The same where a filter of the page's own is on, with the way out of it. */
  nenhumNoFiltro?(): HTMLElement | undefined;
  /** Whether the chosen period leaves some out. */
  comPeriodo?: boolean;
  /** How many it leaves out that its user has to know of: the books are looked at month by month, and what is due isn't. */
  foraDoPeriodo?: readonly [quantos: number, um: string, varios: string];
  ferramentas?: readonly HTMLElement[];
}

/** A card with records and the search that narrows them down; it remembers what was looked for. */
export function criarLista<T>(opcoes: Lista<T>): { quadro: HTMLElement; desenhar(filtro?: (r: T) => boolean): void } {
  const { titulo, pesquisar, registros, textosDe, nenhum, comPeriodo, ferramentas = [] } = opcoes;
  const encontrar = criarBusca(registros, textosDe);
  const busca = toolbarInput(pesquisar);
  busca.value = estado.busca;
  // Where nothing is on record, nothing was looked for either. What one person has is only a part of it.
  const algum = registros.length || comPeriodo || estado.filtroVisaoColaborador;
  const semEles = algum ? nenhum : nenhum.replace('encontrad', 'cadastrad');
  let filtro: (registro: T) => boolean = () => true;
  let conteudo = vazio('');
  const fora = opcoes.foraDoPeriodo?.[0] ? plural(...opcoes.foraDoPeriodo) : '';

  function desenhar(novo = filtro): void {
    filtro = novo;
    const achados = encontrar(busca.value).filter(filtro);
    const antigo = conteudo;
    conteudo = achados.length
      ? opcoes.desenhar(achados)
      : (opcoes.nenhumNoFiltro?.() ?? semRegistros(semEles, comPeriodo, !fora));
    antigo.replaceWith(conteudo);
  }
  busca.addEventListener('input', () => {
    estado.busca = busca.value;
    desenhar();
  });
  const quadro = card(titulo, busca, ...ferramentas);
  if (fora) quadro.append(criarFaixa(`${fora} fora do período.`, 'Ver todos', verTodoOPeriodo));
  quadro.append(conteudo);
  desenhar();
  return { quadro, desenhar };
}

/** Says above a list what isn't in it, with the way there. */
export function criarFaixa(frase: string, rotulo: string, ver: Clique): HTMLElement {
  const faixa = el('div', undefined, 'faixa');
  faixa.append(el('span', frase), btn(rotulo, ver));
  return faixa;
}

/** An office isn't empty because a period is: says which of them it is, and the way to all of it where nothing else does. */
export function semRegistros(nenhum: string, comPeriodo = false, comCaminho = true): HTMLElement {
  const { inicio, fim } = periodoDaPagina();
  if (!comPeriodo || !(inicio || fim)) return vazio(nenhum);
  const quadro = vazio(nenhum.replace(/\.$/, ' neste período. '));
  if (comCaminho) quadro.append(btn('Ver todo o período', verTodoOPeriodo));
  return quadro;
}

/** Says beside a list's name what narrows it down; a click takes that away. */
export function fichaDeRecorte(recorte: string, tirar: Clique): HTMLElement {
  const caixa = el('div', undefined, 'fichas');
  caixa.append(btn(`${recorte} ×`, tirar));
  return caixa;
}
