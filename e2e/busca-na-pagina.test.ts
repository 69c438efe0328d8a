/*
 * Runs the generated search and fill scripts in a browser against small imitation court pages and
 * compares two things: the answer a script returns, and what the page itself noted of clicks, keys
 * and submitted fields. One local server and one screen serve all the cases. A case hands its HTML
 * to mostrar, which stores it for the server and waits for the load; then the script runs in the
 * screen, and feito reads the notes from a data attribute on the root element. A fresh load starts
 * without that attribute, so no case sees the notes of the one before.
 */
import { setTimeout as esperar } from 'node:timers/promises';
import { afterAll, expect, test } from 'vitest';
import { scriptBuscar, scriptPreencher } from '../src/consultation/janela/pagina/busca-na-pagina.js';
import { iniciarNavegadorDosTribunais } from '../src/platform/tribunal/navegador-tribunais.js';
import { criarTelas } from '../src/platform/tribunal/telas.js';
import type { BuscaNoTribunal } from '../src/shared/research/tribunais.js';
import { abrirTribunal, ambienteComNavegador } from '../testing/tribunal.js';

// Small pages with the habits of the courts' own: e-SAJ, eproc, PJe, portals and logins.

const NUMERO = '0801234-05.2026.8.26.0100';
/**
 * The number is expected in parts: 0801234-05.2026 in the first field and 0100 in the foro, while
 * the 8.26 between them reaches only the hidden field, which takes the whole number. The select
 * has no name, so the chosen option never shows among the submitted fields.
 */
const ESAJ = `<form id="formConsulta">
  <select id="cbPesquisa"><option value="NUMPROC">Número do Processo</option><option value="NMPARTE">Nome da parte</option>
  <option value="DOCPARTE">Documento da Parte</option><option value="NMADVOGADO">Nome do Advogado</option>
  <option value="NUMOAB">OAB</option></select>
  <div class="NUMPROC"><input name="numeroDigitoAnoUnificado" id="numeroDigitoAnoUnificado" maxlength="25"><input
  id="foroNumeroUnificado" name="foro" maxlength="4"><input type="hidden" id="nuProcessoUnificadoFormatado" name="inteiro"></div>
  <div class="NMADVOGADO NUMOAB NMPARTE DOCPARTE" hidden><input name="valorConsulta" id="campo"></div>
  <input type="submit" value="Consultar"></form>
  <script>cbPesquisa.onchange = () => document.querySelectorAll('form div').forEach((div) => {
    div.hidden = !div.className.includes(cbPesquisa.value); });</script>`;
/**
 * One label that speaks of the party's name points at the document field, yet a name has to land
 * in txtStrParte. A click on either radio empties the document field, so the kind must be chosen
 * before the value is written. With room for 14 characters, that field takes a CNPJ as bare
 * digits.
 */
const EPROC = `<form><button value="Consultar">Consultar</button>
  <label for="txtNumProcesso">Nº Proce<span>s</span>so:</label><input id="txtNumProcesso" name="numero" maxlength="25">
  <label for="txtCpfCnpj">Nome da Parte (somente pessoa física ou jurídica)</label><label for="txtStrParte">Nome da Parte:</label>
  <input id="txtStrParte" name="parte">
  <input type="radio" id="rdoPessoaFisica" name="rdoTipo" value="CPF" onclick="trocarCpfCnpj()" checked>
  <input type="radio" id="rdoPessoaJuridica" name="rdoTipo" value="CNPJ" onclick="trocarCpfCnpj()">
  <label for="txtCpfCnpj">CPF ou CNPJ (somente números)</label><input id="txtCpfCnpj" name="documento" maxlength="14">
  <label for="txtStrOAB">OAB:</label><input id="txtStrOAB" name="oab"></form>
  <script>trocarCpfCnpj = () => { txtCpfCnpj.value = ''; };</script>`;
/**
 * The Pesquisar button submits inside its own click handler, before the click bubbles up to the
 * window, so the sent fields are noted ahead of the button's name. The radios have no value
 * attribute and are therefore noted as "on", after the kind that mascaraDocumento notes.
 */
const PJE = `<form><label for="n">Processo</label><input id="n" name="fPP:numProcesso">
  <label>CPF <input type="radio" name="t" checked onclick="mascaraDocumento('documentoParte', 'CPF')">
  CNPJ <input type="radio" name="t" onclick="mascaraDocumento('documentoParte', 'CNPJ')"></label>
  <input id="documentoParte" name="documento"><label for="adv">Nome do advogado</label><input id="adv" name="adv">
  <label for="parte">Nome da Parte</label><input id="parte" name="parte">
  <label for="oab">OAB (000000 A UF)</label><input id="oab" name="numeroOAB"><select name="estadoComboOAB">
  <option value="24">RJ</option><option value="25">SP</option></select>
  <input type="button" value="Limpar"><input type="button" value="Pesquisar" onclick="this.form.requestSubmit()"></form>
  <script>mascaraDocumento = (campo, tipo) => { document.getElementById(campo).value = ''; anotar(tipo); };</script>`;
/**
 * Two fields here ask for a CPF or CNPJ, but one stands beside a password and the other belongs to
 * first access. The expected answer is a login, with nothing clicked or sent.
 */
const LOGIN = `<div><ul role="tablist"><li role="tab"><a href="#cpf">CPF/CNPJ</a></li></ul><form>
  <label for="u">CPF/CNPJ:</label><input id="u" name="username"><input type="password" name="senha"><input type="submit" value="Entrar"></form>
  <form>Primeiro acesso: <input name="nuCpfCnpj"><input type="button" value="Iniciar"></form></div>`;
const LISTA = `<table><tr><td>1</td><td>${NUMERO}</td><td><a href="#" title="Imprimir">P</a><a href="#lupa" title="Detalhes">D</a></td></tr></table>`;
/**
 * Both choices carry the number, the second with (1) behind it; the plain one is to be picked
 * before Selecionar is pressed.
 */
const ESCOLHA = `${ESAJ}<div><input type="radio" name="p" value="recurso"><div><em>${NUMERO}</em></div></div>
  <div><input type="radio" name="p" value="incidente"><div>${NUMERO} (1)</div></div><input type="button" value="Selecionar">`;
const PORTAL = '<nav><a href="#noticias">Notícias</a> <a href="#consulta">Consulta Processual</a></nav>';
const CAPTCHA = '<div class="g-recaptcha">Confirme</div>';
const SELO = '<div class="grecaptcha-badge"><iframe src="/recaptcha/anchor"></iframe></div>';

/** Notes what is clicked and what is sent; nothing leads away. */
const ANOTAR = `<script>
  anotar = (texto) => { document.documentElement.dataset.feito = [document.documentElement.dataset.feito, texto].filter(Boolean).join('; '); };
  addEventListener('click', ({ target }) => anotar(target.getAttribute('href') ?? (target.value || target.textContent)));
  addEventListener('keydown', ({ key }) => anotar(key));
  addEventListener('submit', (evento) => {
    evento.preventDefault();
    anotar([...new FormData(evento.target)].filter(([, valor]) => valor).map((par) => par.join('=')).join('&'));
  });</script>`;

let pagina = '';
/**
 * The handler reads pagina when the request comes in, so it must be set before the load starts.
 * Paths other than the root, such as the badge's iframe, get an empty body. ANOTAR goes in front
 * because the page's own handlers may call anotar.
 */
const tribunal = await abrirTribunal((pedido, resposta) => {
  const corpo = pedido.url === '/' ? `<!doctype html><body>${ANOTAR}${pagina}` : '';
  resposta.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(corpo);
});
/**
 * Without these two variables a Linux browser finds no display of the desktop to open on.
 */
const { DISPLAY: _tela, WAYLAND_DISPLAY: _outra, ...ambiente } = ambienteComNavegador(tribunal.argumentos);
const telas = criarTelas(() => iniciarNavegadorDosTribunais(ambiente));
/**
 * The screen gets its callbacks once, but aoCarregar looks this variable up at each load, which
 * lets mostrar put a new resolver here for every page.
 */
let carregou = () => {};
const tela = await telas.abrir({
  aoNavegar() {},
  aoCarregar: () => carregou(),
  aoFalhar() {},
  aoFechar() {},
  aoAparecer() {},
});
afterAll(async () => {
  await telas.encerrar();
  tribunal.fechar();
});

async function mostrar(html: string): Promise<void> {
  pagina = html;
  // The resolver is in place before the load begins; set afterwards, it could miss the event and
  // the wait would not end.
  const pronta = new Promise<void>((cumprir) => {
    carregou = cumprir;
  });
  tela.carregar('https://consulta.tribunal.jus.br/');
  await pronta;
}

/** What the page has noted, once the clicks that wait for the answer have come. */
async function feito(): Promise<unknown> {
  // Where nothing should be noted, the first look already satisfies the poll. This pause gives a
  // late click the time to show up and fail the test.
  await esperar(80);
  return tela.executar('document.documentElement.dataset.feito', 60_000);
}

const CNPJ = '11.222.333/0001-81';
const enviado = { acao: 'enviado' };

// The columns are the case, the page, the kind of search, the value, the script's answer and the
// page's notes in order, joined by semicolons. Undefined as the last means that no click, key or
// submit was noted: for the OAB search in e-SAJ this call only switches the select.
test.each<[string, string, BuscaNoTribunal, string, object, string | undefined]>([
  [
    'e-SAJ, número',
    ESAJ,
    'numero',
    NUMERO,
    enviado,
    `Consultar; numeroDigitoAnoUnificado=0801234-05.2026&foro=0100&inteiro=${NUMERO}`,
  ],
  ['e-SAJ, OAB', ESAJ, 'oab', '123456/SP', { acao: 'modo', detalhe: 'opção OAB' }, undefined],
  ['eproc, número', EPROC, 'numero', NUMERO, enviado, `Consultar; numero=${NUMERO}&rdoTipo=CPF`],
  ['eproc, nome', EPROC, 'nome', 'Maria da Silva', enviado, 'Consultar; parte=Maria da Silva&rdoTipo=CPF'],
  ['eproc, CNPJ', EPROC, 'documento', CNPJ, enviado, 'CNPJ; Consultar; rdoTipo=CNPJ&documento=11222333000181'],
  ['PJe, CNPJ', PJE, 'documento', CNPJ, enviado, `CNPJ; on; t=on&documento=${CNPJ}&estadoComboOAB=24; Pesquisar`],
  ['PJe, nome', PJE, 'nome', 'Maria da Silva', enviado, 't=on&parte=Maria da Silva&estadoComboOAB=24; Pesquisar'],
  ['PJe, OAB', PJE, 'oab', '123456/SP', enviado, 't=on&numeroOAB=123456&estadoComboOAB=25; Pesquisar'],
  ['login', LOGIN, 'documento', '111.444.777-35', { acao: 'login' }, undefined],
  ['verificação', `${PJE}${CAPTCHA}`, 'numero', NUMERO, { acao: 'verificacao' }, undefined],
  ['selo', `${EPROC}${SELO}`, 'numero', NUMERO, enviado, `Consultar; numero=${NUMERO}&rdoTipo=CPF`],
  ['portal', PORTAL, 'numero', NUMERO, { acao: 'navegou', detalhe: 'Consulta Processual' }, '#consulta'],
  ['sem formulário', '<p>Processo: <input id="numProcesso"></p>', 'numero', NUMERO, enviado, 'Enter'],
])('%s', async (_caso, html, tipo, valor, resposta, registrado) => {
  await mostrar(html);
  expect(await tela.executar(scriptBuscar(tipo, valor), 60_000)).toEqual(resposta);
  await expect.poll(feito).toBe(registrado);
});

// The last case differs from the wanted number in its sequence and check digits, so its link must
// stay untouched and the answer is "nada".
test.each([
  ['link', `<a href="#abrir">${NUMERO}</a>`, '#abrir'],
  ['imagem ao lado do número', LISTA, '#lupa'],
  ['escolha entre recursos', ESCOLHA, 'recurso; Selecionar'],
  ['outro processo', '<a href="#outro">0801235-90.2026.8.26.0100</a>', undefined],
])('the lawsuit is opened: %s', async (_caso, html, registrado) => {
  await mostrar(html);
  const opcoes = { numeroProcesso: NUMERO, soAbrir: true };
  expect(await tela.executar(scriptBuscar('numero', NUMERO, opcoes), 60_000)).toEqual({
    acao: registrado ? 'abriu_processo' : 'nada',
  });
  await expect.poll(feito).toBe(registrado);
});

test('for the lawyer the field is filled once, and nothing is sent', async () => {
  await mostrar(PJE);
  const preencher = () => tela.executar(scriptPreencher('nome', 'Maria da Silva'), 60_000);
  expect(await preencher()).toEqual({ preenchido: true, campo: 'parte' });
  // The same script runs again on the page it has just filled, and must report the value as
  // already there instead of writing it twice.
  expect(await preencher()).toEqual({ preenchido: false, jaTinha: true });
  expect(await feito()).toBeUndefined();
});

test('after a way to the search, a login is the court’s answer', async () => {
  // The page also has the portal's link, which the first table expects to be followed; jaNavegou
  // rules out a second such step, so the login beside it becomes the answer.
  await mostrar(`${PORTAL}${LOGIN}`);
  expect(await tela.executar(scriptBuscar('numero', NUMERO, { jaNavegou: true }), 60_000)).toEqual({ acao: 'login' });
});
