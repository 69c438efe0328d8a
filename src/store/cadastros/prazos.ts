/*
 * Describes how tasks are checked, stored and guarded against deletion. The shared validation
 * reads the fields in the order listed here, requires title and date, then calls `conferir`.
 * Storing also passes the change on to `notificarTarefa`.
 */
import { dentroDoAlcance, formatoDeData } from '../../shared/datas.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';
import { COLECOES } from '../colecoes.js';
import { notificarTarefa } from './avisos-tarefas.js';
import { texto } from './campos.js';
import { comMudanca, type Especie } from './especie.js';

/** A task or deadline of the office. */
export const prazos: Especie<'prazos'> = {
  campos: {
    titulo: texto,
    processoId: texto,
    responsavel: texto,
    data: texto,
    hora: texto,
    status: texto,
    prioridade: texto,
    descricao: texto,
    responsavelId: texto,
  },
  obrigatorios: ['titulo', 'data'],
  // Form and range only: 2024-02-31 passes, 31/02/2024 does not.
  conferir(_pasta, registro) {
    if (!formatoDeData(registro.data) || !dentroDoAlcance(registro.data))
      throw recusaDe('data', 'Informe uma data válida');
    return registro;
  },
  // Stored first, so the notice speaks of a task already written; `antigo` is undefined for a new
  // one.
  gravar(pasta, mudanca) {
    COLECOES.prazos.gravar(pasta, comMudanca(mudanca));
    notificarTarefa(pasta, mudanca.registro, mudanca.antigo);
    return mudanca.registro;
  },
  // Returning means that no receipt holds the task; an unknown id returns too.
  liberar(pasta, id) {
    const comprovante = COLECOES.prazos.ler(pasta).find((tarefa) => tarefa.id === id)?.comprovante;
    if (!comprovante) return;
    throw new Error(
      `Esta tarefa tem um comprovante (${comprovante.nome}) e não pode ser excluída. Remova-o, se ele é de outra; se a tarefa não vale mais, mude a situação para Cancelado.`,
    );
  },
};
