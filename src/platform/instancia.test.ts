import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testes/pasta-de-testes.js';
import { assumir } from './instancia.js';

let raiz: string;
let pasta: string;
const filhos: ChildProcess[] = [];
beforeEach(() => {
  raiz = novaPasta();
  pasta = join(raiz, 'config', 'Vestorin');
});
afterEach(() => {
  for (const filho of filhos.splice(0)) filho.kill('SIGKILL');
});

/** A start in a process of its own, which waits for the word so that many can begin together. */
const PARTIDA = `
  import { assumir } from '${new URL('./instancia.js', import.meta.url)}';
  process.stdin.once('data', async () => {
    const instancia = await assumir({ pasta: process.argv[1], aoChamar: () => console.log('chamado') });
    console.log(instancia ? 'assumiu' : 'cedeu');
  });
  console.log('pronto');
`;

function preparar() {
  const processo = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', PARTIDA, pasta], {
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  filhos.push(processo);
  let saida = '';
  processo.stdout.on('data', (parte) => {
    saida += parte;
  });
  return { processo, disse: (palavra: string) => saida.split('\n').filter((linha) => linha === palavra).length };
}

test('of many starts at once one goes on, and a killed one leaves its place at once', async () => {
  const partidas = Array.from({ length: 8 }, preparar);
  const total = (palavra: string) => partidas.reduce((soma, { disse }) => soma + disse(palavra), 0);
  await vi.waitFor(() => expect(total('pronto')).toBe(8), 15_000);
  for (const { processo } of partidas) processo.stdin.write('já');
  await vi.waitFor(() => expect([total('assumiu'), total('cedeu'), total('chamado')]).toEqual([1, 7, 7]), 10_000);
  expect(existsSync(pasta)).toBe(false);

  const viva = partidas.find(({ disse }) => disse('assumiu'))!;
  expect(viva.disse('chamado')).toBe(7);
  const fim = new Promise((resolver) => viva.processo.once('exit', resolver));
  viva.processo.kill('SIGKILL');
  await fim;
  const aoChamar = vi.fn();
  const seguinte = await assumir({ pasta, aoChamar });
  expect(seguinte).toBeDefined();
  seguinte?.liberar();
});

test('a start waits for a core that is quitting, and other data folders are free', async () => {
  const antiga = await assumir({ pasta, aoChamar: () => false });
  const outra = await assumir({ pasta: join(raiz, 'Outra'), aoChamar: () => {} });
  expect(outra).toBeDefined();
  const nova = assumir({ pasta, aoChamar: () => {} });
  setTimeout(() => antiga?.liberar(), 150);
  expect(await nova).toBeDefined();
});

test('two links to one data folder are one folder', async () => {
  const ligadas = ['ana', 'bruno'].map((casa) => {
    mkdirSync(join(raiz, casa));
    symlinkSync(raiz, join(raiz, casa, 'Vestorin'));
    return join(raiz, casa, 'Vestorin');
  });
  const aoChamar = vi.fn();
  const instancia = await assumir({ pasta: ligadas[0]!, aoChamar });
  expect(await assumir({ pasta: ligadas[1]!, aoChamar })).toBeUndefined();
  expect(aoChamar).toHaveBeenCalledOnce();
  instancia?.liberar();
});

test('on macOS the socket that a crash left behind is replaced', async () => {
  const aoChamar = vi.fn();
  const antes = await assumir({ pasta, aoChamar }, 'darwin');
  antes?.liberar();
  const restos = join(raiz, 'config', 'Vestorin Janelas', 'Vestorin.sock');
  writeFileSync(restos, '');
  const instancia = await assumir({ pasta, aoChamar }, 'darwin');
  expect(instancia).toBeDefined();
  expect(existsSync(pasta)).toBe(false);
  instancia?.liberar();
});
