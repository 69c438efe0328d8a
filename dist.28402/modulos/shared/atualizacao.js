/*
 * Maps update requests to channels through `livre`, and keeps the 'atualizacao:pronta' event
 * apart, built with `evento`.
 */
import { evento, livre } from './pedidos.js';

const pedidosDeAtualizacao = {
  atualizacaoStatus: livre('atualizacao:status'),
  atualizacaoVerificar: livre('atualizacao:verificar'),
  atualizacaoInstalar: livre('atualizacao:instalar'),
};
const eventosDeAtualizacao = {
  atualizacaoAoPronta: evento('atualizacao:pronta'),
};

export { eventosDeAtualizacao, pedidosDeAtualizacao };
