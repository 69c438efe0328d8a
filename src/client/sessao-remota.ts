import { createHash, randomUUID } from 'node:crypto';
import { json } from 'node:stream/consumers';
import { erro } from '../contracts/recusa.js';
import { imutavel } from '../shared/listas.js';
import { corpoAte } from '../shared/resposta.js';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';

export interface Chamada {
  method?: 'GET' | 'POST';
  /** Sent as the JSON body; left out, the request has none. */
  dados?: unknown;
  /** Sends the session's token. */
  auth?: boolean;
  /** Milliseconds from the start of the request until its answer has been read. */
  tempo?: number;
}

/** A session with a server of the office. Its token lives here alone: no file, log or page ever holds it. */
export interface SessaoRemota {
  token: string | undefined;
  /** Signs in, and answers what the server says besides the token. */
  entrar(caminho: string, dados: unknown): Promise<Record<string, unknown>>;
  chamar(caminho: string, chamada?: Chamada): Promise<unknown>;
}

interface Opcoes {
  /** The server's address, which may change from one request to the next. */
  base(): string;
  /** How long a request may take where nothing else is said. */
  tempoUsual: number;
  /** Said to who hasn't signed in. */
  semSessao: string;
  /** Said where the server refuses without a reason. */
  negado: string;
}

/** Lists have no pages: all clients of a large office come in one answer, about 1 KB each. */
const MAIOR_RESPOSTA = 64 * 1024 * 1024;

const MAIS_LEMBRADAS = 8;

const NAO_CONFIA =
  'este computador não confia no certificado do servidor; quem cuida do servidor precisa instalá-lo aqui ou indicá-lo em NODE_EXTRA_CA_CERTS';

/** What the HTTP client says in English, in the words of the user. */
const MOTIVOS: Record<string, string> = {
  ECONNREFUSED: 'o servidor não está aceitando conexões',
  ECONNRESET: 'a conexão foi interrompida',
  UND_ERR_SOCKET: 'a conexão foi interrompida',
  ENOTFOUND: 'endereço não encontrado',
  EAI_AGAIN: 'endereço não encontrado; verifique a internet',
  EHOSTUNREACH: 'o computador do servidor não foi encontrado na rede',
  CERT_HAS_EXPIRED: 'o certificado do servidor venceu',
  ERR_TLS_CERT_ALTNAME_INVALID: 'o certificado do servidor é de outro endereço',
  ERR_SSL_WRONG_VERSION_NUMBER: 'neste endereço ninguém fala HTTPS',
  DEPTH_ZERO_SELF_SIGNED_CERT: NAO_CONFIA,
  SELF_SIGNED_CERT_IN_CHAIN: NAO_CONFIA,
  UNABLE_TO_GET_ISSUER_CERT_LOCALLY: NAO_CONFIA,
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: NAO_CONFIA,
  'unexpected redirect': 'o servidor respondeu com um redirecionamento',
};

const digestoDe = (texto: string): string => createHash('sha256').update(texto).digest('base64');

export function criarSessaoRemota({ base, tempoUsual, semSessao, negado }: Opcoes): SessaoRemota {
  let token: string | undefined;
  /** The last long answers by their paths: the server says when one still holds, and nobody has to read it again. */
  const lembradas = new Map<string, { marca: string; corpo: unknown }>();
  /**
   * The keys of writes that have had no answer yet, by what they ask. Whoever asks again after a failure sends the old
   * key, and a server that had done it all the same doesn't do it twice.
   */
  const semResposta = new Map<string, string>();
  const sessao: SessaoRemota = {
    get token() {
      return token;
    },
    set token(novo) {
      token = novo;
      lembradas.clear();
    },
    entrar,
    chamar,
  };

  /** Files come this way too, and a day brings many of them. */
  function lembrar(caminho: string, resposta: { marca: string; corpo: unknown }): void {
    lembradas.delete(caminho);
    lembradas.set(caminho, resposta);
    const [maisAntiga] = lembradas.keys();
    if (lembradas.size > MAIS_LEMBRADAS) lembradas.delete(maisAntiga!);
  }

  async function entrar(caminho: string, dados: unknown): Promise<Record<string, unknown>> {
    const resposta = await chamar(caminho, { method: 'POST', dados, auth: false });
    const { token: recebido, ...campos } = comoRegistro(resposta) ?? {};
    if (typeof recebido !== 'string' || !recebido) throw new Error('O servidor Vestorin não abriu a sessão.');
    sessao.token = recebido;
    return campos;
  }

  async function chamar(caminho: string, chamada: Chamada = {}): Promise<unknown> {
    const { method = 'GET', dados, auth = true, tempo = tempoUsual } = chamada;
    const enviado = auth ? sessao.token : undefined;
    if (auth && !enviado) throw new Error(semSessao);

    const prazo = AbortSignal.timeout(tempo);
    const lembrada = method === 'GET' ? lembradas.get(caminho) : undefined;
    const corpoEnviado = dados === undefined ? undefined : JSON.stringify(dados);
    const escrita = method === 'POST' && auth && digestoDe(`${caminho} ${corpoEnviado}`);
    const chave = escrita && (semResposta.get(escrita) ?? randomUUID());
    if (chave) semResposta.set(escrita, chave);
    let resposta: Response;
    try {
      resposta = await fetch(base() + caminho, {
        method,
        headers: {
          accept: 'application/json',
          ...(enviado && { authorization: `Bearer ${enviado}` }),
          ...(lembrada && { 'if-none-match': lembrada.marca }),
          ...(chave && { 'idempotency-key': chave }),
          ...(dados !== undefined && { 'content-type': 'application/json' }),
        },
        body: corpoEnviado,
        redirect: 'error',
        signal: prazo,
      });
    } catch (falha) {
      throw new Error(mensagemDaFalha(falha, tempo));
    }

    if (resposta.status === 304 && lembrada) return lembrada.corpo;
    const corpo = await lerCorpo(resposta, prazo);
    if (escrita) semResposta.delete(escrita);
    if (resposta.ok) {
      const marca = resposta.headers.get('etag');
      if (marca && enviado === token) lembrar(caminho, { marca, corpo: imutavel(corpo) });
      return corpo;
    }
    // The refusal of an earlier token, or of a password, says nothing about the session that holds now.
    if (resposta.status === 401 && enviado === sessao.token) sessao.token = undefined;
    erro(comoTexto(comoRegistro(corpo)?.erro) || negado, resposta.status);
  }
  return sessao;
}

/** The origin of a server's address. What is typed and kept there travels in the open unless it stays in this computer. */
export function origemDe(endereco: string, invalida: string, semProtecao: string): string {
  if (!URL.canParse(endereco)) throw new Error(invalida);
  const { protocol, hostname, pathname, search, hash, username, password, origin } = new URL(endereco);
  if (!['https:', 'http:'].includes(protocol) || pathname !== '/' || search + hash + username + password) {
    throw new Error(invalida);
  }
  const nesteComputador = ['127.0.0.1', 'localhost', '[::1]'].includes(hostname);
  if (protocol === 'http:' && !nesteComputador) throw new Error(semProtecao);
  return origin;
}

function mensagemDaFalha(erro: unknown, tempo: number): string {
  if (erro instanceof Error && (erro.name === 'TimeoutError' || erro.name === 'AbortError')) {
    return `O servidor Vestorin não concluiu a solicitação dentro do limite de ${Math.ceil(tempo / 1000)} s. Verifique se o serviço central está respondendo; não significa ausência de dados.`;
  }
  // Only "fetch failed" stands in the error itself; the reason is its cause.
  const causa = (erro instanceof Error && erro.cause) || erro;
  const texto = mensagemDe(causa);
  const motivo = MOTIVOS[comoTexto(comoRegistro(causa)?.code)] ?? MOTIVOS[texto] ?? texto;
  return `Não foi possível comunicar com o servidor Vestorin: ${motivo.slice(0, 180) || 'conexão indisponível'}`;
}

async function lerCorpo(resposta: Response, prazo: AbortSignal): Promise<unknown> {
  try {
    return await json(corpoAte(resposta, prazo, MAIOR_RESPOSTA, 'Resposta grande demais'));
  } catch {
    throw new Error(`O servidor Vestorin devolveu uma resposta inválida (HTTP ${resposta.status}).`);
  }
}
