import { servidor } from '../pedidos.js';

/** The ledger of an office that lives on a server. All amounts are centavos. */

export const NATUREZAS = [
  'honorario_contratual',
  'honorario_exito',
  'honorario_sucumbencial',
  'custa',
  'despesa_reembolsavel',
  'mensalidade_cliente',
  'despesa_escritorio',
  'outro',
] as const;
export type Natureza = (typeof NATUREZAS)[number];

/** As people read them, in the order in which they choose. */
export const NOMES_DAS_NATUREZAS: Readonly<Record<Natureza, string>> = {
  honorario_contratual: 'Honorários contratuais',
  honorario_exito: 'Honorários de êxito',
  honorario_sucumbencial: 'Honorários sucumbenciais',
  mensalidade_cliente: 'Mensalidade de cliente',
  custa: 'Custas',
  despesa_reembolsavel: 'Despesa reembolsável',
  despesa_escritorio: 'Despesa do escritório',
  outro: 'Outro',
};

/** How many settled and cancelled entries the list holds. What is pending is always there, however old. */
export const ENCERRADOS_NA_LISTA = 2_000;

/** How many lines of a statement are compared at a time. */
export const MAIOR_EXTRATO = 1_500;

export type TipoProfissional = 'receita' | 'despesa';

export interface LancamentoProfissional {
  id: string;
  processoId: string | null;
  processoTitulo: string | null;
  tipo: TipoProfissional;
  natureza: Natureza;
  descricao: string;
  valorCentavos: number;
  contraparte: string;
  /** YYYY-MM-DD, or empty. */
  vencimento: string;
  situacao: 'pendente' | 'liquidado' | 'cancelado';
  dataLiquidacao: string;
  reembolsavel: boolean;
  minutos: number;
  criadoEm: string;
}

export interface LivroCaixa {
  lancamentos: readonly LancamentoProfissional[];
  /** Whether older ones may be missing, which a search then asks for. */
  cortado?: boolean;
}

interface NovoLancamento {
  natureza?: Natureza;
  tipo?: TipoProfissional;
  descricao?: string;
  valorCentavos?: number;
  minutos?: number;
  valorHoraCentavos?: number;
  processoId?: string;
  contraparte?: string;
  vencimento?: string;
  situacao?: 'pendente' | 'liquidado';
  dataLiquidacao?: string;
  reembolsavel?: boolean;
}

export interface ResumoFinanceiro {
  receitaRecebidaCentavos: number;
  despesaPagaCentavos: number;
  resultadoCentavos: number;
  aReceberCentavos: number;
  aPagarCentavos: number;
  vencidoReceberCentavos: number;
  aReembolsarCentavos: number;
  saldoProjetadoCentavos: number;
  /** Percent with one decimal. */
  inadimplencia: number;
  porNatureza: Readonly<Partial<Record<Natureza, { recebidoCentavos: number; pendenteCentavos: number }>>>;
}

export interface LinhaDoExtrato {
  data: string;
  valorCentavos: number;
  tipo: TipoProfissional;
}

export interface Conciliacao {
  conciliados: number;
  naoConciliadas: number;
  /** Those of `naoConciliadas` whose payment the books already know. */
  jaBaixadas?: number;
  /** As what they are known there. */
  baixadas?: readonly { descricao: string; valorCentavos: number; dataExtrato: string }[];
  sugestoes: readonly {
    lancamentoId: string;
    descricao: string;
    valorCentavos: number;
    vencimento: string;
    dataExtrato: string;
    reembolsavel?: boolean;
  }[];
  aplicado: boolean;
}

export interface RepasseAcordo {
  id: string;
  beneficiario: 'advogado' | 'parceiro';
  nome: string;
  valorCentavos: number;
  descricao: string;
  em?: string;
}

export interface SaudeFinanceira {
  caixa: { recebidoCentavos: number; pagoCentavos: number; saldoRealizadoCentavos: number };
  aReceberCentavos: number;
  aPagarCentavos: number;
  saldoProjetadoCentavos: number;
  inadimplencia: { valorCentavos: number; quantidade: number };
  projecaoRecebiveis: readonly { faixa: string; valorCentavos: number }[];
  /** Under the label that the user reads. */
  receitaPorNatureza: readonly { natureza: string; valorCentavos: number }[];
  rentabilidadePorProcesso: readonly {
    titulo: string;
    receitaCentavos: number;
    despesaCentavos: number;
    resultadoCentavos: number;
  }[];
}

export const pedidosDoLivroCaixa = {
  finLancamentos: servidor<() => LivroCaixa>('operacional:fin:lancamentos', 'GET financeiro/lancamentos'),
  finTodosOsLancamentos: servidor<() => LivroCaixa>('operacional:fin:todos', 'GET financeiro/lancamentos/todos'),
  finCriarLancamento: servidor<(dados: NovoLancamento, chave?: string) => { lancamento: LancamentoProfissional }>(
    'operacional:fin:criar',
    'POST financeiro/lancamentos',
  ),
  finMudarLancamento: servidor<
    (
      id: string,
      acao: 'liquidar' | 'cancelar',
      dados?: { dataLiquidacao?: string },
    ) => LancamentoProfissional & {
      /** Whether somebody else had settled it before. Servers of earlier versions don't say it. */
      jaBaixado?: boolean;
    }
  >('operacional:fin:mudar', 'POST financeiro/lancamentos/{}/{}'),
  finHoras: servidor<(dados: NovoLancamento, chave?: string) => { lancamento: LancamentoProfissional }>(
    'operacional:fin:horas',
    'POST financeiro/horas',
  ),
  finResumo: servidor<(periodo?: { inicio?: string; fim?: string }) => ResumoFinanceiro>(
    'operacional:fin:resumo',
    'POST financeiro/resumo',
  ),
  finConciliar: servidor<
    (dados: {
      linhas: readonly LinhaDoExtrato[];
      confirmar?: boolean;
      toleranciaDias?: number;
      /** The only ones that may be settled, by their ids. */
      lancamentos?: readonly string[];
    }) => Conciliacao
  >('operacional:fin:conciliar', 'POST financeiro/conciliar'),
  finRepasses: servidor<(id: string) => { repasses: readonly RepasseAcordo[] }>(
    'operacional:fin:repasses',
    'GET financeiro/acordos/{}/repasses',
  ),
  finRepasse: servidor<
    (
      id: string,
      dados: Omit<RepasseAcordo, 'id' | 'em' | 'descricao'> & { descricao?: string },
      chave?: string,
    ) => {
      repasse: RepasseAcordo;
    }
  >('operacional:fin:repasse', 'POST financeiro/acordos/{}/repasses'),
  finSaudePainel: servidor<() => SaudeFinanceira>('operacional:fin:saude', 'GET financeiro/saude'),
};
