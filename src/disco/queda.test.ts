import { spawn } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as ceder } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testes/pasta-de-testes.js';
import { listarProcessos } from '../store/processos/processos.js';

const OBSERVACOES = 'começo '.repeat(20_000) + 'fim';

/** Saves lawsuits without end and tells each one that stands on disk. */
const SALVAR_SEM_PARAR = `
  import { writeSync } from 'node:fs';
  import { salvarProcesso } from ${JSON.stringify(new URL('../store/processos/processos.js', import.meta.url).href)};
  const [pasta] = process.argv.slice(-1);
  const dados = { cliente: 'Ana', area: 'Civil', responsavel: 'Bia', observacoes: 'começo '.repeat(20_000) + 'fim' };
  for (;;) writeSync(1, salvarProcesso(pasta, dados).id + '\\n');
`;

const pelaMetade = (pasta: string): string[] =>
  readdirSync(pasta).filter((nome) => /^processos-demo\.json\..*tmp$/.test(nome));

/** Kills a saving process while a new file is being written, and answers the lawsuits that it had saved. */
async function matarNoMeio(pasta: string, salvosAntes: number): Promise<string[]> {
  const restos = pelaMetade(pasta).length;
  const filho = spawn(
    process.execPath,
    ['--import', 'tsx', '--input-type=module', '--eval', SALVAR_SEM_PARAR, '--', pasta],
    { stdio: ['ignore', 'pipe', 'inherit'], timeout: 10_000, killSignal: 'SIGKILL' },
  );
  const fim = new Promise((resolver) => filho.once('close', resolver));
  let saida = '';
  filho.stdout.setEncoding('utf8').on('data', (texto) => {
    saida += texto;
  });
  while (
    filho.exitCode === null &&
    !filho.killed &&
    (saida.split('\n').length <= salvosAntes || pelaMetade(pasta).length === restos)
  ) {
    await ceder();
  }
  filho.kill('SIGKILL');
  await fim;
  return saida.split('\n').slice(0, -1);
}

test('a process killed while it writes leaves every saved record whole', async () => {
  const pastas = Array.from({ length: 4 }, () => novaPasta());
  await Promise.all(
    pastas.map(async (pasta) => {
      const salvos: string[] = [];
      for (let vez = 1; vez <= 4; vez++) {
        salvos.push(...(await matarNoMeio(pasta, vez)));
        JSON.parse(readFileSync(join(pasta, 'sequencia-processos.json'), 'utf8'));
        const processos = listarProcessos(pasta);
        expect(processos.every(({ observacoes }) => observacoes === OBSERVACOES)).toBe(true);
        expect(processos.map(({ id }) => id)).toEqual(expect.arrayContaining(salvos));
        // One more may have been complete before it could be told.
        expect(processos.length - salvos.length).toBeLessThanOrEqual(vez);
      }
    }),
  );
  // The kills did fall into the writing: unfinished files lie beside the whole ones.
  expect(pastas.flatMap(pelaMetade)).not.toEqual([]);
});
