import { semAcentos } from '../../shared/texto.js';

/** The small vocabulary of every page behind the sign-in. Text from data only ever goes in as text. */

type Clique = () => unknown;
export type Acao = readonly [rotulo: string, acao: Clique, classe?: string];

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

const TONS: readonly (readonly [padrao: RegExp, tom: string])[] = [
  [/^(aguardando|pendente|nao lida)/, 'aviso'],
  [/^(em a(companhamento|ndamento)|recebido|concluido|ativo)/, 'bom'],
];

/** The state of a record, coloured by whether it waits for somebody or goes its way. */
export function selo(situacao: string): HTMLElement {
  const comparavel = semAcentos(situacao).trim();
  return el('span', situacao, `selo ${TONS.find(([padrao]) => padrao.test(comparavel))?.[1] ?? ''}`);
}

/** A cell with a text, or with an element of its own look. */
export function addTD(linha: HTMLTableRowElement, conteudo: unknown): HTMLTableCellElement {
  const celula = el('td');
  const vazia = conteudo === undefined || conteudo === null || conteudo === '';
  celula.append(conteudo instanceof Node ? conteudo : vazia ? '-' : String(conteudo));
  linha.append(celula);
  return celula;
}

/** A cell with the actions of its row; a click on one of them never reaches the row. */
export function acts(linha: HTMLTableRowElement, acoes: readonly Acao[]): void {
  const grupo = el('div', undefined, 'row-actions');
  grupo.addEventListener('click', (evento) => evento.stopPropagation());
  grupo.append(...acoes.map(([rotulo, acao, classe]) => btn(rotulo, acao, classe)));
  const celula = el('td');
  celula.append(grupo);
  linha.append(celula);
}

export function clicavel(linha: HTMLElement, acao: Clique): void {
  linha.classList.add('clickable-row');
  linha.tabIndex = 0;
  linha.setAttribute('role', 'link');
  linha.addEventListener('click', () => acao());
  linha.addEventListener('keydown', (evento) => {
    if (evento.target !== linha || (evento.key !== 'Enter' && evento.key !== ' ')) return;
    evento.preventDefault();
    acao();
  });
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

export function toolbarInput(texto: string): HTMLInputElement {
  const campo = el('input');
  campo.type = 'search';
  campo.placeholder = texto;
  campo.setAttribute('aria-label', texto);
  return campo;
}

const POR_PAGINA = 50;

/** How to get to a record within each table. */
const buscas = new WeakMap<Element, (id: string) => void>();

/** Turns the page's list to a record and takes the keyboard there: drawn afresh, it would begin at the top again. */
export function irAoRegistro(id: string | undefined): void {
  const tabela = $('conteudo')?.querySelector('.table-scroll');
  if (tabela && id) buscas.get(tabela)?.(id);
}

/** A table of at most 50 rows at a time; `pintar` fills a row with its item. */
export function tab<T>(
  colunas: readonly string[],
  itens: readonly T[],
  pintar: (linha: HTMLTableRowElement, item: T) => void,
): HTMLElement {
  const caixa = el('div', undefined, 'table-scroll');
  const tabela = el('table');
  const corpo = tabela.createTBody();
  const titulos = tabela.createTHead().insertRow();
  for (const coluna of colunas) {
    const titulo = el('th', coluna);
    titulo.scope = 'col';
    titulos.append(titulo);
  }
  caixa.append(tabela);

  const paginas = Math.max(1, Math.ceil(itens.length / POR_PAGINA));
  const resumo = el('span');
  resumo.tabIndex = -1;
  const anterior = btn('Anterior', () => virar(-1));
  const proxima = btn('Próxima', () => virar(1));
  let pagina = 0;
  function desenhar(nova: number): void {
    pagina = nova;
    const inicio = pagina * POR_PAGINA;
    const visiveis = itens.slice(inicio, inicio + POR_PAGINA);
    corpo.replaceChildren(
      ...visiveis.map((item) => {
        const linha = el('tr');
        pintar(linha, item);
        return linha;
      }),
    );
    resumo.textContent = `${inicio + 1}–${inicio + visiveis.length} de ${itens.length} registros`;
    anterior.disabled = pagina === 0;
    proxima.disabled = pagina === paginas - 1;
  }
  function virar(passo: 1 | -1): void {
    desenhar(pagina + passo);
    caixa.scrollIntoView();
    // The first and the last page put the button to rest that led there, and it would lose the focus.
    if (anterior.disabled || proxima.disabled) resumo.focus({ preventScroll: true });
  }
  buscas.set(caixa, (id) => {
    const indice = itens.findIndex((item) => (item as { id?: string }).id === id);
    if (indice < 0) return;
    desenhar(Math.floor(indice / POR_PAGINA));
    const linha = corpo.rows[indice % POR_PAGINA] as HTMLTableRowElement;
    if (!linha.hasAttribute('tabindex')) linha.tabIndex = -1;
    linha.focus();
  });
  desenhar(0);
  if (itens.length > POR_PAGINA) {
    const navegacao = el('div', undefined, 'table-pagination');
    navegacao.append(resumo, anterior, proxima);
    caixa.append(navegacao);
  }
  return caixa;
}
