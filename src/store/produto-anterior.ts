/**
 * What the former product wrote on users' disks. Its data folder, backups and import packages are still read;
 * nothing new is written under these names.
 */
export const ANTERIOR = Object.freeze({
  pastaDados: 'Morvane-AI-V5.2-015-TESTES',
  formatoBackup: 'morvane-v3-backup',
  formatoBackupCifrado: 'morvane-backup-criptografado',
  extensaoBackup: 'morvanebackup',
  arquivoMigracao: 'morvane-migracao.json',
  prefixoBackupAutomatico: 'Morvane',
});
