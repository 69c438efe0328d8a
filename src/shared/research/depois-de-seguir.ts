import { diaDoCarimbo } from '../datas.js';

/**
 * Whether what a first answer brings came after somebody began to follow a lawsuit or a lawyer. What is there on that very
 * day is how things stood; when the answer comes later, that day counts as well.
 */
export const depoisDeSeguir = (data: string, inicio: string, agora: string): boolean => {
  const dia = diaDoCarimbo(inicio);
  return dia !== diaDoCarimbo(agora) && data.slice(0, 10) >= dia;
};
