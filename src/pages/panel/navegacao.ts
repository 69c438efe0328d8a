import type { SolicitacaoDocumento } from '../../shared/arquivos.js';
import type { Categoria } from '../../shared/cadastros.js';
import type { Processo } from '../../shared/processos.js';
import { mensagemDe } from '../../shared/texto.js';
import { $, btn, el, irAoRegistro, vazio } from '../base/elementos.js';
import { rotulo } from '../base/formatos.js';
import { confirmar, esconderAviso, tentar, toast } from '../base/mensagens.js';
import { atualizarContadorAvisos, type Dados, estado } from './estado.js';

interface Pagina {
  titulo: string;
  subtitulo: string;
  /** Draws the page into an area of its own; what it still draws after the user went on is never seen. */
  desenhar(area: HTMLElement): unknown;
  /** Whether the period filter is shown. */
  periodo?: boolean;
  /** Drawn even when a collection can't be read: here is where it can be healed. */
  semDados?: boolean;
}

let paginas: Readonly<Record<string, Pagina>> = {};
let versaoCarga = 0;
let versaoNavegacao = 0;

/** The pages of the panel by their keys, given once by the module that starts it. */
export function definirPaginas(todas: Readonly<Record<string, Pagina>>): void {
  paginas = todas;
}

const paginaDe = (chave: string): Pagina | undefined => (Object.hasOwn(paginas, chave) ? paginas[chave] : undefined);

/** Reads everything that the pages show. An overtaken load changes nothing. */
export async function carregar(): Promise<void> {
  const versao = ++versaoCarga;
  const [processos, prazos, colaboradores, departamentos, financeiro, agenda, config, clientes, documentos] =
    await Promise.all([
      vestorin.listarProcessos(),
      vestorin.listarRegistros('prazos'),
      vestorin.listarRegistros('colaboradores'),
      vestorin.listarRegistros('departamentos'),
      vestorin.listarRegistros('financeiro'),
      vestorin.listarRegistros('agenda'),
      vestorin.obterConfiguracao(),
      vestorin.listarClientes(),
      vestorin.listarTodosDocumentos(),
    ]);
  const [primeiroNome] = (config.nomePerfil ?? '').trim().split(/\s+/);
  const saudacao = $('saudacaoPerfil');
  if (saudacao) saudacao.textContent = primeiroNome ? `Olá, ${primeiroNome}` : 'Olá!';
  contarAvisos(colaboradores);

  const dados: Dados = {
    processos,
    prazos,
    colaboradores,
    departamentos,
    financeiro,
    agenda,
    config,
    clientes,
    documentos: naOrdemDosProcessos(documentos, processos),
  };
  if (versao === versaoCarga) estado.dados = dados;
}

/** Document requests lawsuit by lawsuit, whenever they were made. */
function naOrdemDosProcessos(documentos: Dados['documentos'], processos: Dados['processos']): Dados['documentos'] {
  const grupos = new Map(processos.map(({ id }) => [id, [] as SolicitacaoDocumento[]]));
  for (const documento of documentos) grupos.get(documento.processoId)?.push(documento);
  return [...grupos.values()].flat();
}

function contarAvisos(colaboradores: Dados['colaboradores']): void {
  if (!colaboradores.some(({ id }) => id === estado.perfilId)) estado.perfilId = colaboradores[0]?.id ?? '';
  if (!estado.perfilId) {
    atualizarContadorAvisos([]);
    return;
  }
  vestorin
    .listarAvisos(estado.perfilId)
    .then(atualizarContadorAvisos)
    .catch(() => undefined);
}

/** Draws a page from what was last loaded. */
export function render(chave: string): void {
  const area = el('div');
  $('conteudo')?.replaceChildren(area);
  paginaDe(chave)?.desenhar(area);
}

/**
 * Shows a page with fresh data, turned to one of its records where somebody is at work on it. Of several calls at once
 * only the last one draws.
 */
export async function mudar(pedida: string, registro?: string): Promise<void> {
  const versao = ++versaoNavegacao;
  const chave = paginaDe(pedida) ? pedida : 'dashboard';
  const pagina = paginaDe(chave) as Pagina;
  const titulo = $('tituloPagina') as HTMLElement;
  estado.atual = chave;
  for (const entrada of document.querySelectorAll<HTMLElement>('[data-page]')) {
    const ativa = entrada.dataset.page === chave;
    entrada.classList.toggle('ativo', ativa);
    if (ativa) entrada.setAttribute('aria-current', 'page');
    else entrada.removeAttribute('aria-current');
  }
  titulo.textContent = pagina.titulo;
  ($('subtitulo') as HTMLElement).textContent = pagina.subtitulo;
  ($('novoProcessoTopo') as HTMLElement).hidden = chave !== 'processos';
  esconderAviso();
  mostrarFiltrosDatas(chave);
  $('conteudo')?.replaceChildren(el('div', 'Carregando...', 'empty carregando'));
  try {
    await carregar();
    if (versao !== versaoNavegacao) return;
    render(chave);
    irAoRegistro(registro);
    // What had the focus may be gone with the page before. A start has nothing to give back.
    if (versao > 1 && document.activeElement === document.body) titulo.focus();
  } catch (erro) {
    if (versao !== versaoNavegacao) return;
    console.error(erro);
    const mensagem = `Erro ao carregar: ${mensagemDe(erro)}`;
    if (!pagina.semDados) {
      const quadro = vazio(mensagem);
      quadro.append(el('p', 'Em Configurações e backup é possível verificar os dados e restaurar uma cópia.', 'dica'));
      $('conteudo')?.replaceChildren(quadro);
      return;
    }
    render(chave);
    toast(mensagem, true);
  }
}

/** Goes to a page as a click in the menu does: without the filters and scopes that led somewhere else. */
export function navegar(chave: string): Promise<void> {
  estado.filtroIndicador = null;
  estado.filtroVisaoColaborador = null;
  estado.escopo = null;
  if (chave !== 'financeiro' && chave !== 'carteira') estado.financeiroEscopo = null;
  history.replaceState(null, '', `painel.html?modulo=${encodeURIComponent(chave)}`);
  return mudar(chave);
}

export async function abrirIndicador(pagina: string, filtro = 'Todos'): Promise<void> {
  await navegar(pagina);
  estado.filtroIndicador = { pagina, filtro };
  if (estado.atual === pagina) render(pagina);
}

export const filtroAtivo = (pagina: string): string =>
  estado.filtroIndicador?.pagina === pagina ? estado.filtroIndicador.filtro : 'Todos';

export const abrirProc = ({ id }: Pick<Processo, 'id'>): void =>
  location.assign(`detalhes-processo.html?id=${encodeURIComponent(id)}`);

/** One end of the period; a date that can't be is taken back. */
function campoDoPeriodo(nome: string, limite: keyof typeof estado.filtrosDatas): HTMLElement {
  const campo = el('input');
  campo.type = 'date';
  campo.min = '1900-01-01';
  campo.value = estado.filtrosDatas[limite];
  function aplicar(): void {
    // Each typed digit of a year makes a date, the first ones two thousand years ago.
    if (!campo.validity.valid || campo.value === estado.filtrosDatas[limite]) return;
    const novo = { ...estado.filtrosDatas, [limite]: campo.value };
    if (novo.inicio && novo.fim && novo.inicio > novo.fim) {
      campo.value = estado.filtrosDatas[limite];
      toast('Data inicial não pode ser posterior à final.', true);
      return;
    }
    estado.filtrosDatas = novo;
    render(estado.atual);
  }
  campo.addEventListener('change', aplicar);
  // A field that was emptied part by part only tells now, and an unfinished date filters nothing.
  campo.addEventListener('blur', () => {
    aplicar();
    campo.value = estado.filtrosDatas[limite];
  });
  const rotuloCampo = el('label', nome);
  rotuloCampo.append(campo);
  return rotuloCampo;
}

/** The period filter of a page, or none. */
function mostrarFiltrosDatas(chave: string): void {
  const barra = $('periodFilter');
  if (!barra) return;
  barra.hidden = !paginaDe(chave)?.periodo;
  barra.replaceChildren();
  if (barra.hidden) return;
  const limpar = btn('Todo o período', () => {
    estado.filtrosDatas = { inicio: '', fim: '' };
    for (const campo of barra.querySelectorAll('input')) campo.value = '';
    render(estado.atual);
  });
  barra.append(
    campoDoPeriodo('Data inicial', 'inicio'),
    campoDoPeriodo('Data final', 'fim'),
    limpar,
    el('span', 'Datas inclusivas. Use qualquer intervalo, inclusive um dia.', 'dica'),
  );
}

interface Exclusao {
  pergunta: string;
  apagar(id: string): Promise<unknown>;
  aviso: string;
}

/** Deletes a record when the user says so, and goes on at the one that takes its place in the page's list. */
export const excluirDaLista = (
  pagina: Categoria | 'clientes' | 'processos',
  { id }: { id: string },
  { pergunta, apagar, aviso }: Exclusao,
): Promise<void> =>
  tentar(async () => {
    if (!(await confirmar(pergunta, 'Excluir'))) return;
    const lista: readonly { id: string }[] = estado.dados[pagina];
    const posicao = lista.findIndex((registro) => registro.id === id);
    const vizinho = lista[posicao + 1] ?? lista[posicao - 1];
    await apagar(id);
    await mudar(pagina, vizinho?.id);
    toast(aviso);
  });

export const excluirRegistro = (categoria: Categoria, registro: { id: string }): Promise<void> =>
  excluirDaLista(categoria, registro, {
    pergunta: 'Excluir este registro?',
    apagar: (id) => vestorin.excluirRegistro(categoria, id),
    aviso: 'Registro excluído.',
  });

export const excluirProcesso = (processo: Processo): Promise<void> =>
  excluirDaLista('processos', processo, {
    pergunta: `Excluir processo ${rotulo(processo)}? A exclusão será bloqueada se houver registros vinculados.`,
    apagar: vestorin.excluirProcesso,
    aviso: 'Processo excluído.',
  });
