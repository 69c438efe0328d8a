import { spawn } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

/** Half of what is being written still reaches the disk. */
const processo = (modulo: string): string => `
  import fs from 'node:fs';
  import { syncBuiltinESMExports } from 'node:module';
  import * as operacoes from ${JSON.stringify(fileURLToPath(modulo))};
  const { operacao, argumentos, mudanca } = JSON.parse(process.argv.at(-1));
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

/** Compiled once for each module: a test starts dozens of these processes. */
const programas = new Map<string, Promise<string>>();

async function compilar(modulo: string): Promise<string> {
  const { outputFiles } = await build({
    stdin: { contents: processo(modulo), resolveDir: import.meta.dirname },
    bundle: true,
    platform: 'node',
    format: 'esm',
    write: false,
  });
  return outputFiles[0]!.text;
}

interface Queda {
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
async function derrubar({ modulo, operacao, argumentos }: Queda, mudanca: number): Promise<boolean> {
  const programa = programas.get(modulo) ?? compilar(modulo);
  programas.set(modulo, programa);
  const texto = await programa;
  const pedido = JSON.stringify({ operacao, argumentos, mudanca });
  const filho = spawn(process.execPath, ['--input-type=module', '-', pedido], {
    stdio: ['pipe', 'inherit', 'inherit'],
  });
  filho.stdin.end(texto);
  return new Promise((resolver, rejeitar) => {
    filho.once('error', rejeitar);
    filho.once('close', (codigo, sinal) => {
      if (codigo) rejeitar(new Error(`O processo terminou com o código ${codigo}`));
      else resolver(sinal === 'SIGKILL');
    });
  });
}

const AO_MESMO_TEMPO = 8;

/**
 * Kills an operation at each of its changes to the disk, or at every `passo`-th one, every time on a new copy of a
 * folder; answers the copies as they were left.
 */
export async function derrubarSempre(
  origem: string,
  operacao: (pasta: string) => Queda,
  passo = 1,
): Promise<readonly string[]> {
  const quedas: string[] = [];
  for (let mudanca = 1; ; mudanca += AO_MESMO_TEMPO * passo) {
    const lote = Array.from({ length: AO_MESMO_TEMPO }, async (_, indice) => {
      const pasta = mkdtempSync(`${origem}-queda-`);
      cpSync(origem, pasta, { recursive: true });
      return (await derrubar(operacao(pasta), mudanca + indice * passo)) ? pasta : undefined;
    });
    const pastas = await Promise.all(lote);
    quedas.push(...pastas.filter((pasta) => pasta !== undefined));
    if (pastas.includes(undefined)) return quedas;
  }
}

/**
 * Every file of a data folder by its path, byte for byte, but the copies of former states and the temporary files of
 * a crash, which nothing reads.
 */
export const conteudoDe = (pasta: string): Record<string, string> =>
  Object.fromEntries(
    readdirSync(pasta, { recursive: true, encoding: 'utf8' })
      .filter((nome) => !/^(backups?|resguardo)-|\.tmp$/.test(nome) && statSync(join(pasta, nome)).isFile())
      .map((nome) => [nome, readFileSync(join(pasta, nome), 'latin1')]),
  );
