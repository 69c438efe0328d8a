/*
 * Runs the transport against a real HTTPS server on this computer, whose self-signed certificate
 * is made when the tests load. Before connecting, a test sets responder, which decides how the
 * shared server treats the request. It then sends through enviar, which fills in the port and the
 * authority to trust. One test starts a stricter server of its own, because the shared one lets in
 * clients without a certificate.
 */
import { generateKeyPairSync } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { RequestListener } from 'node:http';
import { createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import type { TLSSocket } from 'node:tls';
import forge from 'node-forge';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { transporteHTTPS } from './transporte.js';

/** Exported as Windows does: 3DES for the key and RC2 for the certificate of "ANA SOUZA", password "segredo". */
const ANTIGO = readFileSync('testing/amostras/certificado-a1-antigo.pfx');

/**
 * One key pair serves the server and the client certificates signed here, which saves making
 * another.
 */
const { privateKey } = generateKeyPairSync('rsa', {
  modulusLength: 2048,
  privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
  publicKeyEncoding: { type: 'spki', format: 'pem' },
});

function assinar(nome: string): forge.pki.Certificate {
  const chave = forge.pki.privateKeyFromPem(privateKey);
  const certificado = forge.pki.createCertificate();
  certificado.publicKey = forge.pki.setRsaPublicKey(chave.n, chave.e);
  certificado.serialNumber = '01';
  certificado.validity.notAfter.setFullYear(certificado.validity.notBefore.getFullYear() + 1);
  certificado.setSubject([{ name: 'commonName', value: nome }]);
  // Issuer and subject are the same, so the certificate is its own authority and can be passed as
  // ca.
  certificado.setIssuer([{ name: 'commonName', value: nome }]);
  // Type 2 is a DNS name. The client compares the host with it, so the server's certificate has to
  // carry localhost here.
  certificado.setExtensions([{ name: 'subjectAltName', altNames: [{ type: 2, value: nome }] }]);
  certificado.sign(chave, forge.md.sha256.create());
  return certificado;
}

let servidor: Server;
let responder: RequestListener;
const ca = forge.pki.certificateToPem(assinar('localhost'));
beforeAll(async () => {
  // Asks for a client certificate but goes on without one, or with one nobody vouches for, so that
  // tests can look at what was shown.
  const opcoes = { key: privateKey, cert: ca, requestCert: true, rejectUnauthorized: false };
  // Called through a function, so that the responder of the moment is used and not the one at the
  // start.
  servidor = createServer(opcoes, (pedido, resposta) => responder(pedido, resposta));
  // Port 0 lets the system pick a free one, which enviar reads from the server.
  await new Promise<void>((pronto) => servidor.listen(0, 'localhost', pronto));
});
afterAll(() => {
  servidor.close();
  // close alone waits for connections that are still open, so these are ended too.
  servidor.closeAllConnections();
});

/**
 * The options come last, so a test can also take the authority away by passing ca as undefined.
 */
const enviar = (opcoes: Parameters<typeof transporteHTTPS>[2] = {}) =>
  transporteHTTPS('https://localhost/mni/intercomunicacao?a=1', '<ação/>', {
    porta: (servidor.address() as AddressInfo).port,
    ca,
    ...opcoes,
  });

test('a message arrives as the service expects it, and any status answers with its body', async () => {
  let recebido: unknown;
  responder = async (pedido, resposta) => {
    const { method, url, headers } = pedido;
    recebido = {
      method,
      url,
      soapaction: headers.soapaction,
      tipo: headers['content-type'],
      corpo: await text(pedido),
    };
    resposta.writeHead(500).end('não');
  };
  expect(await enviar()).toEqual({ status: 500, texto: 'não' });
  expect(recebido).toEqual({
    method: 'POST',
    url: '/mni/intercomunicacao?a=1',
    soapaction: '""',
    tipo: 'text/xml; charset=utf-8',
    corpo: '<ação/>',
  });
});

test('an answer in the courts’ older encoding keeps its accents', async () => {
  // No header names the encoding, so it has to be recognised from the bytes: these aren't valid
  // UTF-8.
  responder = (_pedido, resposta) => void resposta.end(Buffer.from('1ª VARA CÍVEL', 'latin1'));
  expect((await enviar()).texto).toBe('1ª VARA CÍVEL');
});

test('the lawyer’s certificate is shown to the court, also one of an old export', async () => {
  responder = (pedido, resposta) => {
    resposta.end(`${(pedido.socket as TLSSocket).getPeerCertificate().subject?.CN}`);
  };
  const chave = forge.pki.privateKeyFromPem(privateKey);
  // Encrypted with AES, which Node reads by itself, while the sample file takes the path for old
  // exports.
  const novo = forge.pkcs12.toPkcs12Asn1(chave, assinar('JOAO LIMA'), 'segredo', { algorithm: 'aes256' });
  const pfx = Buffer.from(forge.asn1.toDer(novo).getBytes(), 'binary');
  expect((await enviar({ certificado: { pfx, senha: 'segredo' } })).texto).toBe('JOAO LIMA');
  expect((await enviar({ certificado: { pfx: ANTIGO, senha: 'segredo' } })).texto).toMatch(/^ANA SOUZA/);
  // Without a certificate the peer has no subject, and the template writes that as the word
  // undefined.
  expect((await enviar()).texto).toBe('undefined');
});

test('a court that asks for a certificate isn’t said to have a bad one', async () => {
  // Unlike the shared server, it breaks off with whoever shows no certificate. Up to TLS 1.2 that
  // happens within the handshake; in 1.3 the client may think itself connected before the refusal
  // arrives.
  const exigente = createServer({ key: privateKey, cert: ca, ca, requestCert: true, maxVersion: 'TLSv1.2' });
  await new Promise<void>((pronto) => exigente.listen(0, 'localhost', pronto));
  const { port: porta } = exigente.address() as AddressInfo;
  await expect(enviar({ porta })).rejects.toThrow('O tribunal recusou a conexão segura.');
  exigente.close();
});

const NAO_ABRE = 'O certificado A1 deste acesso não abre.';

// The first two fail before any request is made. The endless answer sends 9 MiB, over the limit of
// 8, and doesn't end. The cut one loses its connection after two characters, which must count as a
// failure and not as a short answer.
test.each<[string, RequestListener, Parameters<typeof transporteHTTPS>[2], string]>([
  ['a wrong password', () => {}, { certificado: { pfx: ANTIGO, senha: 'outra' } }, NAO_ABRE],
  ['a file that is no certificate', () => {}, { certificado: { pfx: Buffer.alloc(200), senha: '' } }, NAO_ABRE],
  ['a court that nobody vouches for', () => {}, { ca: undefined }, 'Sem acesso seguro ao tribunal'],
  ['silence', () => {}, { tempoMs: 100 }, 'O tribunal demorou a responder.'],
  ['an endless answer', (_p, r) => void r.write(Buffer.alloc(9 << 20)), {}, 'O tribunal respondeu com dados demais.'],
  ['a cut answer', (_p, r) => void r.write('<a', () => r.destroy()), {}, 'Sem acesso à fonte.'],
])('%s', async (_caso, resposta, opcoes, mensagem) => {
  responder = resposta;
  await expect(enviar(opcoes)).rejects.toThrow(mensagem);
});
