import { dataReal, formatoDeData } from '../../shared/datas.js';
import { noDia } from '../../shared/dias.js';

/** The day that a text names, or a refusal that says what is wrong with it. */
export function dateOnly(texto: unknown): Date {
  if (typeof texto !== 'string' || !formatoDeData(texto)) throw new Error('Informe data válida em AAAA-MM-DD');
  if (!dataReal(texto)) throw new Error('Data inexistente');
  return noDia(texto);
}
