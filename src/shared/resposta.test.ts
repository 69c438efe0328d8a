/*
 * Runs a throwaway HTTP server on the loopback address and checks that `corpoAte` gives a body
 * whole, gives up at its deadline and refuses what is over its limit. Each test sets `responder`
 * before it calls `pedir`, which hands back a body not yet read. Garbage is collected all the
 * while, since that is what can upset a body under way.
 */
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { setTimeout as esperar } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { corpoAte } from './resposta.js';

let responder: RequestListener;
/**
 * Looks `responder` up at each request, so a test can set it after the server was created.
 */
const servidor = createServer((pedido, resposta) => responder(pedido, resposta));
let coleta: NodeJS.Timeout;
beforeAll(async () => {
  await new Promise<void>((pronto) => servidor.listen(0, '127.0.0.1', pronto));
  setFlagsFromString('--expose-gc');
  // The flag has to be set first: only a context made after it has `gc`.
  coleta = setInterval(runInNewContext('gc'), 5);
});
afterAll(() => {
  clearInterval(coleta);
  servidor.close();
  // The silent test leaves its answer open, and `close` alone doesn't end such a connection.
  servidor.closeAllConnections();
});

async function pedir(tempo: number, limite = 100): Promise<AsyncGenerator<Uint8Array>> {
  const prazo = AbortSignal.timeout(tempo);
  const { port } = servidor.address() as AddressInfo;
  const resposta = await fetch(`http://127.0.0.1:${port}`, { signal: prazo, redirect: 'error' });
  return corpoAte(resposta, prazo, limite, 'Grande demais');
}

test('a body is whole, however late it is read', async () => {
  responder = (_pedido, resposta) => {
    resposta.write('um ');
    setTimeout(() => resposta.end('dois'), 50);
  };
  const corpo = await pedir(5000);
  await esperar(30);
  expect((await buffer(corpo)).toString()).toBe('um dois');
});

test('a server that falls silent is given up in time', async () => {
  responder = (_pedido, resposta) => void resposta.write('um ');
  await expect(pedir(200).then(buffer)).rejects.toThrow('timeout');
});

test('a body over the limit is refused', async () => {
  // One byte over the default limit of 100.
  responder = (_pedido, resposta) => void resposta.end('x'.repeat(101));
  await expect(buffer(await pedir(5000))).rejects.toThrow('Grande demais');
});
