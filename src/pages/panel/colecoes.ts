/*
 * Draws the pages of tasks, collaborators and departments as searchable tables in a card.
 * `COLECOES` holds what differs between them, and `listar` does the common work: it builds the
 * search, redraws the table as somebody types and adds the button for a new record. Tasks take a
 * longer way through `renderTarefas`, which narrows them down by lawsuit and then by collaborator
 * or by period and filter. Everything is read from `estado` at the time of drawing.
 */
import type { Cadastros, Colaborador, Departamento, Tarefa } from '../../shared/cadastros.js';
import { encerrada, vencida } from '../../shared/tarefas.js';
import { type Acao, acts, addTD, btn, card, clicavel, el, selo, tab, toolbarInput, vazio } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { abrirComprovante } from './comprovante.js';
import { criarBusca, dentroPeriodo, gestor, nomesDosGestores, pertence, procNome, responde } from './consultas.js';
import { abrirModal } from './dialogo-registro.js';
import { estado } from './estado.js';
import { abrirDepartamento, abrirFichaColaborador, botaoVoltarAFicha } from './fichas.js';
import { v5Kanban } from './kanban.js';
import { abrirProc, excluirRegistro, filtroAtivo } from './navegacao.js';
import { concluirTarefa, dataDaTarefa } from './tarefas.js';

/**
 * These names are also keys of `estado.dados` and the categories that the dialog and the deletion
 * are called with.
 */
type Colecao = 'prazos' | 'colaboradores' | 'departamentos';

/**
 * `pintar` has to fill its cells in the order of `colunas`, with the buttons last; a column added
 * to one must be added to the other.
 */
interface Definicao<T> {
  titulo: string;
  colunas: readonly string[];
  pintar(linha: HTMLTableRowElement, registro: T): void;
  /** What a search finds a record by beside its own texts. */
  textoVinculado?(registro: T): string;
}

const COLECOES: { readonly [C in Colecao]: Definicao<Cadastros[C]> } = {
  prazos: {
    titulo: 'Prazos e tarefas',
    colunas: ['Título', 'Processo', 'Data', 'Responsável', 'Situação', 'Ações'],
    pintar: pintarTarefa,
    // The table shows the lawsuit's name and a formatted date, while the record holds an id and a
    // raw date. Adding both lets a search find what is seen on the screen.
    textoVinculado: ({ processoId, data }) => `${procNome(processoId)} ${fmtDate(data)}`,
  },
  colaboradores: {
    titulo: 'Equipe do escritório',
    colunas: ['Nome', 'Função', 'Departamento', 'Gestor', 'Ações'],
    pintar: pintarColaborador,
    // The linked department may bear another name than the text kept in the person's record; the
    // search knows both.
    textoVinculado: (pessoa) => departamentoDe(pessoa)?.nome ?? '',
  },
  departamentos: {
    titulo: 'Departamentos',
    colunas: ['Área / departamento', 'Gestor', 'Equipe', 'Ações'],
    pintar: pintarDepartamento,
  },
};

/** The page of the tasks, of the collaborators or of the departments. */
export function renderColecao(area: HTMLElement, colecao: Colecao): void {
  if (colecao === 'prazos') renderTarefas(area);
  else area.append(listar(colecao, COLECOES[colecao].titulo, estado.dados[colecao]).quadro);
}

/** A card with records, and the search that narrows them down. */
function listar<C extends Colecao>(
  colecao: C,
  titulo: string,
  registros: readonly Cadastros[C][],
  ...ferramentas: HTMLElement[]
): { quadro: HTMLElement; lista: HTMLElement } {
  const { colunas, pintar, textoVinculado } = COLECOES[colecao];
  const busca = toolbarInput('Pesquisar registros...');
  // A missing linked text does no harm: `join` writes undefined as nothing.
  const encontrar = criarBusca(registros, (item) => [textoDe(item), textoVinculado?.(item)].join(' '));
  const lista = el('div', undefined, `lista-${colecao}`);
  function desenhar(): void {
    const achados = encontrar(busca.value);
    // Only the content of `lista` is replaced. The element itself stays, so whoever was given it
    // keeps a valid one through later searches.
    lista.replaceChildren(achados.length ? tab(colunas, achados, pintar) : vazio('Nenhum registro encontrado.'));
  }
  busca.addEventListener('input', desenhar);
  desenhar();
  const adicionar = btn('+ Adicionar', () => abrirModal(colecao), 'primary');
  const quadro = card(titulo, ...ferramentas, busca, adicionar);
  quadro.append(lista);
  return { quadro, lista };
}

/** All that a record says, without its ids and stamps: their digits and letters would match nearly any search. */
const textoDe = (registro: object): string =>
  Object.entries(registro)
    .filter(([campo, valor]) => !/(^id|Ids?|Em)$/.test(campo) && typeof valor !== 'object')
    .map(([, valor]) => valor)
    .join(' ');

/**
 * The rest of the states that `encerrada` closes are left to the shared rule, so lists and counts
 * agree with it.
 */
const aberta = (tarefa: Tarefa): boolean => !encerrada(tarefa);
const concluida = ({ status }: Tarefa): boolean => status === 'Concluído';
const todas = (): boolean => true;

/**
 * The keys are the filter names that `filtroAtivo` is looked up by; a name that isn't here matches
 * no task.
 */
const INDICADORES: Readonly<Record<string, (tarefa: Tarefa) => boolean>> = {
  Todos: todas,
  Abertos: aberta,
  Vencidos: vencida,
  Concluídos: concluida,
};

/**
 * A heading and a test for each way of looking at one collaborator's tasks. `prazos` and
 * `processos` show the same.
 */
const VISOES = {
  abertas: ['Tarefas em aberto', aberta],
  vencidos: ['Prazos vencidos', vencida],
  concluidas: ['Tarefas concluídas', concluida],
  prazos: ['Prazos e tarefas', todas],
  processos: ['Prazos e tarefas', todas],
} as const;

/** The tasks of the office on a list and a board, or those of one collaborator. */
function renderTarefas(area: HTMLElement): void {
  const { escopo, filtroVisaoColaborador: visao, dados } = estado;
  // An empty `escopo` lets the tasks of all lawsuits through.
  const tarefas = dados.prazos.filter(({ processoId }) => !escopo || processoId === escopo);
  // If the collaborator no longer exists, `pessoa` is undefined and the page falls back to the
  // list of the whole office.
  const pessoa = dados.colaboradores.find(({ id }) => id === visao?.colaboradorId);
  if (visao && pessoa) {
    const [titulo, inclui] = VISOES[visao.tipo];
    // Neither the period nor the active filter counts in this view, only the person and the chosen
    // test.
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
  v5Kanban(quadro, lista);
  area.append(quadro);
}

function pintarTarefa(linha: HTMLTableRowElement, tarefa: Tarefa): void {
  const { processos, colaboradores } = estado.dados;
  const processo = processos.find(({ id }) => id === tarefa.processoId);
  addTD(linha, el('b', tarefa.titulo));
  addTD(linha, procNome(tarefa.processoId));
  addTD(linha, dataDaTarefa(tarefa));
  // The current name of the linked person goes before the text in the task, which may be older or
  // stand alone.
  addTD(linha, colaboradores.find(({ id }) => id === tarefa.responsavelId)?.nome ?? tarefa.responsavel);
  addTD(linha, selo(tarefa.status || 'Aberto'));
  // Without its lawsuit a task has nothing to open, so an empty list takes the button away.
  const abrir: Acao[] = processo ? [['Abrir processo', () => abrirProc(processo)]] : [];
  const concluir: Acao[] = concluida(tarefa) ? [] : [['Concluir', () => concluirTarefa(tarefa)]];
  acts(linha, [
    ...abrir,
    ['Comprovante', () => abrirComprovante(tarefa)],
    ...concluir,
    ['Editar', () => abrirModal('prazos', tarefa)],
    ['Excluir', () => excluirRegistro('prazos', tarefa), 'small danger'],
  ]);
}

/**
 * The first department that fits is the one shown, even if `pertence` holds for several.
 */
const departamentoDe = (pessoa: Colaborador): Departamento | undefined =>
  estado.dados.departamentos.find((departamento) => pertence(pessoa, departamento));

function pintarColaborador(linha: HTMLTableRowElement, pessoa: Colaborador): void {
  const departamento = departamentoDe(pessoa);
  addTD(linha, el('b', pessoa.nome));
  addTD(linha, pessoa.funcao);
  addTD(linha, departamento?.nome ?? pessoa.departamento);
  // Without a department the cell gets undefined. Otherwise the manager's own record gives the
  // name, and the department's text stands in where no record is found.
  addTD(linha, departamento && (gestor(departamento)?.nome ?? departamento.responsavel));
  acts(linha, [
    ['Visualizar', () => abrirFichaColaborador(pessoa)],
    ['Editar', () => abrirModal('colaboradores', pessoa)],
    ['Excluir', () => excluirRegistro('colaboradores', pessoa), 'small danger'],
  ]);
  clicavel(linha, () => abrirFichaColaborador(pessoa));
}

function pintarDepartamento(linha: HTMLTableRowElement, departamento: Departamento): void {
  // Uses the same `pertence` as the collaborators' table, so the number here and the department
  // shown there follow one rule.
  const equipe = estado.dados.colaboradores.filter((pessoa) => pertence(pessoa, departamento));
  addTD(linha, el('b', departamento.nome));
  // `||` and not `??`, so that an empty list of names also gives way to the stored text.
  addTD(linha, nomesDosGestores(departamento) || departamento.responsavel);
  addTD(linha, `${equipe.length} colaboradores`);
  acts(linha, [
    ['Editar', () => abrirModal('departamentos', departamento)],
    ['Excluir', () => excluirRegistro('departamentos', departamento), 'small danger'],
  ]);
  clicavel(linha, () => abrirDepartamento(departamento));
}
