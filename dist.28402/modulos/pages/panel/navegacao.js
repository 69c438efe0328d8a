/*
 * Moves the panel from page to page and gives the pages shared ways to load, redraw, filter and
 * delete. The page table must be set through definirPaginas before any navigation, because even
 * the fallback to 'dashboard' is looked up there. A navigation sets the headings, reloads every
 * list into estado.dados and only then lets the page draw into a fresh container. Filters live in
 * estado, so render can redraw from the data in memory without another load.
 */
import { mensagemDe } from '../../shared/texto.js';
import { $, btn, el, irAoRegistro, vazio } from '../base/elementos.js';
import { rotulo } from '../base/formatos.js';
import { confirmar, esconderAviso, tentar, toast } from '../base/mensagens.js';
import { atualizarContadorAvisos, estado } from './estado.js';

let paginas = {};
/**
 * Numbers each load, so that of two overlapping loads only the newest may write estado.dados,
 * whichever finishes last.
 */
let versaoCarga = 0;
let versaoNavegacao = 0;
function definirPaginas(todas) {
  paginas = todas;
}
/**
 * Checks own keys only, because the key can come from the address: "constructor" yields undefined
 * instead of an inherited member.
 */
const paginaDe = (chave) => (Object.hasOwn(paginas, chave) ? paginas[chave] : void 0);
async function carregar() {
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
  // An empty or missing name splits into a single empty string, which selects the plain greeting
  // below.
  const [primeiroNome] = (config.nomePerfil ?? '').trim().split(/\s+/);
  const saudacao = $('saudacaoPerfil');
  if (saudacao) saudacao.textContent = primeiroNome ? `Olá, ${primeiroNome}` : 'Olá!';
  contarAvisos(colaboradores);
  const dados = {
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
/**
 * Groups documents under their processes and flattens the groups, so they follow the order of the
 * process list. Documents whose processoId matches no listed process are left out.
 */
function naOrdemDosProcessos(documentos, processos) {
  const grupos = new Map(processos.map(({ id }) => [id, []]));
  for (const documento of documentos) grupos.get(documento.processoId)?.push(documento);
  return [...grupos.values()].flat();
}
/**
 * Keeps the chosen profile while that collaborator exists, otherwise takes the first one, or ''
 * when there are none. The notice request is not awaited and its failure is swallowed, so a page
 * load neither waits for it nor fails with it.
 */
function contarAvisos(colaboradores) {
  if (!colaboradores.some(({ id }) => id === estado.perfilId)) estado.perfilId = colaboradores[0]?.id ?? '';
  if (!estado.perfilId) {
    atualizarContadorAvisos([]);
    return;
  }
  vestorin
    .listarAvisos(estado.perfilId)
    .then(atualizarContadorAvisos)
    .catch(() => void 0);
}
function render(chave) {
  const area = el('div');
  $('conteudo')?.replaceChildren(area);
  paginaDe(chave)?.desenhar(area);
}
/**
 * Unknown keys lead to the dashboard. The version number taken here is compared after the load, so
 * a slow navigation that the user has already left draws neither its page nor its error.
 */
async function mudar(pedida, registro) {
  const versao = ++versaoNavegacao;
  const chave = paginaDe(pedida) ? pedida : 'dashboard';
  const pagina = paginaDe(chave);
  const titulo = $('tituloPagina');
  estado.atual = chave;
  for (const entrada of document.querySelectorAll('[data-page]')) {
    const ativa = entrada.dataset.page === chave;
    entrada.classList.toggle('ativo', ativa);
    if (ativa) entrada.setAttribute('aria-current', 'page');
    else entrada.removeAttribute('aria-current');
  }
  titulo.textContent = pagina.titulo;
  $('subtitulo').textContent = pagina.subtitulo;
  $('novoProcessoTopo').hidden = chave !== 'processos';
  esconderAviso();
  mostrarFiltrosDatas(chave);
  $('conteudo')?.replaceChildren(el('div', 'Carregando...', 'empty carregando'));
  try {
    await carregar();
    if (versao !== versaoNavegacao) return;
    render(chave);
    irAoRegistro(registro);
    // The first navigation leaves focus alone. Later ones move it to the title only when nothing
    // holds it, so focus set by irAoRegistro is kept.
    if (versao > 1 && document.activeElement === document.body) titulo.focus();
  } catch (erro) {
    if (versao !== versaoNavegacao) return;
    console.error(erro);
    const mensagem = `Erro ao carregar: ${mensagemDe(erro)}`;
    // Pages marked semDados are drawn even when loading failed, which keeps the settings and
    // backup page reachable; the others show the error in place of their content.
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
/**
 * Clears the filters left by the previous page before moving. financeiroEscopo survives only
 * between 'financeiro' and 'carteira'.
 */
function navegar(chave) {
  estado.filtroIndicador = null;
  estado.filtroVisaoColaborador = null;
  estado.escopo = null;
  if (chave !== 'financeiro' && chave !== 'carteira') estado.financeiroEscopo = null;
  history.replaceState(null, '', `painel.html?modulo=${encodeURIComponent(chave)}`);
  return mudar(chave);
}
/**
 * The filter is set after navegar because navegar clears it, hence the second render. That render
 * is skipped if the user has moved to another page meanwhile.
 */
async function abrirIndicador(pagina, filtro = 'Todos') {
  await navegar(pagina);
  estado.filtroIndicador = { pagina, filtro };
  if (estado.atual === pagina) render(pagina);
}
const filtroAtivo = (pagina) => (estado.filtroIndicador?.pagina === pagina ? estado.filtroIndicador.filtro : 'Todos');
const abrirProc = ({ id }) => location.assign(`detalhes-processo.html?id=${encodeURIComponent(id)}`);
function campoDoPeriodo(nome, limite) {
  const campo = el('input');
  campo.type = 'date';
  campo.min = '1900-01-01';
  campo.value = estado.filtrosDatas[limite];
  function aplicar() {
    if (!campo.validity.valid || campo.value === estado.filtrosDatas[limite]) return;
    const novo = { ...estado.filtrosDatas, [limite]: campo.value };
    // Date inputs give year-month-day text, so comparing strings compares dates: '2024-02-01' >
    // '2024-01-31' is refused. An empty side leaves the range open.
    if (novo.inicio && novo.fim && novo.inicio > novo.fim) {
      campo.value = estado.filtrosDatas[limite];
      toast('Data inicial não pode ser posterior à final.', true);
      return;
    }
    estado.filtrosDatas = novo;
    render(estado.atual);
  }
  campo.addEventListener('change', aplicar);
  // Applies a pending value and then shows the stored one again, so a half-typed date does not
  // stay in the field.
  campo.addEventListener('blur', () => {
    aplicar();
    campo.value = estado.filtrosDatas[limite];
  });
  const rotuloCampo = el('label', nome);
  rotuloCampo.append(campo);
  return rotuloCampo;
}
function mostrarFiltrosDatas(chave) {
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
const excluirDaLista = (pagina, { id }, { pergunta, apagar, aviso }) =>
  tentar(async () => {
    if (!(await confirmar(pergunta, 'Excluir'))) return;
    const lista = estado.dados[pagina];
    // The neighbour is picked before the deletion so the reloaded page can go to it. Deleting the
    // last of three gives position 2, finds nothing at 3 and takes position 1; a sole record has
    // no neighbour.
    const posicao = lista.findIndex((registro) => registro.id === id);
    const vizinho = lista[posicao + 1] ?? lista[posicao - 1];
    await apagar(id);
    await mudar(pagina, vizinho?.id);
    toast(aviso);
  });
const excluirRegistro = (categoria, registro) =>
  excluirDaLista(categoria, registro, {
    pergunta: 'Excluir este registro?',
    apagar: (id) => vestorin.excluirRegistro(categoria, id),
    aviso: 'Registro excluído.',
  });
const excluirProcesso = (processo) =>
  excluirDaLista('processos', processo, {
    pergunta: `Excluir processo ${rotulo(processo)}? A exclusão será bloqueada se houver registros vinculados.`,
    apagar: vestorin.excluirProcesso,
    aviso: 'Processo excluído.',
  });

export {
  abrirIndicador,
  abrirProc,
  carregar,
  definirPaginas,
  excluirDaLista,
  excluirProcesso,
  excluirRegistro,
  filtroAtivo,
  mudar,
  navegar,
  render,
};
