import { comoLista, comoRegistro, comoTexto } from '../../shared/texto.js';
import { esgotado, lerResposta, type Pedir, SEM_LIMITE } from './pedir.js';

/** The model outside this computer, where no other was chosen. */
export const MODELO_DA_NUVEM = 'gpt-5.4-mini';

interface Pergunta {
  pedir: Pedir;
  chave: string;
  tempoMs: number;
  corpo: Readonly<Record<string, unknown>>;
}

/** A refusal in its user's words; its number helps whoever reads the console. */
function recusa(status: number): Error {
  console.warn('OpenAI: HTTP', status);
  if (status === 401 || status === 403) return new Error('A OpenAI recusou a chave. Confira se ela ainda vale.');
  if (status === 402 || status === 429) {
    return new Error('A OpenAI pediu uma pausa, ou a conta está sem crédito. Confira a conta ou tente mais tarde.');
  }
  return new Error('A OpenAI está com problemas. Tente mais tarde.');
}

interface RespostaDaApi {
  texto: string;
  /** The whole answer, as the service sent it. */
  dados: Readonly<Record<string, unknown>>;
}

const itensDe = ({ output }: RespostaDaApi['dados']) => comoLista(output).map((item) => comoRegistro(item) ?? {});
const partesDe = ({ content }: Record<string, unknown>) => comoLista(content).map((parte) => comoRegistro(parte) ?? {});

const respostaAPI = (dados: RespostaDaApi['dados']): string =>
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
export async function perguntarNuvem({ pedir, chave, tempoMs, corpo }: Pergunta): Promise<RespostaDaApi> {
  const resposta = await pedir('https://api.openai.com/v1/responses', {
    metodo: 'POST',
    cabecalhos: { authorization: `Bearer ${chave}`, 'content-type': 'application/json' },
    corpo: JSON.stringify({ store: false, ...corpo }),
    tempoMs,
    ...SEM_LIMITE,
  }).catch((erro) => {
    throw esgotado(erro) ? new Error('A OpenAI demorou a responder. Tente de novo.') : erro;
  });
  if (!resposta.aceita) throw recusa(resposta.status);
  const dados = lerResposta(resposta.texto);
  const texto = respostaAPI(dados);
  // What a model thought without saying anything is charged all the same.
  if (!texto) throw Object.assign(new Error('A IA não respondeu nada. Tente de novo.'), { consumo: dados.usage });
  return { texto, dados };
}
