import { dataReal } from '../../shared/datas.js';
import { noDia } from '../../shared/dias.js';

/** The day that a text names. */
export function dateOnly(texto: unknown): Date {
  if (!dataReal(texto)) throw new Error('Informe uma data válida');
  return noDia(texto);
}
