import { comoTexto, semAcentos } from '../texto.js';

/** One spelling for the legal area that offices and other systems write in three ways. */
export function nomeDaArea(valor: unknown): string {
  const area = comoTexto(valor).trim();
  return ['civel', 'civil'].includes(semAcentos(area)) ? 'Civil' : area;
}
