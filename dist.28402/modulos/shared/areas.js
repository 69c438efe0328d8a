/*
 * Folds accented or plain civel and civil into 'Civil'.
 */
import { comoTexto, semAcentos } from './texto.js';

function nomeDaArea(valor) {
  const area = comoTexto(valor).trim();
  return ['civel', 'civil'].includes(semAcentos(area)) ? 'Civil' : area;
}

export { nomeDaArea };
