/*
 * Runs one real server on a free loopback port and speaks to it mostly in raw bytes, so that
 * requests can be malformed, split or cut short. Helpers build the text of a request, send it over
 * a socket of its own and give back status code and body as one string. The routes count their
 * runs in variables shared by the whole file, so some expected numbers hold only while no other
 * test calls the same route. The last test ends the server that all the others need, and has to
 * stay last.
 */
import { once } from 'node:events';
import type { AddressInfo, Socket } from 'node:net';
import { connect } from 'node:net';
import { setTimeout as esperar } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { prepararEncerramento } from './encerramento.js';
import { criarQuadro, lerEndereco } from './quadro.js';
import { erro } from './recusa.js';
import { criarRota } from './rotas.js';

const rota = criarRota<null>('/v1/');
const recebidos: unknown[] = [];
/**
 * Runs of the slow POST and makings of the list: a repeated number in an answer shows that the
 * handler did not run again.
 */
let [feitas, lidas] = [0, 0];
/** What is asked of a slow route waits until it may be done. */
let liberado = Promise.resolve();
/**
 * Behind a proxy here, so that a test can choose its address by a header although every connection
 * comes from loopback.
 */
const servidor = criarQuadro({
  nome: 'Teste:',
  contexto: null,
  atrasDeProxy: true,
  rotas: [
    rota('GET quem', (_, { endereco }) => ({ endereco })),
    rota('POST eco', (_, { corpo }) => {
      if (corpo.recusar) erro('Já existe', 409);
      recebidos.push(corpo);
      return { letras: JSON.stringify(corpo).length };
    }),
    rota('POST grande', () => ({}), { limite: 1_000_000 }),
    rota('GET longo', () => ({ texto: 'x'.repeat(100_000) })),
    rota('GET lista', () => ({ lidas: ++lidas, texto: 'x'.repeat(100_000) }), { marca: (_, { token }) => token }),
    rota('POST demorado', async () => {
      // Counted before the wait, so that two runs held up together still get different numbers.
      const vez = ++feitas;
      await liberado;
      return { vez };
    }),
    rota('GET demorado', () => esperar(100, { pronto: true })),
  ],
  // Remembers nothing: requests with one key share an answer here only while the first is still
  // being done.
  umaVez: (_, _escrita, fazer) => fazer(),
  antesDeCorpoGrande: (_, token) => token || erro('Quem é você?', 401),
  semRota: () => erro('Rota indisponível', 404),
});
const encerrar = prepararEncerramento(servidor);
// Port 0 lets the system choose a free one, which can be asked for only once the server listens.
beforeAll(() => once(servidor.listen(0, '127.0.0.1'), 'listening'));
afterAll(encerrar);

function ligar(): { ponta: Socket; ate(trecho: string): Promise<string> } {
  // A reset by the server is expected in some tests; without a listener the error event would be
  // thrown.
  const ponta = connect((servidor.address() as AddressInfo).port, '127.0.0.1').on('error', () => {});
  let lido = '';
  ponta.on('data', (dados) => {
    lido += dados;
  });
  return {
    ponta,
    /** All that came, once it holds this. */
    async ate(trecho) {
      // Looks at what has already come before it waits, since no further data may follow. The time
      // limit starts anew with each piece.
      while (!lido.includes(trecho)) await once(ponta, 'data', { signal: AbortSignal.timeout(60_000) });
      return lido;
    },
  };
}

/** Sends bytes as they are and answers the first line and the body. */
async function enviar(texto: string): Promise<string> {
  const { ponta, ate } = ligar();
  ponta.write(texto);
  // The first closing brace ends the wait, so this suits only answers without nested objects.
  const resposta = await ate('}');
  ponta.destroy();
  return `${resposta.split(' ')[1]} ${resposta.split('\r\n\r\n')[1]}`;
}

/**
 * The two empty strings at the end become the blank line that closes the head.
 */
const pedido = (linha: string, ...cabecalhos: string[]) =>
  [`${linha} HTTP/1.1`, 'host: escritorio', ...cabecalhos, '', ''].join('\r\n');
/**
 * Bytes, not letters: "ã" is one letter but takes two bytes.
 */
const comCorpo = (corpo: string, linha = 'POST /v1/eco') =>
  pedido(linha, `content-length: ${Buffer.byteLength(corpo)}`) + corpo;
/**
 * The frame {"a":""} takes 8 bytes, so json(16_384) holds 16,376 letters and is exactly 16,384
 * bytes long.
 */
const json = (bytes: number) => `{"a":"${'x'.repeat(bytes - 8)}"}`;

// The method is refused before the path is looked at, an empty query counts as none, and a full
// address is compared as plain text, so it matches no route.
test.each([
  ['DELETE /v1/health', '405 {"erro":"Método não permitido"}'],
  ['GET /v1/health', '200 {"ativo":true,"versao":1}'],
  ['GET /v1/health?', '200 {"ativo":true,"versao":1}'],
  ['GET /v1/health?a=1', '400 {"erro":"Consulta inválida"}'],
  ['GET /v1/health#x', '400 {"erro":"Consulta inválida"}'],
  ['GET //', '404 {"erro":"Rota indisponível"}'],
  ['GET http://outro/v1/health', '404 {"erro":"Rota indisponível"}'],
])('%s', async (linha, resposta) => expect(await enviar(pedido(linha))).toBe(resposta));

test('a body is an object of at most the size of its route', async () => {
  expect(await enviar(comCorpo(''))).toBe('400 {"erro":"JSON inválido"}');
  expect(await enviar(comCorpo('{"a":'))).toBe('400 {"erro":"JSON inválido"}');
  expect(await enviar(comCorpo('{"email":{"toString":1}}'))).toBe('400 {"erro":"JSON inválido"}');
  // 12,010 bytes, well under the common limit: the depth is what gets refused here, not the size.
  const fundo = `{"email":${'['.repeat(6_000)}${']'.repeat(6_000)}}`;
  expect(await enviar(comCorpo(fundo))).toBe('400 {"erro":"JSON inválido"}');
  expect(await enviar(comCorpo('[]'))).toBe('400 {"erro":"Entrada inválida"}');
  expect(await enviar(comCorpo(json(16_384)))).toBe('200 {"letras":16384}');
  expect(await enviar(comCorpo(json(16_385)))).toBe('413 {"erro":"Isto é grande demais para o servidor"}');
  // The body is read before an unknown path is answered, so the size is refused first.
  expect(await enviar(comCorpo(json(16_385), 'POST /v1/nada'))).toBe(
    '413 {"erro":"Isto é grande demais para o servidor"}',
  );
  // Without a token the refusal comes before the body is read.
  expect(await enviar(comCorpo(json(20_000), 'POST /v1/grande'))).toBe('401 {"erro":"Quem é você?"}');
  const membro = 'authorization: Bearer ana';
  // Both stay under the million bytes of the route but pass 200,000 of one sign. The second isn't
  // even valid JSON: 413 instead of 400 shows that signs are counted before anything is parsed.
  for (const milhoes of [`{"a":[${'1,'.repeat(210_000)}1]}`, `${'['.repeat(210_000)}`]) {
    const grande = pedido('POST /v1/grande', membro, `content-length: ${milhoes.length}`) + milhoes;
    expect(await enviar(grande)).toBe('413 {"erro":"Isto é grande demais para o servidor"}');
  }
  // Chunks of 5 and 2 bytes, joined to {"a":1}, which has 7 letters.
  const emPedacos = `${pedido('POST /v1/eco', 'transfer-encoding: chunked')}5\r\n{"a":\r\n2\r\n1}\r\n0\r\n\r\n`;
  expect(await enviar(emPedacos)).toBe('200 {"letras":7}');
});

test('no page of a browser is answered, whatever it asks', async () => {
  const recusa = '403 {"erro":"Este servidor só atende o aplicativo Vestorin"}';
  expect(await enviar(pedido('GET /v1/quem', 'origin: https://outro.example'))).toBe(recusa);
  // The text "null" is an origin too; only a missing header passes.
  expect(await enviar(pedido('POST /v1/eco', 'origin: null', 'content-length: 2') + '{}')).toBe(recusa);
});

test('a body may come a byte at a time, and a sender may vanish in the middle of one', async () => {
  const { ponta, ate } = ligar();
  // The two bytes of "ã" are written apart, and would turn into two broken signs if each piece
  // were decoded alone.
  for (const byte of Buffer.from(comCorpo('{"nome":"São João"}'))) {
    ponta.write(Buffer.of(byte));
    await esperar(0);
  }
  await ate('}');
  expect(recebidos.at(-1)).toEqual({ nome: 'São João' });

  // Promises 100 bytes and sends 4, so the server is still reading when the connection goes.
  ponta.write(pedido('POST /v1/eco', 'content-length: 100') + '{"a"');
  await esperar(20);
  ponta.destroy();
  expect(await enviar(pedido('GET /v1/quem'))).toContain('127.0.0.1');
});

test('whoever asks again while it is being done waits for the same answer', async () => {
  const pedir = (chave: string) =>
    enviar(
      `${pedido('POST /v1/demorado', 'authorization: Bearer ana', `idempotency-key: ${chave}`, 'content-length: 2')}{}`,
    );
  const chegou = vi.fn();
  servidor.on('request', chegou);
  let liberar = () => {};
  // Set before anything is sent, because the handler waits for whichever promise stands here when
  // it runs.
  liberado = new Promise((cumprir) => {
    liberar = cumprir;
  });
  const respostas = Promise.all([pedir('a'), pedir('a'), pedir('b')]);
  await vi.waitFor(() => expect(chegou).toHaveBeenCalledTimes(3), 60_000);
  // What came with the head of a request has been read by then.
  await esperar(20);
  liberar();
  const [primeira, repetida, outra] = await respostas;
  expect(repetida).toBe(primeira);
  expect(outra).not.toBe(primeira);
  // The third run: nothing is under way under this key any more, and this server keeps no finished
  // answers by key.
  expect(await pedir('a')).toBe('200 {"vez":3}');
});

test('whoever sends without end reads the refusal and is then cut off', async () => {
  const { ponta, ate } = ligar();
  ponta.write(pedido('POST /v1/eco', 'transfer-encoding: chunked'));
  // 10000 is hexadecimal for the 65,536 bytes that follow.
  const bloco = `10000\r\n${'x'.repeat(65_536)}\r\n`;
  const insistir = () => {
    // Writes until the buffer is full; the drain event then starts it again.
    while (ponta.writable && ponta.write(bloco));
  };
  ponta.on('drain', insistir);
  insistir();
  expect(await ate('}')).toContain('413');
  // The server lets the rest flow for two seconds after its answer, which leaves time to listen
  // for the close.
  await new Promise((cumprir) => ponta.once('close', cumprir));
});

test('whoever has a long answer already is only told that it still holds', async () => {
  const { ponta, ate } = ligar();
  ponta.write(pedido('GET /v1/longo'));
  // Waits for the end of the body, not just the head, so that the next answer begins right behind
  // it.
  const marca = /etag: (.*)\r/i.exec(await ate('x"}'))?.[1];
  ponta.write(pedido('GET /v1/longo', `if-none-match: ${marca}`));
  // Both answers stand in one text: the 304 directly after the first body shows that no second one
  // was sent.
  expect(await ate('304 Not Modified')).toMatch(/x"}HTTP\/1.1 304/);
  ponta.destroy();
});

test('a long answer travels packed to whoever asks for it', async () => {
  const { port } = servidor.address() as AddressInfo;
  const pedir = (caminho: string, como: string) =>
    fetch(`http://127.0.0.1:${port}/v1/${caminho}`, { headers: { 'accept-encoding': como } });
  const resposta = await pedir('longo', 'gzip');
  expect(resposta.headers.get('content-encoding')).toBe('gzip');
  expect(((await resposta.json()) as { texto: string }).texto).toHaveLength(100_000);
  expect((await pedir('longo', 'identity')).headers.get('content-encoding')).toBeNull();
  // Under 50,000 bytes nothing is packed, even for whoever asks.
  expect((await pedir('quem', 'gzip')).headers.get('content-encoding')).toBeNull();
});

test('a long answer of one mark is made once for everybody', async () => {
  const ler = (marca: string, ...mais: string[]) =>
    enviar(pedido('GET /v1/lista', `authorization: Bearer ${marca}`, ...mais)).then((texto) => texto.slice(0, 15));
  const primeira = '200 {"lidas":1,';
  expect(await ler('a')).toBe(primeira);
  expect(await ler('a')).toBe(primeira);
  expect(await ler('b')).toBe('200 {"lidas":2,');
  // The tag belongs to another mark, so the whole answer comes, from the store and still with
  // count 1.
  expect(await ler('a', 'if-none-match: "b"')).toBe(primeira);
});

// The last address counts, without its port; what is no address at all gives way to that of the
// socket.
test.each([
  ['1.1.1.1, 9.9.9.9', '9.9.9.9'],
  ['9.9.9.9:50123', '9.9.9.9'],
  [`9.9.9.9${'9'.repeat(8_000)}`, '127.0.0.1'],
])('of x-forwarded-for, only an address that the proxy itself saw counts', async (visto, endereco) => {
  expect(await enviar(pedido('GET /v1/quem', `x-forwarded-for: ${visto}`))).toBe(`200 {"endereco":"${endereco}"}`);
});

test.each([
  ['127.0.0.1', true, '9.9.9.9'],
  ['::ffff:127.0.0.1', true, '9.9.9.9'],
  ['192.168.0.7', true, '192.168.0.7'],
  ['127.0.0.1', false, '127.0.0.1'],
])('whoever comes from %s, behind a proxy %s, counts as %s', (remoteAddress, atrasDeProxy, endereco) => {
  const socket = { remoteAddress } as Socket;
  expect(lerEndereco({ headers: { 'x-forwarded-for': '9.9.9.9' }, socket }, atrasDeProxy)).toBe(endereco);
});

test('the end waits for answers on their way, not for silent connections', async () => {
  const [silenciosa, { ponta, ate }] = [ligar(), ligar()];
  await Promise.all([once(silenciosa.ponta, 'connect'), once(ponta, 'connect')]);
  ponta.write(pedido('GET /v1/demorado'));
  // Ending before the request has arrived would test nothing; the handler then takes 100 ms, so
  // its answer is still due.
  await once(servidor, 'request');
  const inicio = performance.now();
  // It may end with a reset.
  const fechada = new Promise((cumprir) => silenciosa.ponta.once('close', cumprir));
  const [resposta] = await Promise.all([ate('}'), encerrar(), fechada]);
  expect(resposta).toContain('{"pronto":true}');
  // Silent ones would be kept for more than a minute.
  expect(performance.now() - inicio).toBeLessThan(30_000);
});
