import { readdirSync, readFileSync } from 'node:fs';
import { extname, join, relative, sep } from 'node:path';
import type { Sessao } from './conexao.js';

/** An origin that exists nowhere else: page storage is ours alone, and no server can ever answer for it. */
export const ORIGEM = 'https://vestorin.invalid';

const TIPOS: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
};

/** Pages reach the network and stored data only through the bridge. */
const POLITICA = [
  "default-src 'self'",
  "script-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "font-src 'self' data:",
  "connect-src 'none'",
  "object-src 'none'",
  "base-uri 'none'",
  // Enter may come before a page's script listens: the form would go into the address, and from there into the history.
  "form-action 'none'",
  "frame-src 'none'",
].join('; ');

interface Resposta {
  responseCode: number;
  responseHeaders: { name: string; value: string }[];
  body: string;
}

export interface Paginas {
  /** The answer to a request for one of the application's files. */
  responder(endereco: string): Resposta;
  /** Whether a window may go there: a page at the root of our own origin that exists. */
  ePagina(endereco: string): boolean;
}

function preparar(arquivo: string): Resposta {
  const cabecalhos = { 'content-type': TIPOS[extname(arquivo)] ?? 'application/octet-stream' };
  const daPagina = { 'content-security-policy': POLITICA, 'referrer-policy': 'no-referrer' };
  return {
    responseCode: 200,
    responseHeaders: Object.entries(arquivo.endsWith('.html') ? { ...cabecalhos, ...daPagina } : cabecalhos).map(
      ([name, value]) => ({ name, value }),
    ),
    body: readFileSync(arquivo, 'base64'),
  };
}

/** Reads the pages of a folder once: an application that is replaced while it runs goes on showing its own. */
export function criarPaginas(pasta: string): Paginas {
  const respostas = new Map<string, Resposta>();
  for (const entrada of readdirSync(pasta, { recursive: true, withFileTypes: true })) {
    if (!entrada.isFile()) continue;
    const arquivo = join(entrada.parentPath, entrada.name);
    respostas.set(`/${relative(pasta, arquivo).split(sep).join('/').toLowerCase()}`, preparar(arquivo));
  }
  const ausente: Resposta = { responseCode: 404, responseHeaders: [], body: '' };

  const caminhoDe = (endereco: string): string => {
    if (!URL.canParse(endereco)) return '';
    const { origin, pathname } = new URL(endereco);
    return origin === ORIGEM ? pathname.toLowerCase() : '';
  };

  return {
    responder: (endereco) => respostas.get(caminhoDe(endereco)) ?? ausente,
    ePagina: (endereco) => /^\/[^/]+\.html$/.test(caminhoDe(endereco)) && respostas.has(caminhoDe(endereco)),
  };
}

/** Answers every request of a window from the application's pages, once `pronta`; it can go nowhere else. */
export function servirPaginas(sessao: Sessao, paginas: Paginas, pronta: Promise<unknown>): Promise<void> {
  sessao.ouvir('Fetch.requestPaused', async ({ requestId, request, resourceType }) => {
    await pronta;
    const resposta =
      resourceType === 'Document' && !paginas.ePagina(request.url)
        ? // An aborted navigation leaves the current page where it is.
          sessao.enviar('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
        : sessao.enviar('Fetch.fulfillRequest', { requestId, ...paginas.responder(request.url) });
    resposta.catch(() => undefined);
  });
  return sessao.enviar('Fetch.enable', { patterns: [{ urlPattern: '*' }] });
}
