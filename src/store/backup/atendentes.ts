import { mkdirSync } from 'node:fs';
import type { Contexto } from '../../disk/arquivos-guardados.js';
import type { Atendentes } from '../../shared/pedidos.js';
import type { pedidosDeBackup } from '../../shared/store/backup.js';
import * as backup from './backup.js';
import type { criar as criarAutomatico } from './backup-local-automatico.js';
import { verificar } from './integridade.js';

interface ContextoDeBackup extends Contexto {
  /** The one that signing out and quitting switch off. */
  automatico: ReturnType<typeof criarAutomatico>;
  /** What the owner has to be told of this start. */
  recados: string[];
  /** The process bank, which lies in memory: read anew after a restore, and asked whether it can be read at all. */
  relerBanco(): void;
  lerBanco(): unknown;
}

/** Answers the requests about backups and the state of the stored data. */
export function atendentesDeBackup({
  pasta,
  dialogos,
  abrirCaminho,
  automatico,
  recados,
  relerBanco,
  lerBanco,
}: ContextoDeBackup): Atendentes<typeof pedidosDeBackup> {
  const arquivos = backup.criar({ pasta, dialogos, relerBanco });
  return {
    exportarBackup: ({ janela }, senha) => arquivos.exportar(janela, senha),
    importarBackup: ({ janela }, senha, legado) => arquivos.importar(janela, senha, legado),
    verificarBackup: ({ janela }, senha) => arquivos.verificar(janela, senha),
    ativarBackupAutomatico: (_pedido, senha) => automatico.ativar(senha),
    abreCopiasAutomaticas: (_pedido, senha) => automatico.abreCom(senha),
    desativarBackupAutomatico: () => automatico.desativar(),
    statusBackupAutomatico: () => automatico.status(),
    abrirPastaBackupAutomatico: () => {
      const destino = automatico.status().pasta;
      mkdirSync(destino, { recursive: true, mode: 0o700 });
      return abrirCaminho(destino);
    },
    copiasDeRestauracao: () => backup.copiasDeRestauracao(pasta),
    // Told once.
    recadosDoInicio: () => recados.splice(0),
    verificarIntegridade: () => verificar(pasta, lerBanco),
  };
}
