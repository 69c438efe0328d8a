import { dataFinanceiro } from '../../shared/store/lancamentos.js';
import type { Processo } from '../../shared/store/processos.js';
import { mensagemDe } from '../../shared/texto.js';
import { atualizarMenuAdmin } from '../administration/conta.js';
import { $, el, link, vazio } from '../base/elementos.js';
import { emPalavras, esconderAviso } from '../base/mensagens.js';
import { type Desenho, intitular, marcarNoMenu, porNoTopo } from '../base/moldura.js';
import { podeSair, seguirPara } from '../base/saida.js';
import { aVista } from '../base/salvo.js';
import { abrirFolha, irAoRegistro } from '../base/tabela.js';
import { aoVirarODia, redesenharEmUso } from '../base/virada-do-dia.js';
import { dentroPeriodo } from './consultas.js';
import { avisosDeFalta, carregar, exigir, falta } from './dados.js';
import { estado, type Lugar, lugarAtual, recortar } from './estado.js';
import { atualizarMoldura, ePagina, pagina } from './moldura.js';
import { aoMudarRegistro } from './pagina-aberta.js';
import type { ChavePagina } from './paginas.js';
import { criarPeriodo } from './periodo.js';

const periodo = criarPeriodo(() => render());
const novoProcesso = link('+ Novo processo', 'novo-processo.html', 'primary');
novoProcesso.id = 'novoProcessoTopo';
porNoTopo(periodo.caixa, novoProcesso);

let navegacoes = 0;
let saida = new AbortController();
let desenhar: Desenho = () => undefined;
/** Fulfilled once the page last opened stands there: some pages ask the core for more first. */
let desenhada: Promise<void> | undefined;

/** Draws the current page from what was last loaded, or says why it can't be. */
export async function render(): Promise<void> {
  saida.abort();
  saida = new AbortController();
  apresentar(estado.atual);
  const area = el('div', undefined, 'area');
  $('conteudo')!.replaceChildren(area);
  try {
    exigir(pagina(estado.atual).precisa);
    area.append(...avisosDeFalta());
    await desenhar(area, saida.signal);
  } catch (erro) {
    console.error(erro);
    const quadro = vazio(`Não foi possível abrir esta página: ${emPalavras(erro)}`);
    quadro.append(el('p', 'Em Configurações e backup é possível verificar os dados e restaurar uma cópia.', 'dica'));
    area.replaceChildren(quadro);
  }
}

aoVirarODia(() => pagina(estado.atual).doDia && redesenharEmUso($('conteudo')!, render));

/** Shows this list whole until its user leaves it; the other pages keep their period. */
export function verTodoOPeriodo(): void {
  estado.todoOPeriodo = true;
  render();
}

/** Writes a page's name and tools into the frame. */
function apresentar(chave: ChavePagina): void {
  const { titulo, subtitulo, periodo: comPeriodo } = pagina(chave);
  marcarNoMenu(chave);
  const { escopo } = estado;
  const endereco = `detalhes-processo.html?id=${encodeURIComponent(escopo ?? '')}`;
  intitular(titulo, subtitulo, escopo ? { rotulo: 'Voltar ao processo', para: endereco } : undefined);
  novoProcesso.hidden = chave !== 'processos' && chave !== 'dashboard';
  periodo.mostrar(Boolean(comPeriodo));
}

/** In place of a page whose module can't be read. The browser names the whole address of it. */
function semModulo(erro: unknown): Desenho {
  console.error(erro);
  const [arquivo = 'esta página'] = /[^/]+\.js/.exec(mensagemDe(erro)) ?? [];
  return (area) => area.append(vazio(`Falha ao carregar ${arquivo}. Feche o Vestorin e instale-o de novo.`));
}

/**
 * Shows a page with fresh data, turned to one of its records where somebody is at work on it. Of several calls at once
 * only the last one draws.
 */
export async function mudar(pedida: string, registro?: string): Promise<void> {
  const navegacao = ++navegacoes;
  let chave = ePagina(pedida) ? pedida : 'dashboard';
  const { semAdministracao } = pagina(chave);
  if (semAdministracao && !(await atualizarMenuAdmin())) chave = semAdministracao;
  if (navegacao !== navegacoes) return;
  estado.atual = chave;
  apresentar(chave);
  esconderAviso();
  $('conteudo')!.replaceChildren(el('div', 'Carregando…', 'empty carregando'));
  atualizarMoldura();
  // In a page that has just been loaded every record looks new: its address knows.
  const antigo = navegacao === 1 ? !new URLSearchParams(location.search).has('novo') : existe(registro);
  const [renderizador] = await Promise.all([pagina(chave).carregar().catch(semModulo), carregar()]);
  if (navegacao !== navegacoes) return;
  desenhar = renderizador;
  desenhada = render();
  // What was just saved must not seem lost: whatever hides it gives way, in this list alone.
  const mostrado = () => !registro || irAoRegistro(registro) || aVista(registro);
  const novo = !antigo && existe(registro);
  if (!mostrado() && (novo || foraDoPeriodo(registro))) verTodoOPeriodo();
  if (!mostrado() && novo) {
    Object.assign(estado, { busca: '', filtroIndicador: null, financeiroFiltro: 'Todos' });
    render();
    irAoRegistro(registro);
  }
  // The keyboard goes on in the page, also after a choice in the menu.
  const foco = document.activeElement;
  if (foco === document.body || $('menu')!.contains(foco)) $('tituloPagina')!.focus();
}

aoMudarRegistro((registro) => mudar(estado.atual, registro));

/** Whether the page's list is of such records, and has this one. */
function existe(id: string | undefined): boolean {
  const { atual, dados } = estado;
  const lista = LISTADOS.find((uma) => uma === atual);
  // Without a lawsuit the finance page lists no entries.
  if (!id || !lista || falta(lista) || (lista === 'financeiro' && !estado.financeiroEscopo)) return false;
  return dados[lista].some((um) => um.id === id);
}
const LISTADOS = ['processos', 'prazos', 'clientes', 'colaboradores', 'departamentos', 'financeiro'] as const;

/** Whether the chosen period hides a record of the page's list. */
function foraDoPeriodo(id: string | undefined): boolean {
  const { atual, dados, filtroVisaoColaborador, financeiroEscopo } = estado;
  // What one person has to do is shown whole, whatever the period.
  if (filtroVisaoColaborador) return false;
  const este = (registro: { id: string }) => registro.id === id;
  if (atual === 'processos') {
    return dados.processos.some((um) => este(um) && !dentroPeriodo(um.abertura, um.criadoEm));
  }
  if (atual === 'prazos') return dados.prazos.some((um) => este(um) && !dentroPeriodo(um.data));
  // Without a lawsuit the finance page lists no entries.
  if (atual !== 'financeiro' || !financeiroEscopo) return false;
  return dados.financeiro.some((um) => este(um) && !dentroPeriodo(dataFinanceiro(um)));
}

/** Goes to a page as a click in the menu does: without what narrowed the one before, but narrowed down by `recorte`. */
export async function navegar(chave: ChavePagina, recorte?: Partial<Lugar>, registro?: string): Promise<void> {
  if (!(await podeSair())) return;
  seguirPara(enderecoDe(chave, recorte?.ficha));
  recortar(recorte);
  if (chave !== 'financeiro' && chave !== 'carteira') estado.financeiroEscopo = null;
  return mudar(chave, registro);
}

/** The address of a page, or of the sheet of a record on it. The panel begins with the dashboard. */
export function enderecoDe(chave: ChavePagina, ficha?: string | null): string {
  if (chave === 'dashboard') return 'painel.html';
  return `painel.html?modulo=${chave}${ficha ? `&ficha=${encodeURIComponent(ficha)}` : ''}`;
}

// Each place is kept as its user leaves it.
navigation.addEventListener('navigate', () => navigation.updateCurrentEntry({ state: lugarAtual() }));

/** Shows the place that its user has gone back or forward to, as he had left it. */
export async function reabrir(): Promise<void> {
  const { key } = navigation.currentEntry!;
  const { atual, ficha } = estado;
  const { rolagem = 0, folha = 0, ...recorte } = (navigation.currentEntry?.getState() ?? {}) as Partial<Lugar>;
  const chave = new URLSearchParams(location.search).get('modulo') ?? 'dashboard';
  recortar(recorte);
  // Back from a sheet, the keyboard goes on at its row.
  const linha = chave === atual && !estado.ficha && ficha ? ficha : undefined;
  await mudar(chave, linha);
  await desenhada;
  // Its user may have gone on meanwhile.
  if (key !== navigation.currentEntry!.key) return;
  if (!linha && folha) abrirFolha(folha);
  scrollTo(0, rolagem);
}
window.addEventListener('popstate', reabrir);

/** Shows what an indicator has counted; it may have counted for a department alone. */
export const abrirIndicador = (chave: ChavePagina, filtro = 'Todos', departamento?: string): Promise<void> =>
  navegar(chave, { filtroIndicador: { pagina: chave, filtro, departamento } });

/** The same, of all times: what is counted whatever period is chosen. */
export const abrirTodos = (chave: ChavePagina, filtro: string): Promise<void> =>
  navegar(chave, { filtroIndicador: { pagina: chave, filtro }, todoOPeriodo: true });

export const filtroAtivo = (chave: ChavePagina): string =>
  estado.filtroIndicador?.pagina === chave ? estado.filtroIndicador.filtro : 'Todos';

export const abrirProc = ({ id }: Pick<Processo, 'id'>): void =>
  location.assign(`detalhes-processo.html?id=${encodeURIComponent(id)}`);
