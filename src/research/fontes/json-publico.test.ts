/*
 * Runs the JSON reader of public sources against the fontes helper, which answers through
 * responder and lists in recebidos what it was asked. Each test sets responder, calls json, then
 * checks both the result and the number of requests, as that number shows whether an answer was
 * reused, retried or refused.
 */
import type { ServerResponse } from 'node:http';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';

let fontes: Awaited<ReturnType<typeof criarFontes>>;
let json: typeof import('./json-publico.js').json;
beforeEach(async () => {
  fontes = await criarFontes();
  // The module keeps answers in a Map of its own. Without a fresh copy, the answer to GAZETA from
  // one test would serve the next one and no request would arrive.
  vi.resetModules();
  ({ json } = await import('./json-publico.js'));
});
afterEach(() => fontes.fechar());

const GAZETA = 'https://comunicaapi.pje.jus.br/api/v1/comunicacao';

test.each([
  'http://comunicaapi.pje.jus.br/',
  'https://comunicaapi.pje.jus.br:8443/',
  'https://ana@comunicaapi.pje.jus.br/',
  'https://comunicaapi.pje.jus.br.example/',
])('%s is never asked', async (endereco) => {
  await expect(json(endereco)).rejects.toThrow('Destino externo não autorizado.');
  // The refusal comes before any request. The address with a user name has an allowed origin, so
  // only the check of its credentials stops it.
  expect(fontes.recebidos).toEqual([]);
});

test('whoever asks the same within a while gets the same answer, a missing one included', async () => {
  // The answer is the count of requests so far, so its value tells which request brought it.
  fontes.responder = ({ endereco }) => (endereco.endsWith('nada') ? 404 : { json: fontes.recebidos.length });
  expect(await Promise.all([json(GAZETA), json(GAZETA)])).toEqual([1, 1]);
  expect(await json(GAZETA)).toBe(1);
  expect(await json(GAZETA, { cacheMs: 0 })).toBe(2);
  expect([await json(`${GAZETA}/nada`), await json(`${GAZETA}/nada`)]).toEqual([null, null]);
  // One request for the first three calls, one for cacheMs 0, which passes the kept answer by, and
  // one for the missing address, whose null is kept too.
  expect(fontes.recebidos).toHaveLength(3);
  expect(fontes.recebidos[0]).toMatchObject({ metodo: 'GET', cabecalhos: { 'user-agent': 'Vestorin/6' } });
});

test('who waits for an answer joins nobody who lets others pass', async () => {
  const lentas: ServerResponse[] = [];
  fontes.responder = () => (fontes.recebidos.length > 1 ? { json: 'já' } : (resposta) => void lentas.push(resposta));
  const semPressa = json(GAZETA, { semPressa: true });
  // The unhurried request must arrive first, as only the first one is held open.
  await vi.waitFor(() => expect(fontes.recebidos).toHaveLength(1));
  expect(await json(GAZETA)).toBe('já');
  lentas[0]?.end('"depois"');
  expect(await semPressa).toBe('depois');
  // The late answer settles an entry that the hurried call has already replaced in the Map, so it
  // doesn't displace the newer one.
  expect(await json(GAZETA)).toBe('já');
});

test('calls to one source start apart, those to another at once', async () => {
  fontes.responder = () => ({ json: [] });
  const { fetch } = globalThis;
  const inicios: [endereco: string, em: number][] = [];
  globalThis.fetch = (endereco, opcoes) => {
    inicios.push([String(endereco), performance.now()]);
    return fetch(endereco, opcoes);
  };
  await Promise.all([json(GAZETA), json(`${GAZETA}?2`), json('https://brasilapi.com.br/api')]);
  const inicio = (trecho: string) => inicios.find(([endereco]) => endereco.endsWith(trecho))![1];
  // The gazette's calls start 450 ms apart; asking for more than 300 leaves room for imprecise
  // timers.
  expect(inicio('?2') - inicio('comunicacao')).toBeGreaterThan(300);
  expect(inicio('api')).toBeLessThan(inicio('?2'));
});

// The number is how many requests must arrive: 2 where the failure may pass, 1 where asking again
// is no use. The giant announces one byte more than the general limit of 2,500,000.
test.each<[string, (typeof fontes)['responder'], number, string, tempoMs?: number]>([
  ['503', () => 503, 2, 'Câmara dos Deputados está com problemas. Tente mais tarde.'],
  ['400', () => 400, 1, 'Câmara dos Deputados está com problemas. Tente mais tarde.'],
  ['429', () => 429, 1, 'Câmara dos Deputados pediu uma pausa. Tente de novo em um minuto.'],
  [
    'a page',
    () => (r) => void r.end('<html>'),
    1,
    'Câmara dos Deputados respondeu de um jeito que o Vestorin não entende.',
  ],
  ['silence', () => () => undefined, 2, 'Câmara dos Deputados demorou a responder.', 1_000],
  ['a dropped connection', () => (r) => void r.destroy(), 2, 'Câmara dos Deputados: sem acesso.'],
  [
    'a redirect',
    () => (r) => void r.writeHead(302, { location: GAZETA }).end(),
    1,
    'Câmara dos Deputados: sem acesso.',
  ],
  [
    'a giant',
    () => (r) => void r.writeHead(200, { 'content-length': '2500001' }).write(' '),
    1,
    'A fonte respondeu com dados demais.',
  ],
])('%s: its attempts and its message', async (_caso, responder, vezes, mensagem, tempoMs) => {
  fontes.responder = responder;
  await expect(json('https://dadosabertos.camara.leg.br/', { tempoMs })).rejects.toThrow(mensagem);
  expect(fontes.recebidos).toHaveLength(vezes);
});

test('a page of the gazette may be as long as its texts', async () => {
  // Nine characters 400,000 times make 3,600,000: over the general limit, but under the 20,000,000
  // bytes that the gazette is granted.
  fontes.responder = () => ({ json: 'sentença '.repeat(400_000) });
  expect(await json(GAZETA)).toHaveLength(3_600_000);
});

test('a failure isn’t remembered', async () => {
  // A 400 isn't retried, so the second request can only come from the second call to json.
  fontes.responder = () => (fontes.recebidos.length > 1 ? { json: { certo: true } } : 400);
  await expect(json(GAZETA)).rejects.toThrow('DJEN/CNJ está com problemas.');
  expect(await json(GAZETA)).toEqual({ certo: true });
});
