/*
 * Checks how searches in the gazette become publications: which requests go out, how pages and
 * periods are put together, and when an answer is refused. Each test sets `fontes.responder`,
 * calls `consultarDJEN` and compares both the result and the requests in `fontes.recebidos`. The
 * module is imported anew for each test, so nothing it remembers reaches the next one. Where a
 * period depends on today, the tests pass the fixed moment `agora`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { naGazeta } from '../../../testing/gazeta.js';

let fontes: Awaited<ReturnType<typeof criarFontes>>;
let consultarDJEN: typeof import('./publicacoes.js').consultarDJEN;
beforeEach(async () => {
  fontes = await criarFontes();
  // Without this the import below would return the module already loaded, with whatever it and its
  // own imports hold in their variables.
  vi.resetModules();
  ({ consultarDJEN } = await import('./publicacoes.js'));
});
afterEach(() => fontes.fechar());

/**
 * Characters 10 to 13 are the filing year, 2024, which `doProcesso` cuts out to begin its period.
 * Tests below replace it to move the filing.
 */
const NUMERO = '00012347220248190001';
/** Half past ten at night on 10 March, where the office is. */
const agora = new Date('2026-03-11T01:30:00Z');
/**
 * The least that is accepted as a communication. `extras` comes last, so it also replaces fields,
 * and the hash becomes the item's `chave`.
 */
const comunicacao = (id: number, extras = {}) => ({
  id,
  hash: `publicada-${id}`,
  numero_processo: NUMERO,
  data_disponibilizacao: '2026-03-02',
  texto: '',
  ...extras,
});
const buscas = () => fontes.recebidos.map(({ endereco }) => Object.fromEntries(new URL(endereco).searchParams));

test('a communication as the gazette sends it becomes a publication', async () => {
  fontes.responder = () => ({
    json: {
      count: 1,
      items: [
        comunicacao(7, {
          data_disponibilizacao: null,
          datadisponibilizacao: '02/03/2026',
          siglaTribunal: 'TJRJ',
          tipoComunicacao: 'Intimação',
          nomeOrgao: '1ª Vara  Cível',
          texto: `<style>p { margin: 0 }</style><p>Fica&nbsp;intimada</p><br>a parte${'<'.repeat(200_000)}`,
          link: null,
          nomeClasse: 'RECUPERAçãO JUDICIAL',
          hash: 'aB3dE6gH9jK2',
          destinatarios: [{ nome: 'MARIA DA CONCEIçãO' }, { nome: '' }, null],
          destinatarioadvogados: [
            { advogado: { nome: 'ANA SOUZA', numero_oab: '13.032', uf_oab: 'RJ' } },
            { nome: 'JOÃO LIMA' },
          ],
        }),
      ],
    },
  });
  // `falha` and `deOutros` are in the rest too, but undefined, which `toEqual` overlooks.
  const { itens, ...resposta } = await consultarDJEN({ tipo: 'cnj', valor: NUMERO });
  expect(resposta).toEqual({ total: 1, completo: true, estrategia: 'sem-datas', periodo: null });
  // The day comes from the second spelling of the field, turned from 02/03/2026 into 2026-03-02.
  // Repeated spaces shrink to one, small letters within a name in capitals are raised, and
  // recipients without a name are dropped. The long run of `<` isn't taken for a tag: the excerpt
  // goes on with it.
  expect(itens).toEqual([
    {
      tipo: 'publicacao',
      chave: 'aB3dE6gH9jK2',
      id: '7',
      numero: NUMERO,
      titulo: 'Intimação · 0001234-72.2024.8.19.0001',
      descricao: 'TJRJ · 1ª Vara Cível · RECUPERAÇÃO JUDICIAL',
      data: '2026-03-02',
      especie: 'Intimação',
      fonte: 'DJEN/CNJ',
      url: 'https://comunicaapi.pje.jus.br/api/v1/comunicacao/aB3dE6gH9jK2/certidao',
      tribunal: 'TJRJ',
      orgao: '1ª Vara Cível',
      classe: 'RECUPERAÇÃO JUDICIAL',
      destinatarios: ['MARIA DA CONCEIÇÃO'],
      advogados: ['ANA SOUZA — OAB 13.032/RJ', 'JOÃO LIMA'],
      trecho: expect.stringMatching(/^Fica intimada a parte</),
      meta: 'Confira o teor no DJEN.',
    },
  ]);
});

test('pages are read until all is there; what a new communication moved counts once', async () => {
  // Communication 2 slid onto the second page. Both pages are far below 50 items, yet reading goes
  // on because the count promises 4; the empty third page ends it.
  const paginas = [[1, 2], [2, 3], []];
  fontes.responder = ({ endereco }) => {
    const pagina = Number(new URL(endereco).searchParams.get('pagina'));
    return { json: { count: 4, items: paginas[pagina - 1]!.map((id) => comunicacao(id)) } };
  };
  const { itens, total, completo, periodo } = await consultarDJEN({ tipo: 'oab', valor: '123456/RJ' }, { agora });
  expect(itens.map(({ chave }) => chave)).toEqual(['publicada-1', 'publicada-2', 'publicada-3']);
  // Three different communications against a count of 4 leave the result incomplete. The period is
  // 60 days with both ends included, and ends on the 10th although it is already the 11th in UTC.
  expect({ total, completo, periodo }).toEqual({
    total: 4,
    completo: false,
    periodo: { inicio: '2026-01-10', fim: '2026-03-10' },
  });
  // The order matters to this file as well: later responders look for `pagina=2` at the end, and
  // for the first day directly before the last.
  expect(fontes.recebidos[0]!.endereco.split('?')[1]).toBe(
    'numeroOab=123456&ufOab=RJ&dataDisponibilizacaoInicio=2026-01-10&dataDisponibilizacaoFim=2026-03-10&itensPorPagina=50&pagina=1',
  );
  expect(fontes.recebidos).toHaveLength(3);
});

// Each of these must fail instead of passing for an empty or good result. In the case of the whole
// day, the lawyer named isn't the one asked for, which shows that the filter wasn't applied.
test.each([
  ['an error', { status: 'error', message: 'Erro interno' }],
  ['a text', 'em manutenção'],
  ['nothing', null],
  ['a count without its list', { count: 12, items: null }],
  ['a count above an empty page', { count: 12, items: [] }],
  [
    'whatever was published that day',
    { count: 1, items: [comunicacao(1, { destinatarioadvogados: [{ numero_oab: '1', uf_oab: 'RJ' }] })] },
  ],
  ['wrapped', { count: 1, items: [{ comunicacao: comunicacao(1) }] }],
  ['without a day', { count: 1, items: [comunicacao(1, { data_disponibilizacao: 'ontem' })] }],
  ['an address that is gone', undefined],
])('%s is no answer, and isn’t kept', async (_caso, json) => {
  fontes.responder = () => (json === undefined ? 404 : { json });
  const buscar = () => consultarDJEN({ tipo: 'oab', valor: '013032/RJ' }, { agora });
  await expect(buscar()).rejects.toMatchObject({ motivo: 'formato' });
  const advogado = { numero_oab: '13.032', uf_oab: 'RJ' };
  // The same search again: had the bad answer been kept, this one would never be asked for. The
  // number `13.032` must match `013032` despite the dot and the leading zero.
  fontes.responder = () => ({ json: { count: 1, items: [comunicacao(1, { destinatarioadvogados: [{ advogado }] })] } });
  expect(await buscar()).toMatchObject({ total: 1, completo: true });
});

test('one odd communication stops no other, and is of the lawsuit that was asked for', async () => {
  // It has neither number nor day. Next to a communication of the lawsuit asked for, it takes that
  // number and keeps an empty `data`.
  const estranha = { hash: 'estranha-1', texto: 'Fica intimada' };
  fontes.responder = ({ endereco }) => naGazeta(endereco, [comunicacao(1), estranha]);
  const { itens } = await consultarDJEN({ tipo: 'cnj', valor: NUMERO });
  expect(itens.map(({ chave, numero, data }) => [chave, numero, data])).toEqual([
    ['publicada-1', NUMERO, '2026-03-02'],
    ['estranha-1', NUMERO, ''],
  ]);
  // Among those of others it is nobody's: the gazette hasn't looked for the lawsuit.
  const deOutro = comunicacao(2, { numero_processo: '50000015120248260100' });
  fontes.responder = ({ endereco }) => naGazeta(endereco, [deOutro, estranha]);
  // Asking for one page sets `cacheMs` to 0, so the answer to the search above can't be served
  // again. It also keeps `doProcesso` from trying a period.
  const outra = consultarDJEN({ tipo: 'cnj', valor: NUMERO }, { pagina: 1 });
  await expect(outra).rejects.toThrow('publicações de outros');
});

test('a full page is followed by the next, whatever the count; asked too fast, the gazette is left alone', async () => {
  const publicadas = Array.from({ length: 120 }, (_, ordem) => comunicacao(ordem));
  fontes.responder = ({ endereco }) => {
    // 120 communications fill pages of 50, 50 and 20. The second request is turned away and
    // repeated, which makes four in all.
    if (fontes.recebidos.length !== 2) return naGazeta(endereco, publicadas);
    // The status is 200, so only the body and the header tell that this is a call to slow down and
    // not a page.
    return (resposta) => void resposta.writeHead(200, { 'retry-after': '1' }).end('<!doctype html>Muitas requisições');
  };
  const esperas: number[] = [];
  const aoAguardar = (ms: number) => void esperas.push(ms);
  const lidas = await consultarDJEN({ tipo: 'cnj', valor: NUMERO }, { aoAguardar });
  expect(lidas).toMatchObject({ total: 120, completo: true });
  expect(fontes.recebidos).toHaveLength(4);
  // The header asks for one second; 990 ms leaves a little room for the timer.
  expect(fontes.recebidos[2]!.em - fontes.recebidos[1]!.em).toBeGreaterThan(990);
  expect(esperas).toHaveLength(1);
});

test('a search shows the pages that came before one failed; for an update a part is no answer', async () => {
  const publicadas = Array.from({ length: 120 }, (_, ordem) => comunicacao(ordem));
  // Works because `pagina` is the last parameter of the address.
  fontes.responder = ({ endereco }) => (endereco.endsWith('pagina=2') ? 400 : naGazeta(endereco, publicadas));
  const daOab = await consultarDJEN({ tipo: 'oab', valor: '13032/RJ' }, { agora });
  expect(daOab).toMatchObject({ completo: false, total: 50, falha: expect.any(Error) });
  expect(daOab.itens).toHaveLength(50);
  // The first 50 items are enough for `doProcesso` to answer; it tries a period only when the
  // undated search brings nothing.
  const doProcesso = await consultarDJEN({ tipo: 'cnj', valor: NUMERO });
  expect(doProcesso).toMatchObject({ completo: false, itens: { length: 50 }, falha: expect.any(Error) });
  // `semPressa` turns `aceitaParte` off, so the failure of page 2 is thrown. The part shown just
  // before isn't reused either.
  await expect(consultarDJEN({ tipo: 'cnj', valor: NUMERO }, { semPressa: true })).rejects.toThrow();
  await expect(consultarDJEN({ tipo: 'oab', valor: '13032/RJ' }, { agora, semPressa: true })).rejects.toThrow();
});

test('a search by name keeps those who bear all of it, and tells how many it read; a communication that was taken back says so', async () => {
  const para = (id: number, nome: string, extras = {}) => comunicacao(id, { destinatarios: [{ nome }], ...extras });
  // The first and the last match despite an extra `DA`, small letters or missing accents, the
  // third only through its text. `MARIA OLIVEIRA` lacks two of the words asked for.
  fontes.responder = ({ endereco }) =>
    naGazeta(endereco, [
      para(1, 'MARIA DA CONCEIçãO SOUZA', { tipoComunicacao: 'Edital', ativo: false }),
      para(2, 'MARIA OLIVEIRA'),
      para(3, 'BANCO UM', { texto: '<b>Autora:</b> Maria Conceição&nbsp;Souza' }),
      // She is the thirteenth.
      comunicacao(4, {
        destinatarios: [...Array(12).fill({ nome: 'BANCO UM' }), { nome: 'MARIA CONCEICAO SOUZA' }],
      }),
    ]);
  const { itens, ...lidas } = await consultarDJEN({ tipo: 'nome', valor: 'Maria Conceição Souza' }, { agora });
  // Of four read, the one that names somebody else is taken off the total and counted in
  // `deOutros`.
  expect(lidas).toMatchObject({ total: 3, deOutros: 1, completo: true });
  // The suffix gives a communication taken back a `chave` different from its bare hash.
  expect(itens.map(({ chave }) => chave)).toEqual(['publicada-1-cancelada', 'publicada-3', 'publicada-4']);
  expect(itens[0]!.titulo).toMatch(/^Cancelamento: Edital · /);
});

// 1000 days are cut to 730. Zero counts as not given, so the default of 60 applies, as 365 does
// for a name. Both ends belong to the period: 365 days up to 2026-03-10 begin on 2025-03-11.
test.each([
  ['oab', '123456/RJ', 1000, '2024-03-11'],
  ['oab', '123456/RJ', 0, '2026-01-10'],
  ['nome', 'Ana Maria Souza', undefined, '2025-03-11'],
] as const)('%s %s over %s days starts on %s', async (tipo, valor, dias, inicio) => {
  fontes.responder = () => ({ json: { count: 0, items: [] } });
  expect((await consultarDJEN({ tipo, valor }, { agora, dias })).periodo?.inicio).toBe(inicio);
});

test('a lawsuit without publications is asked again from its filing on, then month by month', async () => {
  fontes.responder = () => ({ json: { count: 0, items: [] } });
  const periodoDe = async (ano: string) =>
    (await consultarDJEN({ tipo: 'cnj', valor: NUMERO.replace('2024', ano) }, { agora })).periodo;
  expect(await periodoDe('2025')).toEqual({ inicio: '2025-01-01', fim: '2026-03-10' });
  // A filing in 2019 lies before the longest window, so the period starts where the 730 days do.
  expect(await periodoDe('2019')).toEqual({ inicio: '2024-03-11', fim: '2026-03-10' });

  // Forgets the requests made so far, so that the positions checked at the end count from this
  // search.
  fontes.recebidos.length = 0;
  const de2026 = NUMERO.replace('2024', '2026');
  fontes.responder = ({ endereco }) => {
    const busca = new URL(endereco).searchParams.toString();
    // A status from 400 to 499 for the whole period is what sends `doProcesso` on to `porMes`;
    // another failure would be thrown.
    if (busca.includes('Inicio=2026-01-01&dataDisponibilizacaoFim=2026-03-10')) return 400;
    const itens = busca.includes('Fim=2026-02-08') ? [comunicacao(1, { numero_processo: de2026 })] : [];
    return { json: { count: itens.length, items: itens } };
  };
  const mensal = await consultarDJEN({ tipo: 'cnj', valor: de2026 }, { agora });
  expect(mensal).toMatchObject({ estrategia: 'mensal', total: 1, completo: true, itens: [{ chave: 'publicada-1' }] });
  const inicios = buscas().map((busca) => busca.dataDisponibilizacaoInicio);
  // Skips the undated search and the refused period. The windows of 30 days run backwards from
  // 2026-03-10; the third would begin on 2025-12-11 and is cut to the filing year, and the fourth
  // ends before it, so the loop stops.
  expect(inicios.slice(2)).toEqual(['2026-02-09', '2026-01-10', '2026-01-01']);
});

test('one page alone is read afresh and never starts a second search', async () => {
  fontes.responder = () => ({ json: { count: 0, items: [] } });
  // Two equal calls must make two requests: the first answer isn't reused, and its empty list
  // starts no search by period.
  for (const _vez of [1, 2]) {
    expect(await consultarDJEN({ tipo: 'cnj', valor: NUMERO }, { pagina: 3 })).toMatchObject({ itens: [] });
  }
  expect(buscas()).toEqual([
    { numeroProcesso: NUMERO, itensPorPagina: '50', pagina: '3' },
    { numeroProcesso: NUMERO, itensPorPagina: '50', pagina: '3' },
  ]);
});

// `consultarDJEN` itself refuses page 21 and the kind `cpf`; the malformed values are refused
// further down, in `djen`. In each case nothing may have been sent.
test.each([
  [{ tipo: 'cnj', valor: NUMERO }, { pagina: 21 }, 'O DJEN não mostra mais páginas do que isso.'],
  [{ tipo: 'cpf', valor: '52998224725' }, {}, 'O DJEN não faz esta pesquisa.'],
  [{ tipo: 'cnj', valor: NUMERO.slice(1) }, {}, 'Confira o número CNJ: ele não é válido.'],
  [{ tipo: 'oab', valor: '123456/sp' }, {}, 'Confira a OAB: ela não é válida.'],
  [{ tipo: 'nome', valor: ' Ana  ' }, {}, 'Informe o nome completo.'],
] as const)('%j with %j is refused', async (consulta, opcoes, mensagem) => {
  await expect(consultarDJEN(consulta, opcoes)).rejects.toThrow(mensagem);
  expect(fontes.recebidos).toEqual([]);
});
