import { Agent, request } from 'node:https';
import { pipeline, Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { createSecureContext, rootCertificates } from 'node:tls';
import { createGunzip } from 'node:zlib';
import { corpoAte, JsonRecebido } from '../shared/resposta.js';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';

/** One request to a server of the office and its answer; what goes wrong on the way is told in the words of the user. */

interface Envio {
  method: 'GET' | 'POST';
  /** Those that have no value are left out. */
  cabecalhos: Readonly<Record<string, string | false | undefined>>;
  corpo: string | undefined;
  /** Milliseconds of silence: an answer that goes on arriving is never cut off, however slow the way is. */
  tempo: number;
  /** Leaves an answer unread that has a mark. */
  repassar: boolean;
}

interface Resposta {
  status: number;
  /** By which the server knows a long answer again. */
  marca: string;
  corpo: unknown;
}

/** Lists have no pages: all clients of a large office come in one answer, about 1 KB each. */
const MAIOR_RESPOSTA = 64 * 1024 * 1024;

const NAO_CONFIA =
  'este computador não confia no certificado do servidor; peça a quem cuida dele o arquivo servidor-nuvem.json';

const DEMOROU = 'O servidor do escritório demorou a responder. Tente de novo.';
const NAO_ENTENDE =
  'O servidor do escritório respondeu de um jeito que o Vestorin não entende. Peça a quem cuida dele que o atualize.';

/** What the HTTP client says in English, in the words of the user. */
const MOTIVOS: Record<string, string> = {
  ECONNREFUSED: 'o servidor não está aceitando conexões',
  ECONNRESET: 'a conexão foi interrompida',
  UND_ERR_SOCKET: 'a conexão foi interrompida',
  ENOTFOUND: 'endereço não encontrado',
  EAI_AGAIN: 'endereço não encontrado; verifique a internet',
  EHOSTUNREACH: 'o computador do servidor não foi encontrado na rede',
  ENETUNREACH: 'este computador não está ligado à rede do servidor',
  ETIMEDOUT: 'o computador do servidor não respondeu',
  UND_ERR_CONNECT_TIMEOUT: 'o computador do servidor não respondeu',
  CERT_HAS_EXPIRED: 'o certificado do servidor venceu, ou a data deste computador está errada',
  CERT_NOT_YET_VALID: 'confira a data e a hora deste computador',
  ERR_TLS_CERT_ALTNAME_INVALID: 'o certificado do servidor é de outro endereço',
  ERR_SSL_WRONG_VERSION_NUMBER: 'neste endereço não há um servidor protegido',
  EPROTO: 'neste endereço não há um servidor protegido',
  DEPTH_ZERO_SELF_SIGNED_CERT: NAO_CONFIA,
  SELF_SIGNED_CERT_IN_CHAIN: NAO_CONFIA,
  UNABLE_TO_GET_ISSUER_CERT_LOCALLY: NAO_CONFIA,
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: NAO_CONFIA,
  'unexpected redirect': 'neste endereço responde outro site',
};

/** An old telephone line upwards. The largest body needs less than the five minutes after which both sides give up. */
const BYTES_POR_MS = 25;

/** A server closes connections that rest for five seconds: one that it is about to close is no use. */
const DESCANSO_MS = 4_000;

/**
 * `fetch`, as far as office servers are asked with it, which also trusts the certificate that an office has made for its
 * own server: Node's can't be told whom to trust.
 */
export function criarBusca(certificado?: string): typeof fetch {
  // Looked up at each request.
  if (!certificado) return (...pedido) => fetch(...pedido);
  let agent: Agent | undefined;
  return (endereco, { method, headers, body, signal } = {}) =>
    new Promise((cumprir, recusar) => {
      agent ??= new Agent({
        keepAlive: true,
        timeout: DESCANSO_MS,
        secureContext: createSecureContext({ ca: [certificado, ...rootCertificates] }),
      });
      const opcoes = { agent, method, headers: Object.fromEntries(new Headers(headers)), signal: signal ?? undefined };
      const pedido = request(String(endereco), opcoes, (resposta) => {
        const { statusCode: status = 0, headersDistinct } = resposta;
        const semCorpo = status === 304;
        if (semCorpo) resposta.resume();
        else if (status >= 300 && status < 400) return void pedido.destroy(new Error('unexpected redirect'));
        const recebidos = Object.entries(headersDistinct).map(([nome, valores = []]) => [nome, valores.join()]);
        // What ends on the way ends the reader too, and whoever stops reading ends the connection.
        const empacotada = headersDistinct['content-encoding']?.[0] === 'gzip';
        const inteira = () => (empacotada ? pipeline(resposta, createGunzip(), () => undefined) : resposta);
        const corpo = semCorpo ? null : (Readable.toWeb(inteira()) as ReadableStream);
        cumprir(new Response(corpo, { status, headers: Object.fromEntries(recebidos) }));
      });
      pedido.on('error', recusar).end(body);
    });
}

export async function enviar(
  endereco: () => string,
  { method, cabecalhos, corpo, tempo, repassar }: Envio,
  buscar: typeof fetch,
): Promise<Resposta> {
  const url = endereco();
  // While it sends, nothing comes.
  const { signal: prazo, renovar, parar } = criarPrazo(Math.max(tempo, (corpo?.length ?? 0) / BYTES_POR_MS));
  const headers = Object.entries({
    accept: 'application/json',
    'content-type': corpo !== undefined && 'application/json',
    // From home, a list arrives several times sooner for it; within one computer it would only take time.
    'accept-encoding': nesteComputador(new URL(url).hostname) ? 'identity' : 'gzip',
    ...cabecalhos,
  }).filter((cabecalho): cabecalho is [string, string] => Boolean(cabecalho[1]));
  try {
    const resposta = await buscar(url, { method, headers, body: corpo, redirect: 'error', signal: prazo }).catch(
      (falha) => {
        throw new Error(mensagemDaFalha(falha));
      },
    );
    renovar();
    const { status, ok, headers: recebidos } = resposta;
    const marca = recebidos.get('etag') ?? '';
    const semLer = repassar && ok && marca !== '';
    return { status, marca, corpo: status === 304 || (await lerCorpo(resposta, { prazo, renovar }, semLer)) };
  } finally {
    parar();
  }
}

/** Ends a request once nothing has come for a while. */
function criarPrazo(tempo: number) {
  const fim = new AbortController();
  const relogio = setTimeout(() => fim.abort(new DOMException('', 'TimeoutError')), tempo);
  return { signal: fim.signal, renovar: () => void relogio.refresh(), parar: () => clearTimeout(relogio) };
}

const nesteComputador = (hostname: string): boolean => ['127.0.0.1', 'localhost', '[::1]'].includes(hostname);

/** The origin of a server's address. What is typed and kept there travels in the open unless it stays in this computer. */
export function origemDe(endereco: string, invalida: string, semProtecao: string): string {
  if (!URL.canParse(endereco)) throw new Error(invalida);
  const { protocol, hostname, pathname, search, hash, username, password, origin } = new URL(endereco);
  if (!['https:', 'http:'].includes(protocol) || pathname !== '/' || search + hash + username + password) {
    throw new Error(invalida);
  }
  if (protocol === 'http:' && !nesteComputador(hostname)) throw new Error(semProtecao);
  return origin;
}

function mensagemDaFalha(erro: unknown): string {
  if (erro instanceof Error && (erro.name === 'TimeoutError' || erro.name === 'AbortError')) {
    return DEMOROU;
  }
  // Only "fetch failed" stands in the error itself; the reason is its cause.
  const causa = (erro instanceof Error && erro.cause) || erro;
  const texto = mensagemDe(causa);
  const motivo = MOTIVOS[comoTexto(comoRegistro(causa)?.code)] ?? MOTIVOS[texto] ?? texto;
  return `Sem contato com o servidor do escritório: ${motivo.slice(0, 180) || 'confira a rede'}`;
}

const CHAVE = '{'.charCodeAt(0);

async function lerCorpo(
  resposta: Response,
  { prazo, renovar }: { prazo: AbortSignal; renovar(): void },
  semLer: boolean,
): Promise<unknown> {
  async function* chegando() {
    for await (const parte of corpoAte(resposta, prazo, MAIOR_RESPOSTA, 'A resposta é grande demais')) {
      renovar();
      yield parte;
    }
  }
  try {
    const bytes = await buffer(chegando());
    // Whoever stands in between may have put a page of his own there.
    return semLer && bytes[0] === CHAVE ? new JsonRecebido(bytes) : JSON.parse(bytes.toString());
  } catch {
    throw new Error(prazo.aborted ? DEMOROU : NAO_ENTENDE);
  }
}
