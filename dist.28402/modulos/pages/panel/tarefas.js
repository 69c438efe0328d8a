/*
 * Shows a task's due date, with a warning badge when overdue, and moves tasks between stages.
 * Completing a task goes through `mudarEtapa`, which saves the whole record with its new status,
 * then navigates and optionally notifies.
 */
import { vencida } from '../../shared/tarefas.js';
import { el } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { confirmar, tentar, toast } from '../base/mensagens.js';
import { mudar } from './navegacao.js';

function dataDaTarefa(tarefa) {
  const data = el('span', fmtDate(tarefa.data), 'numero');
  if (!vencida(tarefa)) return data;
  data.className = 'selo mau';
  data.title = 'Prazo vencido';
  return data;
}
async function mudarEtapa(tarefa, status, aviso) {
  await vestorin.salvarRegistro('prazos', { ...tarefa, status });
  await mudar('prazos', tarefa.id);
  if (aviso) toast(aviso);
}
const concluirTarefa = (tarefa) =>
  tentar(async () => {
    // An already completed task ends silently; a missing receipt is raised as an error before the
    // user is asked to confirm.
    if (tarefa.status === 'Concluído') return;
    if (!tarefa.comprovante) throw new Error('Anexe primeiro o comprovante para concluir a tarefa.');
    if (!(await confirmar('Concluir tarefa com comprovante anexado?', 'Concluir'))) return;
    await mudarEtapa(tarefa, 'Concluído', 'Tarefa concluída.');
  });

export { concluirTarefa, dataDaTarefa, mudarEtapa };
