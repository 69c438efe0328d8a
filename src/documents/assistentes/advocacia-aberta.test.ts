/*
 * Checks the search of the legal collection in two layers. The pure steps, such as cleaning a
 * topic, choosing a tool's arguments and reading an answer, are tried with tables of inputs and
 * results. The whole search then runs through the real `pedir` against a server of the tests,
 * whose `responder` each of those tests sets and whose `recebidos` shows what was sent. That list
 * is emptied before every test, since the server is shared by the file.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { pedir } from '../../research/rede.js';
import { argumentosFerramenta, criarLimiteDoAcervo, pesquisar, validarConsulta } from './advocacia-aberta.js';
import { extrairFontes, validarFonte } from './fonte-oficial.js';
import { parseResposta } from './mcp.js';

const acervoUrl = 'https://acervo.example/mcp';
const fontes = await criarFontes();
afterAll(fontes.fechar);
beforeEach(() => {
  fontes.recebidos.length = 0;
});

// An expected `undefined` stands for a refusal. The two lengths lie just outside the range of 4 to
// 240: 'lei' has 3 characters and the repeated 'x' has 241. The 14 digits after 'empresa' pass,
// while a CPF and a process number are refused with or without their punctuation.
test.each([
  ['  dano   moral\n coletivo ', 'dano moral coletivo'],
  ['empresa 11222333000181', 'empresa 11222333000181'],
  ['lei', undefined],
  ['x'.repeat(241), undefined],
  ['processo 0001234-72.2024.8.19.0001', undefined],
  ['processo 00012347220248190001', undefined],
  ['cpf 52998224725', undefined],
  ['cpf 529.982.247-25', undefined],
  ['carta a ana@exemplo.com.br', undefined],
])('the topic %j', (tema, esperado) => {
  if (esperado) expect(validarConsulta(tema)).toBe(esperado);
  else expect(() => validarConsulta(tema)).toThrow();
});

// The domain has to match at a dot, so 'falsojus.br' fails although it ends in 'jus.br', and
// 'jus.br.example' fails because the official part isn't at the end. Port 443 is what https uses
// anyway and is accepted; 8443 isn't.
test.each([
  ['https://www.planalto.gov.br/lei', true],
  ['https://STJ.jus.br:443/a', true],
  ['https://falsojus.br/', false],
  ['https://jus.br.example/', false],
  ['http://stj.jus.br/', false],
  ['https://ana@stj.jus.br/', false],
  ['https://stj.jus.br:8443/', false],
  ['javascript:alert(1)', false],
])('%s is official: %s', (endereco, oficial) => expect(validarFonte(endereco) !== null).toBe(oficial));

test('links are found in a text without what follows them', () => {
  // The first address appears twice, once followed by '.,' and once by '.', and must come out
  // once, without the punctuation. The blog is a valid address but not an official one.
  const texto = 'Veja https://stj.jus.br/a., (https://stj.jus.br/b) e https://blog.example/c; https://stj.jus.br/a.';
  expect(extrairFontes(texto)).toEqual(['https://stj.jus.br/a', 'https://stj.jus.br/b']);
});

// In the first row `q` comes earlier in the list of likely names but takes an integer, so `termo`,
// which states no type, gets the text. In the third, 'validade' contains 'id' and is passed over
// for 'frase'. A required field is filled from its default or from its single allowed value; with
// two values to choose from, the tool is given up.
test.each([
  [{ properties: { termo: {}, q: { type: 'integer' } } }, { termo: 'tema' }],
  [{ properties: { numero_processo: { type: 'string' } } }, null],
  [{ properties: { validade: {}, frase: { type: 'string' } } }, { frase: 'tema' }],
  [
    { properties: { query: {}, base: { enum: ['leis'] }, max: { default: 5 } }, required: ['query', 'base', 'max'] },
    { query: 'tema', base: 'leis', max: 5 },
  ],
  [{ properties: { query: {}, base: { enum: ['a', 'b'] } }, required: ['base'] }, null],
  [undefined, null],
])('the arguments of a tool (%#)', (esquema, esperado) =>
  expect(argumentosFerramenta(esquema, 'tema')).toEqual(esperado),
);

test('an answer comes as JSON or as the last event of a stream', () => {
  expect(parseResposta('{"result":{"a":1}}')).toEqual({ a: 1 });
  // The first event spreads its JSON over two `data:` lines, a line starting with a colon is only
  // a sign of life, and the last event has a method but no result. The value expected is therefore
  // 2, from the last event that holds a result.
  const fluxo =
    'event: message\r\ndata: {"result":\r\ndata: 1}\r\n\r\n: vivo\r\n\r\ndata: {"result":2}\r\n\r\ndata: {"method":"x"}\r\n\r\n';
  expect(parseResposta(fluxo)).toBe(2);
  expect(() => parseResposta('<html>')).toThrow(
    'O acervo Advocacia Aberta respondeu de um jeito que o Vestorin não entende.',
  );
  expect(() => parseResposta('{"error":{"message":"cota"}}')).toThrow('recusou a consulta: cota');
});

/** Plays the service with these tools; each answers what `chamar` says. */
function servir(ferramentas: string[], chamar: (nome: string) => unknown) {
  fontes.responder = ({ corpo }) => {
    const { method, params } = JSON.parse(corpo);
    if (method === 'notifications/initialized') return 202;
    const inputSchema = { properties: { query: { type: 'string' } } };
    // The entries are functions so that only the one for the requested method runs; otherwise
    // `chamar` would be called for every request, also where `params` has no tool name.
    const result = {
      initialize: () => ({ protocolVersion: '2026-01-01' }),
      'tools/list': () => ({ tools: ferramentas.map((name) => ({ name, inputSchema })) }),
      'tools/call': () => chamar(params.name),
    }[method as 'initialize']();
    return { json: { result }, cabecalhos: { 'mcp-session-id': 's1' } };
  };
}
const chamadas = () =>
  fontes.recebidos.map(({ corpo }) => JSON.parse(corpo)).filter(({ method }) => method === 'tools/call');

test('a search tries the tools until one answers', async () => {
  // 'enviar_email' doesn't look like a search and is skipped, 'busca_leis' reports an error, and
  // 'pesquisa_sumulas' answers. 'consulta_teses' must not be called after that, which the list of
  // calls below confirms.
  servir(['enviar_email', 'busca_leis', 'pesquisa_sumulas', 'consulta_teses'], (nome) =>
    nome === 'busca_leis'
      ? { isError: true }
      : { content: [{ type: 'text', text: 'Súmula 7: https://www.stj.jus.br/s7.' }] },
  );
  expect(await pesquisar('recurso especial', { pedir, acervoUrl })).toMatchObject({
    consulta: 'recurso especial',
    ferramenta: 'pesquisa_sumulas',
    links: ['https://www.stj.jus.br/s7'],
  });
  expect(chamadas().map(({ params }) => params)).toEqual([
    { name: 'busca_leis', arguments: { query: 'recurso especial' } },
    { name: 'pesquisa_sumulas', arguments: { query: 'recurso especial' } },
  ]);
  // The session is known only from the first answer, so the first request can't carry it and all
  // later ones must.
  const [primeiro, ...outros] = fontes.recebidos.map(({ cabecalhos }) => cabecalhos);
  expect(primeiro).not.toHaveProperty('mcp-session-id');
  for (const cabecalhos of outros) {
    expect(cabecalhos).toMatchObject({ 'mcp-session-id': 's1', 'mcp-protocol-version': '2026-01-01' });
  }
});

test('three tools are tried at most, and a broken service says so', async () => {
  // An answer without text isn't a failure: the search goes on to the next tool and adds nothing
  // to the final message.
  servir(['busca_1', 'busca_2', 'busca_3', 'busca_4'], () => ({ content: [] }));
  await expect(pesquisar('usucapião', { pedir, acervoUrl })).rejects.toThrow('Nada encontrado no acervo.');
  expect(chamadas()).toHaveLength(3);
  servir(['enviar_email'], () => null);
  await expect(pesquisar('usucapião', { pedir, acervoUrl })).rejects.toThrow(
    'O acervo Advocacia Aberta não oferece mais a pesquisa que o Vestorin usa.',
  );
  fontes.responder = () => 503;
  await expect(pesquisar('usucapião', { pedir, acervoUrl })).rejects.toThrow(
    'O acervo Advocacia Aberta está com problemas.',
  );
  fontes.responder = () => (resposta) => void resposta.end('x'.repeat(950_001));
  await expect(pesquisar('usucapião', { pedir, acervoUrl })).rejects.toThrow(
    'A resposta do acervo Advocacia Aberta é grande demais.',
  );
  // The body is begun but never ended, so the time limit has to cover reading the body, not only
  // waiting for the headers.
  fontes.responder = () => (resposta) => void resposta.write('{');
  await expect(pesquisar('usucapião', { pedir, acervoUrl, tempoMs: 50 })).rejects.toThrow(
    'O acervo Advocacia Aberta demorou a responder.',
  );
});

test('six searches start within a minute', () => {
  const agora = vi.fn(() => 0);
  const limitar = criarLimiteDoAcervo(agora);
  for (let vez = 0; vez < 6; vez++) limitar();
  // A start at 0 still counts at exactly 60,000 ms and stops counting one millisecond later.
  agora.mockReturnValue(60_000);
  expect(limitar).toThrow('São até seis pesquisas por minuto.');
  agora.mockReturnValue(60_001);
  limitar();
});
