/*
 * Pairs migration request names with channels guarded as 'local'; `confirmarMigracao` goes out on
 * 'migracao:importar'.
 */
import { local } from './pedidos.js';

const pedidosDeMigracao = {
  previsualizarMigracao: local('migracao:previsualizar'),
  mapearMigracao: local('migracao:mapear'),
  revisarMigracao: local('migracao:revisar'),
  confirmarMigracao: local('migracao:importar'),
};

export { pedidosDeMigracao };
