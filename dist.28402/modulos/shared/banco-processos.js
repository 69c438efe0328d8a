import { local } from './pedidos.js';

const pedidosDoBanco = {
  bancoListar: local('banco:listar'),
  bancoObter: local('banco:obter'),
  bancoEstatisticas: local('banco:estatisticas'),
  bancoMarcarVisto: local('banco:marcarVisto'),
  bancoRemover: local('banco:remover'),
  /** Follows the lawsuit, or stops following it when `sim` is false. */
  bancoMonitorar: local('banco:monitorar'),
  bancoAnotar: local('banco:anotar'),
};

export { pedidosDoBanco };
