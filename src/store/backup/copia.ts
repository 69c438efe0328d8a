import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { gunzip, gzip, gzipSync } from 'node:zlib';
import { acompanhar, type Conteudo, gravarAosPoucos, ilegivel } from '../../disk/arquivo.js';
import { ARQUIVO_DO_BANCO } from '../../shared/research/banco-processos.js';
import { partesDe, TODAS } from '../colecoes.js';
import { cifrarBlocos } from './blocos-cifrados.js';
import {
  bytesDoBackup,
  type DadosParaBackup,
  dadosParaBackup,
  tamanhoDosGuardados,
  textoDoBackup,
} from './conteudo-a-gravar.js';
import { cifrarTexto } from './envelope-backup.js';
import { danificado } from './formato-backup.js';

export const EXTENSAO = 'vestorinbackup';
export const PRIVADO = { criarPasta: true, modo: 0o600, modoDaPasta: 0o700 };

/** Up to this size a backup is one JSON text, as it always was. */
const MAIOR_TEXTO = 80 * 1024 * 1024;
/** Base64 within Base64. */
const CRESCIMENTO = (4 / 3) ** 2;
const VEZES = 3;

const BANCO_VAZIO = '{"versao":1,"processos":{}}';

/** What takes longer to be packed is packed while other work goes on. */
const PEQUENO = 1024 * 1024;

/**
 * The process bank as a backup carries it: which lawsuits are followed, and what is known of each, so that news is told
 * on another computer as on this one. It may be some hundred megabytes. A backup without it leaves the one that is there.
 */
export function empacotarBanco(pasta: string): Buffer | undefined | Promise<Buffer> {
  const arquivo = join(pasta, ARQUIVO_DO_BANCO);
  try {
    const conteudo = existsSync(arquivo) ? readFileSync(arquivo) : Buffer.from(BANCO_VAZIO);
    return conteudo.length < PEQUENO ? gzipSync(conteudo) : promisify(gzip)(conteudo, { level: 1 });
  } catch (erro) {
    if (ilegivel(erro)) return undefined;
    throw erro;
  }
}

/** Stands among the documents that a backup lacks. */
const SEM_BANCO = 'a lista dos processos monitorados';

export const desempacotarBanco = (partes: readonly Uint8Array[]): Promise<Buffer> =>
  promisify(gunzip)(Buffer.concat(partes)).catch((causa) => {
    throw danificado(ARQUIVO_DO_BANCO, causa);
  });

/** The encrypted file of a backup, piece by piece. */
export function cifrarBackup(pasta: string, dados: DadosParaBackup, senha: unknown): Conteudo {
  const registros = TODAS.flatMap((linha) => partesDe(pasta, linha)).map(
    (arquivo) => statSync(join(pasta, arquivo), { throwIfNoEntry: false })?.size ?? 0,
  );
  const tamanho = registros.reduce((total, parcela) => total + parcela, tamanhoDosGuardados(dados));
  if (tamanho * CRESCIMENTO > MAIOR_TEXTO) return cifrarBlocos(bytesDoBackup(dados), senha);
  return cifrarTexto(textoDoBackup(dados), senha);
}

/**
 * Writes an encrypted backup of the data folder while the office goes on working: it has the records of this moment.
 * Answers which documents it lacks, their files being gone.
 */
export const gravarBackup = (
  arquivo: string,
  pasta: string,
  senha: unknown,
  opcoes: OpcoesDoBackup = {},
): Promise<readonly string[]> => acompanhar(gravar(arquivo, pasta, senha, opcoes));

interface OpcoesDoBackup {
  sinal?: AbortSignal;
  /** May refuse to go on, before anything is replaced. It is asked again whenever a further file turns out unreadable. */
  conferir?(ausentes: ReadonlyMap<string, string>): Promise<void>;
}

async function gravar(
  arquivo: string,
  pasta: string,
  senha: unknown,
  { sinal, conferir }: OpcoesDoBackup,
): Promise<readonly string[]> {
  const ilegiveis = new Set<string>();
  for (let vez = 1; ; vez++) {
    const conhecidos = ilegiveis.size;
    const dados = dadosParaBackup(pasta, { ilegiveis });
    const pacote = empacotarBanco(pasta);
    try {
      const banco = await pacote;
      const ausentes = new Map([...dados.ausentes, ...(banco ? [] : [[ARQUIVO_DO_BANCO, SEM_BANCO] as const])]);
      await conferir?.(ausentes);
      const perdidos = [...ausentes.values()];
      const conteudo = cifrarBackup(pasta, { ...dados, perdidos, banco }, senha);
      await gravarAosPoucos(arquivo, conteudo, { ...PRIVADO, sinal });
      return perdidos;
    } catch (erro) {
      if (ilegiveis.size > conhecidos) continue;
      // A stored file may have been removed in the meantime, with the record that named it.
      if (vez === VEZES || (erro as NodeJS.ErrnoException).code !== 'ENOENT') throw erro;
    }
  }
}
