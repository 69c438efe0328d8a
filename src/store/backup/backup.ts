/*
 * Lets the user write, check and restore backup files through the system's dialogs. Exporting
 * gathers and writes the data, but refuses to overwrite an older backup that may still hold
 * something this computer has lost. Restoring keeps a fixed order: check the whole content, pack
 * the process bank, replace the data while a copy of the current state is kept, then refresh what
 * was remembered about the old data. An opened backup is closed when the work on it ends, even by
 * an error.
 */
import { randomUUID } from 'node:crypto';
import { existsSync, readdirSync, statSync } from 'node:fs';
import { basename, dirname, join, resolve, sep } from 'node:path';
import { acompanhar, gravarArquivo } from '../../disk/arquivo.js';
import { estaGuardado } from '../../disk/arquivos-guardados.js';
import { ehParte } from '../../disk/colecao.js';
import { guardarGrande } from '../../disk/lote.js';
import { agoraIso, hoje } from '../../shared/datas.js';
import type { Cancelado } from '../../shared/pedidos.js';
import { ARQUIVO_DO_BANCO } from '../../shared/research/banco-processos.js';
import type { Dialogos } from '../../shared/sistema.js';
import type {
  BackupRestaurado,
  BackupSalvo,
  BackupVerificado,
  CopiasDeRestauracao,
} from '../../shared/store/backup.js';
import type { Cliente } from '../../shared/store/clientes.js';
import { comoRegistro, comoTexto, mensagemDe } from '../../shared/texto.js';
import { executar as converterClientes, esquecer as esquecerConversao } from '../clientes/conversao.js';
import { COLECOES, DO_COMPUTADOR, TODAS } from '../colecoes.js';
import { esquecer as esquecerImportacao } from '../importacao/diario-importacao.js';
import { esquecer as esquecerMudanca } from '../mudanca-conjunta.js';
import { ANTERIOR } from '../produto-anterior.js';
import { dadosParaBackup } from './conteudo-a-gravar.js';
import { conferirConteudo, exigirBackup, resumir } from './conteudo-a-restaurar.js';
import { cifrarBackup, EXTENSAO, empacotarBanco, gravarBackup, PRIVADO } from './copia.js';
import { abrirBackup, type BackupAberto } from './leitura-backup.js';
import { restaurar } from './restauracao.js';

export const PASTA_SEGURANCA = 'backups-pre-restauracao';

/** Keeps what a restore is about to replace and answers the path of the encrypted copy. */
function guardarEstadoAtual(pasta: string, banco: Buffer | undefined, senha: unknown): string {
  const nome = join(pasta, PASTA_SEGURANCA, `pre-restauracao-${Date.now()}-${randomUUID()}`);
  const copia = `${nome}.${EXTENSAO}`;
  const danificados = gravarComOQueSeLe((danificados, ilegiveis) => {
    // Passing danificados makes a damaged collection give way to its default instead of stopping
    // the restore; its raw file is kept separately below.
    const dados = { ...dadosParaBackup(pasta, { danificados, ilegiveis }), banco };
    gravarArquivo(copia, cifrarBackup(pasta, dados, senha), PRIVADO);
  });
  // Without a packed bank the encrypted copy has none, so the raw file is kept like a damaged one.
  if (!banco) danificados.push(ARQUIVO_DO_BANCO);
  // Under a second name also those that nobody can read.
  for (const danificado of danificados) {
    guardarGrande(join(pasta, danificado), `${nome}-${basename(danificado)}`);
  }
  return copia;
}

/** Writes, and begins anew without each stored file that the disk doesn't give. Answers which collections are damaged. */
function gravarComOQueSeLe(gravar: (danificados: string[], ilegiveis: Set<string>) => void): string[] {
  const ilegiveis = new Set<string>();
  // Each further pass starts with at least one more path in ilegiveis, so the loop ends. With two
  // unreadable files the first pass notes one, the second notes the other and the third writes.
  // The list of damaged collections is new for each pass, or their names would appear twice.
  for (;;) {
    const danificados: string[] = [];
    const conhecidos = ilegiveis.size;
    try {
      gravar(danificados, ilegiveis);
      return danificados;
    } catch (erro) {
      // Nothing new was noted, so another pass could fail the same way forever, on a full disk for
      // instance.
      if (ilegiveis.size === conhecidos) throw erro;
    }
  }
}

/** Notes from when the backup is that the user has in hands. */
function lembrarBackup(pasta: string, em: string): void {
  try {
    DO_COMPUTADOR.backup.gravar(pasta, { em });
  } catch (erro) {
    // The backup itself is written.
    console.warn('Data do backup não anotada:', mensagemDe(erro));
  }
}

/** A backup of an early version has lawsuits whose clients are names. The next start tries again. */
function converterRestaurados(pasta: string): void {
  try {
    converterClientes(pasta);
  } catch (erro) {
    // Only a warning, because the restored data is already on the disk.
    console.warn('Clientes de versões anteriores requerem revisão:', mensagemDe(erro));
  }
}

/** How many such copies there are, and how large they are together. */
export function copiasDeRestauracao(pasta: string): CopiasDeRestauracao {
  const guarda = join(pasta, PASTA_SEGURANCA);
  const nomes = existsSync(guarda) ? readdirSync(guarda) : [];
  // The two figures cover different files: quantas has only the encrypted copies, bytes has the
  // raw damaged files beside them too. One copy of 10 MB with one damaged file of 2 MB gives 1 and
  // 12 MB.
  return {
    quantas: nomes.filter((nome) => nome.endsWith(`.${EXTENSAO}`)).length,
    bytes: nomes.reduce((soma, nome) => soma + statSync(join(guarda, nome)).size, 0),
    pasta: guarda,
  };
}

async function comBackup<T>(arquivo: string, senha: unknown, usar: (backup: BackupAberto) => Promise<T>) {
  const backup = await abrirBackup(arquivo, senha);
  try {
    // The await matters: without it, finally would close the backup while usar is still working
    // with it.
    return await usar(backup);
  } finally {
    backup.fechar();
  }
}

/** Where the list of clients had gone, a start made another one of their names. */
const soTemNome = ({ revisaoIdentidade, criadoEm, atualizadoEm }: Cliente): boolean =>
  revisaoIdentidade === true && criadoEm === atualizadoEm;

/** Refuses to replace a backup that has what this computer lacks. One that doesn't open may have all. */
async function exigirOutroNome(
  arquivo: string,
  pasta: string,
  ausentes: ReadonlyMap<string, string>,
  senha: unknown,
): Promise<void> {
  const soNomes = new Set(COLECOES.clientes.ler(pasta).flatMap((cliente) => (soTemNome(cliente) ? cliente.id : [])));
  // The old file needn't be opened when nothing is missing here or nothing would be replaced.
  if (!(ausentes.size || soNomes.size) || !existsSync(arquivo)) return;
  const cadastro = soNomes.size ? ['o cadastro dos clientes'] : [];
  const soAli = await comBackup(arquivo, senha, async (backup) => {
    // Answering true for existe lets a backup without any stored files pass although its index
    // names documents; guardados tells below what it really carries.
    const { colecoes, guardados } = conferirConteudo(backup, () => true);
    const { perdidos } = resumir(backup.conteudo);
    // A missing stored file counts if the old backup carries it. A missing collection counts
    // unless the old backup lists it among its own losses. Those are compared by display name, not
    // by path.
    const papeis = [...ausentes].flatMap(([caminho, nome]) =>
      guardados.has(caminho) || (ehColecao(caminho) && !perdidos.includes(nome)) ? nome : [],
    );
    const clientes = colecoes.get(COLECOES.clientes.arquivo) as readonly (Cliente | null)[];
    const comDados = clientes.some((cliente) => cliente && soNomes.has(cliente.id) && !soTemNome(cliente));
    return comDados ? [...cadastro, ...papeis] : papeis;
  }).catch(() => [...cadastro, ...ausentes.values()]);
  if (!soAli.length) return;
  const nomes = new Intl.ListFormat('pt-BR').format(soAli.slice(0, 3));
  throw new Error(
    `Falta neste computador ${nomes}, e o backup que está em ${basename(arquivo)} pode ser o último a ter isso. Salve este com outro nome.`,
  );
}

const ehColecao = (caminho: string): boolean => ehParte(caminho) || TODAS.some(({ arquivo }) => arquivo === caminho);

interface Opcoes {
  pasta: string;
  dialogos: Dialogos;
  /** The process bank keeps in memory what a restore replaces. */
  relerBanco?(): void;
}

/** Backup files that the user writes, checks and restores. */
export function criar({ pasta, dialogos, relerBanco }: Opcoes) {
  return {
    async exportar(janela: unknown, senha: unknown): Promise<BackupSalvo | Cancelado> {
      const arquivo = await dialogos.salvar({
        janela,
        titulo: 'Salvar backup do Vestorin',
        nome: `Vestorin-backup-${hoje()}.${EXTENSAO}`,
        filtro: { nome: 'Backup do Vestorin', extensoes: [EXTENSAO] },
      });
      if (!arquivo) return { cancelado: true };
      // The separator at both ends keeps a sibling folder apart: with the data in /dados, a file
      // in /dados2 is allowed, while /dados itself and its subfolders are refused.
      if (`${dirname(resolve(arquivo))}${sep}`.startsWith(`${resolve(pasta)}${sep}`)) {
        throw new Error('Esta é a pasta em que o Vestorin guarda os dados. Salve o backup em outra.');
      }
      // Taken before the data is gathered, so that a change made during the writing counts as
      // later than the backup.
      const em = agoraIso();
      const perdidos = await gravarBackup(arquivo, pasta, senha, {
        conferir: (ausentes) => exigirOutroNome(arquivo, pasta, ausentes, senha),
      });
      lembrarBackup(pasta, em);
      return { sucesso: true, perdidos };
    },

    /** Tells whether a backup opens with the password, and what it holds. */
    async verificar(janela: unknown, senha: unknown): Promise<BackupVerificado | Cancelado> {
      const arquivo = await dialogos.abrir({
        janela,
        titulo: 'Conferir um backup',
        filtro: { nome: 'Backup do Vestorin', extensoes: [EXTENSAO, ANTERIOR.extensaoBackup] },
      });
      if (!arquivo) return { cancelado: true };
      return comBackup(arquivo, senha, async (backup) => {
        const { cifrado, conteudo, conferirAteOFim } = backup;
        exigirBackup(backup);
        if (!cifrado) throw new Error('Este backup é antigo e não tem senha');
        await conferirAteOFim();
        return { sucesso: true, ...resumir(conteudo), semRestaurar: true };
      });
    },

    async importar(
      janela: unknown,
      senha: unknown,
      aceitarLegado: unknown = false,
    ): Promise<BackupRestaurado | Cancelado> {
      const arquivo = await dialogos.abrir({
        janela,
        titulo: 'Restaurar backup',
        filtro: { nome: 'Backup do Vestorin', extensoes: [EXTENSAO, ANTERIOR.extensaoBackup, 'json'] },
      });
      if (!arquivo) return { cancelado: true };
      return comBackup(arquivo, senha, async (backup) => {
        exigirBackup(backup);
        // Only the boolean true is consent; values such as 1 or 'true' from the caller are not.
        if (!backup.cifrado && aceitarLegado !== true) {
          throw new Error(
            'Este backup é antigo e não tem senha. Para usá-lo, marque “Aceitar backup antigo, sem senha”.',
          );
        }
        // Comes before anything is replaced, so a backup refused here leaves the stored data as it
        // was.
        const conteudo = conferirConteudo(backup, (guardado) => estaGuardado(join(pasta, guardado)));
        // Packed here because the callback below is synchronous and can't await it.
        const banco = await empacotarBanco(pasta);
        let backupSeguranca = '';
        const restauracao = restaurar(pasta, backup, conteudo, () => {
          backupSeguranca = guardarEstadoAtual(pasta, banco, senha);
        });
        await acompanhar(restauracao);
        // The user's backup is only as recent as the restored file, so its own date is noted, not
        // the present one.
        lembrarBackup(pasta, comoTexto(comoRegistro(backup.conteudo)?.geradoEm));
        relerBanco?.();
        esquecerImportacao(pasta);
        esquecerConversao(pasta);
        esquecerMudanca(pasta);
        converterRestaurados(pasta);
        // When the backup carries no process bank the answer says so; otherwise spreading false
        // adds no field.
        const semMonitorados = !conteudo.guardados.has(ARQUIVO_DO_BANCO);
        const { perdidos } = resumir(backup.conteudo);
        return { sucesso: true, backupSeguranca, perdidos, ...(semMonitorados && { semMonitorados }) };
      });
    },
  };
}
