/*
 * Creates tasks for a lawsuit in bulk, from a workflow or as the first checklist, and lists what a
 * collaborator still has open. Both creators check the lawsuit, the collaborator and their own
 * input, then ask `jaAplicado` whether the same origin is already there. Only then do they hand
 * plain entries to `criarTarefas`, which validates, stores and notifies. The `origemFluxo` written
 * on each task is what the duplicate check later reads.
 */
import { randomUUID } from 'node:crypto';
import { agoraIso, dataReal } from '../../shared/datas.js';
import type { Colaborador, Tarefa } from '../../shared/store/cadastros.js';
import { encerrada } from '../../shared/store/tarefas.js';
import { ordemDeTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { tarefasComNomesAtuais } from '../processos/nomes-atuais.js';
import { processoExiste } from '../processos/processos.js';
import { notificarTarefa } from './avisos-tarefas.js';
import { colaboradorAtivo } from './equipe.js';
import { validar } from './validacao.js';

/**
 * Stored on the tasks as their origin: with another value, lawsuits that have the checklist would
 * be given it again.
 */
const CHECKLIST_INICIAL = 'checklist-inicial-v5';

/** A step of a workflow template, dated for one lawsuit. */
interface EtapaDatada {
  titulo: string;
  data: string;
  prioridade: string;
  /**
   * Goes only into the description; it does not sort the steps.
   */
  ordem: number;
}

interface FluxoAplicado {
  processoId: unknown;
  responsavelId: unknown;
  modeloId: string;
  modeloNome: string;
  etapas: readonly EtapaDatada[];
}

/** The tasks of a workflow template. A template is applied to a lawsuit only once. */
export function criarTarefasFluxo(pasta: string, fluxo: FluxoAplicado): readonly Tarefa[] {
  const { processoId, responsavelId, modeloId, modeloNome, etapas } = fluxo;
  if (!processoExiste(pasta, processoId)) throw new Error('Processo não encontrado');
  const responsavel = colaboradorAtivo(pasta, responsavelId);
  if (!responsavel) throw new Error('Escolha um colaborador ativo');
  if (!/^[0-9a-f-]{36}$/i.test(modeloId)) throw new Error('Identificador de modelo inválido');
  // The type promises a list, but nothing enforces that at run time.
  if (!Array.isArray(etapas) || etapas.length < 1 || etapas.length > 20) throw new Error('Etapas inválidas');
  if (jaAplicado(pasta, processoId, modeloId)) {
    throw new Error('Este processo já tem as tarefas deste fluxo.');
  }
  const tarefas = etapas.map(({ titulo, data, prioridade, ordem }) => ({
    titulo,
    data,
    prioridade,
    descricao: `Etapa ${ordem} de “${modeloNome}”. Não é prazo judicial.`,
  }));
  return criarTarefas(pasta, modeloId, processoId, responsavel, tarefas);
}

/** The three first steps of every lawsuit, once for each. */
export function criarChecklistInicial(
  pasta: string,
  processoId: unknown,
  responsavelId: unknown,
  data: unknown,
): readonly Tarefa[] {
  if (!processoExiste(pasta, processoId)) throw new Error('Escolha o processo');
  const responsavel = colaboradorAtivo(pasta, responsavelId);
  if (!responsavel) throw new Error('Escolha um colaborador ativo');
  // The validation of tasks would let 2024-02-31 through, so the calendar is checked here.
  if (!dataReal(data)) throw new Error('Informe uma data válida');
  if (jaAplicado(pasta, processoId, CHECKLIST_INICIAL)) {
    throw new Error('Este processo já tem as tarefas iniciais');
  }
  const titulos = ['Solicitar documentos ao cliente', 'Conferir documentação recebida', 'Preparar minuta para revisão'];
  const tarefas = titulos.map((titulo) => ({
    titulo,
    data,
    prioridade: 'Normal',
    descricao: 'Não é prazo judicial.',
  }));
  return criarTarefas(pasta, CHECKLIST_INICIAL, processoId, responsavel, tarefas);
}

/**
 * Looks at the stored tasks alone: a cancelled one still counts, and once all of an origin are
 * gone it may be applied again.
 */
const jaAplicado = (pasta: string, processoId: unknown, origemFluxo: string): boolean =>
  COLECOES.prazos.ler(pasta).some((tarefa) => tarefa.processoId === processoId && tarefa.origemFluxo === origemFluxo);

function criarTarefas(
  pasta: string,
  origemFluxo: string,
  processoId: unknown,
  { id: responsavelId, nome: responsavel }: Colaborador,
  entradas: readonly object[],
): readonly Tarefa[] {
  const agora = agoraIso();
  const comuns = { processoId, responsavelId, responsavel, status: 'Aberto' };
  // Every entry is validated before the write, so one refusal stores none. `origemFluxo` comes
  // after `validar`, which drops what is not a field of the kind.
  const novas = entradas.map((entrada) => ({
    id: randomUUID(),
    ...validar(pasta, 'prazos', { ...comuns, ...entrada }),
    origemFluxo,
    criadoEm: agora,
    atualizadoEm: agora,
  }));
  COLECOES.prazos.gravar(pasta, [...COLECOES.prazos.ler(pasta), ...novas]);
  // No previous record is passed, so each counts as new.
  for (const nova of novas) notificarTarefa(pasta, nova);
  return novas;
}

/** The open tasks of one collaborator, the next due first. */
export const listarNotificacoes = (
  pasta: string,
  colaboradorId: unknown,
): readonly Pick<Tarefa, 'id' | 'titulo' | 'data' | 'processoId' | 'status'>[] => {
  // Without an id, tasks that have no responsible could match.
  if (!colaboradorId) return [];
  // `filter` and `map` build new arrays, so the sort leaves the stored order alone. Year-first
  // dates sort as text: 2024-01-15 before 2024-02-29.
  return tarefasComNomesAtuais(pasta, COLECOES.prazos.ler(pasta))
    .filter((tarefa) => tarefa.responsavelId === colaboradorId && !encerrada(tarefa))
    .map(({ id, titulo, data, processoId, status }) => ({ id, titulo, data, processoId, status }))
    .sort((a, b) => ordemDeTexto(a.data, b.data));
};
