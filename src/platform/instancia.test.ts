/*
 * Tests how starts compete for one data folder, with real locks, sockets and files. The first test
 * uses separate processes, since the lock must pass on when its holder is killed. The others hold
 * the folder in this process and start again beside it, changing the owner's file or the core's
 * answer to reach each outcome. Each test gets a fresh folder, so no lock or owner file carries
 * over.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { createConnection } from 'node:net';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { assumir, type RespostaDaInstancia } from './instancia.js';

let pasta: string;
/**
 * Emptied after each test; children that took the folder over would otherwise live on.
 */
const filhos: ChildProcess[] = [];
beforeEach(() => {
  pasta = novaPasta();
});
afterEach(() => {
  for (const filho of filhos.splice(0)) filho.kill('SIGKILL');
});

/** A start in a process of its own, which waits for the word so that many can begin together. */
const PARTIDA = `
  import { assumir } from '${new URL('./instancia.js', import.meta.url)}';
  process.stdin.once('data', async () => {
    const aoChamar = () => { console.log('chamado'); return 'aberta'; };
    const instancia = await assumir({ pasta: process.argv[1], aoChamar });
    console.log(instancia ? 'assumiu' : 'cedeu');
  });
  console.log('pronto');
`;

function preparar() {
  // tsx lets the child import the TypeScript source. With -e there is no script path, so the
  // folder arrives as process.argv[1].
  const processo = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', PARTIDA, pasta], {
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  filhos.push(processo);
  let saida = '';
  processo.stdout.on('data', (parte) => {
    saida += parte;
  });
  // Counts whole lines, so a core that was called seven times shows seven.
  return { processo, disse: (palavra: string) => saida.split('\n').filter((linha) => linha === palavra).length };
}

/** A core announces itself once it has the folder. */
const lerDono = () => vi.waitFor(() => JSON.parse(readFileSync(join(pasta, '.em-uso-por'), 'utf8')), 30_000);

test('of many starts at once one goes on, and a killed one leaves its place at once', async () => {
  const partidas = Array.from({ length: 8 }, preparar);
  const total = (palavra: string) => partidas.reduce((soma, { disse }) => soma + disse(palavra), 0);
  // All eight must have loaded before the first gets its word, or their start-up times would
  // spread them out and they would hardly compete.
  await expect.poll(() => total('pronto')).toBe(8);
  for (const { processo } of partidas) processo.stdin.write('já');
  // One takes the lock; each of the other seven calls it once, hears 'aberta' and yields.
  await expect.poll(() => [total('assumiu'), total('cedeu'), total('chamado')]).toEqual([1, 7, 7]);

  const viva = partidas.find(({ disse }) => disse('assumiu'))!;
  expect(viva.disse('chamado')).toBe(7);
  const fim = new Promise((resolver) => viva.processo.once('exit', resolver));
  viva.processo.kill('SIGKILL');
  await fim;
  const seguinte = await assumir({ pasta, aoChamar: () => 'aberta' });
  expect(seguinte).toBeDefined();
  seguinte?.liberar();
});

test('a start waits for a core that is quitting, and says when it can neither open nor be brought forward', async () => {
  // Read anew at every call, so the test can change what the same live core answers.
  let estado: RespostaDaInstancia = 'presa';
  const antiga = await assumir({ pasta, aoChamar: () => estado });
  const abrir = () => assumir({ pasta, aoChamar: () => 'aberta' });
  await expect(abrir()).rejects.toThrow('já está aberto, mas não responde');
  const dono = await lerDono();
  const escrever = (mudanca: object) =>
    writeFileSync(join(pasta, '.em-uso-por'), JSON.stringify({ ...dono, ...mudanca }));
  // Nobody listens at this address, so the foreign computer name decides, though only after twenty
  // retries.
  escrever({ computador: 'RECEPCAO', endereco: `${dono.endereco}-de-la` });
  await expect(abrir()).rejects.toThrow('aberto no computador “RECEPCAO”');

  // A computer's name may change with its network.
  escrever({ computador: 'notebook.local' });
  // The true address is back, since each change starts from dono: an answer outweighs the foreign
  // name.
  estado = 'aberta';
  expect(await abrir()).toBeUndefined();
  estado = 'gravando';
  const { now } = Date;
  let adiante = 0;
  // Every reading of the clock is 6 s further on: the start reads 0, the first check about 6 s,
  // still within the 10 s for a backup, and the second about 12 s, which fails.
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 6000 * adiante++);
  await expect(abrir()).rejects.toThrow('Um backup ainda está sendo gravado.');
  vi.restoreAllMocks();
  estado = 'saindo';
  const nova = abrir();
  // Until then the new start hears 'saindo' and tries again every 50 ms.
  setTimeout(() => antiga?.liberar(), 150);
  (await nova)?.liberar();
  expect(await nova).toBeDefined();
});

test('only who can read the owner’s file is heard, and every connection is closed', async () => {
  const aoChamar = vi.fn(() => 'aberta' as const);
  const instancia = await assumir({ pasta, aoChamar });
  const { endereco, pergunta, resposta } = await lerDono();
  expect(statSync(join(pasta, '.em-uso-por')).mode & 0o777).toBe(0o600);
  const dizer = (palavra: string) =>
    new Promise<string>((cumprir) => {
      let ouvido = '';
      // The client doesn't end its own side, so the promise resolves only if the core closes the
      // connection, even after a wrong word.
      createConnection({ path: endereco, allowHalfOpen: true }, function (this: ReturnType<typeof createConnection>) {
        this.write(palavra);
      })
        .on('data', (texto) => {
          ouvido += texto;
        })
        .on('end', () => cumprir(ouvido));
    });
  expect(await dizer('abra')).toBe('');
  expect(aoChamar).not.toHaveBeenCalled();
  expect(await dizer(pergunta)).toBe(`${resposta} aberta`);
  instancia?.liberar();
});
