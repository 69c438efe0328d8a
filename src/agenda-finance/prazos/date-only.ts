import { dataReal, formatoDeData } from '../../shared/datas.js';
import { noDia } from '../../shared/dias.js';

/** The day that a text names, or a refusal that says what is wrong with it. */
export function dateOnly(texto: unknown): Date {
  if (typeof texto !== 'string' || !formatoDeData(texto)) throw new Error('Informe uma data válida');
  if (!dataReal(texto)) throw new Error('Informe uma data válida');
  return noDia(texto);
}
