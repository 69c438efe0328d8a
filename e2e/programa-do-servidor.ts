import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { promisify } from 'node:util';
import { criarPedidor } from '../testing/pedir.js';
import { construirServidor } from '../tools/construir.mjs';

export interface Ligado {
  processo: ChildProcess;
  porta: number;
  pedir: ReturnType<typeof criarPedidor>;
}

/** The office server as it is shipped, a process of its own that can be killed, and its terminal. */
export async function prepararServidor(env: NodeJS.ProcessEnv) {
  const programa = await construirServidor();
  return {
    /** What a command of the terminal shows; one that fails says why. */
    terminal: async (...argumentos: string[]): Promise<string> =>
      promisify(execFile)(process.execPath, [programa, ...argumentos], { env }).then(
        ({ stdout }) => stdout,
        ({ stderr }) => `recusado: ${stderr}`,
      ),
    async ligar(naPorta = 0): Promise<Ligado> {
      const processo = spawn(process.execPath, [programa], {
        env: { ...env, VESTORIN_CENTRAL_PORTA: String(naPorta) },
        stdio: ['ignore', 'pipe', 'inherit'],
      });
      let saida = '';
      while (!/:(\d+)\n/.test(saida)) saida += (await once(processo.stdout!, 'data'))[0];
      const porta = Number(/:(\d+)\n/.exec(saida)![1]);
      return { processo, porta, pedir: criarPedidor(porta) };
    },
    async desligar(processo: ChildProcess, sinal: NodeJS.Signals) {
      processo.kill(sinal);
      return once(processo, 'exit');
    },
  };
}
