import { mkdirSync } from 'node:fs';
import type { Atendentes } from '../../core/canais.js';
import type { Contexto } from '../arquivos-guardados.js';
import * as backup from './backup.js';
import type { criar as criarAutomatico } from './backup-local-automatico.js';
import { verificar } from './integridade.js';

type Metodos =
  | 'exportarBackup'
  | 'importarBackup'
  | 'verificarBackup'
  | 'ativarBackupAutomatico'
  | 'desativarBackupAutomatico'
  | 'statusBackupAutomatico'
  | 'abrirPastaBackupAutomatico'
  | 'verificarIntegridade';

interface ContextoDeBackup extends Contexto {
  /** The one that signing out and quitting switch off. */
  automatico: ReturnType<typeof criarAutomatico>;
}

/** Answers the requests about backups and the state of the stored data. */
export function atendentesDeBackup({
  pasta,
  dialogos,
  abrirCaminho,
  automatico,
}: ContextoDeBackup): Atendentes<Metodos> {
  const arquivos = backup.criar({ pasta, dialogos });
  return {
    exportarBackup: ({ janela }, senha) => arquivos.exportar(janela, senha),
    importarBackup: ({ janela }, senha, legado) => arquivos.importar(janela, senha, legado),
    verificarBackup: ({ janela }, senha) => arquivos.verificar(janela, senha),
    ativarBackupAutomatico: (_pedido, senha) => automatico.ativar(senha),
    desativarBackupAutomatico: () => automatico.desativar(),
    statusBackupAutomatico: () => automatico.status(),
    abrirPastaBackupAutomatico: () => {
      const destino = automatico.status().pasta;
      mkdirSync(destino, { recursive: true, mode: 0o700 });
      return abrirCaminho(destino);
    },
    verificarIntegridade: () => verificar(pasta),
  };
}
