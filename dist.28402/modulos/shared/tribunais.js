/*
 * Names the request that lists the courts, on a channel guarded as 'local'.
 */
import { local } from './pedidos.js';

const pedidosDeTribunais = {
  tribunaisListar: local('tribunais:listar'),
};

export { pedidosDeTribunais };
