import { buffer } from 'node:stream/consumers';
import tls from 'node:tls';
import { decodificar } from '../formats/codificacao.js';
import { corpoAte, RespostaGrandeDemais } from '../shared/resposta.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';
import { ritmoDe, type Vez } from './ritmo.js';

interface PedidoExterno extends Partial<Vez> {
  metodo?: 'GET' | 'POST';
  cabecalhos: Readonly<Record<string, string>>;
  corpo?: string;
  /** From the start of the request until its answer has been read. */
  tempoMs: number;
  /** Of the answer as it was before the way compressed it. */
  limiteBytes: number;
  /** What an answer over the limit fails with, announced by the source or found while reading. */
  grandeDemais: (anunciada: boolean) => string;
}

interface RespostaExterna {
  status: number;
  aceita: boolean;
  cabecalhos: Headers;
  /** Empty for a refusal: its body tells nothing that a source uses. */
  texto: string;
}

type MotivoDaFalha = 'prazo' | 'endereco' | 'seguranca' | 'certificado' | 'conexao';

/** Newer versions of Node.js trust what the system does. */
const CONFIAR =
  'setDefaultCACertificates' in tls
    ? 'o certificado de quem as abre precisa estar instalado neste computador'
    : 'instale a versão mais nova do Node.js 24, que confia no que este computador confia';

const MENSAGENS: Readonly<Record<MotivoDaFalha, string>> = {
  prazo: 'A fonte demorou a responder. Tente de novo.',
  endereco: 'Sem acesso à fonte. Confira a internet.',
  seguranca: 'Sem acesso seguro à fonte. Confira a internet, a data e a hora do computador.',
  certificado: `O certificado da fonte não é de confiança. Ela pode estar com defeito, ou um antivírus ou a rede do escritório abre as conexões protegidas. Neste caso, ${CONFIAR}.`,
  conexao: 'Sem acesso à fonte. Confira a internet.',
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
  if (/SELF_SIGNED|UNABLE_TO_/.test(codigo)) return new FalhaDeRede('certificado', codigo);
  if (/CERT|TLS|SSL|EPROTO/.test(codigo)) return new FalhaDeRede('seguranca', codigo);
  return new FalhaDeRede('conexao', codigo);
}

/** Waits for a host's turn: its requests start in the order in which they asked, at least the interval apart. */
export const aguardarVez = (host: string, intervaloMs: number): Promise<void> =>
  ritmoDe(host).aguardar({ intervaloMs });

/**
 * The one way to the public sources and paid services. A redirect is a failure, so that a request ends where it was
 * sent. Whether an address may be asked at all is each source's own rule.
 */
export async function pedir(endereco: string, pedido: PedidoExterno): Promise<RespostaExterna> {
  const { metodo = 'GET', cabecalhos, corpo, tempoMs, limiteBytes, grandeDemais } = pedido;
  const ritmo = ritmoDe(new URL(endereco).host);
  await ritmo.aguardar({ intervaloMs: 0, ...pedido });
  const prazo = AbortSignal.timeout(tempoMs);
  try {
    const resposta = await fetch(endereco, {
      method: metodo,
      headers: cabecalhos,
      body: corpo,
      redirect: 'error',
      signal: prazo,
    });
    const { status, ok: aceita, headers } = resposta;
    if (pedido.porMinuto) ritmo[status === 429 ? 'recuar' : 'aprender'](headers);
    const anunciada = Number(headers.get('content-length')) > limiteBytes;
    if (aceita && !anunciada) {
      const texto = decodificar(await buffer(corpoAte(resposta, prazo, limiteBytes, grandeDemais(false))));
      return { status, aceita, cabecalhos: headers, texto };
    }
    await resposta.body?.cancel();
    if (!aceita) return { status, aceita, cabecalhos: headers, texto: '' };
  } catch (erro) {
    if (erro instanceof RespostaGrandeDemais) throw erro;
    throw prazo.aborted ? new FalhaDeRede('prazo') : comoFalha(erro);
  }
  throw new Error(grandeDemais(true));
}
