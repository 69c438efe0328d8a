/*
 * Turns a task or an appointment of the office into the common shape that the lists by date draw.
 * Each converter copies the plain fields, works out date and stage, and keeps the source record in
 * closures, so that a later press acts on that very record. A task can be opened and moved between
 * stages; an appointment can only be opened from here.
 */
import { momentoDoEvento } from '../../../shared/store/agenda.js';
import type { EventoAgenda, Tarefa } from '../../../shared/store/cadastros.js';
import { concluida, encerrada } from '../../../shared/store/tarefas.js';
import { comoTexto } from '../../../shared/texto.js';
import { abrirModal } from '../../panel/dialogo-registro.js';
import { nomeDe } from '../../panel/opcoes-do-escritorio.js';
import { concluirTarefa, mudarEtapa } from '../../panel/tarefas/etapas.js';
import { TAREFA } from '../../panel/tarefas/tipo-tarefa.js';
import { abrirEventoAgenda } from '../agenda/tipo-evento.js';
import { type Afazer, comTexto } from './afazeres.js';

/** The tasks and appointments of this computer's office, as lists by date show them. Restored ones may have no date. */

export function daTarefa(tarefa: Tarefa): Afazer {
  const { id, titulo, data, hora, responsavelId, responsavel, prioridade, status } = tarefa;
  // An hour counts only beside a date: both give `2025-03-10T14:30`, which the row later splits at
  // the T.
  const quando = data && hora ? `${data}T${hora}` : comoTexto(data);
  return {
    id,
    especie: 'Tarefa',
    titulo,
    sobre: comTexto(prioridade === 'Normal' ? undefined : prioridade),
    quando,
    ate: quando,
    responsavel: nomeDe('colaboradores', responsavelId) || responsavel,
    etapa: encerrada(tarefa) ? 'feito' : status === 'Em andamento' ? 'fazendo' : 'a_fazer',
    ...(status && status !== 'Aberto' && !concluida(tarefa) && { situacao: status }),
    abrir: async () => abrirModal(TAREFA, tarefa),
    // Whatever stage is asked for, other than 'feito', puts the task back to 'Aberto'.
    mudar: async (etapa) => (etapa === 'feito' ? concluirTarefa(tarefa) : mudarEtapa(tarefa, 'Aberto')),
  };
}

/**
 * Only the status 'Realizado' or 'Cancelado' makes an appointment 'feito'; one whose time has
 * merely passed stays 'a_fazer'.
 */
export function doEvento(evento: EventoAgenda): Afazer {
  const { id, titulo, tipo, inicio, fim, local, responsavelId, situacao } = evento;
  return {
    id,
    especie: 'Compromisso',
    tipo: tipo || 'Compromisso',
    titulo,
    sobre: comTexto(local),
    quando: momentoDoEvento(tipo, comoTexto(inicio), comoTexto(fim)).slice(0, 16),
    ate: comoTexto(fim || inicio),
    responsavel: nomeDe('colaboradores', responsavelId),
    etapa: situacao === 'Realizado' || situacao === 'Cancelado' ? 'feito' : 'a_fazer',
    ...(situacao && situacao !== 'Agendado' && { situacao }),
    abrir: async () => abrirEventoAgenda(evento),
  };
}
