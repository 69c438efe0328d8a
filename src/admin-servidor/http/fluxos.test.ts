/*
 * Checks over a real socket that a stream, once ended, is not written to again while its earlier
 * bytes still wait for a reader.
 */
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { setImmediate as proximaVez } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { criarFluxos } from './fluxos.js';

test('a stream that has ended gets nothing more, however long its reader sleeps', async () => {
  const fluxos = criarFluxos<{ escritorioId: string; texto: string }>();
  // The listener copies this object at each lookup, so changing it later moves Ana to another
  // office.
  const ana = { usuarioId: 'ana', escritorioId: 'prado' };
  const servidor = createServer((_, resposta) => fluxos.abrir(resposta, () => ({ ...ana }))).listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  // Paused, so that what is sent piles up on the server's side.
  const leitor = connect((servidor.address() as AddressInfo).port, '127.0.0.1').pause();
  leitor.write('GET / HTTP/1.1\r\nhost: a\r\n\r\n');
  const [, resposta] = (await once(servidor, 'request')) as [unknown, ServerResponse];
  const falhas: unknown[] = [];
  resposta.on('error', (falha) => falhas.push(falha));

  const publicar = (texto: string) => fluxos.publicar({ escritorioId: 'prado', texto }, ['ana']);
  while (!resposta.writableNeedDrain) publicar('x'.repeat(100_000));
  ana.escritorioId = 'dias';
  publicar('Ana is in another office');
  expect(resposta.writableEnded).toBe(true);
  ana.escritorioId = 'prado';
  publicar('Ana is back');
  // Node reports a write after the end on a later tick, so the test waits before it looks at the
  // failures.
  await proximaVez();
  expect(falhas).toEqual([]);
  leitor.destroy();
  servidor.close();
});
