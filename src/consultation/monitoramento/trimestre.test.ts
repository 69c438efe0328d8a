import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'esbuild';
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { oQueAconteceu } from '../../../testing/trimestre-simulado.js';
import { somenteDigitos } from '../../shared/texto.js';
import * as caixa from './alertas-djen.js';

/**
 * Dies at a call to the disk that has to do with an alert, or at the next one: only there could one be lost or told
 * twice. A killed process loses nothing that it has written: only a power cut would, and flushing takes time.
 */
const PROGRAMA = `
  import fs from 'node:fs';
  import { syncBuiltinESMExports } from 'node:module';
  import { viver } from './trimestre-simulado.js';
  export { abrirEscritorio } from './trimestre-simulado.js';
  // Loaded anew each day, as by an application that starts.
  let dias = 0;
  const carregar = () => import(import.meta.url + '?' + dias++);
  if (!import.meta.url.includes('?')) {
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
    await viver(pasta, carregar);
  }
`;

async function compilar(): Promise<string> {
  const programa = join(novaPasta(), 'trimestre.mjs');
  await build({
    stdin: { contents: PROGRAMA, resolveDir: join(import.meta.dirname, '../../../testing') },
    outfile: programa,
    bundle: true,
    platform: 'node',
    format: 'esm',
  });
  return programa;
}

/** Runs the office until it dies; false when the quarter ended before. */
async function derrubar(programa: string, pasta: string): Promise<boolean> {
  const chamadas = Math.floor(Math.random() * 400);
  const processo = spawn(process.execPath, [programa, pasta, String(chamadas)], { stdio: 'inherit' });
  const [codigo, sinal] = await once(processo, 'exit');
  if (codigo) throw new Error(`O processo terminou com o código ${codigo}`);
  return sinal === 'SIGKILL';
}

const linhasDe = (pasta: string, arquivo: string) => readFileSync(join(pasta, arquivo), 'utf8').trim().split('\n');

test('in a quarter of short mornings, a recess, silent and changed sources, wrong clocks and kills, everything is told exactly once', {
  timeout: 3_600_000,
}, async () => {
  const programa = await compilar();
  const pasta = novaPasta();
  let quedas = 0;
  while (await derrubar(programa, pasta)) quedas++;
  expect(quedas).toBeGreaterThan(0);

  const { movimentos, publicacoes } = oQueAconteceu();
  const alertas = caixa.ler(pasta);
  const dosProcessos = alertas.filter(({ acompanhamentoId }) => acompanhamentoId === 'processos-monitorados');
  const doDiario = alertas.filter((alerta) => !dosProcessos.includes(alerta));
  const contados = dosProcessos.flatMap(({ processo, tipo }) => {
    const [, nome] = /^Nova movimentação: (.*)/.exec(tipo) ?? [];
    return nome ? [`${somenteDigitos(processo)} ${nome}`] : [];
  });
  // The court and the statistics name one act differently: either name will do.
  const doTribunal = new Map(
    movimentos.flatMap(({ numero, nomes }) => nomes.map((nome) => [`${numero} ${nome}`, `${numero} ${nomes[0]}`])),
  );
  expect(contados.map((nome) => doTribunal.get(nome) ?? nome).sort()).toEqual(
    movimentos.map(({ numero, nomes }) => `${numero} ${nomes[0]}`).sort(),
  );
  expect(doDiario.map(({ processo }) => somenteDigitos(processo)).sort()).toEqual(publicacoes.sort());

  // A kill may come between the alert and its notice.
  const avisos = linhasDe(pasta, 'avisos.log').length;
  expect(avisos).toBeLessThanOrEqual(alertas.length);
  expect(avisos).toBeGreaterThan(alertas.length / 2);
  // Mornings on which every source behaves end with everything answered for, and only then the application says so.
  expect(linhasDe(pasta, 'dias.log').length).toBeGreaterThan(15);
});
