import { randomUUID } from 'node:crypto';
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { renomear } from '../../disk/arquivo.js';
import { agoraIso } from '../../shared/datas.js';
import type { EstadoBackupAutomatico } from '../../shared/store/backup.js';
import { comoRegistro, comoTexto, mensagemDe } from '../../shared/texto.js';
import { DO_COMPUTADOR } from '../colecoes.js';
import { ANTERIOR } from '../produto-anterior.js';
import { EXTENSAO, gravarBackup } from './copia.js';
import { exigirSenha } from './envelope-backup.js';
import { abrirBackup } from './leitura-backup.js';

const HORA = 3_600_000;
const PREFIXO = 'Vestorin';
export const PASTA_AUTOMATICOS = 'backups-automaticos';
/** In the name of a copy that lacks documents. */
const INCOMPLETO = '-incompleto';
/** Names of automatic backups: whatever else lies in the folder belongs to the user. */
const NOME = new RegExp(
  `^(${PREFIXO}|${ANTERIOR.prefixoBackupAutomatico})-\\d+-[0-9a-f-]{36}(${INCOMPLETO})?\\.(${EXTENSAO}|${ANTERIOR.extensaoBackup})$`,
);

interface Opcoes {
  pasta: string;
  intervaloMs?: number;
  /** How many files are kept. */
  limite?: number;
  /** Tells the user what went wrong. */
  comoFrase?: (erro: unknown) => string;
}

function lerSalvo(pasta: string): { em?: unknown } | undefined {
  try {
    return comoRegistro(DO_COMPUTADOR.backup.ler(pasta));
  } catch {
    // The next start puts a damaged one aside.
    return undefined;
  }
}

/** Encrypted backups at intervals. The password lives only here, in memory, until they are switched off. */
export function criar({ pasta, intervaloMs = 4 * HORA, limite = 7, comoFrase = mensagemDe }: Opcoes) {
  const destino = join(pasta, PASTA_AUTOMATICOS);
  let ativa: { senha: unknown; relogio?: NodeJS.Timeout } | undefined;
  let ultimo: string | null = null;
  let falha: EstadoBackupAutomatico['falha'] = null;
  let perdidos: readonly string[] = [];
  let gravacao: AbortController | undefined;

  /** By name, hence by time, the former product's first. */
  const copias = (): string[] =>
    (existsSync(destino) ? readdirSync(destino) : []).filter((nome) => NOME.test(nome)).sort();

  /** When the newest copy was written, by whatever run. A name from the future comes of a clock that was wrong. */
  function ultimaCopia(): string | null {
    const momentos = copias().map((nome) => Number(nome.split('-')[1]));
    const passados = momentos.filter((momento) => momento <= Date.now());
    return passados.length ? new Date(Math.max(...passados)).toISOString() : null;
  }

  /** The newer one of that and of the backup that was saved by hand, or restored here. */
  function ultimoBackup(copia: string | null): string | null {
    const salvo = comoTexto(lerSalvo(pasta)?.em);
    const momentos = [copia ?? '', salvo].filter((momento) => Date.parse(momento) <= Date.now());
    return momentos.sort().at(-1) ?? null;
  }

  const status = (): EstadoBackupAutomatico => ({
    ativo: ativa?.relogio !== undefined,
    ultimo,
    ultimaCopia: ultimaCopia(),
    ultimoBackup: ultimoBackup(ultimaCopia()),
    perdidos,
    falha,
    intervaloHoras: intervaloMs / HORA,
    limite,
    pasta: destino,
  });

  async function salvar(): Promise<{ arquivo: string; ultimo: string }> {
    if (!ativa) throw new Error('As cópias automáticas estão desligadas');
    const inicio = `${PREFIXO}-${Date.now()}-${randomUUID()}`;
    let nome = `${inicio}.${EXTENSAO}`;
    gravacao = new AbortController();
    perdidos = await gravarBackup(join(destino, nome), pasta, ativa.senha, { sinal: gravacao.signal });
    if (perdidos.length) {
      const marcado = `${inicio}${INCOMPLETO}.${EXTENSAO}`;
      renomear(join(destino, nome), join(destino, marcado));
      nome = marcado;
    }
    ultimo = agoraIso();
    falha = null;
    apagarAntigos(nome);
    return { arquivo: join(destino, nome), ultimo };
  }

  function apagarAntigos(novo: string): void {
    const nomes = copias();
    // A clock that was once ahead left names that sort after the new one: kept, they would push out every later backup.
    const adiantados = nomes.splice(nomes.indexOf(novo) + 1);
    // It may be the last one anywhere that has a lost document.
    const completa = nomes.findLast((nome) => !nome.includes(INCOMPLETO));
    for (const nome of [...adiantados, ...nomes].slice(0, -limite).filter((outro) => outro !== completa)) {
      try {
        rmSync(join(destino, nome));
      } catch (erro) {
        // Another program may have it open. The new copy is there, and the next one tries again.
        console.warn('Cópia antiga não foi apagada:', mensagemDe(erro));
      }
    }
  }

  async function tentar(): Promise<void> {
    try {
      await salvar();
    } catch (erro) {
      falha = { em: agoraIso(), motivo: comoFrase(erro) };
      console.warn('Backup automático não efetuado:', falha.motivo);
    }
  }

  function desativar(): { ativo: false; ultimo: string | null } {
    clearInterval(ativa?.relogio);
    ativa = undefined;
    falha = null;
    return { ativo: false, ultimo };
  }

  /** For the end of the application: its next start waits for a copy only where this run has written none. */
  function encerrar(): void {
    desativar();
    if (ultimo) gravacao?.abort(new Error('O Vestorin foi fechado'));
  }

  /** Writes one backup at once and then one at each interval. */
  async function ativar(senha: unknown): Promise<EstadoBackupAutomatico> {
    // A password that would be refused must not end what runs with the present one.
    exigirSenha(senha);
    desativar();
    const nova: typeof ativa = { senha };
    ativa = nova;
    try {
      await salvar();
    } catch (erro) {
      if (ativa === nova) desativar();
      throw erro;
    }
    // The owner may have signed out while the first backup was written.
    if (ativa === nova) nova.relogio = setInterval(tentar, intervaloMs).unref();
    return status();
  }

  /** Whether the newest copy opens with this password: who types the usual one needn't type it twice. */
  async function abreCom(senha: unknown): Promise<boolean> {
    const nome = copias().at(-1);
    if (!nome) return false;
    try {
      (await abrirBackup(join(destino, nome), senha)).fechar();
      return true;
    } catch {
      return false;
    }
  }

  return { ativar, desativar, encerrar, salvar, status, abreCom };
}
