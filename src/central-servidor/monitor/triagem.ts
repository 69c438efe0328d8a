/*
 * Turns an alert into a task for the agenda. The caller's rights come first, then the alert, and
 * the lawsuit's visibility decides how much the task may say.
 */
import { exigirModulo } from '../contas/sessoes.js';
import { criar as criarItem } from '../itens/itens.js';
import type { Banco } from '../transacao.js';
import { exigirLeitor, obterAlerta } from './leitura.js';
import { tarefaDe } from './tarefa-de-triagem.js';

/** Has somebody look at an alert. The task has no due date: what the deadline is, if any, a lawyer finds out. */
export function criarTarefa(
  db: Banco,
  token: string,
  id: string,
): { tarefaId: string; reutilizada: boolean; aviso?: string } {
  const leitor = exigirLeitor(db, token);
  exigirModulo(leitor.vinculo, 'agenda', 'editar', 'Peça ao gerente do escritório o acesso à agenda');
  const alerta = obterAlerta(db, leitor, id);
  // A repeated request gets the task that is already linked, and nothing is written.
  if (alerta.tarefa_id) return { tarefaId: alerta.tarefa_id, reutilizada: true };
  // Content that isn't valid JSON gives an empty responsavel instead of an SQL error.
  const processo = db
    .prepare<string, { restrito: 0 | 1; responsavel: string | null }>(
      `SELECT visibilidade = 'restrito' AS restrito, iif(json_valid(conteudo), conteudo ->> '$.responsavel', '') AS responsavel
       FROM registros WHERE id = ?`,
    )
    .get(alerta.registro_id);
  const tarefa = tarefaDe(alerta, {
    restrito: Boolean(processo?.restrito),
    responsavel: processo?.responsavel ?? '',
  });
  const { id: tarefaId } = criarItem(db, token, 'tarefas', tarefa);
  // The link is set only while it is empty, so an existing one isn't overwritten.
  db.prepare('UPDATE monitor006_eventos SET tarefa_id = ? WHERE id = ? AND tarefa_id IS NULL').run(tarefaId, id);
  return { tarefaId, reutilizada: false, aviso: 'Tarefa criada.' };
}
