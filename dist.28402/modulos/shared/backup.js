/*
 * Maps backup requests to channels through `local`: manual export, import and checking, the
 * automatic backup's controls, and the integrity check.
 */
import { local } from './pedidos.js';

const pedidosDeBackup = {
  exportarBackup: local('backup:exportar'),
  importarBackup: local('backup:importar'),
  verificarBackup: local('backup:verificar'),
  ativarBackupAutomatico: local('backup:autoAtivar'),
  desativarBackupAutomatico: local('backup:autoDesativar'),
  statusBackupAutomatico: local('backup:autoStatus'),
  abrirPastaBackupAutomatico: local('backup:autoAbrirPasta'),
  verificarIntegridade: local('integridade:verificar'),
};

export { pedidosDeBackup };
