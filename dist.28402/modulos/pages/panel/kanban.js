/*
 * Adds a board view to the task list, with one column per stage. Cards move by dragging, with the
 * arrow keys or, for some changes, with buttons. Drags and arrows go through mover, which asks for
 * confirmation when a task enters or leaves the concluded stage; the buttons call mudarEtapa
 * directly or open the attachment dialog.
 */
import { btn, el } from '../base/elementos.js';
import { confirmar, tentar } from '../base/mensagens.js';
import { abrirComprovante } from './comprovante.js';
import { procNome } from './consultas.js';
import { estado } from './estado.js';
import { dataDaTarefa, mudarEtapa } from './tarefas.js';

/**
 * The order sets both the columns from left to right and the steps taken by the arrow keys.
 */
const ETAPAS = [
  ['Aberto', 'A fazer'],
  ['Em andamento', 'Em andamento'],
  ['Concluído', 'Concluído'],
];
const etapaDe = ({ status }) => status || 'Aberto';
function v5Kanban(quadro, lista) {
  const painel = el('div');
  painel.hidden = true;
  const alternar = btn(
    'Visualizar Kanban',
    () => {
      painel.hidden = !painel.hidden;
      lista.hidden = !painel.hidden;
      alternar.textContent = painel.hidden ? 'Visualizar Kanban' : 'Visualizar lista';
      // The board is drawn each time it is shown, so it reflects the tasks held at that moment;
      // nothing is drawn while it stays hidden.
      if (!painel.hidden) desenhar(painel);
    },
    '',
  );
  quadro.querySelector('header')?.append(alternar);
  quadro.append(painel);
}
function desenhar(painel) {
  const colunas = el('div', void 0, 'kanban');
  colunas.append(...ETAPAS.map(([status, titulo]) => coluna(status, titulo)));
  painel.replaceChildren(
    el(
      'p',
      'O quadro mostra todas as tarefas, sem os filtros da lista. Para mudar a etapa, arraste o cartão ou, com ele selecionado, use as setas ← e →.',
      'dica',
    ),
    colunas,
  );
}
function coluna(status, titulo) {
  const secao = el('section');
  secao.setAttribute('aria-label', `Solte uma tarefa para mover à etapa ${titulo}`);
  // A task without a status counts as "Aberto". One whose status is none of the three stages
  // appears in no column.
  const cartoes = estado.dados.prazos.filter((tarefa) => etapaDe(tarefa) === status).map(cartao);
  secao.append(el('h3', titulo), ...(cartoes.length ? cartoes : [el('p', 'Sem atividades', 'dica')]));
  secao.addEventListener('dragover', (evento) => {
    // Browsers expose only the types during a drag, not the data, so the id itself can be checked
    // only on drop.
    if (!evento.dataTransfer?.types.includes('text/plain')) return;
    // An element refuses drops by default; cancelling dragover is what makes the column accept
    // one.
    evento.preventDefault();
    evento.dataTransfer.dropEffect = 'move';
    secao.classList.add('alvo');
  });
  secao.addEventListener('dragleave', ({ relatedTarget }) => {
    // Moving onto a card inside the column also fires dragleave, so the highlight is removed only
    // when the pointer really leaves.
    if (!secao.contains(relatedTarget)) secao.classList.remove('alvo');
  });
  secao.addEventListener('drop', (evento) => {
    evento.preventDefault();
    secao.classList.remove('alvo');
    const id = evento.dataTransfer?.getData('text/plain');
    const tarefa = estado.dados.prazos.find((outra) => outra.id === id);
    // Any dragged text can land here, so text that is not the id of a known task is ignored.
    if (tarefa) mover(tarefa, status);
  });
  return secao;
}
function cartao(tarefa) {
  const novo = el('article');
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
    // Keys pressed on the buttons inside the card bubble up to it and must not move the task.
    if (!passo || evento.target !== novo) return;
    evento.preventDefault();
    // From "Aberto", index 0, the right arrow gives 1, "Em andamento"; the left gives -1, which
    // holds nothing, so the card stays.
    const vizinha = ETAPAS[ETAPAS.findIndex(([status]) => status === etapaDe(tarefa)) + passo];
    if (vizinha) mover(tarefa, vizinha[0]);
  });
  const linha = el('p', `${procNome(tarefa.processoId)} · `);
  linha.append(dataDaTarefa(tarefa));
  novo.append(el('b', tarefa.titulo), linha, ...botoesDe(tarefa));
  return novo;
}
function botoesDe(tarefa) {
  const etapa = etapaDe(tarefa);
  // A concluded task gets no buttons; it is reopened by dragging or with the left arrow.
  if (etapa === 'Concluído') return [];
  const botoes = el('div', void 0, 'botoes');
  botoes.append(
    etapa === 'Aberto'
      ? btn('Iniciar', () => tentar(() => mudarEtapa(tarefa, 'Em andamento', 'Atividade iniciada.')))
      : btn('Retornar para aberta', () => tentar(() => mudarEtapa(tarefa, 'Aberto'))),
    btn('Concluir com comprovante', () => abrirComprovante(tarefa)),
  );
  return [botoes];
}
const mover = (tarefa, status) =>
  tentar(async () => {
    const etapa = etapaDe(tarefa);
    // Dropping a card on its own column ends here, before any question is asked.
    if (status === etapa) return;
    const reabrir = 'Reabrir uma tarefa concluída? O comprovante e o histórico serão preservados.';
    const concluir = 'Confirmar a conclusão da tarefa? Confira e anexe comprovantes quando necessário.';
    // At most one question appears, since the two stages differ by now. Refusing it leaves the
    // task untouched.
    if (etapa === 'Concluído' && !(await confirmar(reabrir, 'Reabrir'))) return;
    if (status === 'Concluído' && !(await confirmar(concluir, 'Concluir'))) return;
    await mudarEtapa(tarefa, status, 'Etapa da tarefa atualizada.');
  });

export { v5Kanban };
