import { spawn } from 'node:child_process';

/** Half of what is being written still reaches the disk. */
const PROCESSO = `
  import fs from 'node:fs';
  import { syncBuiltinESMExports } from 'node:module';
  const { modulo, operacao, argumentos, mudanca } = JSON.parse(process.argv.at(-1));
  const operacoes = await import(modulo);
  let feitas = 0;
  for (const nome of ['mkdirSync', 'writeFileSync', 'renameSync', 'copyFileSync', 'rmSync', 'unlinkSync']) {
    const original = fs[nome];
    fs[nome] = (alvo, ...resto) => {
      if (++feitas < mudanca) return original(alvo, ...resto);
      if (nome === 'writeFileSync') original(alvo, resto[0].slice(0, resto[0].length / 2), ...resto.slice(1));
      process.kill(process.pid, 'SIGKILL');
    };
  }
  syncBuiltinESMExports();
  await operacoes[operacao](...argumentos);
`;

export interface Queda {
  /** The address of the module, as `import.meta.url` gives it. */
  modulo: string;
  /** The name of the exported function. */
  operacao: string;
  argumentos: readonly unknown[];
}

/**
 * Runs a function in a process of its own that is killed in the middle of its n-th change to the disk, counted from 1.
 * False when the function ended before it.
 */
export function derrubar(queda: Queda, mudanca: number): Promise<boolean> {
  const argumentos = ['--import', 'tsx', '--input-type=module', '--eval', PROCESSO, '--'];
  const filho = spawn(process.execPath, [...argumentos, JSON.stringify({ ...queda, mudanca })], { stdio: 'inherit' });
  return new Promise((resolver, rejeitar) => {
    filho.once('error', rejeitar);
    filho.once('close', (codigo, sinal) => {
      if (codigo) rejeitar(new Error(`O processo terminou com o código ${codigo}`));
      else resolver(sinal === 'SIGKILL');
    });
  });
}
