import { json } from 'node:stream/consumers';
import type { SessaoOperacional } from '../shared/acesso.js';
import type { EventoChat } from '../shared/conversas.js';
import { corpoAte } from '../shared/resposta.js';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';
import { manterFluxo } from './fluxo-do-chat.js';

interface Chamada {
  method?: 'GET' | 'POST';
  /** Sent as the JSON body; left out, the request has none. */
  dados?: unknown;
  /** Sends the session's token. */
  auth?: boolean;
  /** Milliseconds from the start of the request until its answer has been read. */
  tempo?: number;
}

export interface ClienteOperacional {
  base(): string;
  modoCentral(): boolean;
  chamar(caminho: string, chamada?: Chamada): Promise<unknown>;
  registrar(dados: unknown): Promise<unknown>;
  login(dados: unknown): Promise<SessaoOperacional>;
  status(): Promise<SessaoOperacional>;
  sair(): Promise<{ saiu: true }>;
  /** Works in another office from now on. */
  alternar(escritorioId: unknown): Promise<SessaoOperacional>;
  /** Hears what happens in the chat, in place of whoever heard it before. Answers what ends that. */
  chatEscutar(receber: (evento: EventoChat) => void): () => void;
}

/** Twice the largest answer, a file of 5 MiB written in Base64. */
const MAIOR_RESPOSTA = 16 * 1024 * 1024;

/** What the HTTP client says in English, in the words of the user. */
const MOTIVOS: Record<string, string> = {
  ECONNREFUSED: 'o servidor não está aceitando conexões',
  ECONNRESET: 'a conexão foi interrompida',
  UND_ERR_SOCKET: 'a conexão foi interrompida',
  ENOTFOUND: 'endereço não encontrado',
  EAI_AGAIN: 'endereço não encontrado; verifique a internet',
  CERT_HAS_EXPIRED: 'o certificado do servidor venceu',
  'unexpected redirect': 'o servidor respondeu com um redirecionamento',
};

interface Enderecos {
  readonly centralUrl?: string;
  /** The local reference service gives its address here once it runs. */
  readonly adminUrl?: string;
}

/** The way to the office server. The session's token lives here alone: no file, log or page ever holds it. */
export function criar({ configuracao }: { configuracao: Enderecos }): ClienteOperacional {
  let token: string | undefined;
  /** The session as the server last told it. */
  let conhecida: SessaoOperacional | undefined;
  /** Ends the one event stream: it belongs to the session that opened it. */
  let pararFluxo = () => {};

  const modoCentral = (): boolean => Boolean(configuracao.centralUrl);

  function base(): string {
    const endereco = configuracao.centralUrl || configuracao.adminUrl;
    if (!endereco) {
      throw new Error(
        'Servidor de contas não configurado: defina VESTORIN_CENTRAL_URL (HTTPS) ou inicie o laboratório local.',
      );
    }
    return origemDe(endereco);
  }

  async function chamar(caminho: string, chamada: Chamada = {}): Promise<unknown> {
    const { method = 'GET', dados, auth = true, tempo = 9000 } = chamada;
    const enviado = auth ? token : undefined;
    if (auth && !enviado) throw new Error('Entre na conta empresarial');

    const prazo = AbortSignal.timeout(tempo);
    let resposta: Response;
    try {
      resposta = await fetch(base() + caminho, {
        method,
        headers: {
          accept: 'application/json',
          ...(enviado && { authorization: `Bearer ${enviado}` }),
          ...(dados !== undefined && { 'content-type': 'application/json' }),
        },
        body: dados === undefined ? undefined : JSON.stringify(dados),
        redirect: 'error',
        signal: prazo,
      });
    } catch (erro) {
      throw new Error(mensagemDaFalha(erro, tempo));
    }

    const corpo = await lerCorpo(resposta, prazo);
    if (resposta.ok) return corpo;
    // The refusal of an earlier token, or of a password, says nothing about the session that holds now.
    if (resposta.status === 401 && enviado === token) token = undefined;
    const erro = comoRegistro(corpo)?.erro;
    throw new Error(typeof erro === 'string' && erro ? erro : 'Acesso negado');
  }

  const registrar = (dados: unknown): Promise<unknown> =>
    chamar('/v1/operacional/registrar', { method: 'POST', dados, auth: false });

  async function login(dados: unknown): Promise<SessaoOperacional> {
    pararFluxo();
    const resposta = await chamar('/v1/operacional/login', { method: 'POST', dados, auth: false });
    const { token: recebido, ...campos } = comoRegistro(resposta) ?? {};
    if (typeof recebido !== 'string' || !recebido) throw new Error('O servidor Vestorin não abriu a sessão.');
    token = recebido;
    conhecida = comoSessao(campos);
    return conhecida;
  }

  async function status(): Promise<SessaoOperacional> {
    const perguntado = token;
    const resposta = perguntado && (await chamar('/v1/operacional/sessao').catch(() => undefined));
    // Somebody else may have signed in meanwhile.
    if (token !== perguntado && token) return status();
    if (!token) return { autenticado: false, ativado: false, modoCentral: modoCentral() };
    if (resposta) conhecida = comoSessao(resposta);
    return resposta ? conhecida! : { ...conhecida!, semResposta: true };
  }

  /** The reference service leaves `autenticado` out. */
  const comoSessao = (resposta: unknown): SessaoOperacional => ({
    autenticado: true,
    ativado: false,
    ...comoRegistro(resposta),
    modoCentral: modoCentral(),
  });

  async function sair(): Promise<{ saiu: true }> {
    pararFluxo();
    if (token) {
      const pedido = chamar('/v1/operacional/sair', { method: 'POST', dados: {} });
      // The request carries it already. Kept until the answer, it would bring back the session that was just left.
      token = undefined;
      await pedido;
    }
    return { saiu: true };
  }

  async function alternar(escritorioId: unknown): Promise<SessaoOperacional> {
    pararFluxo();
    const resposta = await chamar('/v1/operacional/alternar', { method: 'POST', dados: { escritorioId } });
    conhecida = comoSessao(resposta);
    return conhecida;
  }

  function chatEscutar(receber: (evento: EventoChat) => void): () => void {
    pararFluxo();
    const fim = new AbortController();
    const abrir = async (signal: AbortSignal) =>
      fetch(`${base()}/v1/operacional/chat/eventos`, {
        headers: { accept: 'text/event-stream', authorization: `Bearer ${token}` },
        redirect: 'error',
        signal,
      });
    manterFluxo({ abrir: (sinal) => (token ? abrir(sinal) : undefined), receber, fim: fim.signal });
    pararFluxo = () => fim.abort();
    return pararFluxo;
  }

  return { base, modoCentral, chamar, registrar, login, status, sair, alternar, chatEscutar };
}

function origemDe(endereco: string): string {
  if (!URL.canParse(endereco)) throw new Error('URL do servidor inválida');
  const { protocol, hostname, pathname, search, hash, username, password, origin } = new URL(endereco);
  if (!['https:', 'http:'].includes(protocol) || pathname !== '/' || search + hash + username + password) {
    throw new Error('URL do servidor inválida');
  }
  const nesteComputador = ['127.0.0.1', 'localhost', '[::1]'].includes(hostname);
  if (protocol === 'http:' && !nesteComputador) throw new Error('HTTPS obrigatório');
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
