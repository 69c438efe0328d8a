import { erro } from '../http/recusa.js';
import { recusaDe } from '../shared/recusa-de-campo.js';
import { JsonRecebido } from '../shared/resposta.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';
import { criarEscritasSemResposta } from './escritas-sem-resposta.js';
import { criarRespostasLembradas } from './respostas-lembradas.js';
import { criarBusca, enviar } from './transporte.js';

export interface Chamada {
  method?: 'GET' | 'POST';
  /** Sent as the JSON body; left out, the request has none. */
  dados?: unknown;
  /** Sends the session's token. */
  auth?: boolean;
  /** Milliseconds from the start of the request until its answer has been read. */
  tempo?: number;
  /** Under which the server does a write once. Without one, each try of the same content counts as one write. */
  chave?: string;
  /** For a page, which reads it itself: a long answer stays as it came, and comes only once while it holds. */
  repassar?: boolean;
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
  buscar?: typeof fetch;
}

/**
 * Who has no session yet sends a password, and a server takes its time over each: more than usual when everybody comes in
 * the morning, or on a busy computer.
 */
const TEMPO_DA_SENHA = 30_000;

/** How some servers say that they don't have a route. */
const SEM_ROTA = 'Recurso operacional indisponível';
const ANTIGO = 'O servidor do escritório é mais antigo que este Vestorin. Peça a quem cuida dele que o atualize';

export function criarSessaoRemota({
  base,
  tempoUsual,
  semSessao,
  negado,
  buscar = criarBusca(),
}: Opcoes): SessaoRemota {
  let token: string | undefined;
  const lembradas = criarRespostasLembradas();
  const escritas = criarEscritasSemResposta();
  const sessao: SessaoRemota = {
    get token() {
      return token;
    },
    set token(novo) {
      token = novo;
      lembradas.esquecer();
    },
    entrar,
    chamar,
  };

  async function entrar(caminho: string, dados: unknown): Promise<Record<string, unknown>> {
    const resposta = await chamar(caminho, { method: 'POST', dados, auth: false });
    const { token: recebido, ...campos } = comoRegistro(resposta) ?? {};
    if (typeof recebido !== 'string' || !recebido)
      throw new Error('O servidor do escritório não abriu a sessão. Tente de novo.');
    sessao.token = recebido;
    return campos;
  }

  async function chamar(caminho: string, chamada: Chamada = {}): Promise<unknown> {
    const { method = 'GET', dados, auth = true, chave, repassar = false } = chamada;
    const { tempo = auth ? tempoUsual : TEMPO_DA_SENHA } = chamada;
    const enviado = auth ? token : undefined;
    if (auth && !enviado) throw new Error(semSessao);

    const corpo = dados === undefined ? undefined : JSON.stringify(dados);
    const lembrada = repassar ? lembradas.de(caminho) : undefined;
    const escrita = method === 'POST' && auth && !chave ? escritas.comecar(caminho, corpo) : undefined;
    const cabecalhos = {
      authorization: enviado && `Bearer ${enviado}`,
      'if-none-match': lembrada?.marca,
      'idempotency-key': chave ?? escrita?.chave,
    };
    const resposta = await enviar(() => base() + caminho, { method, cabecalhos, corpo, tempo, repassar }, buscar);
    escrita?.respondida();

    const { status, marca, corpo: recebido } = resposta;
    if (status === 304 && lembrada) return lembrada.corpo;
    if (status < 300) {
      if (recebido instanceof JsonRecebido && enviado === token) lembradas.lembrar(caminho, { marca, corpo: recebido });
      return recebido;
    }
    // The refusal of an earlier token, or of a password, says nothing about the session that holds now.
    if (status === 401 && enviado === token) sessao.token = undefined;
    const dita = comoTexto(comoRegistro(recebido)?.erro) || negado;
    const frase = dita === SEM_ROTA ? ANTIGO : dita;
    // What was meant by this key is done, in other words than these.
    if (chave && status === 409) throw Object.assign(recusaDe('chave', frase), { status });
    erro(frase, status);
  }
  return sessao;
}
