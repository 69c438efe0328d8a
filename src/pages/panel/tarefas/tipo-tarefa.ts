/*
 * Describes the form of a task to the record dialog: its fields, how stored values are prepared,
 * and how it is saved, named and deleted. The responsible person needs the most care, since a task
 * holds both an id and a name, and completar and preparar keep the two in step.
 */
import type { Tarefa } from '../../../shared/store/cadastros.js';
import { encerrada } from '../../../shared/store/tarefas.js';
import { palavras } from '../../base/campos.js';
import { dizerSalvo } from '../../base/salvo.js';
import type { TipoDeRegistro } from '../dialogo-registro.js';
import { nomeDe, oferecer, pessoas, processos, proporResponsavel } from '../opcoes-do-escritorio.js';

export const TAREFA: TipoDeRegistro<Tarefa> = {
  titulos: { novo: 'Novo prazo ou tarefa', edicao: 'Editar prazo ou tarefa' },
  campos: [
    { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 12, limite: 2000 },
    { chave: 'processoId', rotulo: 'Processo', opcoes: () => processos() },
    { chave: 'responsavelId', rotulo: 'Responsável', opcoes: pessoas },
    { chave: 'data', rotulo: 'Prazo', tipo: 'date', obrigatorio: true, colunas: 3 },
    { chave: 'hora', rotulo: 'Hora', tipo: 'time', colunas: 3 },
    {
      chave: 'status',
      rotulo: 'Situação',
      opcoes: palavras('Aberto', 'Em andamento', 'Concluído', 'Cancelado'),
      colunas: 3,
    },
    { chave: 'prioridade', rotulo: 'Prioridade', opcoes: palavras('Normal', 'Alta', 'Urgente'), colunas: 3 },
    { chave: 'descricao', rotulo: 'Observações', tipo: 'paragrafo', limite: 2000 },
  ],
  // The stored name and status are offered as well, as they may be missing from the usual choices.
  // The last argument of proporResponsavel is true for a new task and false for one being edited.
  completar({ processoId, responsavelId, status }, tarefa) {
    oferecer(responsavelId, tarefa?.responsavel);
    proporResponsavel(processoId!, responsavelId!, !tarefa);
    oferecer(status, tarefa?.status);
  },
  // The field gives an id or a bare name. An id that is found adds the current name; a value such
  // as 'Ana' that matches no id becomes responsavel, with responsavelId left empty.
  preparar(dados) {
    const nome = nomeDe('colaboradores', dados.responsavelId);
    return nome ? { ...dados, responsavel: nome } : { ...dados, responsavelId: '', responsavel: dados.responsavelId };
  },
  gravar: (dados) => vestorin.salvarRegistro('prazos', dados),
  frases: { salvo: 'Tarefa salva.', excluido: 'Tarefa excluída.' },
  // The day is passed on if the task is open and its date changed. A new task has no earlier
  // version, so its date counts as changed.
  contar(tarefa, antiga) {
    const dia = !encerrada(tarefa) && tarefa.data !== antiga?.data ? tarefa.data : undefined;
    return dizerSalvo('Tarefa salva', { id: tarefa.id, dia });
  },
  chamar: ({ titulo }) => `a tarefa “${titulo}”`,
  apagar: (id) => vestorin.excluirRegistro('prazos', id),
};
