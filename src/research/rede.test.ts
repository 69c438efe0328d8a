/*
 * Checks how a request to a source ends: with the whole text, as a refusal, or with a sentence for
 * the user. A test sets `responder` to choose what the fake sources send back and reads
 * `recebidos` for what reached them and when. The sources are opened before a test and closed
 * after it, so neither is carried over to the next.
 */
import tls from 'node:tls';
import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { criarFontes } from '../../testing/fontes.js';
import { comoFalha, FalhaDeRede, pedir } from './rede.js';

let fontes: Awaited<ReturnType<typeof criarFontes>>;
beforeEach(async () => {
  fontes = await criarFontes();
});
afterEach(() => fontes.fechar());

const consultar = (tempoMs = 5000) =>
  pedir('https://fonte.example/a?b=1', {
    cabecalhos: { accept: 'application/json' },
    tempoMs,
    limiteBytes: 1000,
    // Two different sentences show which check stopped the answer: the announced length or the
    // bytes read.
    grandeDemais: (anunciada) => (anunciada ? 'anunciada grande' : 'lida grande'),
  });

test('an answer comes whole, a refusal without its body', async () => {
  fontes.responder = () => ({ json: { maior: 'ação' } });
  expect(await consultar()).toMatchObject({ status: 200, aceita: true, texto: '{"maior":"ação"}' });
  // These bytes are Latin-1 and not valid UTF-8, so the text comes out right only if the encoding
  // is recognised.
  fontes.responder = () => (resposta) => void resposta.end(Buffer.from('1ª Auditoria: Ação', 'latin1'));
  expect((await consultar()).texto).toBe('1ª Auditoria: Ação');
  // The body is over the limit of 1000 bytes and is left open. The refusal must still come back,
  // so its end can't be waited for.
  fontes.responder = () => (resposta) => void resposta.writeHead(503, { 'retry-after': '7' }).write('x'.repeat(5000));
  const recusa = await consultar();
  expect(recusa).toMatchObject({ status: 503, aceita: false, texto: '' });
  expect(recusa.cabecalhos.get('retry-after')).toBe('7');
});

test.each<[string, (typeof fontes)['responder'], string]>([
  [
    'an announced giant',
    () => (r) => void r.writeHead(200, { 'content-length': '1001' }).write('x'),
    'anunciada grande',
  ],
  [
    'an endless body',
    () => (r) => {
      // Fills the connection in pieces of 65,536 bytes until its buffer is full, goes on at each
      // drain and stops once the connection is gone.
      const encher = () => {
        while (!r.destroyed && r.write(' '.repeat(1 << 16)));
      };
      r.on('drain', encher);
      encher();
    },
    'lida grande',
  ],
  [
    'a small body that unpacks to a large one',
    () => (r) => void r.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync(' '.repeat(100_000))),
    'lida grande',
  ],
  [
    'a damaged compression',
    () => (r) => void r.writeHead(200, { 'content-encoding': 'gzip' }).end('not packed'),
    'Sem acesso à fonte. Confira a internet.',
  ],
  [
    'a redirect',
    () => (r) => void r.writeHead(302, { location: 'http://127.0.0.1:1/' }).end(),
    'Sem acesso à fonte. Confira a internet.',
  ],
  ['a dropped connection', () => (r) => void r.destroy(), 'Sem acesso à fonte. Confira a internet.'],
  ['silence', () => () => undefined, 'A fonte demorou a responder. Tente de novo.'],
  ['a body that never ends', () => (r) => void r.write('{'), 'A fonte demorou a responder. Tente de novo.'],
])('%s ends the request with a sentence', async (_caso, responder, mensagem) => {
  fontes.responder = responder;
  // The silent cases have to sit out their deadline, so it is short. The others get 60 seconds,
  // which keeps the deadline from being what ends them.
  await expect(consultar(mensagem.includes('demorou') ? 400 : 60_000)).rejects.toThrow(mensagem);
  // One arrival means that the failure wasn't tried again.
  expect(fontes.recebidos).toHaveLength(1);
});

test('a newer Node.js is advised only where it would trust more', () => {
  // This code leads to the certificate sentence, the one that carries the advice.
  const { message } = comoFalha({ code: 'UNABLE_TO_VERIFY_LEAF_SIGNATURE' });
  expect(message.includes('instale a versão mais nova')).toBe(!('setDefaultCACertificates' in tls));
});

test('a failure never quotes what was sent', async () => {
  // The line break makes the header value invalid, so fetch fails before sending, with an error
  // that may quote the value.
  const pedido = { cabecalhos: { authorization: 'Bearer chave\nsecreta' }, tempoMs: 100, limiteBytes: 1 };
  const falha = await pedir('https://fonte.example/', { ...pedido, grandeDemais: String }).catch((erro) => erro);
  expect(falha).toBeInstanceOf(FalhaDeRede);
  expect(`${falha.stack} ${JSON.stringify(falha)} ${falha.cause}`).not.toContain('secreta');
});

test('a host’s requests start an interval apart, those to another at once', async () => {
  fontes.responder = () => 404;
  await Promise.all(
    ['https://a.example/1', 'https://a.example/2', 'https://a.example/3', 'https://b.example/'].map((endereco) =>
      pedir(endereco, { cabecalhos: {}, intervaloMs: 400, tempoMs: 60_000, limiteBytes: 1, grandeDemais: String }),
    ),
  );
  const inicios = fontes.recebidos.map(
    ({ endereco, em }) => [endereco.slice(8), em - fontes.recebidos[0]!.em] as const,
  );
  // The first requests to the two hosts may arrive in either order, so only the later ones are
  // compared.
  expect(inicios.slice(2).map(([endereco]) => endereco)).toEqual(['a.example/2', 'a.example/3']);
  // The third request to a.example starts at least 800 ms after the first; asking for more than
  // 400 leaves room for uneven arrival.
  expect(inicios[3]![1]).toBeGreaterThan(400);
});
