import { formatarCNJ } from '../cnj.js';
import { plural } from '../escrita.js';
import { local } from '../pedidos.js';
import type { Verificacao } from './banco-processos.js';
import type { CadastroCNPJ } from './fontes.js';
import type { MotivoDaFonte } from './motivos.js';

/** What a search asks, what each source answers, and what the process bank keeps of it. */

export type TipoDeConsulta = 'cpf' | 'cnpj' | 'cnj' | 'oab' | 'nome' | 'legislacao';

export interface PedidoPesquisa {
  /** `auto` lets the core find out what was typed. */
  tipo?: TipoDeConsulta | 'auto';
  valor: string;
  /** How far back the gazette is searched. */
  dias?: number;
  aprofundar?: boolean;
  forcar?: boolean;
  tribunais?: readonly string[];
  consultarTribunaisAbertos?: boolean;
  consultarDatajud?: boolean;
  aliasDatajud?: string;
  consentiuConsultaExterna?: boolean;
  aceitouTermosDatajud?: boolean;
  /** The search in whose place this one is asked for: nobody waits for it any more. */
  substitui?: string;
}

export interface IdentificadorClassificado {
  tipo: TipoDeConsulta;
  valor: string;
  exibicao: string;
  uf?: string;
}

export interface Movimentacao {
  data: string;
  nome: string;
  /** What the source itself says, where `nome` was looked up: by this the process bank knows the movement again. */
  nomeNaFonte?: string;
  /** Nothing but its code is known, which stands in `nome`. */
  semNome?: true;
  codigo?: string;
  complemento?: string;
  complementos?: readonly string[];
  fonte?: string;
  oficial?: boolean;
  id?: string;
}

/** Where a lawsuit stands, and what says so. */
export interface SituacaoProcesso {
  codigo: string;
  rotulo: string;
  encerrado: boolean;
  tom: 'ativo' | 'atencao' | 'encerrado';
  base: 'etiqueta' | 'andamento' | 'padrao';
  motivo: string;
  data: string;
  fase: { texto: string; data: string; movimento: string } | null;
  prioridade: boolean;
  resumo: string;
  explicacao: string;
  leigo: string;
  tema: { numero: string; tribunal: string; url: string; fonte: string } | null;
  decisaoRelacionada: { data: string; nome: string } | null;
  /** Of the official reading, where there is one. */
  conferidoEm?: string;
  fonte?: string;
}

/** One finding of one source. Each source fills what it has. */
export interface ItemPesquisa {
  tipo: 'processo' | 'publicacao' | 'legislacao';
  numero?: string;
  titulo?: string;
  descricao?: string;
  data?: string;
  fonte: string;
  url?: string;
  consultadoEm?: string;
  fontes?: readonly string[];

  instancia?: string;
  tribunal?: string;
  grau?: string;
  classe?: string;
  orgao?: string;
  assuntos?: readonly string[];
  ajuizamento?: string;
  sistema?: string;
  formato?: string;
  partes?: readonly string[];
  advogados?: readonly string[];
  valorCausa?: number | null;
  movimentos?: readonly Movimentacao[];
  ultimoMovimento?: Movimentacao | null;
  quantidadeMovimentos?: number;
  situacao?: string;
  situacaoDetalhada?: SituacaoProcesso | null;
  etiquetas?: readonly string[];
  detalhes?: Readonly<Record<string, unknown>> | null;
  oficial?: boolean;
  leituraResumo?: boolean;
  leituraGenerica?: boolean;
  leituraPorTexto?: boolean;
  doBanco?: boolean;
  /** A source's earlier answer, because it fails now. `consultadoEm` says when it gave it. */
  doArquivo?: true;
  conferidoNoTribunalEm?: string;
  atualizadoEm?: string;
  aviso?: string;

  /** Of a publication: what tells it from all others, and the number that the gazette gave it this time. */
  chave?: string;
  id?: string;
  /** Whether it is a summons, an edict or a cancellation. */
  especie?: string;
  destinatarios?: readonly string[];
  trecho?: string;
  meta?: string;
}

export type SituacaoDaFonte =
  | 'consultada'
  | 'falha'
  | 'em andamento'
  | 'não habilitada'
  | 'não conferida'
  | 'parcial'
  | 'sem fonte pública'
  | 'não integrada';

/** How much of a lawsuit was read. */
export const partesEMovimentacoes = (partes: number, movimentacoes: number): string =>
  `${plural(partes, 'parte', 'partes')} e ${plural(movimentacoes, 'movimentação', 'movimentações')}`;

/** The status lines by which others tell a source. */
export const FONTE_ROBO = 'Tribunal — consulta pública (robô)';
export const FONTE_MNI = 'Tribunal — acesso do advogado (MNI)';
export const FONTE_DO_BANCO = 'Banco interno Vestorin';
export const FONTE_DJEN = 'DJEN/CNJ';
export const FONTE_DATAJUD = 'DataJud/CNJ';

/** Whether the court itself showed the lawsuit's movements: on its page, or to the lawyer's own access. */
export const lidoNoTribunal = ({ oficial, fonte, movimentos }: ItemPesquisa): boolean =>
  Boolean((oficial || fonte === FONTE_MNI) && movimentos?.length);

/** Whether it is only a line of a court's result list: all that the line says stands where the class would. */
export const linhaDeLista = ({ oficial, movimentos, classe, descricao }: ItemPesquisa): boolean =>
  Boolean(oficial && !movimentos?.length && classe && classe === descricao?.slice(0, 160));

/** What was read of a list that goes on. */
export interface ListaParcial {
  de: 'processos' | 'publicações';
  lidos: number;
  /** Absent where the source doesn't tell. */
  total?: number;
  /** The source counts no further than this. */
  ouMais?: boolean;
}

export interface EstadoFonte {
  nome: string;
  estado: SituacaoDaFonte;
  conferidoEm?: string;
  detalhe?: string;
  /** What a failed source said, alone. */
  erro?: string;
  motivo?: MotivoDaFonte;
  /** It told of the lawsuit, and nothing of what happened in it. */
  semMovimentos?: true;
  /** What wasn't read of it in its court: another page, or what happened. */
  falta?: Omit<Verificacao, 'em'>;
  /** Answered with what was kept from earlier, and when that was. */
  deHoje?: false;
  guardadoEm?: string;
  parcial?: ListaParcial;
  /** How many publications it sent that name somebody else: they were left out. */
  deOutros?: number;
  /** The court's other pages did answer. */
  emParte?: boolean;
  duracaoMs?: number;
  /** While the source is running: since when, and whether it has asked for a pause. */
  desde?: number;
  emPausa?: boolean;
  tribunal?: string;
  url?: string;
  numero?: string;
  /** The search of a chosen court that failed, to be tried again. */
  busca?: { sigla: string; tipo: 'nome' | 'documento'; valor: string };
}

/** What one source answers to the engine, and what reading a court's page gives. */
export interface RespostaDaFonte {
  itens: readonly ItemPesquisa[];
  detalhe?: string;
  /** What stayed unread, each with its number. */
  avisos?: readonly string[];
  /** Movements or parties of the court's page weren't read at all. */
  incompleta?: true;
  semMovimentos?: true;
  /** What wasn't read of the lawsuit in its court, as the mark that says so: whoever hands the answer on hands it on too. */
  falta?: Omit<Verificacao, 'em'>;
  /** Kept from earlier, because the source fails now. */
  deHoje?: false;
  [campo: string]: unknown;
}

/** What is told of a lawsuit wherever one is told of. */
export interface CapaDoProcesso {
  numero: string;
  numeroFormatado: string;
  tribunal: string;
  classe: string;
  orgao: string;
  graus: readonly string[];
  partes: readonly string[];
  fontes: readonly string[];
  publicacoes: number;
}

/** One lawsuit of a result, made of all findings that carry its number. */
export interface ProcessoConsolidado extends CapaDoProcesso {
  ultimaMovimentacao: Movimentacao | null;
  ultimaPublicacao: string;
  conferidoNoTribunalEm?: string;
  fonteTribunal?: string;
  guardadoEm?: string;
  /** How old the court statistics are, which know of an act weeks later. */
  estatisticaDe?: string;
}

/** A lawsuit of which only the number is known. */
export const capaVazia = (numero: string): CapaDoProcesso => ({
  numero,
  numeroFormatado: formatarCNJ(numero),
  tribunal: '',
  classe: '',
  orgao: '',
  graus: [],
  partes: [],
  fontes: [],
  publicacoes: 0,
});
export const processoSemDados = (numero: string): ProcessoConsolidado => ({
  ...capaVazia(numero),
  ultimaMovimentacao: null,
  ultimaPublicacao: '',
});

export interface ConsultaManual {
  tribunal: string;
  titulo: string;
  url: string;
  modo: 'manual';
}

export interface ResultadoPesquisa {
  tipo: TipoDeConsulta;
  identificador: string;
  consultadoEm: string;
  duracaoMs: number;
  status: 'parcial' | 'parcial_por_cobertura' | 'indisponivel' | 'sem_fontes_compativeis';
  fontes: readonly EstadoFonte[];
  itens: readonly ItemPesquisa[];
  processos: readonly ProcessoConsolidado[];
  cadastro: (CadastroCNPJ & { tipo: 'cnpj'; cnpj: string }) | null;
  consultasManuais: readonly ConsultaManual[];
  cobertura: string;
}

export type ProgressoPesquisa = Pick<
  ResultadoPesquisa,
  'tipo' | 'identificador' | 'fontes' | 'itens' | 'processos' | 'cadastro'
>;

export type EstadoDaConsulta = 'aguardando' | 'executando' | 'concluida' | 'erro';

/** A search as its page follows it: the result once there is one, until then what has been found so far. */
export interface ResumoConsulta {
  id: string;
  estado: EstadoDaConsulta;
  iniciadoEm: string;
  finalizadoEm: string | null;
  tipo: TipoDeConsulta | null;
  identificador: string | null;
  fontes: readonly EstadoFonte[];
  itens: readonly ItemPesquisa[];
  processos: readonly ProcessoConsolidado[];
  cadastro: ResultadoPesquisa['cadastro'];
  /** What stands here is only what had been found so far. */
  parcial: boolean;
  status: ResultadoPesquisa['status'] | null;
  consultadoEm: string | null;
  duracaoMs: number | null;
  consultasManuais: readonly ConsultaManual[];
  cobertura: string;
  primeiroResultadoMs: number | null;
  /** Searches that have to end before this one begins. */
  naFrente: number;
  erro: string;
}

export interface ConsultaAceita {
  id: string;
  estado: EstadoDaConsulta;
  /** An equal search was already there. */
  reutilizada: boolean;
}

/** What the application's links to the courts cover, as it was programmed; not whether a court answers now. */
export interface DiagnosticoIntegracoes {
  aviso: string;
  atualizacao: string;
  linhas: { nome: string; situacao: string; detalhe: string; dependencia: string }[];
  fontesDocumentadas: { nome: string; situacao: string; url: string }[];
}

export const pedidosDePesquisa = {
  iniciarConsultaJudicial: local<(pedido: PedidoPesquisa) => ConsultaAceita>('consulta:enfileirar'),
  situacaoConsultaJudicial: local<(id: string) => ResumoConsulta>('consulta:situacao'),
  diagnosticoIntegracoes: local<() => DiagnosticoIntegracoes>('consulta:diagnosticoIntegracoes'),
};
