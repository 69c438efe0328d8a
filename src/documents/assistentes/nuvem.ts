import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { comoLista, esgotado, lerResposta, type Pedir, SEM_LIMITE } from './pedir.js';

/** The model outside this computer, where no other was chosen. */
export const MODELO_DA_NUVEM = 'gpt-5.4-mini';

interface Pergunta {
  pedir: Pedir;
  chave: string;
  tempoMs: number;
  corpo: Readonly<Record<string, unknown>>;
  /** What each caller's user reads when it went wrong. */
  falhas: { esgotada: string; recusada: (status: number) => string; vazia: string };
}

export interface RespostaDaApi {
  texto: string;
  /** The whole answer, as the service sent it. */
  dados: Readonly<Record<string, unknown>>;
}

const itensDe = ({ output }: RespostaDaApi['dados']) => comoLista(output).map((item) => comoRegistro(item) ?? {});
const partesDe = ({ content }: Record<string, unknown>) => comoLista(content).map((parte) => comoRegistro(parte) ?? {});

export const respostaAPI = (dados: RespostaDaApi['dados']): string =>
  itensDe(dados)
    .filter(({ type }) => type === 'message')
    .flatMap(partesDe)
    .filter(({ type }) => type === 'output_text')
    .map(({ text }) => comoTexto(text))
    .join('\n')
    .trim();

/** The address of every source that the answer cites, in order; `tipo` leaves out what other items cite. */
export const citacoes = (dados: RespostaDaApi['dados'], tipo?: string): unknown[] =>
  itensDe(dados)
    .filter(({ type }) => !tipo || type === tipo)
    .flatMap(partesDe)
    .flatMap(({ annotations }) => comoLista(annotations))
    .map((citacao) => comoRegistro(citacao)?.url);

/** Puts one question to the cloud service. The key stands in this request and nowhere else. */
export async function perguntarNuvem({ pedir, chave, tempoMs, corpo, falhas }: Pergunta): Promise<RespostaDaApi> {
  const resposta = await pedir('https://api.openai.com/v1/responses', {
    metodo: 'POST',
    cabecalhos: { authorization: `Bearer ${chave}`, 'content-type': 'application/json' },
    corpo: JSON.stringify({ store: false, ...corpo }),
    tempoMs,
    ...SEM_LIMITE,
  }).catch((erro) => {
    throw esgotado(erro) ? new Error(falhas.esgotada) : erro;
  });
  if (!resposta.aceita) throw new Error(falhas.recusada(resposta.status));
  const dados = lerResposta(resposta.texto);
  const texto = respostaAPI(dados);
  // What a model thought without saying anything is charged all the same.
  if (!texto) throw Object.assign(new Error(falhas.vazia), { consumo: dados.usage });
  return { texto, dados };
}
