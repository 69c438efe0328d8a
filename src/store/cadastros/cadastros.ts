import { randomUUID } from 'node:crypto';
import type { AnexoArquivo } from '../../shared/arquivos.js';
import type { Cadastros, Categoria, EventoAgenda, Tarefa } from '../../shared/cadastros.js';
import { agoraIso } from '../../shared/datas.js';
import { gestoresDe } from '../../shared/equipe.js';
import type { Sucesso } from '../../shared/pedidos.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { notificarTarefa } from './avisos-tarefas.js';
import { gravarColaborador, gravarDepartamento } from './equipe.js';
import { CADASTROS, comMudanca, type Mudanca } from './mudanca.js';
import { DEFINICOES, definicaoDe, validar } from './validacao.js';

/** The records of one kind, in the order of their file. */
export function listar<C extends Categoria>(pasta: string, categoria: C): readonly Cadastros[C][] {
  definicaoDe(categoria);
  return CADASTROS[categoria].ler(pasta);
}

/**
 * Creates a record, or updates the one that `entrada.id` names. Every field of the kind is laid over the stored
 * record, so an update carries the whole record; what is no field of the kind stays as it is.
 */
export function salvar<C extends Categoria>(pasta: string, categoria: C, entrada: unknown): Cadastros[C] {
  const campos = validar(pasta, categoria, entrada);
  const lista = listar(pasta, categoria);
  const id = comoRegistro(entrada)?.id ?? '';
  if (typeof id !== 'string') throw new Error('Identificador inválido');
  const antigo = id ? encontrar(lista, id) : undefined;
  const agora = agoraIso();
  const registro = antigo
    ? { ...antigo, ...campos, atualizadoEm: agora }
    : { id: randomUUID(), ...campos, criadoEm: agora, atualizadoEm: agora };
  // The compiler can't put a kind's fields and stamps together again to the kind's record.
  return GRAVADORES[categoria](pasta, { lista, antigo, registro: registro as unknown as Cadastros[C] });
}

function encontrar<T extends { id: string }>(lista: readonly T[], id: string): T {
  const registro = lista.find((item) => item.id === id);
  if (!registro) throw new Error('Registro não encontrado');
  return registro;
}

/** How a change of each kind reaches the disk, and what it brings along. */
const GRAVADORES: { readonly [C in Categoria]: (pasta: string, mudanca: Mudanca<C>) => Cadastros[C] } = {
  agenda(pasta, { lista, antigo, registro }) {
    const evento = comHistorico(registro, antigo);
    COLECOES.agenda.gravar(pasta, comMudanca<'agenda'>({ lista, antigo, registro: evento }));
    return evento;
  },
  prazos(pasta, mudanca) {
    COLECOES.prazos.gravar(pasta, comMudanca(mudanca));
    notificarTarefa(pasta, mudanca.registro, mudanca.antigo);
    return mudanca.registro;
  },
  colaboradores: (pasta, mudanca) => gravarColaborador(pasta, mudanca),
  departamentos: (pasta, mudanca) => gravarDepartamento(pasta, mudanca),
  financeiro(pasta, mudanca) {
    COLECOES.financeiro.gravar(pasta, comMudanca(mudanca));
    return mudanca.registro;
  },
};

/** A changed event remembers the change; the last 100 are kept. */
function comHistorico(evento: EventoAgenda, antigo: EventoAgenda | undefined): EventoAgenda {
  const mudou = DEFINICOES.agenda.campos.some((campo) => comoTexto(evento[campo]) !== comoTexto(antigo?.[campo]));
  if (!mudou) return evento;
  const { atualizadoEm: em, situacao, inicio, fim } = evento;
  const entrada = { em, acao: antigo ? 'Evento atualizado' : 'Evento criado', situacao, inicio, fim };
  return { ...evento, historico: [...(evento.historico ?? []).slice(-99), entrada] };
}

/** Deletes a record, unless a department or a collaborator is still in use. */
export function excluir<C extends Categoria>(pasta: string, categoria: C, id: unknown): Sucesso {
  if (typeof id !== 'string') throw new Error('Identificador inválido');
  const lista = listar(pasta, categoria);
  const registro = encontrar(lista, id);
  if (categoria === 'departamentos' && COLECOES.colaboradores.ler(pasta).some((item) => item.departamentoId === id)) {
    throw new Error('Departamento possui colaboradores vinculados');
  }
  if (categoria === 'colaboradores' && colaboradorEmUso(pasta, id)) {
    throw new Error('Colaborador é gestor ou possui tarefas atribuídas');
  }
  CADASTROS[categoria].gravar(
    pasta,
    lista.filter((item) => item !== registro),
  );
  return { sucesso: true };
}

const colaboradorEmUso = (pasta: string, id: string): boolean =>
  COLECOES.departamentos.ler(pasta).some((departamento) => gestoresDe(departamento).includes(id)) ||
  COLECOES.prazos.ler(pasta).some((tarefa) => tarefa.responsavelId === id);

/** Sets what no request can: the proof file of a task, or null for none. */
export function definirComprovantePrazo(pasta: string, id: unknown, anexo?: AnexoArquivo | null): Tarefa {
  const lista = COLECOES.prazos.ler(pasta);
  const antigo = lista.find((tarefa) => tarefa.id === id);
  if (!antigo) throw new Error('Tarefa não encontrada');
  const registro = { ...antigo, comprovante: anexo ?? null, atualizadoEm: agoraIso() };
  COLECOES.prazos.gravar(pasta, comMudanca<'prazos'>({ lista, antigo, registro }));
  return registro;
}
