import { hoje } from '../datas.js';
import type { Tarefa } from './cadastros.js';

/** Done, as former systems write it, too. */
export const concluida = ({ status }: Pick<Tarefa, 'status'>): boolean => /^(conclu[ií]|realiza)do$/i.test(status);

/** Whether nothing is left to do. */
export const encerrada = (tarefa: Pick<Tarefa, 'status'>): boolean =>
  concluida(tarefa) || /^cancelado$/i.test(tarefa.status);

/** How many of the late ones stand for all. */
export const TARDIOS = 3;

/**
 * What a short list shows of what is due: however much is late, the next things are in sight, and the latest few of the
 * late ones stand for all.
 */
export function emVista<T>(atrasados: readonly T[], adiante: readonly T[], quantos: number): T[] {
  const tardios = atrasados.slice(-Math.max(TARDIOS, quantos - adiante.length));
  return [...tardios, ...adiante.slice(0, quantos - tardios.length)];
}

/** Still open on the day after its date. */
export const vencida = (tarefa: Pick<Tarefa, 'status' | 'data'>): boolean =>
  Boolean(tarefa.data) && tarefa.data < hoje() && !encerrada(tarefa);
