import { randomUUID } from 'node:crypto';
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { EstadoBackupAutomatico } from '../../shared/backup.js';
import { agoraIso } from '../../shared/datas.js';
import { ANTERIOR } from '../../shared/produto-anterior.js';
import { mensagemDe } from '../../shared/texto.js';
import { EXTENSAO, gravarBackup } from './backup.js';
import { cifrar } from './envelope-backup.js';

const HORA = 3_600_000;
const PREFIXO = 'Vestorin';
/** Names of automatic backups: whatever else lies in the folder belongs to the user. */
const NOME = new RegExp(
  `^(${PREFIXO}|${ANTERIOR.prefixoBackupAutomatico})-\\d+-[0-9a-f-]{36}\\.(${EXTENSAO}|${ANTERIOR.extensaoBackup})$`,
);

interface Opcoes {
  pasta: string;
  intervaloMs?: number;
  /** How many files are kept. */
  limite?: number;
}

/** Encrypted backups at intervals. The password lives only here, in memory, until they are switched off. */
export function criar({ pasta, intervaloMs = 4 * HORA, limite = 7 }: Opcoes) {
  const destino = join(pasta, 'backups-automaticos');
  let senha: unknown;
  let relogio: NodeJS.Timeout | undefined;
  let ultimo: string | null = null;

  const status = (): EstadoBackupAutomatico => ({
    ativo: relogio !== undefined,
    ultimo,
    intervaloHoras: intervaloMs / HORA,
    limite,
    pasta: destino,
  });

  function salvar(): { arquivo: string; ultimo: string } {
    if (senha === undefined) throw new Error('Backup automático não ativado');
    const nome = `${PREFIXO}-${Date.now()}-${randomUUID()}.${EXTENSAO}`;
    const arquivo = join(destino, nome);
    gravarBackup(arquivo, pasta, senha, 'Backup muito grande');
    apagarAntigos(nome);
    ultimo = agoraIso();
    return { arquivo, ultimo };
  }

  /** By name, hence by time, the former product's first. */
  function apagarAntigos(novo: string): void {
    const nomes = readdirSync(destino)
      .filter((nome) => NOME.test(nome))
      .sort();
    // A clock that was once ahead left names that sort after the new one: kept, they would push out every later backup.
    const adiantados = nomes.splice(nomes.indexOf(novo) + 1);
    for (const nome of [...adiantados, ...nomes].slice(0, -limite)) rmSync(join(destino, nome));
  }

  function tentar(): void {
    try {
      salvar();
    } catch (erro) {
      console.warn('Backup automático não efetuado:', mensagemDe(erro));
    }
  }

  function desativar(): { ativo: false; ultimo: string | null } {
    clearInterval(relogio);
    relogio = undefined;
    senha = undefined;
    return { ativo: false, ultimo };
  }

  /** Writes one backup at once and then one at each interval. */
  function ativar(nova: unknown): EstadoBackupAutomatico {
    // A password that would be refused must not end what runs with the present one.
    cifrar({}, nova);
    desativar();
    senha = nova;
    try {
      salvar();
    } catch (erro) {
      desativar();
      throw erro;
    }
    relogio = setInterval(tentar, intervaloMs).unref();
    return status();
  }

  return { ativar, desativar, salvar, status };
}
