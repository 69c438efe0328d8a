/*
 * Finds a program on PATH, runs it without a shell under a time and size limit, and returns what
 * it wrote to standard output.
 */
import { execFile } from 'node:child_process';
import { delimiter, isAbsolute, join } from 'node:path';
import { promisify } from 'node:util';
import type { LerSaida } from '../shared/sistema.js';
import { executavel } from './localizar-navegador.js';
import { ambienteDosFilhos } from './sistema.js';

/** Windows would look for a bare name in the current folder first, where anybody may have put a program. */
function localizar(programa: string): string {
  const nome = process.platform === 'win32' ? `${programa}.exe` : programa;
  // Relative and empty entries drop out because they would resolve against the current folder; of
  // the rest, the first match in PATH order wins.
  const achado = (process.env.PATH ?? '')
    .split(delimiter)
    .filter(isAbsolute)
    .map((pasta) => join(pasta, nome))
    .find(executavel);
  // The same code that Node gives when a program can't be started because it is missing.
  if (!achado) throw Object.assign(new Error(`Programa não instalado: ${programa}`), { code: 'ENOENT' });
  return achado;
}

export const lerSaida: LerSaida = async (programa, argumentos, { tempoMs, limiteBytes, inicioBasta }) => {
  const { stdout } = await promisify(execFile)(localizar(programa), argumentos, {
    env: ambienteDosFilhos(),
    encoding: 'utf8',
    timeout: tempoMs,
    killSignal: 'SIGKILL',
    maxBuffer: limiteBytes,
    windowsHide: true,
  }).catch((erro) => {
    // The error for too much output still carries what was read up to the limit.
    if (inicioBasta && erro.code === 'ERR_CHILD_PROCESS_STDIO_MAXBUFFER') return erro as { stdout: string };
    throw erro;
  });
  return stdout;
};
