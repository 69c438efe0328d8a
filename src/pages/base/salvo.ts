import { hoje } from '../../shared/datas.js';
import { fmtDate } from './formatos.js';

interface Salvo {
  id: string;
  /** On which it has to be done or takes place; left out where nothing is left to do. */
  dia?: string;
  /** How one is called whose day has passed. */
  passado?: string;
}

/**
 * What is said of something that was saved. Whoever doesn't see it on the page reads for which day it is, and each January
 * somebody types last year's number: what is late already stands among the old ones.
 */
export function dizerSalvo(frase: string, { id, dia, passado = 'com prazo já vencido' }: Salvo): string {
  if (!dia) return `${frase}.`;
  if (dia < hoje()) return `${frase}, ${passado}: ${fmtDate(dia)}.`;
  return aVista(id) ? `${frase}.` : `${frase} para ${fmtDate(dia)}.`;
}

/** Whether a record stands on the page, in whatever list or board. */
export const aVista = (id: string): boolean =>
  [...document.querySelectorAll<HTMLElement>('[data-id]')].some(
    (linha) => linha.dataset.id === id && linha.checkVisibility(),
  );
