import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { criarFontes } from '../../testes/fontes.js';
import { aguardarVez, FalhaDeRede, pedir } from './rede.js';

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
    grandeDemais: (anunciada) => (anunciada ? 'anunciada grande' : 'lida grande'),
  });

test('an answer comes whole, a refusal without its body', async () => {
  fontes.responder = () => ({ json: { maior: 'ação' } });
  expect(await consultar()).toMatchObject({ status: 200, aceita: true, texto: '{"maior":"ação"}' });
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
    'Sem comunicação com a fonte. Verifique a conexão.',
  ],
  [
    'a redirect',
    () => (r) => void r.writeHead(302, { location: 'http://127.0.0.1:1/' }).end(),
    'Sem comunicação com a fonte. Verifique a conexão.',
  ],
  ['a dropped connection', () => (r) => void r.destroy(), 'Sem comunicação com a fonte. Verifique a conexão.'],
  ['silence', () => () => undefined, 'A fonte não respondeu dentro do tempo limite.'],
  ['a body that never ends', () => (r) => void r.write('{'), 'A fonte não respondeu dentro do tempo limite.'],
])('%s ends the request with a sentence', async (_caso, responder, mensagem) => {
  fontes.responder = responder;
  await expect(consultar(400)).rejects.toThrow(mensagem);
  expect(fontes.recebidos).toHaveLength(1);
});

test('a failure never quotes what was sent', async () => {
  const pedido = { cabecalhos: { authorization: 'Bearer chave\nsecreta' }, tempoMs: 100, limiteBytes: 1 };
  const falha = await pedir('https://fonte.example/', { ...pedido, grandeDemais: String }).catch((erro) => erro);
  expect(falha).toBeInstanceOf(FalhaDeRede);
  expect(`${falha.stack} ${JSON.stringify(falha)} ${falha.cause}`).not.toContain('secreta');
});

test('a host’s requests start an interval apart, those of another at once', async () => {
  const inicios: [string, number][] = [];
  const partida = performance.now();
  const pedirVez = (host: string, intervalo: number) =>
    aguardarVez(host, intervalo).then(() => inicios.push([host, performance.now() - partida]));
  await Promise.all([pedirVez('a', 80), pedirVez('a', 80), pedirVez('a', 80), pedirVez('b', 80)]);
  expect(inicios.map(([host]) => host)).toEqual(['a', 'b', 'a', 'a']);
  expect(inicios[2]![1]).toBeGreaterThan(70);
  expect(inicios[3]![1]).toBeGreaterThan(150);
});
