import { type Cancelado, local, type Sucesso } from '../pedidos.js';

/** What the pages are told of backups and of the state of the stored data. */

export interface BackupSalvo extends Sucesso {
  /** Documents that it lacks, since their files are gone from this computer: “Procuração.pdf” (Ana Souza). */
  perdidos: readonly string[];
}

export interface BackupVerificado {
  sucesso: true;
  geradoEm: string;
  processos: number;
  /** Documents that were gone when it was saved, as in `BackupSalvo`. */
  perdidos: readonly string[];
  semRestaurar: true;
}

export interface BackupRestaurado {
  sucesso: true;
  /** The path of the encrypted copy of what the restore replaced. */
  backupSeguranca: string;
  /** Documents that were gone when it was saved, as in `BackupSalvo`. */
  perdidos: readonly string[];
  /** A backup of an earlier version: which lawsuits are followed, and their alerts, are as they were before. */
  semMonitorados?: true;
}

export interface EstadoBackupAutomatico {
  ativo: boolean;
  /** When this run of the application last wrote one. */
  ultimo: string | null;
  /** When the newest copy of all was written. */
  ultimaCopia: string | null;
  /** From when the newest backup is, one that was saved by hand included. */
  ultimoBackup: string | null;
  /** Documents that the last copy of this run lacks, as in `BackupSalvo`. */
  perdidos: readonly string[];
  /** Why there has been none since, when the last attempt failed. */
  falha: { em: string; motivo: string } | null;
  intervaloHoras: number;
  limite: number;
  pasta: string;
}

/** What restores have replaced: it stays until its owner removes it. */
export interface CopiasDeRestauracao {
  quantas: number;
  bytes: number;
  pasta: string;
}

export type ListaConferida =
  'processos' | 'clientes' | 'financeiro' | 'prazos' | 'colaboradores' | 'departamentos' | 'documentos' | 'horas';

export interface AvisoIntegridade {
  /** Where: the name of a list or of another file. */
  tipo: string;
  descricao: string;
}

export interface RelatorioIntegridade {
  verificadoEm: string;
  contagens: Record<ListaConferida, number>;
  avisos: readonly AvisoIntegridade[];
  total: number;
  modificouDados: false;
}

export const pedidosDeBackup = {
  exportarBackup: local<(senha: string) => BackupSalvo | Cancelado>('backup:exportar'),
  importarBackup: local<(senha: string, legado?: boolean) => BackupRestaurado | Cancelado>('backup:importar'),
  verificarBackup: local<(senha: string) => BackupVerificado | Cancelado>('backup:verificar'),
  ativarBackupAutomatico: local<(senha: string) => EstadoBackupAutomatico>('backup:autoAtivar'),
  /** Whether the automatic copies that are there open with this password. */
  abreCopiasAutomaticas: local<(senha: string) => boolean>('backup:autoAbreCom'),
  desativarBackupAutomatico: local<() => { ativo: false; ultimo: string | null }>('backup:autoDesativar'),
  statusBackupAutomatico: local<() => EstadoBackupAutomatico>('backup:autoStatus'),
  abrirPastaBackupAutomatico: local<() => string>('backup:autoAbrirPasta'),
  copiasDeRestauracao: local<() => CopiasDeRestauracao>('backup:copiasDeRestauracao'),
  /** What happened to the data at this start that the owner has to know. */
  recadosDoInicio: local<() => readonly string[]>('backup:recados'),
  verificarIntegridade: local<() => RelatorioIntegridade>('integridade:verificar'),
};
