import { closeSync, fstatSync, fsyncSync, openSync, readdirSync, readSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { criarPasta, gravarArquivo } from '../disk/arquivo.js';
import { lerJson, serializar } from '../disk/json.js';
import { descartar } from '../disk/lote.js';
import { comoRegistro } from '../shared/texto.js';

/** The two files of the local office service: its whole state, and a log that only grows. */

const ESTADO = 'admin-estate.json';
const AUDITORIA = 'auditoria-admin.ndjson';
const SO_DO_DONO = 0o600;

/** The state as it was last saved, shared by its readers; nothing where there is none. */
export const lerEstado = (diretorio: string): unknown => lerJson(join(diretorio, ESTADO));

export function abrirArquivos(diretorio: string) {
  criarPasta(diretorio, 0o700);
  for (const nome of readdirSync(diretorio)) {
    // Left by a write that was cut short.
    if (nome.startsWith(`${ESTADO}.`) && nome.endsWith('.tmp')) descartar(join(diretorio, nome));
  }
  const auditoria = join(diretorio, AUDITORIA);
  return {
    /** Answers the text that now stands there. */
    gravarEstado(estado: object): string {
      const texto = serializar(estado);
      gravarArquivo(join(diretorio, ESTADO), texto, { modo: SO_DO_DONO });
      return texto;
    },
    anotar: (linha: object) => anexarLinha(auditoria, JSON.stringify(linha)),
    /** The newest entries of the log, oldest first. What a power cut has left of a line is passed over. */
    ultimasNotas: (quantas: number) => ultimasLinhas(auditoria, quantas).flatMap(lerNota),
  };
}

function lerNota(linha: string): Record<string, unknown>[] {
  try {
    const nota = comoRegistro(JSON.parse(linha));
    return nota ? [nota] : [];
  } catch {
    return [];
  }
}

const QUEBRA = 10;

function anexarLinha(arquivo: string, linha: string): void {
  const descritor = openSync(arquivo, 'a+', SO_DO_DONO);
  try {
    const { size } = fstatSync(descritor);
    // A line that was cut short stays alone.
    const inteira = size === 0 || lerTrecho(descritor, size - 1, size)[0] === QUEBRA;
    writeFileSync(descritor, `${inteira ? '' : '\n'}${linha}\n`);
    fsyncSync(descritor);
  } finally {
    closeSync(descritor);
  }
}

function lerTrecho(descritor: number, inicio: number, fim: number): Buffer {
  const trecho = Buffer.alloc(fim - inicio);
  return trecho.subarray(0, readSync(descritor, trecho, 0, trecho.length, inicio));
}

const PRIMEIRO_TRECHO = 64 * 1024;

/** The log grows for years: only its end is read. */
function ultimasLinhas(arquivo: string, quantas: number): string[] {
  let descritor: number;
  try {
    descritor = openSync(arquivo, 'r');
  } catch (erro) {
    if (comoRegistro(erro)?.code === 'ENOENT') return [];
    throw erro;
  }
  try {
    const { size } = fstatSync(descritor);
    for (let bytes = PRIMEIRO_TRECHO; ; bytes *= 4) {
      const inicio = Math.max(0, size - bytes);
      const linhas = lerTrecho(descritor, inicio, size).toString().trimEnd().split('\n');
      // The first one may have begun before.
      if (inicio === 0 || linhas.length > quantas) return linhas.slice(-quantas);
    }
  } finally {
    closeSync(descritor);
  }
}
