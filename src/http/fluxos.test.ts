/*
 * Holds a stream open to a client that never reads, and expects the second pulse, not the first,
 * to destroy the response.
 */
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { expect, test, vi } from 'vitest';
import { criarFluxos } from './fluxos.js';

test('a listener that no longer reads is given up, and doesn’t fill the memory', async () => {
  // Only the interval is faked; the sockets go on in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const fluxos = criarFluxos<{ escritorioId: string; texto: string }>();
  const respostas: ServerResponse[] = [];
  const servidor = createServer((_pedido, resposta) => {
    respostas.push(resposta);
    fluxos.abrir(resposta, () => ({ usuarioId: 'ana', escritorioId: 'prado' }));
  }).listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  const { port } = servidor.address() as AddressInfo;
  const surdo = connect(port, '127.0.0.1');
  surdo.write('GET / HTTP/1.1\r\nhost: prado\r\n\r\n');
  await once(servidor, 'request');

  const pulsar = () => vi.advanceTimersByTime(18_000);
  pulsar();
  expect(respostas[0]!.destroyed).toBe(false);
  // Far more than the socket's buffers take, so the response still waits to drain when the next
  // pulse looks. The first pulse found nothing waiting and just wrote.
  fluxos.publicar({ escritorioId: 'prado', texto: 'x'.repeat(30_000_000) }, ['ana']);
  pulsar();
  expect(respostas[0]!.destroyed).toBe(true);
  surdo.destroy();
  servidor.close();
  vi.useRealTimers();
});
