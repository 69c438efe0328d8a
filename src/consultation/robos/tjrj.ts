/*
 * Looks up one lawsuit with a single request and turns the JSON answer into one item. The raw body
 * is checked for a refusal before it is parsed, and the lawsuit is then sought under two wrapper
 * names or in the answer itself. lerProcesso maps it through small readers that accept several
 * names for one field. Failed downloads, refusals and unreadable answers are thrown; a lawsuit
 * that isn't found comes back as a normal, empty reading.
 */
import { formatar } from '../../shared/cnj.js';
import type { ItemPesquisa, Movimentacao } from '../../shared/research/pesquisa.js';
import { partesEMovimentacoes } from '../../shared/research/pesquisa.js';
import { comoRegistro, comoTexto, ordemDeTexto } from '../../shared/texto.js';
import { primeiraData } from '../leitura/datas.js';
import { limpar, umaLinha } from '../leitura/privacidade-consulta.js';
import type { Leitura } from '../leitura/resposta-da-leitura.js';
import { baixar } from './baixar.js';
import { indisponivel, parar } from './falhas.js';
import type { Meios } from './tjsp.js';

type Registro = Readonly<Record<string, unknown>>;

/** The court answers so instead of with data. */
const BLOQUEIO =
  /captcha|sajcas\/login|informe os caracteres|segredo de justi|senha de acesso|acesso restrito|não autorizado|forbidden|digite o texto/i;

/** The first of several names under which the court sends one text. */
const texto = (registro: Registro, nomes: readonly string[], limite = 220): string =>
  umaLinha(limpar(comoTexto(nomes.map((nome) => registro[nome]).find(Boolean)))).slice(0, limite);

/**
 * The first name that holds an array wins, even an empty one. An element that isn't a record is
 * wrapped, so a bare subject "Dano moral" becomes { nome: "Dano moral" } and is read like the
 * others.
 */
const lista = (registro: Registro, ...nomes: string[]): Registro[] => {
  const achada = nomes.map((nome) => registro[nome]).find(Array.isArray) ?? [];
  return achada.map((valor) => comoRegistro(valor) ?? { nome: valor });
};

/**
 * Gives an array of none or one, so that flatMap drops parties whose name has three characters or
 * fewer.
 */
function lerParte(pessoa: Registro): string[] {
  const nome = texto(pessoa, ['nome', 'nomePersonagem'], 160);
  const tipo = texto(pessoa, ['tipo', 'polo'], 40);
  return nome.length > 3 ? [tipo ? `${nome} (${tipo})` : nome] : [];
}

function lerMovimento(evento: Registro): Movimentacao[] {
  const quando = texto(evento, ['data', 'dataEvento', 'data_movimento'], 25);
  // Where no date is recognised, the first ten characters stand in; an event with neither is
  // dropped, since the sort needs a text.
  const data = primeiraData(quando) || quando.slice(0, 10);
  const nome = texto(evento, ['descricao', 'descricaoEvento', 'movimento']);
  return data ? [{ data, nome, codigo: texto(evento, ['codigo'], 30) }] : [];
}

function lerProcesso(processo: Registro, numero: string): ItemPesquisa {
  // The latest has to come first: element 0 becomes ultimoMovimento, and the cut at 400 must lose
  // the oldest.
  const movimentos = lista(processo, 'eventos', 'movimentos')
    .flatMap(lerMovimento)
    .sort((a, b) => ordemDeTexto(b.data, a.data));
  const classe = texto(processo, ['classe', 'classe_acao', 'classeProcessual']);
  const orgao =
    texto(processo, ['orgao_julgador', 'serventia']) || texto(comoRegistro(processo.dados_serventia) ?? {}, ['nome']);
  const assunto =
    texto(processo, ['assunto']) ||
    lista(processo, 'assuntos')
      .map((valor) => texto(valor, ['nome']))
      .join(', ');
  // quantidadeMovimentos counts before the cut: 450 events give 450 there and 400 in movimentos.
  return {
    tipo: 'processo',
    numero,
    instancia: 'robo|tjrj',
    fonte: 'TJRJ — consulta pública',
    titulo: `Processo ${formatar(numero)} · TJRJ`,
    tribunal: 'TJRJ',
    classe,
    orgao,
    assuntos: assunto ? [assunto] : [],
    situacao: texto(processo, ['situacao', 'status']),
    partes: lista(processo, 'personagens', 'partes', 'lista_partes').flatMap(lerParte).slice(0, 20),
    movimentos: movimentos.slice(0, 400),
    ultimoMovimento: movimentos[0] ?? null,
    quantidadeMovimentos: movimentos.length,
    descricao: [classe, orgao].filter(Boolean).join(' · ').slice(0, 360),
    data: movimentos[0]?.data ?? '',
    url: '',
  };
}

/**
 * Spreading copies only the references, so every reading shares these arrays and none may be
 * changed in place.
 */
const vazia = { itens: [], processos: [], avisos: [] };

/** Reads a lawsuit in the public consultation of Rio's court, which answers in JSON. */
export async function tjrj(numero: string, { aguardarVez, enderecoConsulta }: Meios): Promise<Leitura> {
  const { url } = enderecoConsulta({ sigla: 'TJRJ', valor: numero, sistema: 'proprio' });
  const portal = { tribunal: 'TJRJ', url };
  // The path starts with a slash, so only the origin of the catalogue's address is kept.
  const endereco = new URL(`/consultaprocessual/api/processos/por-numero/publica?numeroProcesso=${numero}`, url).href;
  const corpo = await baixar(endereco, { aguardarVez, aceita: 'application/json' }).catch((causa) => {
    throw indisponivel(portal, causa);
  });
  // Has to precede JSON.parse, or a login page in HTML would be reported as an answer that can't
  // be understood.
  if (BLOQUEIO.test(corpo)) {
    throw parar(portal, 'O TJRJ pediu verificação, ou o processo está em segredo de justiça.', 'verificacao');
  }
  let resposta: Registro;
  try {
    resposta = comoRegistro(JSON.parse(corpo)) ?? {};
  } catch {
    throw parar(portal, 'O TJRJ respondeu de um jeito que o Vestorin não entende.');
  }
  const processo =
    comoRegistro(resposta.processo) ?? comoRegistro(resposta.detalhes_primeiro_processo_lista) ?? resposta;
  const { numero_processo, numeroProcesso, eventos, movimentos } = processo;
  // An empty list of events still counts as a lawsuit found.
  if (!numero_processo && !numeroProcesso && !Array.isArray(eventos) && !Array.isArray(movimentos)) {
    return { ...vazia, detalhe: 'O TJRJ não encontrou o processo.' };
  }
  const item = lerProcesso(processo, numero);
  return {
    ...vazia,
    itens: [item],
    detalhe:
      `1 processo lido na consulta pública do TJRJ, com ` +
      `${partesEMovimentacoes(item.partes!.length, item.quantidadeMovimentos!)}.`,
  };
}
