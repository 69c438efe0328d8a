/*
 * Checks that the desktop's transport works over HTTPS with a certificate from `fazerCertificado`,
 * and that it turns down other servers. Both tests share one local server, which chooses its
 * answer by path: packed JSON, a body that never ends, or a bare status. The second test has to
 * stay last, because it swaps the server's certificate and doesn't put the first one back.
 */
import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import { afterAll, expect, test } from 'vitest';
import { criarBusca, enviar } from '../client/transporte.js';
import { fazerCertificado } from './certificado.js';

const { certificado, chave } = fazerCertificado(['localhost', '127.0.0.1']);
const servidor = createServer({ cert: certificado, key: chave }, (pedido, resposta) => {
  if (pedido.url === '/pacote') {
    return void resposta.setHeader('content-encoding', 'gzip').end(gzipSync('{"lista":[1,2]}'));
  }
  if (pedido.url === '/sem-fim') {
    resposta.on('close', () => servidor.emit('largada'));
    // Ten bytes of gzip header and two of data: unpacking can begin but never finish, as the
    // answer isn't ended.
    return void resposta.setHeader('content-encoding', 'gzip').write(gzipSync('{"lista":').subarray(0, 12));
  }
  if (pedido.url === '/muda') return void resposta.write('{"parte":');
  if (pedido.url === '/') return void resposta.setHeader('etag', '"a"').end(`{"recebido":"${pedido.method}"}`);
  // Some servers name the packing also where nothing follows.
  resposta.writeHead(Number(pedido.url!.slice(1)), { location: '/', 'content-encoding': 'gzip' }).end();
});
await new Promise<void>((cumprir) => void servidor.listen(0, '127.0.0.1', cumprir));
const { port } = servidor.address() as AddressInfo;
afterAll(() => servidor.close().closeAllConnections());

const endereco = `https://localhost:${port}`;

test('what a desktop asks over such a certificate goes as over any other', async () => {
  const pedir = (caminho: string, tempo = 5_000, corpo?: string) => {
    const pedido = { method: corpo ? 'POST' : 'GET', cabecalhos: {}, corpo, tempo, repassar: false } as const;
    return enviar(() => endereco + caminho, pedido, criarBusca(certificado));
  };
  expect(await pedir('/', undefined, '{}')).toEqual({ status: 200, marca: '"a"', corpo: { recebido: 'POST' } });
  expect(await pedir('/pacote')).toMatchObject({ corpo: { lista: [1, 2] } });
  expect(await pedir('/304')).toMatchObject({ status: 304 });
  // The redirect leads to `/`, which would answer 200, so this refusal shows that it isn't
  // followed.
  await expect(pedir('/302')).rejects.toThrow(
    'Sem contato com o servidor do escritório: neste endereço responde outro site',
  );
  // Listens before the cancel, since `once` would miss an event that came earlier.
  const largada = once(servidor, 'largada', { signal: AbortSignal.timeout(5_000) });
  await (await criarBusca(certificado)(`${endereco}/sem-fim`)).body!.cancel();
  await largada;
  await expect(pedir('/muda', 300)).rejects.toThrow('O servidor do escritório demorou a responder.');
});

test('a desktop that was given the certificate reaches the server, and no other', async () => {
  for (const nome of ['localhost', '127.0.0.1']) {
    expect((await criarBusca(certificado)(`https://${nome}:${port}/`)).status).toBe(200);
  }
  const codigo = (busca: typeof fetch) =>
    busca(`https://127.0.0.1:${port}/`).then(
      () => 'aceito',
      (falha) => (falha.cause ?? falha).code,
    );
  expect(await codigo(criarBusca())).toBe('DEPTH_ZERO_SELF_SIGNED_CERT');
  // The same name with another key pair: a matching name alone isn't enough.
  expect(await codigo(criarBusca(fazerCertificado(['localhost']).certificado))).toMatch(/SELF_SIGNED|SIGNATURE/);
  const deOutroNome = fazerCertificado(['servidor']);
  // New connections now get a certificate that the client does trust but that names only
  // `servidor`, so just the name check can refuse it.
  servidor.setSecureContext({ cert: deOutroNome.certificado, key: deOutroNome.chave });
  expect(await codigo(criarBusca(deOutroNome.certificado))).toBe('ERR_TLS_CERT_ALTNAME_INVALID');
});
