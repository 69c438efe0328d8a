import {
  ELEMENTOS_DE_VERIFICACAO,
  FRASES_DE_VERIFICACAO,
  MENSAGEM_DO_TRIBUNAL,
  NADA_NA_MENSAGEM,
  OUTRO_SISTEMA,
  RECUSA,
  SEM_RESULTADOS,
  SENHA_DO_PROCESSO,
  SITE_PARADO,
} from './frases.js';
import { MARCA_DE_BLOCO } from './texto.js';

/**
 * What runs inside a court's page, as text: each function may use nothing from outside its own body. These are the
 * few things that they need of a browser, whose types the core is compiled without.
 */
interface Elemento {
  readonly id: string;
  readonly title: string;
  readonly href: string;
  readonly innerText: string;
  readonly outerHTML: string;
  textContent: string;
  value: string;
  closest(seletor: string): Elemento | null;
  querySelector(seletor: string): Elemento | null;
  querySelectorAll(seletor: string): Iterable<Elemento>;
  getElementsByTagName(nome: string): Iterable<Elemento>;
  getClientRects(): Iterable<{ width: number; height: number }>;
  toggleAttribute(nome: string, ligado: boolean): void;
  removeAttribute(nome: string): void;
  dispatchEvent(evento: Event): void;
}
interface Pagina {
  querySelector(seletor: string): Elemento | null;
  querySelectorAll(seletor: string): Iterable<Elemento>;
}
declare const document: Pagina & {
  readonly title: string;
  readonly characterSet: string;
  readonly body: Elemento | null;
  readonly documentElement: Elemento;
  readonly implementation: {
    createHTMLDocument(titulo: string): { importNode(no: Elemento, inteiro: boolean): Elemento };
  };
  getElementById(id: string): Elemento | null;
};
declare const DOMParser: new () => { parseFromString(html: string, tipo: 'text/html'): Pagina };
declare const location: { readonly href: string; readonly origin: string; readonly pathname: string };
declare const performance: {
  readonly timeOrigin: number;
  getEntriesByType(tipo: 'navigation'): readonly { responseStatus: number }[];
};
declare const KeyboardEvent: new (tipo: string, opcoes: object) => Event;
declare const getComputedStyle: (elemento: Elemento) => { display: string; visibility: string };

/** What a court's page is, as far as the search needs to know before its next step. */
export interface Deteccao {
  /** PJe's public list already shows a lawsuit with its last movement. */
  resumoPje: boolean;
  /** The first lawsuit number of the screen, formatted, or empty. */
  numero: string;
  /** A lawsuit with its movements is open. */
  processo: boolean;
  /** How many different lawsuit numbers the screen shows. */
  numeros: number;
  /** Up to 30 numbers that can be clicked, as digits. */
  links: string[];
  esaj: boolean;
  /** A person must prove to be one. */
  captcha: boolean;
  login: boolean;
  /** The court refuses the search, or the lawsuit asks for its own password. */
  recusou: boolean;
  /** The lawsuit runs in another system of the court, to which the page leads. */
  outroSistema: boolean;
  url: string;
  /** The court answered that it found nothing. */
  semResultados: boolean;
  /** When this document came: another one has another time. */
  desde: number;
}

function detectar(
  nadaEncontrado: string,
  verificacoes: string,
  pedidoDeVerificacao: string,
  recusa: string,
  senhaDoProcesso: string,
  outroSistema: string,
  siteParado: string,
  mensagens: string,
  nadaNaMensagem: string,
): Deteccao {
  const CNJ = /\d{7}-\d{2}\.\d{4}\.\d\.\d{2}\.\d{4}/g;
  // biome-ignore lint/performance/useDomNodeTextContent: a page's text holds much that it doesn't show
  const mostrado = ({ innerText }: Elemento) => innerText;
  const texto = document.body ? mostrado(document.body) : '';
  const todos = (seletor: string) => [...document.querySelectorAll(seletor)];
  const visivel = (elemento: Elemento) => {
    const { display, visibility } = getComputedStyle(elemento);
    if (display === 'none' || visibility !== 'visible') return false;
    return [...elemento.getClientRects()].some(({ width, height }) => width > 0 && height > 0);
  };

  // An incident's own page has no field for its number: it stands in the title.
  const doEsaj = document.getElementById('numeroProcesso') ?? document.querySelector('.unj-entity-header .unj-larger');
  const numero = (doEsaj ? doEsaj.textContent : texto.slice(0, 6000)).match(CNJ)?.[0] ?? '';
  const comMovimentos =
    document.querySelector('#tabelaUltimasMovimentacoes, #tabelaTodasMovimentacoes') !== null ||
    /movimenta[çc][õo]es|eventos|andamentos|linha do tempo/i.test(texto);

  // Some courts answer with nothing but an empty list in place of the one that stood there before the search.
  const lista = document.querySelector('table[id$="processosTable"]');
  const memoria = globalThis as unknown as { listaInicial?: Elemento | null; respondeuVazio?: boolean };
  memoria.listaInicial ??= lista;
  const respondeuVazio =
    lista !== null &&
    lista !== memoria.listaInicial &&
    !lista.querySelector('tbody tr') &&
    !todos('[id$="status.start"], #modalStatusContainer').some(visivel);
  memoria.respondeuVazio = respondeuVazio;
  // Where it says why, that is its answer: a refusal comes with an empty list too.
  const mensagem = todos(mensagens)
    .filter(visivel)
    .map((caixa) => mostrado(caixa).trim())
    .join(' ')
    .trim();
  const semResultados = mensagem
    ? new RegExp(nadaNaMensagem, 'i').test(mensagem)
    : respondeuVazio || new RegExp(nadaEncontrado, 'i').test(texto);

  const pedeVerificacao =
    todos(verificacoes).some(visivel) || new RegExp(pedidoDeVerificacao, 'i').test(texto.slice(0, 4000));

  const links = new Set<string>();
  const guardar = (trecho: string) => {
    for (const achado of trecho.match(CNJ) ?? []) links.add(achado.replace(/\D/g, ''));
  };
  for (const link of todos('a')) {
    if (link.textContent.length <= 80 && visivel(link)) guardar(link.textContent);
  }
  const OUTRO_FIM = /imprimir|download|pdf|copiar|autos|peticion|login|entrar|certid|senha/i;
  for (const linha of todos('tr, li, [role="row"]')) {
    if (!linha.textContent.match(CNJ) || mostrado(linha).length > 600 || !visivel(linha)) continue;
    const botoes = [...linha.querySelectorAll('a[href], button, [onclick]')];
    if (botoes.some((botao) => visivel(botao) && !OUTRO_FIM.test(`${botao.textContent} ${botao.title}`))) {
      guardar(mostrado(linha));
    }
  }

  const numeros = new Set(texto.match(CNJ)).size;
  const parado =
    performance.getEntriesByType('navigation').some(({ responseStatus }) => responseStatus >= 500) ||
    (new RegExp(siteParado, 'i').test(texto) && !todos('input:not([type="hidden"]), select, iframe').some(visivel));
  const recusada = (mensagem !== '' && !semResultados) || new RegExp(recusa, 'i').test(texto);
  return {
    resumoPje: lista !== null && /última movimentação/i.test(texto) && numeros > 0,
    numero,
    processo: numero !== '' && comMovimentos,
    numeros,
    links: [...links].slice(0, 30),
    esaj: doEsaj !== null,
    // Beside its answer a court already shows the verification of the next search.
    captcha: pedeVerificacao && !semResultados,
    login: todos(`input[type="password"]:not(${senhaDoProcesso})`).some(visivel),
    recusou: todos(senhaDoProcesso).some(visivel) || (numeros === 0 && (parado || recusada)),
    outroSistema: new RegExp(outroSistema, 'i').test(texto),
    url: location.href.slice(0, 300),
    semResultados,
    desde: performance.timeOrigin,
  };
}

/** One look at a page: its markup as it stood, without scripts and typed values. */
export interface Fotografia {
  url: string;
  titulo: string;
  html: string;
  /** The court has answered a search with an empty list, and may not say so in words. */
  respondeuVazio?: boolean;
  /** With which HTTP status the page came, where that is known. */
  status?: number;
}

/** What isn't shown gets the mark `hidden`, so that the core sees the page as a person does. */
function fotografar(marcaDeBloco: string, limite: number): Fotografia {
  const memoria = globalThis as { listagem?: unknown; respondeuVazio?: boolean };
  // Further pages are asked for from here on.
  memoria.listagem = undefined;
  // A copy in the page's own document would load its pictures once more.
  const copia = document.implementation.createHTMLDocument('').importNode(document.documentElement, true);
  const originais = [...document.documentElement.getElementsByTagName('*')];
  let posicao = 0;
  for (const elemento of [...copia.getElementsByTagName('*')]) {
    const original = originais[posicao++];
    if (!original) break;
    const { display, visibility } = getComputedStyle(original);
    elemento.toggleAttribute('hidden', display === 'none' || visibility !== 'visible');
    if (!/^(?:inline|none|contents)/.test(display)) elemento.toggleAttribute(marcaDeBloco, true);
    elemento.removeAttribute('value');
  }
  for (const elemento of [...copia.querySelectorAll('script, style, noscript, svg')]) elemento.textContent = '';
  return {
    url: location.href.slice(0, 600),
    titulo: document.title.slice(0, 200),
    html: copia.outerHTML.slice(0, limite),
    respondeuVazio: memoria.respondeuVazio === true,
    status: performance.getEntriesByType('navigation')[0]?.responseStatus,
  };
}

/** More of a list that the court shows only in part. */
export interface Continuacao {
  html: string;
  /** The whole lawsuit once more, this time with all movements; or another page of movements, or of lawsuits. */
  de: 'inteiro' | 'movimentos' | 'processos';
}

/** Asks the court for what its page keeps back; null when there is no more. */
async function continuar(limite: number): Promise<Continuacao | null> {
  const pausa = (ms: number) => new Promise((cumprir) => setTimeout(cumprir, ms));
  const baixar = async (endereco: string): Promise<string> => {
    const resposta = await fetch(endereco);
    if (!resposta.ok) return '';
    return new TextDecoder(document.characterSet).decode(await resposta.arrayBuffer()).slice(0, limite);
  };

  // e-SAJ lists 25 lawsuits a page.
  const memoria = globalThis as unknown as { listagem?: Pagina };
  const listagem = memoria.listagem ?? document;
  if (listagem.querySelector('#listagemDeProcessos')) {
    const seguinte = Number(listagem.querySelector('.paginaAtual')?.textContent ?? 1) + 1;
    const link = [...listagem.querySelectorAll('a[href]')].find((pagina) => Number(pagina.textContent) === seguinte);
    if (!link) return null;
    // Some pages have no address of their own: a script makes it from that of the whole list.
    const daLista = listagem.querySelector('input[name="action"][value*="paginaConsulta="]')?.value ?? '';
    const endereco = /^http/.test(link.href)
      ? link.href
      : `/${location.pathname.split('/')[1]}${daLista.replace(/(paginaConsulta=)\d*/, `$1${seguinte}`)}`;
    // It refuses questions that come less than a second and a half apart.
    for (const espera of [1600, 2000, 4000]) {
      await pausa(espera);
      const pagina = new DOMParser().parseFromString(await baixar(endereco), 'text/html');
      const lista = pagina.querySelector('#listagemDeProcessos');
      if (!lista) continue;
      memoria.listagem = pagina;
      return { html: lista.outerHTML, de: 'processos' };
    }
    return null;
  }

  const todos = [...document.querySelectorAll('a[href]')].find((link) =>
    /listar todos os eventos/i.test(link.textContent),
  );
  if (todos && new URL(todos.href).origin === location.origin) {
    const html = await baixar(todos.href);
    return html ? { html, de: 'inteiro' } : null;
  }

  const campo = [...document.querySelectorAll('.rich-inslider-field')].find((pagina) =>
    /movimenta/i.test(pagina.closest('.rich-panel')?.querySelector('.rich-panel-header')?.textContent ?? ''),
  );
  const painel = campo?.closest('.rich-panel');
  if (!campo || !painel) return null;
  const proxima = Number(campo.value) + 1;
  if (!(proxima <= Number(painel.querySelector('.rich-inslider-right-num')?.textContent))) return null;
  const linhas = () => document.getElementById(painel.id)?.querySelector('table tbody')?.textContent;
  const antes = linhas();
  campo.value = String(proxima);
  // As a person types the page's number and presses Enter.
  const enter = { key: 'Enter', code: 'Enter', keyCode: 13, bubbles: true };
  campo.dispatchEvent(new Event('input', { bubbles: true }));
  for (const tecla of ['keydown', 'keypress']) campo.dispatchEvent(new KeyboardEvent(tecla, enter));
  for (const evento of ['change', 'blur']) campo.dispatchEvent(new Event(evento, { bubbles: true }));
  for (let espera = 0; espera < 80; espera++) {
    await pausa(100);
    const agora = linhas();
    if (agora && agora !== antes) {
      const html = (document.getElementById(painel.id) as Elemento).outerHTML.slice(0, limite);
      return { html, de: 'movimentos' };
    }
  }
  return null;
}

/** The largest page that is read: nothing that a court answers comes near it. */
const LIMITE_DA_PAGINA = 4 * 1024 * 1024;

const chamar = (funcao: (...argumentos: never[]) => unknown, ...argumentos: unknown[]): string =>
  `(${funcao})(${argumentos.map((valor) => JSON.stringify(valor)).join(',')})`;

/** Evaluates to a `Deteccao`. */
export const SCRIPT_DETECCAO = chamar(
  detectar,
  SEM_RESULTADOS.source,
  ELEMENTOS_DE_VERIFICACAO,
  FRASES_DE_VERIFICACAO.source,
  RECUSA.source,
  SENHA_DO_PROCESSO,
  OUTRO_SISTEMA.source,
  SITE_PARADO.source,
  `.${MENSAGEM_DO_TRIBUNAL.classe}, #${MENSAGEM_DO_TRIBUNAL.id}`,
  NADA_NA_MENSAGEM.source,
);
/** Evaluates to a `Fotografia`. */
export const SCRIPT_EXTRACAO = chamar(fotografar, MARCA_DE_BLOCO, LIMITE_DA_PAGINA);
/** Evaluates to a promise of a `Continuacao` or null. */
export const SCRIPT_CONTINUACAO = chamar(continuar, LIMITE_DA_PAGINA);
