/*
 * Tests the court search client from end to end against a fake service, with a new data folder for
 * each test. Most scenarios build a client, set what the service answers, search, and then compare
 * the result with the requests that were received. A client holds recent answers and limits in
 * memory, while the copies lie in the folder, so a second client on the same folder shows what
 * survives on disk alone. The tables at the end check modes, court numbers and waiting times.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../../testing/fontes.js';
import { novaPasta } from '../../../../testing/pasta-de-testes.js';
import { criar } from './datajud.js';
import { janelaDeEspera } from './espera.js';
import { ALIASES, aliasSugerido, resolverAlias } from './indices.js';

/**
 * The word and the two spaces before the key imitate a careless copy; the request must carry the
 * key with one space. Fifteen times four characters make a key of 60, within the accepted 20 to
 * 200.
 */
const LIGADO = { desativado: false, autorizado: false, producao: false, chave: `APIKey  ${'aB1+'.repeat(15)}` };
const NUMERO = '0001234-00.2024.8.26.0100';
/**
 * The same number without its punctuation: both spellings must lead to the same search.
 */
const DIGITOS = '00012340020248260100';

let fontes: Awaited<ReturnType<typeof criarFontes>>;
let pasta: string;
beforeEach(async () => {
  fontes = await criarFontes();
  pasta = novaPasta();
});
afterEach(() => {
  // Puts the real clock back after the test that freezes it.
  vi.restoreAllMocks();
  return fontes.fechar();
});

/** The only answer that is waited for to the end. */
const calado: (typeof fontes)['responder'] = () => () => undefined;

/**
 * Each call gives a client with an empty memory on the current folder. The time limit is chosen at
 * this moment, so the silent responder has to be set before the call to get the short 300 ms.
 */
const iniciar = (configuracao: Partial<typeof LIGADO> = {}) =>
  criar({
    pasta,
    configuracao: { datajud: { ...LIGADO, ...configuracao } },
    tempoMs: fontes.responder === calado ? 300 : 20_000,
  });

const processo = (extras = {}) => ({ _source: { numeroProcesso: DIGITOS, ...extras } });
const achados = (...hits: unknown[]) => ({ json: { hits: { hits } } });

test('one lawsuit as the court sent it, its newest movements first', async () => {
  // One movement a day from 2018-01-01, the last on 2024-11-04, so the one dated 2025-01-01
  // further down is the newest that counts.
  const movimentos = Array.from({ length: 2500 }, (_, dia) => ({
    codigo: 60,
    nome: 'Expedição',
    dataHora: new Date(Date.UTC(2018, 0, 1 + dia)).toISOString(),
  }));
  // The second detail says nothing and must leave no entry among the complements.
  const detalhes = [{ descricao: 'tipo_de_documento', nome: 'Ofício' }, { descricao: '' }];
  // Of these three hits one remains: the second is marked as secret and the third bears another
  // number. The movement of 2026 has neither code nor name, so it must not become the latest
  // despite its date.
  fontes.responder = () =>
    achados(
      processo({
        classe: { nome: 'Dúvida' },
        orgaoJulgador: { codigo: 10012, nome: '1ª Vara' },
        assuntos: [{ nome: 'Registro de Imóveis' }],
        dataAjuizamento: '20170313185559',
        movimentos: [
          ...movimentos,
          { codigo: 26, nome: 'Distribuição', dataHora: '2025-01-01T00:00:00Z', complementosTabelados: detalhes },
          { dataHora: '2026-01-01' },
        ],
      }),
      processo({ nivelSigilo: 1 }),
      { _source: { numeroProcesso: '1' } },
    );
  const { itens, alias } = await iniciar().buscar({ valor: NUMERO });
  expect(alias).toBe('tjsp');
  expect(itens).toHaveLength(1);
  expect(itens[0]).toMatchObject({
    numero: DIGITOS,
    tribunal: 'TJSP',
    classe: 'Dúvida',
    orgao: '1ª Vara',
    orgaoCodigo: '10012',
    assuntos: ['Registro de Imóveis'],
    ajuizamento: '2017-03-13',
    quantidadeMovimentosVisiveis: 1000,
  });
  // The digest of ["26","2025-01-01T00:00:00Z","Distribuição"], computed elsewhere.
  expect(itens[0]!.ultimoMovimento).toEqual({
    codigo: '26',
    nome: 'Distribuição',
    data: '2025-01-01T00:00:00Z',
    complementos: ['tipo_de_documento: Ofício'],
    id: '84863ceecaa85cc63a11041a',
  });

  expect(fontes.recebidos).toMatchObject([
    {
      metodo: 'POST',
      endereco: 'https://api-publica.datajud.cnj.jus.br/api_publica_tjsp/_search',
      cabecalhos: { authorization: `APIKey ${'aB1+'.repeat(15)}` },
      corpo: `{"size":10,"query":{"match":{"numeroProcesso":"${DIGITOS}"}}}`,
    },
  ]);
});

test('who asks together asks once, and a moment later not at all', async () => {
  fontes.responder = () => achados(processo());
  const { buscar } = iniciar();
  // The second spelling, with its padded capital alias, leads to the same index and number. It
  // therefore joins the search under way and gets the very same object.
  const [um, outro] = await Promise.all([buscar({ valor: NUMERO }), buscar({ valor: DIGITOS, alias: ' TJSP ' })]);
  expect(outro).toBe(um);
  // This one comes from the client's memory, hence the mark and still a single request.
  expect(await buscar({ valor: NUMERO })).toMatchObject({ doCache: true, itens: [{ numero: DIGITOS }] });
  expect(fontes.recebidos).toHaveLength(1);
});

// Each row gives the answer, the number of requests it causes and the message. Trouble that may
// pass is tried twice; a refused key or an answer that can't be understood is tried once.
test.each<[string, (typeof fontes)['responder'], number, RegExp]>([
  ['503', () => 503, 2, /^O DataJud está com problemas/],
  ['401', () => 401, 1, /^O DataJud recusou o acesso/],
  ['silence', calado, 2, /^O DataJud demorou a responder/],
  ['a dropped connection', () => (r) => void r.destroy(), 2, /^Sem acesso ao DataJud/],
  ['a page', () => (r) => void r.end('<html>'), 1, /de um jeito que o Vestorin não entende\.$/],
  ['another shape', () => ({ json: { erro: 1 } }), 1, /de um jeito que o Vestorin não entende\.$/],
  ['other fields', () => achados({ _source: { numero: DIGITOS } }), 1, /de um jeito que o Vestorin não entende\.$/],
  ['a count alone', () => ({ json: { hits: { total: { value: 5 }, hits: [] } } }), 1, /não entende\.$/],
  ['a part', () => ({ json: { _shards: { failed: 3 }, hits: { hits: [] } } }), 2, /^O DataJud respondeu só em parte/],
  ['what came in time', () => ({ json: { timed_out: true, hits: { hits: [] } } }), 2, /só em parte/],
])('%s: the last answer kept on disk stands in', async (_caso, responder, vezes, mensagem) => {
  fontes.responder = responder;
  // No copy exists yet, so the failure itself reaches the caller.
  await expect(iniciar().buscar({ valor: NUMERO })).rejects.toThrow(mensagem);
  expect(fontes.recebidos).toHaveLength(vezes);

  fontes.responder = () => achados(processo());
  // A new client each time keeps the five-minute memory out of play, so what stands in later can
  // only come from the disk.
  await iniciar().buscar({ valor: NUMERO });
  // An empty answer doesn't take its place.
  fontes.responder = () => achados();
  await iniciar().buscar({ valor: NUMERO });
  fontes.responder = responder;
  const { buscar } = iniciar();
  // Whoever joins a failing search gets the same copy, because the fallback belongs to the shared
  // promise.
  const [copia, deQuemSeJuntou] = await Promise.all([buscar({ valor: NUMERO }), buscar({ valor: NUMERO })]);
  expect(copia).toMatchObject({
    doArquivo: true,
    salvoEm: expect.any(String),
    falhaAtual: expect.stringMatching(/DataJud/),
    itens: [{ numero: DIGITOS }],
  });
  expect(deQuemSeJuntou).toBe(copia);
});

test('a limit is waited for once by a deep search; otherwise it holds the whole index back', async () => {
  const limite = (segundos: string) => ({ status: 429, cabecalhos: { 'retry-after': segundos } });
  // The first request meets the limit and the repeated one gets the lawsuit.
  fontes.responder = () => (fontes.recebidos.length > 1 ? achados(processo()) : limite('1'));
  const esperas: number[] = [];
  const aoAguardar = (ms: number) => {
    esperas.push(ms);
    // An error in the callback must not end the search, which still waits and asks again.
    throw new Error('a watcher that fails');
  };
  expect(await iniciar().buscarProfundo({ valor: NUMERO }, { aoAguardar })).toMatchObject({
    instancias: [{ alias: 'tjsp', estado: 'consultada', detalhe: '1 registro' }],
  });
  expect(esperas).toEqual([1000]);

  // The search above left a copy of this lawsuit in the old folder, and it would stand in for the
  // failure expected next.
  pasta = novaPasta();
  // One client serves the rest of the test, since the limit is remembered in its memory.
  const datajud = iniciar();
  fontes.responder = () => limite('60');
  fontes.recebidos.length = 0;
  await expect(datajud.buscar({ valor: NUMERO })).rejects.toThrow(/pediu uma pausa. Tente de novo em 60 segundos/);
  // Another lawsuit of the same court: the limit holds for the index, so these searches fail
  // without a request and the count stays at one.
  const outro = NUMERO.replace('1234', '9999');
  await expect(datajud.buscar({ valor: outro })).rejects.toThrow(/em 60 segundos/);
  await expect(datajud.buscarProfundo({ valor: outro })).rejects.toThrow(/pediu uma pausa/);
  expect(fontes.recebidos).toHaveLength(1);
});

test('a deep search waits out a short limit that another one has met, though its timer ends early', async () => {
  const datajud = iniciar();
  const inicio = performance.now();
  // With the clock frozen, the one-second limit ends at exactly 1000 ms after the start.
  const agora = vi.spyOn(performance, 'now').mockReturnValue(inicio);
  fontes.responder = () => ({ status: 429, cabecalhos: { 'retry-after': '1' } });
  await expect(datajud.buscar({ valor: NUMERO })).rejects.toThrow(/pediu uma pausa/);
  fontes.responder = () => achados(processo());
  // At 990 ms there are 10 left, short enough for a deep search to wait. The callback then moves
  // the clock to 999, and the 1 ms that remains is under the tolerance of 2, so the search goes
  // ahead.
  agora.mockReturnValue(inicio + 990);
  const aoAguardar = () => agora.mockReturnValue(inicio + 999);
  expect((await datajud.buscarProfundo({ valor: NUMERO }, { aoAguardar })).itens).toHaveLength(1);
});

test('an empty index leads a deep search to the superior court; while that one is silent, nothing is known', async () => {
  // The state court answers with an empty list while the superior court fails. An empty result
  // would then claim too much, so the search has to fail.
  fontes.responder = ({ endereco }) => (endereco.includes('_stj/') ? 400 : achados());
  // The current year makes the lawsuit a recent one whenever the test runs, which the hint depends
  // on.
  const ano = String(new Date().getFullYear());
  const buscarRecente = () => iniciar().buscarProfundo({ valor: NUMERO.replace('2024', ano) });
  await expect(buscarRecente()).rejects.toThrow('STJ não respondeu: O DataJud está com problemas.');
  fontes.responder = () => achados();
  const recente = await buscarRecente();
  expect(recente.instancias).toMatchObject([{ alias: 'tjsp' }, { alias: 'stj' }]);
  expect(recente.dica).toMatch(/^Processo recente/);

  fontes.responder = ({ endereco }) =>
    endereco.includes('_stj/') ? achados(processo({ grau: 'SUP' }), processo({ grau: 'SUP' })) : achados();
  // The superior court sends the same record twice and it must appear once.
  const { itens, dica } = await iniciar().buscarProfundo({ valor: NUMERO });
  expect(itens).toMatchObject([{ alias: 'stj', grau: 'SUP' }]);
  expect(dica).toBe('');
  // The digit after the year is 1 here, and such a number is refused with a reason of its own.
  await expect(iniciar().buscarProfundo({ valor: '00012340020241000001' })).rejects.toMatchObject({
    motivo: 'nao_aceita',
    message: expect.stringContaining('processos do STF'),
  });
});

// The rows fix the precedence: switched off beats authorised, and authorised beats commercial use.
test.each([
  [{}, 'homologacao_automatica_nao_comercial', true],
  [{ producao: true }, 'autorizacao_administrativa_pendente', false],
  [{ producao: true, autorizado: true }, 'autorizacao_declarada_pelo_operador', true],
  [{ desativado: true, autorizado: true }, 'desativado_pelo_operador', false],
])('%j is the mode %s', async (configuracao, modo, habilitado) => {
  const datajud = iniciar(configuracao);
  expect(datajud.situacao()).toMatchObject({ modo, habilitado });
  if (habilitado) return;
  await expect(datajud.buscar({ valor: NUMERO })).rejects.toThrow(/^O DataJud está desligado/);
  // The refusal comes before any request is sent.
  expect(fontes.recebidos).toEqual([]);
});

test('a key that is none is told before anything is sent', async () => {
  // Five characters are below the minimum of 20, while an empty key in the next case counts as
  // missing and has its own reason.
  await expect(iniciar({ chave: 'curta' }).buscar({ valor: NUMERO })).rejects.toThrow(
    'A chave pública do CNJ não é válida.',
  );
  await expect(iniciar({ chave: '' }).buscar({ valor: NUMERO })).rejects.toMatchObject({ motivo: 'sem_chave' });
  expect(fontes.recebidos).toEqual([]);
});

// The court code means nothing without the segment: 07 leads to tjdft in segment 8 and to tre-dft
// in segment 6. Null stands for a pair that points to no index.
test.each([
  ['8', '07', 'tjdft'],
  ['6', '07', 'tre-dft'],
  ['6', '00', 'tse'],
  ['5', '00', 'tst'],
  ['5', '24', 'trt24'],
  ['3', '11', 'stj'],
  ['9', '13', 'tjmmg'],
  ['9', '12', null],
  ['4', '00', null],
  ['1', '00', null],
])('segment %s and court %s are in %s', (j, tr, alias) =>
  expect(aliasSugerido(`000123400202${4}${j}${tr}0100`)).toBe(alias),
);

test('every court that has an index can be chosen, no other', () => {
  expect(new Set(ALIASES).size).toBe(91);
  expect(() => resolverAlias(DIGITOS, 'tjxx')).toThrow('Este tribunal não está no DataJud');
  // Segment 4 suggests no index, so the user would have to choose a court. The next value has
  // eleven digits and is no lawsuit number.
  expect(() => resolverAlias('00012340020244000001')).toThrow('O número não diz de que tribunal');
  expect(() => resolverAlias('529.982.247-25')).toThrow('só pesquisa pelo número CNJ');
});

// Whole seconds are held between 1 s and 120 s, so 0 gives 1000 ms and 500 gives 120,000. A
// negative, fractional or missing value falls back to 30 s.
test.each([
  ['5', 5000],
  ['0', 1000],
  ['500', 120_000],
  ['-5', 30_000],
  ['1.5', 30_000],
  [null, 30_000],
])('Retry-After %j: %i ms', (valor, ms) => expect(janelaDeEspera(valor)).toBe(ms));

test('Retry-After may be a date', () => {
  const ms = janelaDeEspera(new Date(Date.now() + 10_000).toUTCString());
  // The date format drops the milliseconds, which can cost almost a second; the lower bound leaves
  // another for a slow run.
  expect(ms).toBeGreaterThan(8000);
  expect(ms).toBeLessThanOrEqual(10_000);
  // A date already past gives the 30 s fallback and not the minimum of one second.
  expect(janelaDeEspera(new Date(Date.now() - 3_600_000).toUTCString())).toBe(30_000);
});
