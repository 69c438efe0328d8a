/*
 * Draws the page of tasks, either for the whole office or for one collaborator. Control enters
 * through renderTarefas, which reads the shared estado, sorts the tasks, and hands a filtered
 * selection to criarLista together with a function that draws what was found. That function is
 * tabela, which paints a row per task through pintar, or the board when estado.quadro is set.
 * Changing the filter or the layout doesn't touch the drawn elements: it goes through navegar or
 * render, which work from estado again.
 */
import { FIM_DO_DIA } from '../../../shared/store/agenda.js';
import type { Tarefa } from '../../../shared/store/cadastros.js';
import { responde } from '../../../shared/store/equipe.js';
import { concluida, encerrada, vencida } from '../../../shared/store/tarefas.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { v526Calculadora } from '../../agenda-finance/agenda/prazos-aproximados.js';
import { btn, el, escolha, selo } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { type Acao, acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { botaoVoltarAFicha } from '../cadastros/colaboradores.js';
import { dentroPeriodo, procComNumero, procNome } from '../consultas.js';
import { abrirModal, excluirRegistro } from '../dialogo-registro.js';
import { estado, type VisaoColaborador } from '../estado.js';
import { criarLista, fichaDeRecorte } from '../lista.js';
import { abrirIndicador, abrirProc, filtroAtivo, navegar, render } from '../navegacao.js';
import { abrirComprovante, concluirTarefa, dataDaTarefa } from './etapas.js';
import { desenharQuadro } from './kanban.js';
import { faixaDaAgenda } from './prazos-da-agenda.js';
import { TAREFA } from './tipo-tarefa.js';

/**
 * The exact opposite of encerrada, so the two halves of naOrdemDosPrazos neither lose a task nor
 * show one twice.
 */
const aberta = (tarefa: Tarefa): boolean => !encerrada(tarefa);
const todas = (): boolean => true;

/**
 * The keys are the filter values that travel through navegar and filtroAtivo; the first text of a
 * pair is what the user reads. Renaming a key breaks links that use it and the comparison with
 * 'Concluídos' in renderTarefas.
 */
const INDICADORES: Readonly<Record<string, readonly [nome: string, inclui: (tarefa: Tarefa) => boolean]>> = {
  Todos: ['Todas', todas],
  Abertos: ['Em aberto', aberta],
  Vencidos: ['Vencidas', vencida],
  // Hundreds of late ones would stand before what is due today.
  'A vencer': ['A vencer', (tarefa) => aberta(tarefa) && !vencida(tarefa)],
  Concluídos: ['Concluídas', concluida],
};

/**
 * Typed over the view kinds of a collaborator, so a new kind won't compile until it has a title
 * and a test here. Two kinds share the same title and let every task through.
 */
const VISOES: Readonly<
  Record<VisaoColaborador['tipo'], readonly [titulo: string, inclui: (tarefa: Tarefa) => boolean]>
> = {
  abertas: ['Tarefas em aberto', aberta],
  vencidos: ['Prazos vencidos', vencida],
  concluidas: ['Tarefas concluídas', concluida],
  prazos: ['Prazos e tarefas', todas],
  processos: ['Prazos e tarefas', todas],
};

/** Without an hour it can be done until the end of its day; what has no date may be due as well, and comes first. */
const momentoDe = ({ data, hora }: Tarefa): string => (data ? `${data}T${hora || FIM_DO_DIA}` : '');

/** What is open comes first, by its date; what is done follows, the latest first. */
const naOrdemDosPrazos = (tarefas: readonly Tarefa[]): Tarefa[] => [
  ...tarefas.filter(aberta).sort((a, b) => ordemDeTexto(momentoDe(a), momentoDe(b))),
  ...tarefas.filter(encerrada).sort((a, b) => ordemDeTexto(b.data, a.data)),
];

/** The tasks of the office on a list or a board, or those of one collaborator. */
export function renderTarefas(area: HTMLElement): void {
  const { escopo, filtroVisaoColaborador: visao, dados } = estado;
  // Stays undefined without a view, and also when the view names a collaborator who is no longer
  // registered; the office's list is then drawn instead.
  const pessoa = dados.colaboradores.find(({ id }) => id === visao?.colaboradorId);
  const filtro = filtroAtivo('prazos');
  // Without a scope the tasks of every lawsuit pass. Sorting happens here, before the filters
  // below, which keep the order.
  const tarefas = naOrdemDosPrazos(dados.prazos.filter(({ processoId }) => !escopo || processoId === escopo));
  // Entries from the agenda are left out where just finished tasks are asked for, be it by the
  // collaborator's view or by the office's filter.
  const soConcluidas = visao?.tipo === 'concluidas' || filtro === 'Concluídos';
  const daAgenda = soConcluidas ? [] : faixaDaAgenda({ responsavelId: pessoa?.id, processoId: escopo });
  const comum = {
    pesquisar: 'Pesquisar tarefa…',
    // The date goes in as fmtDate writes it, and the lawsuit by its number and name instead of its
    // id, so that a search can use what is seen on the screen.
    textosDe: ({ titulo, data, responsavel, status, prioridade, descricao, processoId }: Tarefa) => [
      titulo,
      fmtDate(data),
      responsavel,
      status,
      prioridade,
      descricao,
      procComNumero(processoId),
    ],
    nenhum: 'Nenhuma tarefa encontrada.',
  };
  if (visao && pessoa) {
    const [titulo, inclui] = VISOES[visao.tipo];
    const { quadro } = criarLista({
      ...comum,
      titulo: `${titulo} — ${pessoa.nome}`,
      registros: tarefas.filter((tarefa) => responde(pessoa, tarefa) && inclui(tarefa)),
      desenhar: tabela,
      ferramentas: [botaoVoltarAFicha(pessoa)],
    });
    // The strip goes right behind the first child of the frame, which therefore must exist. An
    // empty array inserts nothing.
    quadro.firstElementChild!.after(...daAgenda);
    area.append(quadro);
    return;
  }

  const alternar = btn(
    estado.quadro ? 'Ver em lista' : 'Ver em quadro',
    () => {
      // Kept in estado and not in a local variable, because render builds the page anew and this
      // closure goes with the old one.
      estado.quadro = !estado.quadro;
      render();
    },
    '',
  );
  // Counts open tasks outside the period whatever filter is chosen, so an overdue task hidden by
  // the period is still mentioned under 'Concluídos'.
  const fora = tarefas.filter((tarefa) => aberta(tarefa) && !dentroPeriodo(tarefa.data)).length;
  // A filter without an entry in INDICADORES lets nothing through, since the optional call yields
  // undefined. The choice of situation below passes scope, search and period on to navegar, so
  // that changing the filter keeps them.
  const { quadro } = criarLista({
    ...comum,
    titulo: 'Prazos e tarefas',
    registros: tarefas.filter((tarefa) => dentroPeriodo(tarefa.data) && INDICADORES[filtro]?.[1](tarefa)),
    comPeriodo: tarefas.length > 0,
    foraDoPeriodo: [fora, 'prazo em aberto', 'prazos em aberto'],
    desenhar: (achadas) => (estado.quadro ? desenharQuadro(achadas) : tabela(achadas)),
    ferramentas: [
      ...(escopo ? [fichaDeRecorte(procNome(escopo), () => abrirIndicador('prazos', filtro))] : []),
      escolha(
        'Situação',
        Object.entries(INDICADORES).map(([chave, [nome]]) => [chave, nome]),
        filtro,
        (novo) =>
          navegar('prazos', {
            escopo,
            busca: estado.busca,
            todoOPeriodo: estado.todoOPeriodo,
            filtroIndicador: { pagina: 'prazos', filtro: novo },
          }),
      ),
      btn('+ Nova tarefa', () => abrirModal(TAREFA), 'primary'),
      alternar,
    ],
  });
  quadro.firstElementChild!.after(...daAgenda);
  area.append(quadro);
  v526Calculadora(area);
}

const tabela = (tarefas: readonly Tarefa[]): HTMLElement =>
  tab(['Tarefa', 'Processo', 'Prazo', 'Responsável', 'Situação', 'Ações'], tarefas, pintar);

/**
 * Fills the cells in the order of the headings in tabela; a column added or moved there has to be
 * added or moved here too.
 */
function pintar(linha: HTMLTableRowElement, tarefa: Tarefa): void {
  const { processos, colaboradores } = estado.dados;
  const processo = processos.find(({ id }) => id === tarefa.processoId);
  addTD(linha, el('b', tarefa.titulo));
  addTD(linha, procNome(tarefa.processoId));
  addTD(linha, dataDaTarefa(tarefa));
  // The registered name wins, so a renamed collaborator shows correctly on old tasks. The name
  // stored in the task serves when its id finds nobody.
  const responsavel = colaboradores.find(({ id }) => id === tarefa.responsavelId)?.nome ?? tarefa.responsavel;
  addTD(linha, responsavel && el('span', responsavel, 'nome-curto'));
  addTD(linha, selo(tarefa.status || 'Aberto'));
  // Opening needs the record itself, so the action is missing when the lawsuit isn't found. In the
  // same way a finished task doesn't offer to be finished again.
  const abrir: Acao[] = processo ? [['Abrir processo', () => abrirProc(processo)]] : [];
  const concluir: Acao[] = concluida(tarefa) ? [] : [['Concluir', () => concluirTarefa(tarefa)]];
  acts(linha, [
    ...abrir,
    ['Comprovante', () => abrirComprovante(tarefa)],
    ...concluir,
    ['Editar', () => abrirModal(TAREFA, tarefa)],
    ['Excluir', () => excluirRegistro(TAREFA, tarefa)],
  ]);
  clicavel(linha, () => abrirModal(TAREFA, tarefa));
}
