import type { Tarefa } from './cadastros.js';
import { hoje } from './datas.js';

export const encerrada = ({ status }: Pick<Tarefa, 'status'>): boolean =>
  status === 'Concluído' || status === 'Cancelado';

/** Still open on the day after its date. */
export const vencida = (tarefa: Pick<Tarefa, 'status' | 'data'>): boolean =>
  Boolean(tarefa.data) && tarefa.data < hoje() && !encerrada(tarefa);
