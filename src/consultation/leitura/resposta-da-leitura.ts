import { formatar } from '../../shared/cnj.js';
import { agoraIso } from '../../shared/datas.js';
import type { ItemPesquisa, Movimentacao, RespostaDaFonte, SituacaoProcesso } from '../../shared/research/pesquisa.js';
import { partesEMovimentacoes } from '../../shared/research/pesquisa.js';
import type { Campos } from './campos.js';
import { doMaisNovo } from './movimentos.js';
import type { Parte } from './partes.js';

/** An incident or appeal that a lawsuit's screen lists. */
export interface Recurso {
  data: string;
  descricao: string;
  /** Its own lawsuit number as 20 digits, or empty. */
  numero: string;
}

/** What a reader found on a lawsuit's screen. */
export interface Lido {
  campos: Campos;
  assuntos: readonly string[];
  etiquetas: readonly string[];
  partes: readonly Parte[];
  /** How many more the court names. */
  outrasPartes: number;
  movimentos: readonly Movimentacao[];
  /** How many movements the lawsuit has, which may be more than the screen showed. */
  total: number;
  recursos: readonly Recurso[];
  semRecursos: boolean;
}

/** The reading of one lawsuit, shaped like the answer of any other source. */
export interface Leitura extends RespostaDaFonte {
  itens: readonly ItemPesquisa[];
  processos: readonly {
    numero: string;
    numeroFormatado?: string;
    tribunal: string;
    classe?: string;
    orgao?: string;
    partes?: readonly string[];
    resumo?: string;
    fontes: readonly string[];
    ultimaMovimentacao: Movimentacao | null;
  }[];
  situacao?: SituacaoProcesso | null;
  avisos: readonly string[];
  detalhe: string;
  /** Where the lawsuit goes on in its court, beyond this page. */
  continua?: Adiante;
}

/** The system to which it has moved, the instance that has it too, or the page behind a list's line. */
export type Adiante = 'eproc' | '1g' | '2g' | 'resumo';
const SO_EM_PARTE: Readonly<Record<Adiante, string>> = {
  eproc: 'Só o sistema antigo do tribunal foi lido: o processo continua no eproc.',
  '1g': 'Só o 2º grau foi lido: o processo corre também no 1º.',
  resumo: 'Só o resumo e a última movimentação foram lidos.',
  '2g': 'Só o 1º grau foi lido: o recurso corre na consulta de 2º grau do tribunal.',
};

/** Every lawsuit has movements: a page that shows none loads them later, or has changed. */
export const SEM_MOVIMENTOS = {
  semMovimentos: true,
  falta: { tipo: 'manual', motivo: 'O tribunal não mostrou as movimentações desta vez.' },
} as const;

/** A reading that says where the court has more of the lawsuit. */
export function soEmParte<L extends RespostaDaFonte>(leitura: L, continua: Adiante): L {
  const tambem = leitura.semMovimentos ? `${SEM_MOVIMENTOS.falta.motivo} ` : '';
  return { ...leitura, continua, falta: { tipo: 'manual', motivo: tambem + SO_EM_PARTE[continua], emParte: true } };
}

/** A reading with the moment at which the court showed it: it may be stored much later. */
export function datada<L extends Leitura>(leitura: L): L {
  const consultadoEm = agoraIso();
  return { ...leitura, itens: leitura.itens.map((item) => ({ ...item, consultadoEm })) };
}

/** The situation rules, which know nothing of courts' screens. */
export type Identificar = (lido: {
  etiquetas: readonly string[];
  movimentos: readonly Movimentacao[];
}) => SituacaoProcesso | null;

export interface OpcoesDeLeitura {
  identificar: Identificar;
  /** The court's acronym. */
  sigla?: string;
  /** The name of the court's system. */
  sistemaNome?: string;
}

interface Origem {
  numero: string;
  sigla: string;
  fonte: string;
  /** How the reading was made, and of which instance. */
  marca: Pick<ItemPesquisa, 'leituraGenerica' | 'leituraPorTexto' | 'grau'>;
  avisos: readonly string[];
  /** The first words of what the lawyer reads about it. */
  tela: string;
}

const MAXIMO_DE_MOVIMENTOS = 400;
/** How many of a lawsuit's parties its page shows. */
export const PARTES_MOSTRADAS = 60;

const juntarCom = (separador: string, ...partes: (string | undefined)[]): string =>
  partes.filter(Boolean).join(separador);
const juntar = (...partes: (string | undefined)[]): string => juntarCom(' · ', ...partes);

function ondeContinua(situacao: SituacaoProcesso | null, { numero, fonte, marca }: Origem): Adiante | undefined {
  if (situacao?.codigo === 'migrado' && !/eproc/i.test(fonte)) return 'eproc';
  return situacao?.codigo === 'recurso' && !marca.grau && !numero.endsWith('0000') ? '2g' : undefined;
}

export function montarLeitura(lido: Lido, origem: Origem, identificar: Identificar): Leitura {
  const { campos, etiquetas, partes, recursos, semRecursos } = lido;
  const { numero, sigla, fonte } = origem;
  const todos = doMaisNovo(lido.movimentos);
  const movimentos = todos.slice(0, MAXIMO_DE_MOVIMENTOS);
  const ultimoMovimento = movimentos[0] ?? null;
  const situacao = identificar({ etiquetas, movimentos: todos });
  const orgao = juntar(campos.foro, campos.orgao);
  const nomes = partes.map(({ nome, polo }) => (polo ? `${nome} (${polo})` : nome));
  const { classe = '', assunto = '' } = campos;
  const naoLidos = lido.total - movimentos.length;
  const totalDePartes = partes.length + lido.outrasPartes;
  const partesQueFaltam = totalDePartes - Math.min(partes.length, PARTES_MOSTRADAS);
  const partesNaoLidas = partesQueFaltam
    ? `Partes não lidas: ${partesQueFaltam} de ${totalDePartes}. Veja-as na página do tribunal.`
    : '';

  const continua = ondeContinua(situacao, origem);

  const item: ItemPesquisa = {
    tipo: 'processo',
    numero,
    instancia: juntarCom('|', 'assistida', sigla.toLowerCase(), origem.marca.grau),
    fonte,
    titulo: `Processo ${formatar(numero)} · ${sigla}`,
    oficial: true,
    ...origem.marca,
    tribunal: sigla,
    classe,
    orgao,
    assuntos: lido.assuntos,
    partes: nomes,
    movimentos,
    ultimoMovimento,
    quantidadeMovimentos: todos.length,
    situacao: situacao?.rotulo ?? '',
    situacaoDetalhada: situacao,
    etiquetas,
    detalhes: {
      classe,
      assunto,
      foro: campos.foro ?? '',
      vara: campos.orgao ?? '',
      juiz: campos.juiz ?? '',
      distribuicao: campos.distribuicao ?? '',
      controle: campos.controle ?? '',
      area: campos.area ?? '',
      valorAcao: campos.valorAcao ?? '',
      etiquetas,
      partes: partes.slice(0, PARTES_MOSTRADAS),
      partesNaoLidas,
      recursos: recursos.slice(0, 60),
      semRecursos,
      movimentosNoTribunal: lido.total,
    },
    descricao: juntar(classe, situacao?.rotulo).slice(0, 360),
    data: ultimoMovimento?.data ?? '',
    url: '',
  };
  const leitura: Leitura = {
    itens: [item],
    processos: [
      { numero, tribunal: sigla, classe, orgao, partes: nomes, fontes: [fonte], ultimaMovimentacao: ultimoMovimento },
    ],
    situacao,
    ...(!(movimentos.length && partes.length) && { incompleta: true }),
    ...(!movimentos.length && SEM_MOVIMENTOS),
    avisos: [
      ...origem.avisos,
      ...(movimentos.length ? [] : ['Nenhuma movimentação foi lida.']),
      ...(movimentos.length && naoLidos > 0
        ? [`Movimentações não lidas: ${naoLidos} de ${lido.total}. Veja-as na página do tribunal.`]
        : []),
      ...(partes.length ? [] : ['As partes não foram lidas.']),
      ...(partes.length && partesNaoLidas ? [partesNaoLidas] : []),
    ],
    detalhe:
      `${origem.tela}: ${partesEMovimentacoes(partes.length, todos.length)}` +
      `${situacao ? `; situação: ${situacao.rotulo}` : ''}.`,
  };
  return continua ? soEmParte(leitura, continua) : leitura;
}
