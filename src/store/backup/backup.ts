import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { gravarArquivo } from '../../disco/arquivo.js';
import { serializar } from '../../disco/json.js';
import type { BackupRestaurado, BackupVerificado } from '../../shared/backup.js';
import { hoje } from '../../shared/datas.js';
import type { Cancelado, Sucesso } from '../../shared/pedidos.js';
import { ANTERIOR } from '../../shared/produto-anterior.js';
import type { Dialogos } from '../../shared/sistema.js';
import { mensagemDe } from '../../shared/texto.js';
import { PASTA_ANEXOS } from '../arquivos/anexos.js';
import { PASTA_COMPROVANTES } from '../arquivos/comprovantes.js';
import { PASTA_REPOSITORIO } from '../arquivos/repositorio.js';
import { type Limite, TODAS } from '../colecoes.js';
import { type ConteudoBackup, conferirConteudo, resumir } from './conteudo-backup.js';
import { dadosParaBackup, tamanhoDosArquivos, textoDoBackup } from './dados-backup.js';
import { cifrarTexto, decifrar, ehCifrado, limitado, semLimite } from './envelope-backup.js';
import { INDICE } from './formato-backup.js';

export const EXTENSAO = 'vestorinbackup';
const PASTA_SEGURANCA = 'backups-pre-restauracao';
const MIB = 1024 * 1024;
/** The largest file that a restore reads. */
const TAMANHO_MAXIMO = 80 * MIB;
/** More stored files than this would make a safety copy that doesn't fit into memory when it is read back. */
const ARQUIVOS_NA_COPIA = 128 * MIB;
const PRIVADO = { criarPasta: true, modo: 0o600, modoDaPasta: 0o700 };

/** Writes an encrypted backup of the data folder; one that a restore would find too large fails with `recusa`. */
export function gravarBackup(arquivo: string, pasta: string, senha: unknown, recusa: string): void {
  const texto = cifrarTexto(textoDoBackup(dadosParaBackup(pasta)), senha);
  gravarArquivo(arquivo, ateOLimite(texto, recusa), PRIVADO);
}

function* ateOLimite(partes: Iterable<string>, recusa: string): Generator<string> {
  let tamanho = 0;
  for (const parte of partes) {
    tamanho += parte.length;
    if (tamanho > TAMANHO_MAXIMO) throw new Error(recusa);
    yield parte;
  }
}

/** Backup files that the user writes, checks and restores. Once a dialog has closed, nothing yields to others. */
export function criar({ pasta, dialogos }: { pasta: string; dialogos: Dialogos }) {
  const pastaSeguranca = join(pasta, PASTA_SEGURANCA);

  const ehCopiaDeSeguranca = (arquivo: string): boolean =>
    existsSync(pastaSeguranca) && dirname(realpathSync.native(arquivo)) === realpathSync.native(pastaSeguranca);

  function ler(arquivo: string, limite: Limite, recusa: string): unknown {
    if (statSync(arquivo).size > limite(TAMANHO_MAXIMO)) throw new Error(recusa);
    return JSON.parse(readFileSync(arquivo, 'utf8'));
  }

  /** Keeps what a restore is about to replace and answers the path of the encrypted copy. */
  function guardarEstadoAtual(senha: unknown): string {
    const danificados: string[] = [];
    const dados = dadosParaBackup(pasta, danificados);
    // A restore never deletes stored files, so a copy without them can still be restored here.
    const comArquivos = tamanhoDosArquivos(dados) <= ARQUIVOS_NA_COPIA;
    const nome = join(pastaSeguranca, `pre-restauracao-${Date.now()}-${randomUUID()}`);
    const copia = `${nome}.${EXTENSAO}`;
    gravarArquivo(copia, cifrarTexto(textoDoBackup(dados, comArquivos), senha), PRIVADO);
    for (const danificado of danificados) {
      gravarArquivo(`${nome}-${basename(danificado)}`, readFileSync(join(pasta, danificado)), PRIVADO);
    }
    return copia;
  }

  return {
    async exportar(janela: unknown, senha: unknown): Promise<Sucesso | Cancelado> {
      const arquivo = await dialogos.salvar({
        janela,
        titulo: 'Salvar backup do Vestorin',
        nome: `Vestorin-backup-${hoje()}.${EXTENSAO}`,
        filtro: { nome: 'Backup criptografado Vestorin', extensoes: [EXTENSAO] },
      });
      if (!arquivo) return { cancelado: true };
      gravarBackup(arquivo, pasta, senha, 'Backup excede o limite de 80 MB');
      return { sucesso: true };
    },

    /** Tells whether a backup opens with the password, and what it holds. */
    async verificar(janela: unknown, senha: unknown): Promise<BackupVerificado | Cancelado> {
      const arquivo = await dialogos.abrir({
        janela,
        titulo: 'Verificar backup criptografado (sem restaurar)',
        filtro: { nome: 'Backup Vestorin', extensoes: [EXTENSAO, ANTERIOR.extensaoBackup] },
      });
      if (!arquivo) return { cancelado: true };
      const limite = ehCopiaDeSeguranca(arquivo) ? semLimite : limitado;
      const conteudo = decifrar(ler(arquivo, limite, 'Arquivo muito grande'), senha, limite);
      return { sucesso: true, ...resumir(conteudo), semRestaurar: true };
    },

    async importar(
      janela: unknown,
      senha: unknown,
      aceitarLegado: unknown = false,
    ): Promise<BackupRestaurado | Cancelado> {
      const arquivo = await dialogos.abrir({
        janela,
        titulo: 'Restaurar backup (substitui dados atuais)',
        filtro: { nome: 'Backup criptografado ou legado', extensoes: [EXTENSAO, ANTERIOR.extensaoBackup, 'json'] },
      });
      if (!arquivo) return { cancelado: true };
      const propria = ehCopiaDeSeguranca(arquivo);
      const limite = propria ? semLimite : limitado;
      const recebido = ler(arquivo, limite, 'Backup muito grande (limite 80 MB)');
      if (!ehCifrado(recebido) && aceitarLegado !== true) {
        throw new Error(
          'Backup antigo sem criptografia: marque explicitamente a autorização de restauração de backup legado.',
        );
      }
      const conteudo = conferirConteudo(
        ehCifrado(recebido) ? decifrar(recebido, senha, limite) : recebido,
        limite,
        (nome) => propria && existsSync(join(pasta, PASTA_REPOSITORIO, nome)),
      );

      const backupSeguranca = guardarEstadoAtual(senha);
      try {
        restaurar(pasta, conteudo);
      } catch (erro) {
        throw new Error(
          `A restauração parou antes do fim: ${mensagemDe(erro)}. O estado anterior está em ${backupSeguranca}`,
          { cause: erro },
        );
      }
      return { sucesso: true, backupSeguranca };
    },
  };
}

/** Writes a checked backup over the data folder. Stored files that it doesn't name stay. */
function restaurar(pasta: string, { arquivos, anexos, comprovantes, repositorio }: ConteudoBackup): void {
  for (const { arquivo } of TODAS) gravarArquivo(join(pasta, arquivo), serializar(arquivos[arquivo]), PRIVADO);
  gravarGuardados(join(pasta, PASTA_ANEXOS), anexos);
  gravarGuardados(join(pasta, PASTA_COMPROVANTES), comprovantes);
  if (!repositorio) return;
  gravarGuardados(join(pasta, PASTA_REPOSITORIO), repositorio.arquivos);
  gravarArquivo(join(pasta, INDICE), serializar(repositorio.indice), PRIVADO);
}

function gravarGuardados(pasta: string, arquivos: Readonly<Record<string, string>>): void {
  for (const [nome, base64] of Object.entries(arquivos)) {
    gravarArquivo(join(pasta, nome), Buffer.from(base64, 'base64'), PRIVADO);
  }
}
