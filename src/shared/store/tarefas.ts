import { hoje } from '../datas.js';
import type { Tarefa } from './cadastros.js';

export const encerrada = ({ status }: Pick<Tarefa, 'status'>): boolean =>
  status === 'Concluído' || status === 'Cancelado';

/**
 * What a short list shows of what is due: however much is late, the next things are in sight, and the latest few of the
 * late ones stand for all.
 */
export function emVista<T>(atrasados: readonly T[], adiante: readonly T[], quantos: number): T[] {
  const tardios = atrasados.slice(-Math.max(3, quantos - adiante.length));
  return [...tardios, ...adiante.slice(0, quantos - tardios.length)];
}

/** Still open on the day after its date. */
export const vencida = (tarefa: Pick<Tarefa, 'status' | 'data'>): boolean =>
  Boolean(tarefa.data) && tarefa.data < hoje() && !encerrada(tarefa);
