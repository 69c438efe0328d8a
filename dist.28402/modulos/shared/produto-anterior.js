/**
 * Keeps the folder, format and file names of a product's data in one frozen object that importers
 * cannot alter.
 */
const ANTERIOR = Object.freeze({
  pastaDados: 'Morvane-AI-V5.2-015-TESTES',
  formatoBackup: 'morvane-v3-backup',
  formatoBackupCifrado: 'morvane-backup-criptografado',
  extensaoBackup: 'morvanebackup',
  arquivoMigracao: 'morvane-migracao.json',
  prefixoBackupAutomatico: 'Morvane',
});

export { ANTERIOR };
