import { buffer } from 'node:stream/consumers';
import { decodificar } from '../../formats/codificacao.js';
import { enderecoOficial } from '../../shared/research/tribunais.js';
import { corpoAte, RespostaGrandeDemais } from '../../shared/resposta.js';

/** Waits for a host's turn: its requests start in the order in which they asked, at least the interval apart. */
export type AguardarVez = (host: string, intervaloMs: number) => Promise<void>;

/** Robots tell courts who they are, and leave them time. */
const AGENTE = 'Vestorin/6 (consulta processual pública; respeita robots e limites)';
const INTERVALO_MS = 6000;
const PRAZO_MS = 30_000;
const LIMITE_BYTES = 4 * 1024 * 1024;
const GRANDE_DEMAIS = 'O tribunal respondeu com dados demais.';
const MAXIMO_DE_DESVIOS = 3;
const FORA = 'O tribunal levou para outro site.';

/** A court that answered with a refusal. */
export interface FalhaHttp extends Error {
  httpStatus?: number;
}

function conferir(endereco: URL): void {
  const { username, password, port } = endereco;
  if (!enderecoOficial(endereco.href) || username || password || port) {
    throw new Error('Este endereço não é de um tribunal.');
  }
}

/** The cookies that an answer sets, as the next request of the same chain returns them. */
const cookiesDe = (resposta: Response): string[] =>
  resposta.headers.getSetCookie().flatMap((cookie) => /^\s*([^\s=;]+=[^;]*)/.exec(cookie)?.[1]?.trim() ?? []);

function desvioDe(resposta: Response, atual: URL): URL {
  const destino = resposta.headers.get('location');
  if (!destino) throw new Error('O tribunal não mostrou a página.');
  const novo = URL.canParse(destino, atual.href) ? new URL(destino, atual) : undefined;
  if (novo?.protocol !== 'https:' || novo.hostname !== atual.hostname) throw new Error(FORA);
  return novo;
}

/** What the system says of a broken connection is English, and tells the lawyer nothing. */
async function pedir<T>(prazo: AbortSignal, parte: Promise<T>): Promise<T> {
  try {
    return await parte;
  } catch (erro) {
    if (prazo.aborted) throw new Error('o tribunal não respondeu a tempo', { cause: erro });
    if (erro instanceof RespostaGrandeDemais) throw erro;
    throw new Error('sem conexão', { cause: erro });
  }
}

interface Opcoes {
  aguardarVez: AguardarVez;
  aceita?: string;
  /** Redirects are followed, within the same host and up to three. */
  seguir?: boolean;
}

/** One official page as text. Each request waits for its host's turn, those of redirects included. */
export async function baixar(
  endereco: string,
  { aguardarVez, aceita = 'text/html,application/json', seguir = false }: Opcoes,
): Promise<string> {
  let atual = new URL(endereco);
  const cookies: string[] = [];
  for (let desvios = 0; ; desvios++) {
    conferir(atual);
    await aguardarVez(atual.hostname, INTERVALO_MS);
    const prazo = AbortSignal.timeout(PRAZO_MS);
    const headers = { 'User-Agent': AGENTE, Accept: aceita, ...(cookies.length && { Cookie: cookies.join('; ') }) };
    const resposta = await pedir(
      prazo,
      fetch(atual, { headers, redirect: seguir ? 'manual' : 'error', signal: prazo }),
    );
    if (resposta.ok && !(Number(resposta.headers.get('content-length')) > LIMITE_BYTES)) {
      return decodificar(await pedir(prazo, buffer(corpoAte(resposta, prazo, LIMITE_BYTES, GRANDE_DEMAIS))));
    }
    await resposta.body?.cancel();
    if (resposta.ok) throw new Error(GRANDE_DEMAIS);
    const { status } = resposta;
    if (status < 300 || status > 399) throw Object.assign(new Error(`HTTP ${status}`), { httpStatus: status });
    cookies.push(...cookiesDe(resposta));
    atual = desvioDe(resposta, atual);
    if (desvios >= MAXIMO_DE_DESVIOS) throw new Error(FORA);
  }
}
