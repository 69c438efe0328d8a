/** What the pages are told of backups and of the state of the stored data. */

export interface BackupVerificado {
  sucesso: true;
  geradoEm: string;
  processos: number;
  semRestaurar: true;
}

export interface BackupRestaurado {
  sucesso: true;
  /** The path of the encrypted copy of what the restore replaced. */
  backupSeguranca: string;
}

export interface EstadoBackupAutomatico {
  ativo: boolean;
  /** When this run of the application last wrote one. */
  ultimo: string | null;
  intervaloHoras: number;
  limite: number;
  pasta: string;
}

export type ListaConferida =
  'processos' | 'clientes' | 'financeiro' | 'prazos' | 'colaboradores' | 'departamentos' | 'documentos' | 'horas';

export interface AvisoIntegridade {
  tipo: ListaConferida | 'repositorio';
  descricao: string;
}

export interface RelatorioIntegridade {
  verificadoEm: string;
  contagens: Record<ListaConferida, number>;
  avisos: readonly AvisoIntegridade[];
  total: number;
  modificouDados: false;
}
