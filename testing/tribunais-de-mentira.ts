import type { IncomingMessage, ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';

// Courts of this computer's own, with the ways of the real ones: an AJAX list, a picture to type, pages of movements and
// of lawsuits, a consultation inside a frame, questions that come too fast.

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
  /** A refusal comes with an empty list, as "nothing found" does. */
  recusa: `<dl class="rich-messages"><dt><span class="rich-messages-label">Erro inesperado, por favor tente novamente.</span></dt></dl>
    <table id="fPP:processosTable"><tbody></tbody></table>`,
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

/** Rio: the whole consultation stands in a frame of another of the court's hosts, which comes late. */
const RIO = {
  topo: `<title>TJRJ</title><nav><a href="#noticias">Notícias</a></nav><script>setTimeout(() => {
    document.body.insertAdjacentHTML('beforeend',
      '<iframe id="mainframe" src="https://www4.tjrj.jus.br/quadro" style="width:100%;height:800px;border:0"></iframe>');
    }, 900)</script>`,
  busca: `<form action="/resultado"><label for="n">Número do processo</label><input id="n" name="numeroProcesso" maxlength="15">
    <input id="inputSufixoUnica3" name="fim" maxlength="4"><button id="botaoPesquisarProcesso">Pesquisar</button></form>`,
  detalhe: (numero: string) =>
    `<h1>Processo ${numero}</h1>${partes}<h2>Movimentações</h2><table>${linhas(1, 4)}</table>`,
  noPje: `<p>Este é um processo do PJe, clique em Acessar PJe</p>
    <a href="https://pje.tjrj.jus.br/busca" target="_blank">Acessar PJe</a>`,
};

/** e-SAJ lists 25 lawsuits a page and takes two questions within a second and a half for an attack. */
const daLista = (ordem: number) => `${String(ordem).padStart(7, '0')}-11.2026.8.02.0001`;
let ultimaPergunta = 0;
function responderEsaj(campos: URLSearchParams): string {
  const agora = performance.now();
  const cedo = agora - ultimaPergunta < 1500;
  ultimaPergunta = agora;
  const formulario = '<form><input name="numeroDigitoAnoUnificado"><input type="submit" value="Consultar"></form>';
  if (cedo) return `<p>Foram identificadas multiplas consultas simultâneas</p>${formulario}`;
  const procurado = campos.get('numeroDigitoAnoUnificado') ?? campos.get('dadosConsulta.valorConsulta') ?? '';
  if (procurado.startsWith('0000404')) return `<li>Não existem informações disponíveis.</li>${formulario}`;
  if (procurado.startsWith('0000500')) return `<li>Tente novamente mais tarde.</li>${formulario}`;
  if (procurado.startsWith('0000007')) {
    return `<p>Este processo está em segredo de justiça</p><input type="password" id="senhaProcesso">`;
  }
  if (procurado.endsWith('AL')) return `<li>Não existem informações disponíveis.</li>${formulario}`;
  const pagina = Number(campos.get('paginaConsulta') ?? 1);
  const total = /^\d+$/.test(procurado) ? 2 : 130;
  const [de, ate] = [pagina * 25 - 24, Math.min(pagina * 25, total)];
  const itens = Array.from({ length: ate - de + 1 }, (_, indice) => {
    const href = `/cpopg/show.do?processo.codigo=${de + indice}`;
    return `<li><a class="linkProcesso" href="${href}">${daLista(de + indice)}</a> Inventário</li>`;
  });
  const outra = ate < total ? `<a href="/cpopg/trocarPagina.do?paginaConsulta=${pagina + 1}">${pagina + 1}</a>` : '';
  return `${total} Processos encontrados<a class="paginaAtual">${pagina}</a>${outra}<ul id="listagemDeProcessos">${itens.join('')}</ul>`;
}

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
    if (numero.startsWith('0000500')) return enviar(PJE.recusa);
    if (pathname === '/pje/lista') return enviar(numero ? PJE.lista(numero) : PJE.lista(...DE_MARTA));
    if (pathname === '/pje/detalhe') return enviar(PJE.detalhe(numero));
    if (pathname === '/pje/movimentos') return enviar(PJE.movimentos(Number(searchParams.get('pagina'))));
    return enviar(PJE.busca);
  }
  if (hostname.startsWith('eproc')) {
    if (pedido.method !== 'POST') return enviar(EPROC.busca());
    const campos = new URLSearchParams(await text(pedido));
    const procurado = campos.get('txtNumProcesso') ?? '';
    if (campos.get('txtInfraCaptcha') !== 'AB12') return enviar(EPROC.busca('Código inválido'));
    if (procurado.startsWith('0000405'))
      return enviar('<h1>Consulta Processual</h1><p>Nenhum registro encontrado.</p>');
    // What it doesn't have, it mostly answers without a word.
    return enviar(procurado.startsWith('0000404') ? EPROC.busca() : EPROC.detalhe(procurado));
  }
  if (hostname.startsWith('projudi')) return enviar(HOSTIL);
  if (hostname === 'www3.tjrj.jus.br') return enviar(RIO.topo);
  if (hostname === 'www4.tjrj.jus.br') {
    const procurado = searchParams.get('numeroProcesso');
    if (!procurado) return enviar(RIO.busca);
    return enviar(procurado.startsWith('08') ? RIO.noPje : RIO.detalhe(`${procurado}.8.19.${searchParams.get('fim')}`));
  }
  if (hostname === 'www2.tjal.jus.br' && pathname.endsWith('.do')) return enviar(responderEsaj(searchParams));
  return enviar(ESAJ_LOGIN);
}
