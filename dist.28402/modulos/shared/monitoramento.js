/*
 * Groups the requests about alerts, followed items and database updates into separate tables, so
 * each group can be exported and merged on its own. Each entry is a descriptor from `local`, not a
 * function.
 */
import { local } from './pedidos.js';

const pedidosDeAlertas = {
  alertasListar: local('alertas:listar'),
  alertasContar: local('alertas:contar'),
  alertasMarcarLido: local('alertas:marcarLido'),
  alertasMarcarTodos: local('alertas:marcarTodos'),
  alertasRemover: local('alertas:remover'),
};
/**
 * `alertasVerificarAgora` has the prefix of the alerts but belongs to this table, so whoever takes
 * only `pedidosDeAlertas` doesn't get it.
 */
const pedidosDeAcompanhamentos = {
  alertasVerificarAgora: local('alertas:verificarAgora'),
  listarAcompanhamentos: local('acompanhamento:listar'),
  adicionarAcompanhamento: local('acompanhamento:adicionar'),
  removerAcompanhamento: local('acompanhamento:remover'),
  verificarAcompanhamento: local('acompanhamento:verificar'),
};
const pedidosDoAtualizador = {
  bancoAtualizarAgora: local('banco:atualizarAgora'),
  bancoAtualizarUm: local('banco:atualizarUm'),
};

export { pedidosDeAcompanhamentos, pedidosDeAlertas, pedidosDoAtualizador };
