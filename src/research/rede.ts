import { text } from 'node:stream/consumers';
import { setTimeout as esperar } from 'node:timers/promises';
import { corpoAte } from '../shared/resposta.js';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';

export interface PedidoExterno {
  metodo?: 'GET' | 'POST';
  cabecalhos: Readonly<Record<string, string>>;
  corpo?: string;
  /** The least time between the starts of two requests to the same host, whoever makes them. */
  intervaloMs?: number;
  /** From the start of the request until its answer has been read. */
  tempoMs: number;
  /** Of the answer as it was before the way compressed it. */
  limiteBytes: number;
  /** What an answer over the limit fails with, announced by the source or found while reading. */
  grandeDemais: (anunciada: boolean) => string;
}

export interface RespostaExterna {
  status: number;
  aceita: boolean;
  cabecalhos: Headers;
  /** Empty for a refusal: its body tells nothing that a source uses. */
  texto: string;
}

export type MotivoDaFalha = 'prazo' | 'endereco' | 'seguranca' | 'conexao';

const MENSAGENS: Readonly<Record<MotivoDaFalha, string>> = {
  prazo: 'A fonte não respondeu dentro do tempo limite.',
  endereco: 'Endereço da fonte não encontrado (falha de DNS). Verifique a conexão.',
  seguranca: 'A conexão segura (TLS) com a fonte falhou.',
  conexao: 'Sem comunicação com a fonte. Verifique a conexão.',
};

/**
 * A request that got no whole answer. What the system said isn't kept: it may quote a header, and with it a key.
 */
export class FalhaDeRede extends Error {
  constructor(
    readonly motivo: MotivoDaFalha,
    readonly code = '',
  ) {
    super(MENSAGENS[motivo]);
  }
}

/** The source answered and refused. */
export class RecusaDaFonte extends Error {
  constructor(
    mensagem: string,
    readonly status: number,
  ) {
    super(mensagem);
  }

  /** Whether the next moment may already bring the answer. */
  get passageira(): boolean {
    return [500, 502, 503, 504, 520, 522, 524].includes(this.status);
  }
}

/** What the system says of a broken request, in the user's words. */
export function comoFalha(erro: unknown): FalhaDeRede {
  const codigo = comoTexto(comoRegistro(comoRegistro(erro)?.cause)?.code ?? comoRegistro(erro)?.code);
  if (/ENOTFOUND|EAI_AGAIN|ERR_DNS/.test(codigo)) return new FalhaDeRede('endereco', codigo);
  if (/CERT|TLS|SSL|EPROTO|UNABLE_TO/.test(codigo)) return new FalhaDeRede('seguranca', codigo);
  return new FalhaDeRede('conexao', codigo);
}

/** By host, from when on the next request may start. */
const livres = new Map<string, number>();

/** Waits for a host's turn: its requests start in the order in which they asked, at least the interval apart. */
export async function aguardarVez(host: string, intervaloMs: number): Promise<void> {
  const agora = performance.now();
  const vez = Math.max(agora, livres.get(host) ?? 0);
  livres.set(host, vez + intervaloMs);
  if (vez > agora) await esperar(vez - agora);
}

/**
 * The one way to the public sources and paid services. A redirect is a failure, so that a request ends where it was
 * sent. Whether an address may be asked at all is each source's own rule.
 */
export async function pedir(endereco: string, pedido: PedidoExterno): Promise<RespostaExterna> {
  const { metodo = 'GET', cabecalhos, corpo, intervaloMs = 0, tempoMs, limiteBytes, grandeDemais } = pedido;
  await aguardarVez(new URL(endereco).host, intervaloMs);
  const prazo = AbortSignal.timeout(tempoMs);
  const recusa = grandeDemais(false);
  try {
    const resposta = await fetch(endereco, {
      method: metodo,
      headers: cabecalhos,
      body: corpo,
      redirect: 'error',
      signal: prazo,
    });
    const { status, ok: aceita, headers } = resposta;
    const anunciada = Number(headers.get('content-length')) > limiteBytes;
    if (aceita && !anunciada) {
      const texto = await text(corpoAte(resposta, prazo, limiteBytes, recusa));
      return { status, aceita, cabecalhos: headers, texto };
    }
    await resposta.body?.cancel();
    if (!aceita) return { status, aceita, cabecalhos: headers, texto: '' };
  } catch (erro) {
    if (mensagemDe(erro) === recusa) throw erro;
    throw prazo.aborted ? new FalhaDeRede('prazo') : comoFalha(erro);
  }
  throw new Error(grandeDemais(true));
}
