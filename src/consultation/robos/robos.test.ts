/*
 * Exercises the court robots and the downloader beneath them against a local server that stands
 * for the courts. Each test sets `fontes.responder`, calls `consultar`, `tjrj` or `baixar`, and
 * then checks the reading or failure, often with the requests gathered in `fontes.recebidos`. The
 * server and that list are shared by all tests, so the list is emptied before each one, while a
 * responder stays until it is replaced.
 */
import type { ServerResponse } from 'node:http';
import { setTimeout as esperar } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { enderecoConsulta } from '../../research/tribunais/destino.js';
import { baixar } from './baixar.js';
import { consultar, disponivelPara } from './robos-tribunais.js';
import { tjrj } from './tjrj.js';

/**
 * Segment 8 and court 26 follow the first 13 digits, which sends this number to the TJSP robot;
 * 0100 is the forum.
 */
const NUMERO = '10001112220248260100';
const TJSP = 'https://esaj.tjsp.jus.br';
const PORTAL = { tribunal: 'TJSP', url: `${TJSP}/cpopg/open.do` };

let fontes: Awaited<ReturnType<typeof criarFontes>>;
/**
 * Resolves at once, so no test waits the six seconds between requests, yet the calls are recorded.
 */
const aguardarVez = vi.fn(async () => {});
const meios = { aguardarVez, enderecoConsulta, identificar: () => null };
beforeAll(async () => {
  fontes = await criarFontes();
});
afterAll(() => fontes.fechar());
beforeEach(() => {
  // Emptied in place, because the array belongs to `fontes`; several tests count its entries from
  // zero.
  fontes.recebidos.length = 0;
  aguardarVez.mockClear();
});

/**
 * Goes out as Latin-1. `baixar` passes only the bytes to `decodificar`, so accents such as those
 * of “Ação” survive only if the encoding is told from them.
 */
const html = (texto: string) => (resposta: ServerResponse) => void resposta.end(Buffer.from(texto, 'latin1'));
const desvio =
  (location: string, cookie: string[] = []) =>
  (resposta: ServerResponse) =>
    void resposta.writeHead(302, { location, 'set-cookie': cookie }).end();
/** Answers by the path that was asked. */
type Pagina = number | ((resposta: ServerResponse) => void);
/**
 * Only the path chooses the page, so queries are ignored here and checked through `recebidos`. Any
 * path not listed gets a 404.
 */
const servir = (paginas: Readonly<Record<string, Pagina>>) => {
  fontes.responder = ({ endereco }) => paginas[new URL(endereco).pathname] ?? 404;
};

const linhas = '<tr><td>05/03/2024</td><td>Decisão</td></tr><tr><td>01/02/2024</td><td>Distribuído</td></tr>';
/**
 * An empty `movimentos` leaves the table without rows, which makes the robot fetch them apart,
 * using the code AB12 from the link.
 */
const processo = (movimentos = linhas) =>
  `<b id="numeroProcesso">1000111-22.2024.8.26.0100</b><i id="classeProcesso">Ação Comum</i>
   <a href="?processo.codigo=AB12">Autos</a><table id="tabelaTodasMovimentacoes">${movimentos}</table>`;

test('the search leads to the lawsuit over a redirect, with its cookies', async () => {
  // Of the three cookies, “sem nome” has no equals sign and is dropped; the others lose their
  // attributes, leaving `JSESSIONID=1; K=v` for the second request.
  servir({
    '/cpopg/search.do': desvio('/cpopg/show.do?a=1', ['JSESSIONID=1; Path=/; HttpOnly', 'K=v', 'sem nome']),
    '/cpopg/show.do': html(processo()),
  });
  const leitura = await consultar('1000111-22.2024.8.26.0100', meios);
  expect(leitura).toMatchObject({
    itens: [
      {
        numero: NUMERO,
        classe: 'Ação Comum',
        fonte: 'TJSP — consulta pública (e-SAJ)',
        instancia: 'robo|tjsp',
        oficial: true,
      },
    ],
    processos: [{ fontes: ['TJSP — consulta pública (e-SAJ)'] }],
    detalhe: '1 processo lido na consulta pública do TJSP, com 0 partes e 2 movimentações.',
  });
  expect(leitura.itens[0]?.consultadoEm).toMatch(/^20.*Z$/);
  const [busca, tela] = fontes.recebidos;
  expect(busca?.endereco).toContain('foroNumeroUnificado=0100');
  expect(tela?.cabecalhos).toMatchObject({
    cookie: 'JSESSIONID=1; K=v',
    'user-agent': expect.stringContaining('Vestorin/6'),
  });
  // Each request takes its turn at the court.
  expect(aguardarVez.mock.calls).toEqual(Array.from({ length: 2 }, () => ['esaj.tjsp.jus.br', 6000]));
});

test('a list is followed once, and movements that come apart are fetched', async () => {
  // The link holds `&amp;`, as HTML requires; the robot has to turn it into a plain `&` before
  // asking, or the expected address below wouldn't match.
  servir({
    '/cpopg/search.do': html('<a class="linkProcesso" href="/cpopg/show.do?a=1&amp;b=2">1000111-22.2024.8.26.0100</a>'),
    '/cpopg/show.do': html(processo('')),
    '/cpopg/carregarMovimentacoesAjax.do': html(linhas),
  });
  const { itens, detalhe } = await consultar(NUMERO, meios);
  expect(itens[0]).toMatchObject({ quantidadeMovimentos: 2, data: '2024-03-05', classe: 'Ação Comum' });
  expect(detalhe).toContain('2 movimentações');
  // Cuts the host off each address and leaves out the first request, the search itself.
  expect(fontes.recebidos.map(({ endereco }) => endereco.slice(TJSP.length)).slice(1)).toEqual([
    '/cpopg/show.do?a=1&b=2',
    '/cpopg/carregarMovimentacoesAjax.do?processo.codigo=AB12',
  ]);

  // Only the search answers now, so a request for the movements would get a 404. The lawsuit is
  // still returned, marked `semMovimentos`, instead of the whole reading failing.
  servir({ '/cpopg/search.do': html(processo('')) });
  expect(await consultar(NUMERO, meios)).toMatchObject({
    itens: [{ quantidadeMovimentos: 0 }],
    semMovimentos: true,
    detalhe: expect.stringContaining('não mostrou as movimentações'),
  });
});

// These pages all arrive with status 200, so the robot must tell from the content that it can't go
// on. In the third, only the first occurrence of the number is replaced, the one shown as the
// lawsuit's own.
test.each([
  [
    'a verification',
    '<div class="g-recaptcha"></div>',
    /^O e-SAJ pediu verificação ou login\. Confira no site do tribunal\.$/,
  ],
  ['a secret lawsuit', '<input id="senhaProcesso">', /segredo de justiça/],
  ['another lawsuit', processo().replace('1000111', '1000999'), /abriu outro processo/],
  ['a form', '<input name="numeroDigitoAnoUnificado">', /^O e-SAJ não abriu o processo/],
  ['a court in trouble', '<li>Tente novamente mais tarde.</li>', /^O TJSP respondeu: “Tente novamente mais tarde\.”$/],
])('%s is left to a person', async (_nome, pagina, mensagem) => {
  servir({ '/cpopg/search.do': html(pagina) });
  await expect(consultar(NUMERO, meios)).rejects.toMatchObject({
    message: expect.stringMatching(mensagem),
    manual: PORTAL,
  });
});

test('a court that took the question for one of two at once is asked again', async () => {
  // The refusal also holds the search form, which alone means that the lawsuit wasn't opened. The
  // robot has to notice the text first, or it would give up instead of asking again.
  const recusa = '<p>Foram identificadas multiplas consultas simultâneas</p><input name="numeroDigitoAnoUnificado">';
  // Two refusals and then the lawsuit take three requests. With nine refusals the robot stops
  // after three more, hence the six in all.
  let recusas = 2;
  fontes.responder = () => html(recusas-- > 0 ? recusa : processo());
  expect((await consultar(NUMERO, meios)).itens).toHaveLength(1);
  recusas = 9;
  await expect(consultar(NUMERO, meios)).rejects.toMatchObject({ motivo: 'limite' });
  expect(fontes.recebidos).toHaveLength(6);
});

test('a lawsuit that the court does not know is an answer', async () => {
  servir({ '/cpopg/search.do': html('Não existem informações disponíveis para os parâmetros informados.') });
  // Resolves with no items instead of rejecting, unlike the pages left to a person.
  expect(await consultar(NUMERO, meios)).toMatchObject({
    itens: [],
    detalhe: expect.stringMatching(/não encontrou o processo/),
  });
});

/**
 * `/cpopg/de-novo` redirects to itself, so a chain that enters it ends only at the limit. The
 * other destinations fail at the first redirect and never get there.
 */
const sempre = (destino: string): Record<string, Pagina> => ({
  '/cpopg/search.do': desvio(destino),
  '/cpopg/de-novo': desvio('/cpopg/de-novo'),
});
// Statuses become sentences of their own, while other errors appear in parentheses after the
// court's name. 501 is told apart from 503 because it means that the consultation isn't accepted,
// not that the site is in trouble.
test.each<[string, Record<string, Pagina>, RegExp]>([
  ['429', { '/cpopg/search.do': 429 }, /^TJSP: o site pediu uma pausa/],
  ['403', { '/cpopg/search.do': 403 }, /recusou/],
  ['501', { '/cpopg/search.do': 501 }, /não aceita/],
  ['503', { '/cpopg/search.do': 503 }, /com problemas/],
  ['a fourth redirect', sempre('/cpopg/de-novo'), /\(O tribunal levou para outro site\.\)/],
  ['another host', sempre('https://www.tjsp.jus.br/'), /outro site/],
  ['an unprotected page', sempre('http://esaj.tjsp.jus.br/'), /outro site/],
  ['a redirect to nowhere', sempre(''), /não mostrou a página/],
  ['a broken line', { '/cpopg/search.do': (resposta: ServerResponse) => void resposta.destroy() }, /\(sem conexão\)/],
])('%s: the page did not come', async (_nome, paginas, mensagem) => {
  servir(paginas);
  await expect(consultar(NUMERO, meios)).rejects.toMatchObject({
    message: expect.stringMatching(mensagem),
    manual: PORTAL,
    semDados: true,
  });
  // The longest case is the search plus three followed redirects; the redirect in the fourth
  // answer is refused.
  expect(fontes.recebidos.length).toBeLessThanOrEqual(4);
});

test('a court that falls silent in the middle of a page is not waited for', async () => {
  // Aborts after 100 ms whatever period is asked for, so the test needn't last 30 seconds; the
  // period itself is checked further down.
  const prazo = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    const controle = new AbortController();
    setTimeout(() => controle.abort(), 100);
    return controle.signal;
  });
  // Writes without ending: the headers have come, so it is the reading of the body that must be
  // cut short.
  servir({ '/cpopg/search.do': (resposta) => void resposta.write('<b id="numeroProcesso">') });
  await expect(consultar(NUMERO, meios)).rejects.toThrow('(o tribunal não respondeu a tempo)');
  expect(prazo).toHaveBeenCalledWith(30_000);
  // Later tests need the real timeout again.
  prazo.mockRestore();
});

test('a page may have 4 MiB and not a byte more, however it is sent', async () => {
  const limite = 4 * 1024 * 1024;
  let enviados = 0;
  const corrente = (tamanho: number) => async (resposta: ServerResponse) => {
    // Sent in pieces of 64 KiB, 64 of them for `/a`, with no length announced, so the limit has to
    // be kept by counting. The pause lets the server notice a closed connection and stop.
    for (enviados = 0; enviados < tamanho && !resposta.destroyed; enviados += 65_536) {
      resposta.write('a'.repeat(Math.min(65_536, tamanho - enviados)));
      await esperar(0);
    }
    resposta.end();
  };
  // `/c` goes out in a single `end`, for which Node announces the length: one byte over is refused
  // before the body is read. `/b` would be 200 MiB if nobody stopped it.
  servir({ '/a': corrente(limite), '/b': corrente(limite * 50), '/c': html('b'.repeat(limite + 1)) });
  expect(await baixar(`${TJSP}/a`, { aguardarVez })).toHaveLength(limite);
  for (const caminho of ['b', 'c']) {
    await expect(baixar(`${TJSP}/${caminho}`, { aguardarVez })).rejects.toThrow(
      'O tribunal respondeu com dados demais.',
    );
  }
  // `enviados` still holds the count of `/b`, since `/c` doesn't touch it. Some data may be on its
  // way when the download is cancelled, so the bound is 40 MiB rather than 4.
  expect(enviados).toBeLessThan(limite * 10);
});

test.each([
  'http://esaj.tjsp.jus.br/',
  'https://esaj.tjsp.jus.br:8443/',
  'https://ana:1@esaj.tjsp.jus.br/',
  'https://falsojus.br/',
  'https://jus.br.exemplo.com/',
])('%s is no official page', async (endereco) => {
  await expect(baixar(endereco, { aguardarVez })).rejects.toThrow('Este endereço não é de um tribunal');
  // The address is checked before the turn is awaited or anything is sent.
  expect(fontes.recebidos).toEqual([]);
});

test('only courts whose robot is on are asked', async () => {
  // The first has court 19 in segment 8, which is Rio; the second has segment 4, for which no
  // robot exists. “1” is too short to name a court.
  const [rio, federal] = ['10001112220248190001', '10001112220244036100'];
  expect([NUMERO, rio, federal, '1'].map(disponivelPara)).toEqual([true, false, false, false]);
  await expect(consultar(rio, meios)).rejects.toMatchObject({
    semRobo: true,
    message: expect.stringMatching(/^O TJRJ sempre pede verificação/),
  });
  await expect(consultar(federal, meios)).rejects.toMatchObject({
    semRobo: true,
    message: expect.stringMatching(/não lê este tribunal sozinho/),
  });
});

test("Rio's answer is read under any of its names, and without documents", async () => {
  // Mixes the field names that the robot must accept: `dataEvento` and `data`, `descricaoEvento`
  // and `movimento`, subjects as objects and as plain text.
  const dados = {
    numero_processo: '1',
    classe_acao: 'Cível',
    dados_serventia: { nome: '1ª Vara' },
    assuntos: [{ nome: 'Dano' }, 'Juros'],
    personagens: [{ nomePersonagem: 'Ana 123.456.789-09', polo: 'Autor' }, { nome: 'X' }],
    eventos: [
      { dataEvento: '01/02/2024 10:00', descricaoEvento: 'Início' },
      { data: '2024-03-05T10:00', movimento: 'Sentença' },
      { descricao: 'Sem data' },
    ],
  };
  fontes.responder = () => ({ json: { detalhes_primeiro_processo_lista: dados } });
  // Calls `tjrj` directly, because `consultar` refuses Rio's numbers. Arrays must match in length,
  // so the undated event and the second person have to be left out; the events, sent oldest first,
  // come back newest first.
  expect((await tjrj('10001112220248190001', meios)).itens[0]).toMatchObject({
    classe: 'Cível',
    orgao: '1ª Vara',
    assuntos: ['Dano, Juros'],
    partes: ['Ana [documento removido] (Autor)'],
    movimentos: [
      { data: '2024-03-05', nome: 'Sentença' },
      { data: '2024-02-01', nome: 'Início' },
    ],
  });
  fontes.responder = () => ({ json: { mensagem: 'nada' } });
  expect(await tjrj('10001112220248190001', meios)).toMatchObject({
    itens: [],
    detalhe: expect.stringMatching(/não encontrou o processo/),
  });
  // A request for a captcha isn't taken for an unknown lawsuit: it rejects and points to the
  // court's portal.
  fontes.responder = () => ({ json: { erro: 'reCAPTCHA' } });
  await expect(tjrj('10001112220248190001', meios)).rejects.toMatchObject({ manual: { tribunal: 'TJRJ' } });
});
