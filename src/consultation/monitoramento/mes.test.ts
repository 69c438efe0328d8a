import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'esbuild';
import { expect, test } from 'vitest';
import { oQueAconteceu } from '../../../testing/mes-simulado.js';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import * as caixa from './alertas-djen.js';

/**
 * Dies at a call to the disk that has to do with an alert, or at the next one: only there could one be lost or told
 * twice. A killed process loses nothing that it has written: only a power cut would, and flushing takes time.
 */
const PROGRAMA = `
  import fs from 'node:fs';
  import { syncBuiltinESMExports } from 'node:module';
  import { viver } from './mes-simulado.js';
  const [pasta, chamadas] = process.argv.slice(2);
  let restam = Number(chamadas);
  let antes = false;
  for (const nome of ['openSync', 'renameSync', 'appendFileSync']) {
    const original = fs[nome];
    fs[nome] = (caminho, ...argumentos) => {
      const alerta = /alertas|avisos/.test(caminho);
      if ((alerta || antes) && !restam--) process.kill(process.pid, 'SIGKILL');
      antes = alerta;
      return original(caminho, ...argumentos);
    };
  }
  fs.fsyncSync = () => {};
  syncBuiltinESMExports();
  await viver(pasta);
`;

async function compilar(): Promise<string> {
  const programa = join(novaPasta(), 'mes.mjs');
  await build({
    stdin: { contents: PROGRAMA, resolveDir: join(import.meta.dirname, '../../../testing') },
    outfile: programa,
    bundle: true,
    platform: 'node',
    format: 'esm',
  });
  return programa;
}

/** Runs the office until it dies; false when the month ended before. */
async function derrubar(programa: string, pasta: string): Promise<boolean> {
  const chamadas = Math.floor(Math.random() * 400);
  const processo = spawn(process.execPath, [programa, pasta, String(chamadas)], { stdio: 'inherit' });
  const [codigo, sinal] = await once(processo, 'exit');
  if (codigo) throw new Error(`O processo terminou com o código ${codigo}`);
  return sinal === 'SIGKILL';
}

test('in a month of silent sources and kills, everything that happens is told exactly once', {
  timeout: 400_000,
}, async () => {
  const programa = await compilar();
  const pasta = novaPasta();
  let quedas = 0;
  while (await derrubar(programa, pasta)) quedas++;
  expect(quedas).toBeGreaterThan(2);

  const { movimentos, publicacoes } = oQueAconteceu();
  const alertas = caixa.ler(pasta);
  const dosProcessos = alertas.filter(({ acompanhamentoId }) => acompanhamentoId === 'processos-monitorados');
  const doDiario = alertas.filter((alerta) => !dosProcessos.includes(alerta));
  const deMovimento = dosProcessos.map(({ tipo }) => tipo).filter((tipo) => tipo.startsWith('Nova'));
  expect(deMovimento.sort()).toEqual(movimentos.sort());
  expect(doDiario.map(({ processo }) => processo).sort()).toEqual(publicacoes.sort());

  // One notice for each reading that brought something; a kill may come between the alert and its notice.
  const avisos = readFileSync(join(pasta, 'avisos.log'), 'utf8').trim().split('\n');
  expect(new Set(avisos).size).toBe(avisos.length);
  expect(avisos.length).toBeLessThanOrEqual(movimentos.length);
});
