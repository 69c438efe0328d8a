/*
 * Answers the request for the list of courts with the catalogue's own listing.
 */
import type { Atendentes } from '../../shared/pedidos.js';
import type { pedidosDeTribunais } from '../../shared/research/tribunais.js';
import { listar } from './catalogo.js';

export const atendentesDeTribunais = (): Atendentes<typeof pedidosDeTribunais> => ({ tribunaisListar: listar });
