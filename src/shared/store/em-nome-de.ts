/*
 * Gathers the records tied to one person and narrows them to what a successor must take over. The
 * first function filters each kind of record by its own rule of belonging, and the second starts
 * from that result, so it can't return a lawsuit, task or event that the first leaves out. Both
 * match by the person's id, never by a name, and neither changes the lists it is given.
 */
import { itensDaAgenda, quemVai, semRegistro } from './agenda.js';
import type { Colaborador, Departamento, EventoAgenda, Tarefa } from './cadastros.js';
import { ativo } from './carteira-processos.js';
import { gestoresDe, participa, responde } from './equipe.js';
import type { ApontamentoHoras } from './escritorio.js';
import type { Processo } from './processos.js';
import { encerrada } from './tarefas.js';

interface Registros {
  processos: readonly Processo[];
  prazos: readonly Tarefa[];
  agenda: readonly EventoAgenda[];
  departamentos: readonly Departamento[];
  horas: readonly ApontamentoHoras[];
}
type Pessoa = Pick<Colaborador, 'id'>;

/** Every record of an office that names somebody, by its kind. */
export function emNomeDe(pessoa: Pessoa, registros: Partial<Registros>) {
  // A kind that the caller leaves out counts as an empty list, so its result is empty too.
  const { processos = [], prazos = [], agenda = [], departamentos = [], horas = [] } = registros;
  return {
    processos: processos.filter((processo) => participa(pessoa, processo)),
    tarefas: prazos.filter((tarefa) => responde(pessoa, tarefa)),
    compromissos: agenda.filter((evento) => quemVai(evento).includes(pessoa.id)),
    departamentos: departamentos.filter((departamento) => gestoresDe(departamento).includes(pessoa.id)),
    horas: horas.filter(({ colaboradorId }) => colaboradorId === pessoa.id),
  };
}

/** What of it somebody has to take over: not a meeting that has passed, but a deadline that was written into the agenda. */
export function aPassarDe(pessoa: Pessoa, registros: Partial<Registros>, agora: string) {
  const { processos, tarefas, compromissos } = emNomeDe(pessoa, registros);
  // Being among a lawsuit's lawyers is enough for emNomeDe but not here: responde keeps only the
  // lawsuits whose responsavelId is this person.
  return {
    processos: processos.filter((processo) => ativo(processo) && responde(pessoa, processo)),
    tarefas: tarefas.filter((tarefa) => !encerrada(tarefa)),
    compromissos: itensDaAgenda({ agenda: compromissos }).filter(
      (evento) => evento.situacao === 'Agendado' && (evento.rotulo === 'Prazo' || !semRegistro(evento, agora)),
    ),
  };
}
