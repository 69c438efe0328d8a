import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { DO_COMPUTADOR, partesDe, TODAS } from './colecoes.js';

/**
 * A collection without its file is an empty one, as in a new office. So each start notes which files there are: one that
 * a virus scanner or a synchronised folder takes away is missed on the next day, and not when a deadline has passed.
 */
export interface ArquivosNotados {
  presentes?: readonly string[];
  sumidos?: readonly string[];
}

const existe = (pasta: string) => (arquivo: string) => existsSync(join(pasta, arquivo));

const presentesEm = (pasta: string): string[] => TODAS.flatMap((linha) => partesDe(pasta, linha)).filter(existe(pasta));

function ler(pasta: string): ArquivosNotados {
  try {
    return DO_COMPUTADOR.arquivos.ler(pasta);
  } catch {
    // The next start puts a damaged one aside.
    return {};
  }
}

/** Those that are still away. */
export const arquivosSumidos = (pasta: string): string[] =>
  (ler(pasta).sumidos ?? []).filter((arquivo) => !existe(pasta)(arquivo));

/** Notes what is there, and answers what has gone since the last start, but for what this one has put aside. */
export function anotarArquivos(pasta: string, postosDeLado: readonly string[]): string[] {
  const { presentes = [] } = ler(pasta);
  const novos = presentes.filter((arquivo) => !existe(pasta)(arquivo) && !postosDeLado.includes(arquivo));
  const notados = { presentes: presentesEm(pasta), sumidos: [...arquivosSumidos(pasta), ...novos] };
  if (novos.length || notados.presentes.join() !== presentes.join()) DO_COMPUTADOR.arquivos.gravar(pasta, notados);
  return novos;
}
