import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { localizarNavegador } from '../src/platform/localizar-navegador.js';
import { novaPasta } from './pasta-de-testes.js';

/** Made for these tests alone; no browser trusts it unless it is told to. */
const CHAVE = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgCCbATEtz+iFj7ODd
P8vL9BN/2D03BYpkT4iwmeNMIlqhRANCAASxt7RkI4vGcMbWtfGkXpx8IBDvEE3X
47dCEMo7QZp0/WKWFvUtJkSS81g0PLs2dFQpX2s/rLWa7OQNefo2HgRO
-----END PRIVATE KEY-----
`;
const CERTIFICADO = `-----BEGIN CERTIFICATE-----
MIIBqzCCAVCgAwIBAgIUda+ARzAp4azoeSnd9Fk7btY9lRkwCgYIKoZIzj0EAwIw
HDEaMBgGA1UEAwwRVHJpYnVuYWwgZGUgdGVzdGUwIBcNMjcwMTAxMDUzMzEzWhgP
MjEyNjEyMDgwNTMzMTNaMBwxGjAYBgNVBAMMEVRyaWJ1bmFsIGRlIHRlc3RlMFkw
EwYHKoZIzj0CAQYIKoZIzj0DAQcDQgAEsbe0ZCOLxnDG1rXxpF6cfCAQ7xBN1+O3
QhDKO0GadP1ilhb1LSZEkvNYNDy7NnRUKV9rP6y1muzkDXn6Nh4ETqNuMGwwHQYD
VR0OBBYEFCr+ur5XUzTXsebGNdS0s1TeJGjhMB8GA1UdIwQYMBaAFCr+ur5XUzTX
sebGNdS0s1TeJGjhMA8GA1UdEwEB/wQFMAMBAf8wGQYDVR0RBBIwEIIOKi50ZXN0
ZS5qdXMuYnIwCgYIKoZIzj0EAwIDSQAwRgIhAMB4O1fOho1WUqbRgRqzmIfLUsBV
JCGIydd5Hr2OkGCrAiEA4rW3N05hmbm1kCcKtYj/k5hnXy6+WyCMQ1D8sgyVsmQ=
-----END CERTIFICATE-----
`;

type Responder = (pedido: IncomingMessage, resposta: ServerResponse) => void;

/** A court of this computer's own: whatever address of the judiciary a browser asks for, this server answers. */
export async function abrirTribunal(responder: Responder) {
  const servidor = createServer({ key: CHAVE, cert: CERTIFICADO }, responder);
  await new Promise<void>((cumprir) => servidor.listen(0, '127.0.0.1', cumprir));
  const { port } = servidor.address() as AddressInfo;
  return {
    porta: port,
    /** Switches for a browser that shall find the courts here. */
    argumentos: [`--host-resolver-rules=MAP *.jus.br 127.0.0.1:${port}`, '--ignore-certificate-errors'],
    fechar() {
      servidor.closeAllConnections();
      servidor.close();
    },
  };
}

/** The environment in which the application finds a browser with these switches, through its usual setting. */
export function ambienteComNavegador(argumentos: readonly string[]): NodeJS.ProcessEnv {
  const pasta = join(novaPasta(), 'programas');
  mkdirSync(pasta);
  const programa = join(pasta, 'navegador');
  const texto = argumentos.map((argumento) => `'${argumento}'`).join(' ');
  writeFileSync(programa, `#!/bin/sh\nexec "${localizarNavegador()}" ${texto} "$@"\n`);
  for (const caminho of [join(pasta, '..'), pasta, programa]) chmodSync(caminho, 0o755);
  return { ...process.env, VESTORIN_NAVEGADOR: programa };
}
