/*
 * Answers a status request with the client's situation, worked out anew each time, plus the number
 * of court indexes.
 */
import type { Atendentes } from '../../../shared/pedidos.js';
import type { pedidosDeDatajud } from '../../../shared/research/datajud.js';
import type { Datajud } from './datajud.js';
import { ALIASES } from './indices.js';

export const atendentesDeDatajud = ({ situacao }: Datajud): Atendentes<typeof pedidosDeDatajud> => ({
  datajudStatus: () => ({ ...situacao(), tribunais: ALIASES.length }),
});
