import type { IncomingMessage, ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';

// Courts of this computer's own, with the ways of the real ones: an AJAX list, a picture to type, pages of movements.

const linha = (numero: number) =>
  `<tr><td>${String(28 - (numero % 28)).padStart(2, '0')}/03/2027</td><td>Movimento ${numero}</td></tr>`;
const linhas = (de: number, ate: number) =>
  Array.from({ length: ate - de + 1 }, (_, indice) => linha(de + indice)).join('');
const partes = `<h2>Partes</h2><table><tr><th>Polo ativo</th></tr><tr><td>MARIA DA SILVA (AUTOR)</td></tr></table>`;

/** What every PJe finds for a person. */
export const DE_MARTA = ['5000123-13.2026.4.03.6100', '5000124-95.2026.4.03.6100'];

/** PJe: the search changes the page's own list, the lawsuit opens in a new window and shows its movements by 15. */
const PJE = {
  busca: `<title>Consulta pública</title><form id="fPP" onsubmit="return false"><label for="n">Processo</label>
    <input id="n" name="fPP:numProcesso">
    <label for="cpf">CPF</label><input id="cpf" name="documentoParte"><input type="button" value="Pesquisar" onclick="pesquisar()">
    <div id="lista"><table id="fPP:processosTable"><thead><tr><th>Processo</th><th>Última movimentação</th></tr></thead><tbody></tbody></table></div></form>
    <script>async function pesquisar() {
      const resposta = await fetch('/pje/lista?' + new URLSearchParams({ numero: n.value, cpf: cpf.value }));
      lista.innerHTML = await resposta.text();
    }</script>`,
  lista: (
    ...numeros: string[]
  ) => `<table id="fPP:processosTable"><thead><tr><th>Processo</th><th>Última movimentação</th></tr></thead>
    <tbody>${numeros
      .map(
        (
          numero,
        ) => `<tr><td><a href="#" onclick="window.open('/pje/detalhe?numero=${numero}', 'PopUp'); return false">PJEC ${numero}</a>
    MARIA DA SILVA X BANCO</td><td>Movimento 1 (28/03/2027 10:00:00)</td></tr>`,
      )
      .join('')}</tbody></table>`,
  detalhe: (numero: string) => `<h1>Processo ${numero}</h1>${partes}
    <div class="rich-panel" id="movimentos">${PJE.movimentos(1)}</div>
    <script>addEventListener('change', async ({ target }) => {
      const resposta = await fetch('/pje/movimentos?pagina=' + target.value);
      movimentos.innerHTML = await resposta.text();
    })</script>`,
  movimentos: (pagina: number) => `<div class="rich-panel-header">Movimentações do Processo</div>
    <table><tbody>${linhas(pagina * 15 - 14, Math.min(pagina * 15, 20))}</tbody></table><span>20 resultados encontrados</span>
    <table><tr><td class="rich-inslider-left-num">1</td><td class="rich-inslider-right-num">2</td></tr></table>
    <input class="rich-inslider-field" value="${pagina}">`,
};

/** eproc: nothing goes without the text of a picture. */
const EPROC = {
  busca: (erro = '') => `<title>eproc</title><h1>Consulta Processual</h1>${erro && `<script>alert('${erro}')</script>`}
    <form method="post" action="/eproc/resultado"><label for="p">Nº Processo:</label><input id="p" name="txtNumProcesso">
    <img id="imgCaptcha" alt="" src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" width="90" height="30"><label for="c">Código da imagem</label><input id="c" name="txtInfraCaptcha">
    <button>Consultar</button></form>`,
  detalhe: (
    numero: string,
  ) => `<h1>Detalhes do Processo</h1><p>Nº do processo <a href="/eproc/outro">${numero}</a></p>${partes}
    <table><tr><th>Data</th><th>Eventos</th></tr>${linhas(1, 3)}</table>`,
};

const ESAJ_LOGIN = `<h1>Entrar com identificação</h1><form><label for="u">CPF/CNPJ:</label><input id="u" name="username">
  <input type="password" name="password"><input type="submit" value="Entrar"></form>`;

const HOSTIL = `<h1>Consulta Processual</h1><script>
  Object.defineProperty(HTMLInputElement.prototype, 'value', { get: () => 'x', set() {} });
  setInterval(() => { alert('Atenção'); window.open('https://exemplo.com'); document.title = 'x'.repeat(1e6); }, 50);
  addEventListener('beforeunload', (evento) => evento.preventDefault());</script>`;

/** Answers for every court at once, by the address that the browser asks. */
export async function responderTribunais(pedido: IncomingMessage, resposta: ServerResponse): Promise<void> {
  const { pathname, searchParams, hostname } = new URL(pedido.url ?? '/', `https://${pedido.headers.host}`);
  const numero = searchParams.get('numero') ?? '';
  const enviar = (html: string) => {
    resposta.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(`<!doctype html>${html}`);
  };
  if (hostname.startsWith('pje')) {
    if (pathname === '/pje/lista') return enviar(numero ? PJE.lista(numero) : PJE.lista(...DE_MARTA));
    if (pathname === '/pje/detalhe') return enviar(PJE.detalhe(numero));
    if (pathname === '/pje/movimentos') return enviar(PJE.movimentos(Number(searchParams.get('pagina'))));
    return enviar(PJE.busca);
  }
  if (hostname.startsWith('eproc')) {
    if (pedido.method !== 'POST') return enviar(EPROC.busca());
    const campos = new URLSearchParams(await text(pedido));
    return enviar(
      campos.get('txtInfraCaptcha') === 'AB12'
        ? EPROC.detalhe(campos.get('txtNumProcesso') ?? '')
        : EPROC.busca('Código inválido'),
    );
  }
  if (hostname.startsWith('projudi')) return enviar(HOSTIL);
  return enviar(ESAJ_LOGIN);
}
