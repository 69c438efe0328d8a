import { exigirModulo } from '../contas/sessoes.js';
import { criar as criarItem } from '../itens/itens.js';
import type { Banco } from '../transacao.js';
import { exigirLeitor, obterAlerta } from './leitura.js';
import type { Evento } from './tabelas.js';

const NAO_E_PRAZO =
  'TRIAGEM ADMINISTRATIVA — NÃO É PRAZO JUDICIAL. Verifique a fonte oficial, destinatários, teor e eventuais prazos.';

/** Everyone who sees the office's agenda reads its tasks: of a restricted lawsuit they say only that there is news. */
function tarefaDe({ id, fonte, numero, titulo }: Evento, restrito: boolean) {
  const sobre = restrito ? 'processo de acesso restrito' : titulo.slice(0, 125);
  const onde = restrito ? 'O alerta está no painel geral de quem acessa o processo.' : `Processo CNJ ${numero}`;
  return {
    titulo: `Conferir publicação/movimentação: ${sobre}`,
    descricao: `${NAO_E_PRAZO} Origem: ${fonte}. ${onde}`,
    dados: { ...(!restrito && { numeroCNJ: numero }), eventoMonitoramentoId: id, fonte },
    situacao: 'Aberto',
  };
}

/** Has somebody look at an alert. The task has no due date: what the deadline is, if any, a lawyer finds out. */
export function criarTarefa(
  db: Banco,
  token: string,
  id: string,
): { tarefaId: string; reutilizada: boolean; aviso?: string } {
  const leitor = exigirLeitor(db, token);
  exigirModulo(leitor.vinculo, 'agenda', 'editar', 'Permissão de agenda necessária');
  const alerta = obterAlerta(db, leitor, id);
  if (alerta.tarefa_id) return { tarefaId: alerta.tarefa_id, reutilizada: true };
  const restrito = db
    .prepare("SELECT 1 FROM registros WHERE id = ? AND visibilidade = 'restrito'")
    .get(alerta.registro_id);
  const { id: tarefaId } = criarItem(db, token, 'tarefas', tarefaDe(alerta, Boolean(restrito)));
  db.prepare('UPDATE monitor006_eventos SET tarefa_id = ? WHERE id = ? AND tarefa_id IS NULL').run(tarefaId, id);
  return { tarefaId, reutilizada: false, aviso: 'Tarefa de triagem criada sem prazo judicial automático.' };
}
