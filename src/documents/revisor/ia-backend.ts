/*
 * Takes one text and one task from an untyped caller, checks both, and has either the model server
 * on this computer or the cloud service answer. Control runs from the check of the request to the
 * resolved settings, whose provider picks one of two functions with the same parameters and the
 * same kind of result. A separate path reports whether the provider is ready and never sends a
 * text to a model. Nothing is kept between calls: settings, the request function and the search
 * are handed in each time.
 */
import {
  LIMITES_DA_REVISAO,
  type ResultadoRevisao,
  type TipoRevisao,
  type VerificacaoProvedor,
} from '../../shared/documents/ia.js';
import { DOMINIOS_OFICIAIS } from '../../shared/dominios-oficiais.js';
import { comoLista, comoRegistro } from '../../shared/texto.js';
import { temDadosPessoais } from '../assistentes/dados-pessoais.js';
import { escolherOficiais } from '../assistentes/fonte-oficial.js';
import { citacoes, perguntarNuvem } from '../assistentes/nuvem.js';
import { lerResposta, type Pedir, SEM_LIMITE, semOllama } from '../assistentes/pedir.js';
import { type AjustesIA, type ConfiguracaoIA, configuracao } from './configuracao-ia.js';
import { prompt } from './instrucoes.js';
import { cortado, ePublica, resultado } from './resultado.js';
import { local, type PesquisarAcervo } from './revisao-local.js';

/** Whether a page named one of the tasks. */
const eTipo = (tipo: unknown): tipo is TipoRevisao =>
  typeof tipo === 'string' && Object.hasOwn(LIMITES_DA_REVISAO, tipo);

/** The text of a request as it may be sent; a document under review is the only one that may name people. */
export function textoPedido(tipo: unknown, texto: unknown): { tipo: TipoRevisao; texto: string } {
  // The type goes first because the limit is looked up by it. Only own keys of the table count, so
  // an inherited name such as "constructor" is refused.
  if (!eTipo(tipo)) throw new Error('Tipo de revisão inválido');
  if (typeof texto !== 'string') throw new Error('Texto inválido');
  const aparado = texto.trim();
  const limite = LIMITES_DA_REVISAO[tipo];
  // The length is taken after trimming, so surrounding blanks cost nothing. A text of exactly the
  // limit passes, and a blank one gets the same message as one too long.
  if (!aparado || aparado.length > limite) throw new Error(`Escreva até ${limite.toLocaleString('pt-BR')} caracteres.`);
  if (tipo !== 'revisao' && temDadosPessoais(aparado)) throw new Error('Tire os dados pessoais do texto.');
  return { tipo, texto: aparado };
}

/** One review by the cloud service, which searches the official sites by itself. */
async function online(
  tipo: TipoRevisao,
  texto: string,
  { chave, modelo }: ConfiguracaoIA,
  { pedir }: { pedir: Pedir },
): Promise<ResultadoRevisao> {
  if (!chave) throw new Error('Falta a chave da OpenAI.');
  // Spread into the body for public tasks only. Requiring the tool keeps the model from answering
  // about the law without a search.
  const busca = {
    tools: [{ type: 'web_search', filters: { allowed_domains: DOMINIOS_OFICIAIS } }],
    tool_choice: 'required',
  };
  const resposta = await perguntarNuvem({
    pedir,
    chave,
    tempoMs: 90_000,
    corpo: {
      model: modelo,
      max_output_tokens: 1700,
      input: [
        { role: 'developer', content: prompt(tipo) },
        { role: 'user', content: texto },
      ],
      ...(ePublica(tipo) && busca),
    },
  });
  // Tasks that don't search get an empty list, so their result carries no links whatever the
  // answer cites.
  const fontes = ePublica(tipo) ? escolherOficiais(citacoes(resposta.dados), 15) : [];
  const pronto = resultado(tipo, resposta.texto, modelo, fontes, comoRegistro(resposta.dados.usage) ?? {});
  // An incomplete answer, such as one that reached the cap of output tokens, is still returned,
  // but with a warning before its notice.
  return resposta.dados.status === 'incomplete' ? cortado(pronto) : pronto;
}

interface Opcoes {
  ajustes: AjustesIA;
  pedir: Pedir;
  pesquisar: PesquisarAcervo;
}

/** Runs one task over one text on the provider that the settings name. */
export async function executar(tipo: unknown, texto: unknown, opcoes: Opcoes): Promise<ResultadoRevisao> {
  const pedido = textoPedido(tipo, texto);
  const escolhida = configuracao(opcoes.ajustes);
  // Every provider other than "ollama" goes to the cloud function, which takes no notice of the
  // search passed along in the options.
  const revisar = escolhida.provedor === 'ollama' ? local : online;
  return revisar(pedido.tipo, pedido.texto, escolhida, opcoes);
}

/** How the provider stands, without any request that somebody would pay for. */
export async function verificar({ ajustes, pedir }: Omit<Opcoes, 'pesquisar'>): Promise<VerificacaoProvedor> {
  const { provedor, modelo, endpoint, chave } = configuracao(ajustes);
  if (provedor === 'openai') {
    // A stored key is all that is checked here, so `conectado` is null: neither reached nor
    // failed.
    const detalhe = chave ? 'A chave está guardada; ainda não foi usada aqui.' : 'Falta a chave da OpenAI.';
    return { provedor, modelo, configurado: Boolean(chave), conectado: null, detalhe };
  }
  // A failed request becomes null, so a server that is down and one that refuses end in the same
  // branch.
  const resposta = await pedir(`${endpoint}/api/tags`, { cabecalhos: {}, tempoMs: 3000, ...SEM_LIMITE }).catch(
    () => null,
  );
  if (!resposta?.aceita) {
    return { provedor, modelo, configurado: false, conectado: false, detalhe: semOllama(modelo) };
  }
  // Names are compared whole, so a tag after a colon is part of them. Entries of the list that are
  // no records simply don't match.
  const configurado = comoLista(lerResposta(resposta.texto).models)
    .map(comoRegistro)
    .some((instalado) => instalado?.name === modelo || instalado?.model === modelo);
  const detalhe = configurado
    ? 'O Ollama está pronto.'
    : `O Ollama está aberto, mas falta o modelo ${modelo}. Baixe-o nele.`;
  return { provedor, modelo, configurado, conectado: true, detalhe };
}
