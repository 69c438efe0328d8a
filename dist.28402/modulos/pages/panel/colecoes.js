/*
 * Draws the searchable lists of tasks, staff and departments. COLECOES gives each one its columns,
 * row painter and extra search text, and listar combines them into a card. Staff and departments
 * go straight to listar, while tasks first pass through renderTarefas, which narrows them by
 * process and then by person or by period and filter. Names are looked up in estado as rows are
 * painted, falling back to text kept in the record.
 */
import { encerrada, vencida } from '../../shared/tarefas.js';
import { acts, addTD, btn, card, clicavel, el, selo, tab, toolbarInput, vazio } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { abrirComprovante } from './comprovante.js';
import { criarBusca, dentroPeriodo, gestor, nomesDosGestores, pertence, procNome, responde } from './consultas.js';
import { abrirModal } from './dialogo-registro.js';
import { estado } from './estado.js';
import { abrirDepartamento, abrirFichaColaborador, botaoVoltarAFicha } from './fichas.js';
import { v5Kanban } from './kanban.js';
import { abrirProc, excluirRegistro, filtroAtivo } from './navegacao.js';
import { concluirTarefa, dataDaTarefa } from './tarefas.js';

const COLECOES = {
  prazos: {
    titulo: 'Prazos e tarefas',
    colunas: ['Título', 'Processo', 'Data', 'Responsável', 'Situação', 'Ações'],
    pintar: pintarTarefa,
    // Adds what the row displays but the record stores differently, so a search can match the
    // process name or a date written as 05/03/2024.
    textoVinculado: ({ processoId, data }) => `${procNome(processoId)} ${fmtDate(data)}`,
  },
  colaboradores: {
    titulo: 'Equipe do escritório',
    colunas: ['Nome', 'Função', 'Departamento', 'Gestor', 'Ações'],
    pintar: pintarColaborador,
    textoVinculado: (pessoa) => departamentoDe(pessoa)?.nome ?? '',
  },
  departamentos: {
    titulo: 'Departamentos',
    colunas: ['Área / departamento', 'Gestor', 'Equipe', 'Ações'],
    pintar: pintarDepartamento,
  },
};
function renderColecao(area, colecao) {
  if (colecao === 'prazos') renderTarefas(area);
  else area.append(listar(colecao, COLECOES[colecao].titulo, estado.dados[colecao]).quadro);
}
/**
 * Returns lista as well as the card because the task board needs both. Extra tools are placed
 * before the search box.
 */
function listar(colecao, titulo, registros, ...ferramentas) {
  const { colunas, pintar, textoVinculado } = COLECOES[colecao];
  const busca = toolbarInput('Pesquisar registros...');
  // The optional call covers departamentos, which has no textoVinculado; join turns the undefined
  // into empty text.
  const encontrar = criarBusca(registros, (item) => [textoDe(item), textoVinculado?.(item)].join(' '));
  const lista = el('div', void 0, `lista-${colecao}`);
  function desenhar() {
    const achados = encontrar(busca.value);
    lista.replaceChildren(achados.length ? tab(colunas, achados, pintar) : vazio('Nenhum registro encontrado.'));
  }
  busca.addEventListener('input', desenhar);
  desenhar();
  const adicionar = btn('+ Adicionar', () => abrirModal(colecao), 'primary');
  const quadro = card(titulo, ...ferramentas, busca, adicionar);
  quadro.append(lista);
  return { quadro, lista };
}
/**
 * Leaves out what a user would not search for: the id, keys ending in Id, Ids or Em, and objects
 * or null. For example, titulo is kept and processoId is dropped.
 */
const textoDe = (registro) =>
  Object.entries(registro)
    .filter(([campo, valor]) => !/(^id|Ids?|Em)$/.test(campo) && typeof valor !== 'object')
    .map(([, valor]) => valor)
    .join(' ');
const aberta = (tarefa) => !encerrada(tarefa);
const concluida = ({ status }) => status === 'Concluído';
const todas = () => true;
/**
 * Keys are the names filtroAtivo is expected to give for tasks. A name absent from here matches no
 * task.
 */
const INDICADORES = {
  Todos: todas,
  Abertos: aberta,
  Vencidos: vencida,
  Concluídos: concluida,
};
/**
 * Pairs a title with a test for each kind of personal view. The tipo in estado must be one of
 * these keys, because renderTarefas destructures the entry directly.
 */
const VISOES = {
  abertas: ['Tarefas em aberto', aberta],
  vencidos: ['Prazos vencidos', vencida],
  concluidas: ['Tarefas concluídas', concluida],
  prazos: ['Prazos e tarefas', todas],
  processos: ['Prazos e tarefas', todas],
};
function renderTarefas(area) {
  const { escopo, filtroVisaoColaborador: visao, dados } = estado;
  // With no escopo, tasks of every process pass, including those without one.
  const tarefas = dados.prazos.filter(({ processoId }) => !escopo || processoId === escopo);
  const pessoa = dados.colaboradores.find(({ id }) => id === visao?.colaboradorId);
  // A view whose colaborador no longer exists falls through to the general list.
  if (visao && pessoa) {
    const [titulo, inclui] = VISOES[visao.tipo];
    // The personal view ignores the period and the active filter, and returns before the board is
    // added.
    const suas = tarefas.filter((tarefa) => responde(pessoa, tarefa) && inclui(tarefa));
    area.append(listar('prazos', `${titulo} — ${pessoa.nome}`, suas, botaoVoltarAFicha(pessoa)).quadro);
    return;
  }
  const filtro = filtroAtivo('prazos');
  const visiveis = tarefas.filter((tarefa) => dentroPeriodo(tarefa.data) && INDICADORES[filtro]?.(tarefa));
  const recortes = [escopo && procNome(escopo), filtro !== 'Todos' && filtro].filter(Boolean);
  const { quadro, lista } = listar(
    'prazos',
    COLECOES.prazos.titulo,
    visiveis,
    ...recortes.map((recorte) => el('span', recorte, 'selo')),
  );
  // Runs once listar has filled lista, and before the card joins the page.
  v5Kanban(quadro, lista);
  area.append(quadro);
}
function pintarTarefa(linha, tarefa) {
  const { processos, colaboradores } = estado.dados;
  const processo = processos.find(({ id }) => id === tarefa.processoId);
  addTD(linha, el('b', tarefa.titulo));
  addTD(linha, procNome(tarefa.processoId));
  addTD(linha, dataDaTarefa(tarefa));
  // The linked person's current name wins over the name written in the task.
  addTD(linha, colaboradores.find(({ id }) => id === tarefa.responsavelId)?.nome ?? tarefa.responsavel);
  addTD(linha, selo(tarefa.status || 'Aberto'));
  // Left out when the process is not found, as there would be nothing to open.
  const abrir = processo ? [['Abrir processo', () => abrirProc(processo)]] : [];
  const concluir = concluida(tarefa) ? [] : [['Concluir', () => concluirTarefa(tarefa)]];
  acts(linha, [
    ...abrir,
    ['Comprovante', () => abrirComprovante(tarefa)],
    ...concluir,
    ['Editar', () => abrirModal('prazos', tarefa)],
    ['Excluir', () => excluirRegistro('prazos', tarefa), 'small danger'],
  ]);
}
/**
 * When several departments match, the first in the list is used for both the row and its search
 * text.
 */
const departamentoDe = (pessoa) => estado.dados.departamentos.find((departamento) => pertence(pessoa, departamento));
function pintarColaborador(linha, pessoa) {
  const departamento = departamentoDe(pessoa);
  addTD(linha, el('b', pessoa.nome));
  addTD(linha, pessoa.funcao);
  addTD(linha, departamento?.nome ?? pessoa.departamento);
  // Without a department the value is undefined, which addTD shows as a dash.
  addTD(linha, departamento && (gestor(departamento)?.nome ?? departamento.responsavel));
  acts(linha, [
    ['Visualizar', () => abrirFichaColaborador(pessoa)],
    ['Editar', () => abrirModal('colaboradores', pessoa)],
    ['Excluir', () => excluirRegistro('colaboradores', pessoa), 'small danger'],
  ]);
  clicavel(linha, () => abrirFichaColaborador(pessoa));
}
function pintarDepartamento(linha, departamento) {
  const equipe = estado.dados.colaboradores.filter((pessoa) => pertence(pessoa, departamento));
  addTD(linha, el('b', departamento.nome));
  // Uses || because an empty list of names must also fall back to the text in the record.
  addTD(linha, nomesDosGestores(departamento) || departamento.responsavel);
  addTD(linha, `${equipe.length} colaboradores`);
  acts(linha, [
    ['Editar', () => abrirModal('departamentos', departamento)],
    ['Excluir', () => excluirRegistro('departamentos', departamento), 'small danger'],
  ]);
  clicavel(linha, () => abrirDepartamento(departamento));
}

export { renderColecao };
