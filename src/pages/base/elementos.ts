import type { IconNode } from 'lucide';
import { semAcentos } from '../../shared/texto.js';
import { icone } from './icones.js';

/** The small vocabulary of every page. Text from data only ever goes in as text. */

export type Clique = () => unknown;

export const $ = <E extends HTMLElement = HTMLElement>(id: string): E | null => document.getElementById(id) as E | null;

export function el<T extends keyof HTMLElementTagNameMap>(
  tag: T,
  texto?: unknown,
  classe?: string,
): HTMLElementTagNameMap[T] {
  const novo = document.createElement(tag);
  if (texto !== undefined) novo.textContent = texto === null ? '' : String(texto);
  if (classe) novo.className = classe;
  return novo;
}

export function btn(rotulo: string, acao: Clique, classe = 'small secondary'): HTMLButtonElement {
  const botao = el('button', rotulo, `btn ${classe}`);
  botao.type = 'button';
  botao.addEventListener('click', () => acao());
  return botao;
}

/** Leads to another page. A link of the browser's own would write its address over the menu. */
export function link(rotulo: string, endereco: string, classe = 'small'): HTMLButtonElement {
  const botao = btn(rotulo, () => location.assign(endereco), classe);
  botao.setAttribute('role', 'link');
  return botao;
}

/** A button that shows a drawing; its words stay for who hears the page or speaks to it. */
export function btnIcone(desenho: IconNode, rotulo: string, acao: Clique, classe = ''): HTMLButtonElement {
  const botao = btn('', acao, `icone-so ${classe}`);
  botao.title = rotulo;
  botao.append(icone(desenho), el('span', rotulo, 'so-leitor'));
  return botao;
}

/** A piece of paper with its title; search boxes, filters and buttons of the whole card stand beside the title. */
export function card(titulo?: string, ...ferramentas: HTMLElement[]): HTMLElement {
  const secao = el('section', undefined, 'card');
  if (!titulo) return secao;
  const cabecalho = el('header');
  cabecalho.append(el('h2', titulo), ...ferramentas);
  secao.append(cabecalho);
  return secao;
}

export const vazio = (texto: string): HTMLElement => el('div', texto, 'empty');

/** Nothing where a filter leaves nothing: it says which, and leads out of it. */
export function vazioNoFiltro(texto: string, filtro: string, saida: string, sair: () => unknown): HTMLElement {
  const caixa = vazio(`${texto} (${filtro}). `);
  caixa.append(btn(saida, sair));
  return caixa;
}

/** What a cell says, with a quieter line below it. */
export function comDetalhe(texto: string | HTMLElement, detalhe: string): HTMLElement {
  const caixa = el('span', undefined, 'com-detalhe');
  caixa.append(texto || '—');
  if (detalhe) caixa.append(el('small', detalhe));
  return caixa;
}

/** Pairs of a name and what is known under it. */
export function listaDeDados(itens: readonly (readonly [nome: string, valor: unknown])[]): HTMLElement {
  const lista = el('dl', undefined, 'dados');
  for (const [nome, valor] of itens) {
    const par = el('div');
    const dado = el('dd');
    dado.append(valor instanceof Node ? valor : String(valor || 'Não informado'));
    par.append(el('dt', nome), dado);
    lista.append(par);
  }
  return lista;
}

const TONS: readonly (readonly [padrao: RegExp, tom: string])[] = [
  [/^(aguardando|pendente|nao lid[ao]|rascunho)/, 'aviso'],
  [/^(em a(companhamento|ndamento)|recebido|liquidado|concluido|realizado|ativo|aprovad)/, 'bom'],
];

/** The state of a record, coloured by whether it waits for somebody or goes its way. */
export function selo(situacao: string): HTMLElement {
  const comparavel = semAcentos(situacao).trim();
  return el('span', situacao, `selo ${TONS.find(([padrao]) => padrao.test(comparavel))?.[1] ?? ''}`);
}

/** A figure that is read from afar. */
export function cifra(valor: string): HTMLElement {
  const texto = el('strong', valor, 'metric num');
  texto.style.setProperty('--letras', String(valor.length));
  return texto;
}

export function selectOptions(
  lista: HTMLSelectElement,
  opcoes: readonly (readonly [valor: string | number, rotulo: string])[],
  escolhida?: unknown,
): HTMLSelectElement {
  for (const [valor, rotulo] of opcoes) lista.add(new Option(rotulo, String(valor)));
  if (escolhida !== undefined && escolhida !== null) lista.value = String(escolhida);
  return lista;
}

/** A list to choose from; its name is for who hears the page. */
export function escolha(
  nome: string,
  opcoes: Parameters<typeof selectOptions>[1],
  escolhida: string,
  aoEscolher: (valor: string) => unknown,
): HTMLSelectElement {
  const lista = selectOptions(el('select'), opcoes, escolhida);
  lista.ariaLabel = nome;
  lista.addEventListener('change', () => aoEscolher(lista.value));
  return lista;
}

/**
 * A list whose choice is stored. The keys that pass over its options choose each of them on the way, so what they chose
 * counts once its user presses Enter or leaves the list. Whoever stores it leaves in the list what came of it.
 */
export function escolhaQueGuarda(
  ...[nome, opcoes, escolhida, aoEscolher]: Parameters<typeof escolha>
): HTMLSelectElement {
  let guardada = escolhida;
  let porTecla = false;
  async function confirmar(): Promise<void> {
    if (lista.value === guardada) return;
    guardada = lista.value;
    await aoEscolher(guardada);
    guardada = lista.value;
  }
  const lista = escolha(nome, opcoes, escolhida, () => porTecla || confirmar());
  lista.addEventListener('keydown', (evento) => {
    // Those that open the list pass over nothing: what is chosen there is chosen.
    porTecla = ![' ', 'Enter', 'F4'].includes(evento.key) && !evento.altKey;
    if (evento.key === 'Enter' && lista.value !== guardada) {
      // The same press would answer the question that this may ask.
      evento.preventDefault();
      confirmar();
    }
    if (evento.key === 'Escape') lista.value = guardada;
  });
  lista.addEventListener('keyup', () => {
    porTecla = false;
  });
  // Once the keyboard is where it went: it comes back there when the row is drawn anew.
  lista.addEventListener('blur', () => setTimeout(confirmar));
  return lista;
}

/** A box to tick, in the label that says what it means. */
export function caixaDeMarcar(
  texto: string | HTMLElement,
  marcada = false,
): { caixa: HTMLInputElement; rotulo: HTMLElement } {
  const caixa = el('input');
  caixa.type = 'checkbox';
  caixa.checked = marcada;
  const rotulo = el('label', undefined, 'marcar');
  rotulo.append(caixa, texto);
  return { caixa, rotulo };
}

export function toolbarInput(texto: string): HTMLInputElement {
  const campo = el('input');
  campo.type = 'search';
  campo.placeholder = texto;
  campo.setAttribute('aria-label', texto);
  return campo;
}
