/*
 * Serves small imitations of court pages from this process, opens them in a real Chromium and
 * checks what the reading code makes of them. The server looks a page up in PAGINAS by the
 * requested address, abrir loads it and hands back a function that runs scripts in it, and the
 * reading tests pass that function to capturar, whose result lerProcesso turns into items and
 * warnings. Detection runs on its own through detectar. One browser and one server serve all
 * tests, and both must be up before abrir is called.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Browser, chromium } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Avaliar, capturar } from '../src/consultation/leitura/captura.js';
import { lerProcesso } from '../src/consultation/leitura/escolher-leitor.js';
import { type Deteccao, SCRIPT_DETECCAO } from '../src/consultation/leitura/scripts.js';
import { localizarNavegador } from '../src/platform/localizar-navegador.js';

const NUMERO = '5000111-22.2024.4.03.6100';

/**
 * The day counts down from 09 row by row, so the newest act comes first and more than nine acts
 * would give no real date. The total says 5 however many rows are passed, which lets a page show
 * fewer than it claims.
 */
const movimentos = (...atos: string[]) =>
  `<table id="f:eventos"><thead><tr><th>Movimento</th><th>Documento</th></tr></thead><tbody>${atos
    .map((ato, ordem) => `<tr><td>0${9 - ordem}/07/2025 10:24:53 - ${ato}</td><td></td></tr>`)
    .join('')}</tbody></table><span>5 resultados encontrados</span>`;
const painel = (pagina: number, ...atos: string[]) => `<div class="rich-panel" id="f:painel">
  <div class="rich-panel-header">Movimentações do Processo</div><div>${movimentos(...atos)}
  <i class="rich-inslider-right-num">3</i><input class="rich-inslider-field" value="${pagina}" onchange="virar(this.value)"></div></div>`;

/**
 * Keys include the query, since the server compares the whole requested address. In '/pje' the
 * hidden number becomes 5000911-22.2024.4.03.6100, as replace changes the first 1 alone. Its
 * second panel repeats the row '08/07/2025 10:24:53 - Juntada' of the first, so merging equal rows
 * would give 4 movements instead of 5.
 */
const PAGINAS: Readonly<Record<string, string>> = {
  '/pje': `<style>.menu { display: none } strong { display: block }</style><div class="menu">Segredo ${NUMERO.replace('1', '9')}</div>
    <strong>Classe</strong><strong>Comum</strong><p>Processo: ${NUMERO}</p>${painel(1, 'Baixa', 'Juntada')}
    <input type="password" style="opacity: 1; position: absolute; width: 0; height: 0; border: 0; padding: 0">
    <script>
      // A page may change what its own scripts find; the reading doesn't notice.
      Array.prototype.map = () => { throw new Error('hostil') };
      JSON.stringify = () => 'hostil';
      const paginas = { 2: ${JSON.stringify(painel(2, 'Conclusos', 'Juntada'))}, 3: ${JSON.stringify(painel(3, 'Distribuído'))} };
      const virar = (pagina) => setTimeout(() => { document.getElementById('f:painel').outerHTML = paginas[pagina] }, 200);
    </script>`,
  '/eproc': `<p>Nº do Processo: ${NUMERO}</p>${movimentos('Baixa')}
    <a href="/eproc?eventos=true">Clique aqui para listar todos os eventos</a>`,
  '/eproc?eventos=true': `<p>Nº do Processo: ${NUMERO}</p>${movimentos('Baixa', 'Conclusão', 'Citação', 'Juntada', 'Início')}`,
  '/busca': `<label>Processo <input name="numProcesso"></label><iframe src="/recaptcha/api2/anchor"></iframe>
    <div class="grecaptcha-badge"><iframe src="/recaptcha/api2/anchor"></iframe></div>`,
  '/selo':
    '<label>Processo <input></label><div class="grecaptcha-badge"><iframe src="/recaptcha/api2/anchor"></iframe></div>',
  '/lista': `<table id="f:processosTable"><tbody></tbody></table><button onclick="buscar()">Pesquisar</button><script>
      const buscar = () => { document.querySelector('table').outerHTML = '<table id="f:processosTable"><tbody></tbody></table>' };
    </script>`,
};

let navegador: Browser;
const servidor = createServer((pedido, resposta) => {
  const pagina = PAGINAS[pedido.url ?? ''];
  // Header and bytes have to agree on the encoding, or accented letters arrive garbled. An address
  // without a page, such as that of the verification frames, gets an empty 404.
  resposta.writeHead(pagina ? 200 : 404, { 'content-type': 'text/html; charset=iso-8859-1' });
  resposta.end(Buffer.from(pagina ?? '', 'latin1'));
});

beforeAll(async () => {
  // Port 0 lets the system pick a free one; abrir reads it back from the server.
  await new Promise<void>((pronto) => servidor.listen(0, '127.0.0.1', pronto));
  // Chromium doesn't start with its sandbox as root. Where getuid doesn't exist, as on Windows,
  // nothing is added.
  const semCaixa = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  navegador = await chromium.launch({ executablePath: localizarNavegador(), args: semCaixa });
});
afterAll(async () => {
  // Still undefined if the launch failed. The browser goes first, as its open connections could
  // keep the server from closing.
  await navegador?.close();
  servidor.close();
});

/** Opens a page and runs scripts in it as the court window does: in a world that the page's own scripts can't reach. */
async function abrir(caminho: string) {
  const pagina = await navegador.newPage();
  await pagina.goto(`http://127.0.0.1:${(servidor.address() as AddressInfo).port}${caminho}`);
  const sessao = await pagina.context().newCDPSession(pagina);
  const { frameTree } = await sessao.send('Page.getFrameTree');
  // This world shares the document with the page but has globals of its own, so the replaced
  // Array.prototype.map doesn't reach it. It lasts as long as the document: after a navigation the
  // context id is void.
  const mundo = await sessao.send('Page.createIsolatedWorld', { frameId: frameTree.frame.id, worldName: 'leitura' });
  const avaliar: Avaliar = async (expression) => {
    const { result, exceptionDetails } = await sessao.send('Runtime.evaluate', {
      expression,
      contextId: mundo.executionContextId,
      returnByValue: true,
      awaitPromise: true,
    });
    // A script that throws doesn't make send reject. The error comes back as data and has to be
    // thrown here.
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
    return result.value;
  };
  return { pagina, avaliar, detectar: () => avaliar(SCRIPT_DETECCAO) as Promise<Deteccao> };
}

test('a lawsuit whose court shows its movements page by page is read whole, as a person sees it', async () => {
  const { avaliar, detectar } = await abrir('/pje');
  // The other number, in the hidden menu, isn't counted, and a password field without size makes
  // no login page.
  expect(await detectar()).toMatchObject({ numero: NUMERO, numeros: 1, processo: true, login: false, captcha: false });
  const { itens, avisos } = lerProcesso(NUMERO, await capturar(avaliar), { identificar: () => null });
  // Two rows, two and one make 5, although each turn of the page replaces the whole panel 200 ms
  // later.
  expect(itens[0]).toMatchObject({ classe: 'Comum', quantidadeMovimentos: 5 });
  expect(avisos.join()).not.toContain('não lidas');
});

test('a court that lists all events on a page of its own is asked for it', async () => {
  const { pagina, avaliar } = await abrir('/eproc');
  const { itens } = lerProcesso(NUMERO, await capturar(avaliar), { identificar: () => null });
  expect(itens[0]?.movimentos?.map(({ nome }) => nome)).toEqual(['Baixa', 'Conclusão', 'Citação', 'Juntada', 'Início']);
  expect(pagina.url()).toMatch(/\/eproc$/);
});

test('a verification counts when a person has to answer it', async () => {
  // Both pages carry the badge, but '/busca' has a frame outside it as well.
  expect(await (await abrir('/busca')).detectar()).toMatchObject({ captcha: true, processo: false });
  expect(await (await abrir('/selo')).detectar()).toMatchObject({ captcha: false });
});

test('an empty list means nothing found once the court has answered with it', async () => {
  const { pagina, detectar } = await abrir('/lista');
  expect(await detectar()).toMatchObject({ semResultados: false });
  await pagina.click('button');
  // The press puts in a table with the same markup as the first, so the markup alone can't tell
  // the two apart. The answer has to hold when asked for again.
  expect(await detectar()).toMatchObject({ semResultados: true });
  expect(await detectar()).toMatchObject({ semResultados: true });
});
