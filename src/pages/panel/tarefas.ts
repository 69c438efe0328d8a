import type { Tarefa } from '../../shared/cadastros.js';
import { vencida } from '../../shared/tarefas.js';
import { el } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { confirmar, tentar, toast } from '../base/mensagens.js';
import { mudar } from './navegacao.js';

/** The date of a task, marked while the task is late. */
export function dataDaTarefa(tarefa: Tarefa): HTMLElement {
  const data = el('span', fmtDate(tarefa.data), 'numero');
  if (!vencida(tarefa)) return data;
  data.className = 'selo mau';
  data.title = 'Prazo vencido';
  return data;
}

/** Stores a task with another status and shows the tasks page afresh. */
export async function mudarEtapa(tarefa: Tarefa, status: string, aviso?: string): Promise<void> {
  await vestorin.salvarRegistro('prazos', { ...tarefa, status });
  await mudar('prazos', tarefa.id);
  if (aviso) toast(aviso);
}

/** From the list, a task is only done once its receipt is there. */
export const concluirTarefa = (tarefa: Tarefa): Promise<void> =>
  tentar(async () => {
    if (tarefa.status === 'Concluído') return;
    if (!tarefa.comprovante) throw new Error('Anexe primeiro o comprovante para concluir a tarefa.');
    if (!(await confirmar('Concluir tarefa com comprovante anexado?', 'Concluir'))) return;
    await mudarEtapa(tarefa, 'Concluído', 'Tarefa concluída.');
  });
