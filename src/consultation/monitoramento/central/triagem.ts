/*
 * Hands a pending event to a colleague as a task. The event, its lawsuit and the colleague are
 * checked before anything is saved; then the task is stored through the office's own function, and
 * its id goes into the event, which substituir writes back with a line in the history.
 */
import { type EventoMonitoramento, FONTES } from '../../../shared/consultation/central-de-monitoramento.js';
import { agoraIso, hoje } from '../../../shared/datas.js';
import type { Dados } from '../../../shared/pedidos.js';
import type { Colaborador, Tarefa } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { comoTexto } from '../../../shared/texto.js';
import { ativo } from './agendas.js';
import type { Central } from './conteudo.js';
import { encontrar, substituir } from './eventos.js';

interface Escritorio {
  processos: readonly Processo[];
  colaboradores: readonly Colaborador[];
  salvarTarefa(dados: Dados<Tarefa>): Tarefa;
}

/**
 * Gives a piece of news to a colleague. The task is dated today: only a lawyer who has read the source can tell a
 * deadline.
 */
export function criarTarefaConferencia(
  central: Central,
  id: unknown,
  colaboradorId: unknown,
  { processos, colaboradores, salvarTarefa }: Escritorio,
): { evento: EventoMonitoramento; tarefa: Tarefa } {
  const evento = encontrar(central, id);
  const responsavelId = comoTexto(colaboradorId);
  // This also keeps a second call for the same event from making a second task, since the first
  // one changed the state.
  if (evento.estado !== 'pendente') throw new Error('Esta novidade já foi tratada.');
  if (!processos.some((processo) => processo.id === evento.processoId)) throw new Error('Processo não encontrado.');
  if (!ativo(colaboradores, responsavelId)) throw new Error('Responsável inválido');

  // First the task: if it can't be saved, the news still waits.
  const tarefa = salvarTarefa({
    titulo: `Conferir novidade: ${evento.titulo}`,
    processoId: evento.processoId,
    responsavelId,
    data: hoje(),
    status: 'Aberto',
    prioridade: 'Normal',
    descricao: `Leia o teor na fonte oficial e calcule o prazo. A data desta tarefa não é um prazo judicial. Fonte: ${FONTES[evento.fonte]}.`,
  });
  // The new state takes the event off the pending count and lets comEspaco drop it when the desk
  // is full.
  const entregue: EventoMonitoramento = {
    ...evento,
    estado: 'tarefa-criada',
    tarefaId: tarefa.id,
    revisadoEm: agoraIso(),
  };
  return { evento: substituir(central, entregue, 'Tarefa criada', tarefa.id), tarefa };
}
