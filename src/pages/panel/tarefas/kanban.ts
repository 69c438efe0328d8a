/*
 * Draws the tasks as a board and turns dragging, arrow keys and buttons into changes of status.
 * `etapaDe` decides the column, and both dragging and arrows end in `mover`, which asks where
 * needed and then calls `mudarEtapa`. No card is moved by hand here: the change is stored and the
 * page drawn again, with `desenhados` carrying the length of each column over to the next drawing.
 */
import type { Tarefa } from '../../../shared/store/cadastros.js';
import { concluida, encerrada } from '../../../shared/store/tarefas.js';
import { POR_VEZ, porPartes } from '../../base/colunas.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { tentar } from '../../base/mensagens.js';
import { procNome } from '../consultas.js';
import { estado } from '../estado.js';
import { concluirTarefa, dataDaTarefa, mudarEtapa } from './etapas.js';

/**
 * These texts are at once headings, the status that is stored and, by their order, the steps of
 * the arrow keys.
 */
const ETAPAS = ['Aberto', 'Em andamento', 'Concluído'];

/** An import brings states of its own: whatever isn't begun, done or cancelled is still to be begun. */
function etapaDe(tarefa: Tarefa): string {
  if (concluida(tarefa)) return 'Concluído';
  // A closed task that isn't done keeps its own status; where that names no column, the task is
  // left off the board. An open task with an imported status such as “Aguardando” goes to
  // “Aberto”.
  return ETAPAS.includes(tarefa.status) || encerrada(tarefa) ? tarefa.status : 'Aberto';
}

/** The tasks on a board, a column a stage. */
export function desenharQuadro(tarefas: readonly Tarefa[]): HTMLElement {
  const colunas = el('div', undefined, 'kanban');
  colunas.append(...ETAPAS.map((status) => coluna(tarefas, status)));
  const quadro = el('div', undefined, 'area');
  quadro.append(
    el('p', 'Para mudar a situação, arraste o cartão ou, com ele selecionado, use as setas ← e →.', 'dica'),
    colunas,
  );
  return quadro;
}

/** The cards of each column as they were last drawn: drawn again, it is as long as its reader had let it grow. */
const desenhados = new Map<string, HTMLElement>();

function coluna(tarefas: readonly Tarefa[], status: string): HTMLElement {
  const secao = el('section');
  secao.setAttribute('aria-label', `Solte uma tarefa para mudar a situação para ${status}`);
  const desta = tarefas.filter((tarefa) => etapaDe(tarefa) === status);
  const cartoes = el('div');
  // Has to be read before the next line replaces the old element. It counts the cards added since
  // the last drawing too: a column grown to 60 starts with 60 again, a first drawing with
  // `POR_VEZ`.
  const antes = desenhados.get(status)?.childElementCount ?? 0;
  desenhados.set(status, cartoes);
  secao.append(el('h3', status));
  if (desta.length) secao.append(cartoes, porPartes(cartoes, desta, cartao, POR_VEZ, Math.max(POR_VEZ, antes)));
  else secao.append(el('p', 'Nenhuma tarefa', 'dica'));

  secao.addEventListener('dragover', (evento) => {
    if (!evento.dataTransfer?.types.includes('text/plain')) return;
    // Without this the browser refuses the drop. The text itself can't be read until then, so only
    // its type is checked.
    evento.preventDefault();
    evento.dataTransfer.dropEffect = 'move';
    secao.classList.add('alvo');
  });
  secao.addEventListener('dragleave', ({ relatedTarget }) => {
    // Moving onto a card inside the column also fires `dragleave`; the mark goes only when the
    // pointer has really left.
    if (!secao.contains(relatedTarget as Node | null)) secao.classList.remove('alvo');
  });
  secao.addEventListener('drop', (evento) => {
    evento.preventDefault();
    secao.classList.remove('alvo');
    const id = evento.dataTransfer?.getData('text/plain');
    // Any dragged text may land here, so one that is no task's id finds nothing and is ignored.
    const tarefa = estado.dados.prazos.find((outra) => outra.id === id);
    if (tarefa) mover(tarefa, status);
  });
  return secao;
}

function cartao(tarefa: Tarefa): HTMLElement {
  const novo = el('article');
  // `lembrarCartao` finds the card by this id after a new drawing, to give it back the focus.
  novo.dataset.id = tarefa.id;
  novo.draggable = true;
  novo.tabIndex = 0;
  novo.setAttribute('aria-label', `Tarefa arrastável: ${tarefa.titulo}`);
  novo.addEventListener('dragstart', ({ dataTransfer }) => {
    if (!dataTransfer) return;
    dataTransfer.setData('text/plain', tarefa.id);
    dataTransfer.effectAllowed = 'move';
  });
  novo.addEventListener('keydown', (evento) => {
    const passo = { ArrowLeft: -1, ArrowRight: 1 }[evento.key];
    // Keys pressed on a button within the card bubble up to here and are left alone.
    if (!passo || evento.target !== novo) return;
    evento.preventDefault();
    // Past either end there is no neighbour: left of “Aberto” is index -1, right of “Concluído”
    // index 3, both undefined.
    const vizinha = ETAPAS[ETAPAS.indexOf(etapaDe(tarefa)) + passo];
    if (vizinha) mover(tarefa, vizinha);
  });
  novo.append(el('b', tarefa.titulo), el('p', procNome(tarefa.processoId)), dataDaTarefa(tarefa), ...botoesDe(tarefa));
  return novo;
}

function botoesDe(tarefa: Tarefa): HTMLElement[] {
  const etapa = etapaDe(tarefa);
  // A finished task is reopened by dragging or with the arrow key.
  if (etapa === 'Concluído') return [];
  const botoes = el('div', undefined, 'botoes');
  botoes.append(
    etapa === 'Aberto'
      ? btn('Iniciar', () => tentar(() => mudarEtapa(tarefa, 'Em andamento', 'Tarefa iniciada.')))
      : btn('Voltar para Aberto', () => tentar(() => mudarEtapa(tarefa, 'Aberto'))),
    btn('Concluir', () => concluirTarefa(tarefa)),
  );
  return [botoes];
}

/** Moves a card to another column; into and out of the last one only when the user says so. */
const mover = (tarefa: Tarefa, status: string): Promise<void> =>
  tentar(async () => {
    // Compared by column, not by stored status: an imported “Aguardando” dropped on “Aberto” stays
    // as it is.
    const etapa = etapaDe(tarefa);
    if (status === etapa) return;
    const reabrir = `Reabrir “${tarefa.titulo}”?`;
    const concluir = `Concluir “${tarefa.titulo}”?`;
    if (etapa === 'Concluído' && !(await confirmar(reabrir, 'Reabrir'))) return;
    if (status === 'Concluído' && !(await confirmar(concluir, 'Concluir'))) return;
    await mudarEtapa(tarefa, status, 'Situação da tarefa alterada.');
  });
