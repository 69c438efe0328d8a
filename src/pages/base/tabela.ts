import {
  Ban,
  BellOff,
  ExternalLink,
  Eye,
  History,
  type IconNode,
  KeyRound,
  MessageCircle,
  Paperclip,
  Pencil,
  RefreshCw,
  Sparkles,
  Trash2,
} from 'lucide';
import { $, btn, btnIcone, type Clique, el } from './elementos.js';

export type Acao = readonly [rotulo: string, acao: Clique, classe?: string];

/** Actions that stand in many rows are drawn: a column of the same words is only noise. */
const DESENHOS: Readonly<Record<string, IconNode>> = {
  'Abrir processo': ExternalLink,
  Acessos: KeyRound,
  'Analisar com IA': Sparkles,
  Arquivos: Paperclip,
  'Buscar atualizações': RefreshCw,
  Cancelar: Ban,
  Comprovante: Paperclip,
  Comprovantes: Paperclip,
  Detalhes: Eye,
  Editar: Pencil,
  Excluir: Trash2,
  Histórico: History,
  'Parar de monitorar': BellOff,
  Remover: Trash2,
  'Revisar com IA': Sparkles,
  Ver: Eye,
  Visualizar: Eye,
  WhatsApp: MessageCircle,
};

/** A cell with a text, or with an element of its own look. */
export function addTD(linha: HTMLTableRowElement, conteudo: unknown): HTMLTableCellElement {
  const celula = el('td');
  const vazia = conteudo === undefined || conteudo === null || conteudo === '';
  celula.append(conteudo instanceof Node ? conteudo : vazia ? '—' : String(conteudo));
  // A pasted address would push the other columns out of the window.
  if (/\S{32}/.test(celula.textContent ?? '')) celula.classList.add('sem-espacos');
  linha.append(celula);
  return celula;
}

function botaoDeLinha([rotulo, acao, classe]: Acao): HTMLButtonElement {
  const desenho = DESENHOS[rotulo];
  return desenho ? btnIcone(desenho, rotulo, acao, classe) : btn(rotulo, acao, classe);
}

/** A cell with the actions of its row; a click on one of them never reaches the row. */
export function acts(linha: HTMLTableRowElement, acoes: readonly Acao[]): void {
  const grupo = el('div', undefined, 'row-actions');
  grupo.addEventListener('click', (evento) => evento.stopPropagation());
  grupo.append(...acoes.map(botaoDeLinha));
  const celula = el('td');
  celula.append(grupo);
  linha.append(celula);
}

/**
 * Makes a whole row open something. The way there for the keyboard and for who hears the page is a link around what the
 * row's first cell says: a row that were a link itself would lose its cells.
 */
export function clicavel(linha: HTMLTableRowElement, acao: Clique): void {
  const link = btn('', () => undefined, 'principal');
  link.className = 'principal';
  link.setAttribute('role', 'link');
  const [primeira] = linha.cells;
  link.append(...primeira!.childNodes);
  primeira!.append(link);
  linha.classList.add('clickable-row');
  // The mouse takes the focus along, so that nothing which gets it next shows the ring of the keyboard.
  linha.tabIndex = -1;
  const marcado = () => String(getSelection());
  let antes = '';
  linha.addEventListener('mousedown', () => {
    antes = marcado();
  });
  // The link's own click arrives here too. Whoever has just marked a number wants to copy it.
  linha.addEventListener('click', ({ detail }) => {
    if (!detail || !marcado() || marcado() === antes) acao();
  });
}

const controlesDe = (linha: Element | null | undefined): HTMLElement[] => [
  ...(linha?.querySelectorAll<HTMLElement>('button, a') ?? []),
];

const ATALHOS = 'Setas: ↑ ↓ outras linhas, ← → ações da linha';

/** One stop of the Tab key for each row: the arrows lead to its other actions, and up and down the list. */
function andarComSetas(corpo: HTMLTableSectionElement): void {
  corpo.addEventListener('keydown', (evento) => {
    const passo = { ArrowLeft: [0, -1], ArrowRight: [0, 1], ArrowUp: [-1, 0], ArrowDown: [1, 0] }[evento.key];
    const linha = (evento.target as Element).closest('tr');
    const coluna = controlesDe(linha).indexOf(evento.target as HTMLElement);
    if (!passo || !linha || coluna < 0) return;
    evento.preventDefault();
    const [linhas, colunas] = passo as [number, number];
    const destino = linhas ? corpo.rows[linha.sectionRowIndex + linhas] : linha;
    const controles = controlesDe(destino);
    (controles[coluna + colunas] ?? (linhas ? controles.at(-1) : undefined))?.focus();
  });
}

const POR_PAGINA = 50;

/** The records of each table, how to get to one of them, and which page of it is in sight. */
interface Tabela {
  itens: readonly { id?: string }[];
  ir(indice: number): void;
  pagina(): number;
  /** Shows that page, or the last one where there are fewer by now. */
  abrir(pagina: number): void;
}
const tabelas = new WeakMap<Element, Tabela>();

const tabelaEm = (area = $('conteudo') ?? document.body) =>
  tabelas.get(area.matches('.table-scroll') ? area : (area.querySelector('.table-scroll') ?? area));

/** Turns the page's list, or that of an area, to a record and takes the keyboard there: drawn afresh, it would begin at the top again. */
export function irAoRegistro(id: string | undefined, area?: HTMLElement): boolean {
  const tabela = tabelaEm(area);
  const indice = id ? (tabela?.itens.findIndex((item) => item.id === id) ?? -1) : -1;
  if (indice >= 0) tabela?.ir(indice);
  return indice >= 0;
}

/** Which page of the list is in sight, and the way to it for whoever comes back. */
export const folhaDaLista = (): number => tabelaEm()?.pagina() ?? 0;
export const abrirFolha = (folha: number): void => tabelaEm()?.abrir(folha);

/** Whoever takes the place of a record in the page's list once it is gone. */
export function vizinhoDe(id: string): string | undefined {
  const itens = tabelaEm()?.itens ?? [];
  const indice = itens.findIndex((item) => item.id === id);
  return indice < 0 ? undefined : (itens[indice + 1] ?? itens[indice - 1])?.id;
}

/**
 * Puts a newer drawing in the place of an old one. The keyboard stays at the same control of the same row, and the list at
 * the page that is in sight; whoever looks for something else begins at the first one.
 */
export function trocar(antigo: HTMLElement, novo: HTMLElement, outraProcura = false): void {
  const foco = antigo.contains(document.activeElement) ? document.activeElement : undefined;
  const pagina = outraProcura ? 0 : tabelaEm(antigo)?.pagina();
  if (pagina) tabelaEm(novo)?.abrir(pagina);
  antigo.replaceWith(novo);
  if (!foco) return;
  // Each row has the same buttons: its first cell tells them apart.
  const nomeDe = (controle: Element) =>
    [controle.closest('tr')?.cells[0], controle].map((um) => um?.getAttribute('aria-label') ?? um?.textContent).join();
  const nome = nomeDe(foco);
  const controles = [...novo.querySelectorAll<HTMLElement>('input, button, summary')];
  controles.find((controle) => nomeDe(controle) === nome)?.focus({ preventScroll: true });
}

/** A table of at most 50 rows at a time, at first those around `primeiro`; `pintar` fills a row with its item. */
export function tab<T>(
  colunas: readonly string[],
  itens: readonly T[],
  pintar: (linha: HTMLTableRowElement, item: T) => void,
  primeiro = 0,
): HTMLElement {
  const caixa = el('div', undefined, 'table-scroll');
  caixa.dataset.lista = '';
  const tabela = el('table');
  const corpo = tabela.createTBody();
  const titulos = tabela.createTHead().insertRow();
  for (const coluna of colunas) {
    const titulo = el('th', coluna);
    titulo.scope = 'col';
    titulos.append(titulo);
  }
  caixa.append(tabela, el('p', ATALHOS, 'atalhos'));
  tabela.setAttribute('aria-description', ATALHOS);
  andarComSetas(corpo);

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
        const { id } = item as { id?: unknown };
        if (typeof id === 'string') linha.dataset.id = id;
        pintar(linha, item);
        for (const outro of controlesDe(linha).slice(1)) outro.tabIndex = -1;
        return linha;
      }),
    );
    const [de, ate, total] = [inicio + 1, inicio + visiveis.length, itens.length].map((n) => n.toLocaleString('pt-BR'));
    resumo.textContent = `${de}–${ate} de ${total} registros`;
    anterior.disabled = pagina === 0;
    proxima.disabled = pagina === paginas - 1;
  }
  function virar(passo: 1 | -1): void {
    desenhar(pagina + passo);
    caixa.scrollIntoView();
    // The first and the last page put the button to rest that led there, and it would lose the focus.
    if (anterior.disabled || proxima.disabled) resumo.focus({ preventScroll: true });
  }
  tabelas.set(caixa, {
    itens: itens as readonly { id?: string }[],
    ir(indice) {
      desenhar(Math.floor(indice / POR_PAGINA));
      const linha = corpo.rows[indice % POR_PAGINA]!;
      const [primeiro = linha] = controlesDe(linha);
      if (primeiro === linha) linha.tabIndex = -1;
      primeiro.focus();
    },
    pagina: () => pagina,
    abrir: (nova) => desenhar(Math.min(nova, paginas - 1)),
  });
  desenhar(Math.floor(primeiro / POR_PAGINA));
  if (itens.length > POR_PAGINA) {
    const navegacao = el('div', undefined, 'table-pagination');
    navegacao.append(resumo, anterior, proxima);
    caixa.append(navegacao);
  }
  return caixa;
}
