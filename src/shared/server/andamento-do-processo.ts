import { servidor } from '../pedidos.js';

/** What a team does about a lawsuit on its server: phases, action items, deadlines and their story in one line. */

export const SUGESTOES_DE_FASE = [
  'Inicial',
  'Instrução',
  'Sentença',
  'Recurso',
  'Cumprimento/Execução',
  'Suspenso',
  'Arquivado',
] as const;

export interface HistoricoDeFases {
  registroId: string;
  atual: string | null;
  sugestoes: readonly string[];
  /** Newest first. */
  historico: readonly { fase: string; observacao: string; autor: string; em: string }[];
}

export interface ResumoDeFases {
  totalProcessos: number;
  classificados: number;
  semFase: number;
  porFase: readonly { fase: string; quantidade: number }[];
  sugestoes: readonly string[];
}

export const STATUS_DA_PROVIDENCIA = ['a_fazer', 'fazendo', 'feito'] as const;
export type StatusDaProvidencia = (typeof STATUS_DA_PROVIDENCIA)[number];

export interface Providencia {
  id: string;
  processoId: string;
  titulo: string;
  responsavel: string;
  /** YYYY-MM-DD, or empty. */
  prazo: string;
  status: StatusDaProvidencia;
  statusRotulo: string;
  concluidoEm: string;
  criadoEm: string;
  atrasada: boolean;
}

interface NovaProvidencia {
  titulo: string;
  responsavel?: string;
  prazo?: string;
}

export interface ListaDeProvidencias {
  processoId: string;
  providencias: readonly Providencia[];
}

export interface QuadroDeProvidencias {
  colunas: readonly {
    status: StatusDaProvidencia;
    rotulo: string;
    itens: readonly (Providencia & { processoTitulo: string })[];
  }[];
  atrasadas: number;
  /** How many of those that are done were left out; older servers don't say. */
  omitidos?: number;
}

export interface LinhaDoTempo {
  total: number;
  linha: readonly {
    categoria: string;
    /** The day as the server's calendar has it. */
    dataExibicao: string;
    /** When it happened, where more is known than the day: it may have been the evening before for its reader. */
    em?: string;
    titulo: string;
    detalhe?: string;
  }[];
  categorias: Readonly<Record<string, string>>;
}

/** What is due after an intimation, where it is always the same number of business days. */
export interface SugestaoDePrazo {
  area: 'civil' | 'trabalhista';
  nome: string;
  dias: number;
  /** Where the gazette doesn't begin it. */
  evento?: DadosDoPrazo['evento'];
  nota?: string;
}

export interface DadosDoPrazo {
  inicio: string;
  dias: number;
  regime: 'cpc_uteis';
  evento: 'disponibilizacao_dje' | 'publicacao_dje' | 'marco_confirmado';
  tribunal: string;
  unidade: string;
  responsavel: string;
  titulo: string;
}

export interface PrazoCalculado {
  vencimento: string;
  /** What its reader has to check before he relies on it. */
  alertas: readonly string[];
}

export const pedidosDoAndamento = {
  fasesHistorico: servidor<(id: string) => HistoricoDeFases>('operacional:fases:historico', 'GET processos/{}/fases'),
  fasesDefinir: servidor<
    (id: string, dados: { fase: string; observacao?: string }, chave?: string) => HistoricoDeFases
  >('operacional:fases:definir', 'POST processos/{}/fase'),
  fasesResumo: servidor<() => ResumoDeFases>('operacional:fases:resumo', 'GET processos/fases/resumo'),
  linhaTempoProcesso: servidor<(id: string) => LinhaDoTempo>(
    'operacional:processo:linhaTempo',
    'GET processos/{}/linha-tempo',
  ),
  prazoSugestoes: servidor<() => { sugestoes: readonly SugestaoDePrazo[] }>(
    'operacional:prazo:sugestoes',
    'GET prazos/sugestoes',
  ),
  prazoCalcular: servidor<(dados: DadosDoPrazo) => { calculo: PrazoCalculado }>(
    'operacional:prazo:calcular',
    'POST prazos/calcular',
  ),
  prazoGerar: servidor<(id: string, dados: DadosDoPrazo, chave?: string) => { calculo: PrazoCalculado }>(
    'operacional:prazo:gerar',
    'POST processos/{}/prazo-intimacao',
  ),
  provListar: servidor<(id: string) => ListaDeProvidencias>('operacional:prov:listar', 'GET processos/{}/providencias'),
  provCriar: servidor<
    (id: string, dados: NovaProvidencia | { itens: readonly NovaProvidencia[] }, chave?: string) => ListaDeProvidencias
  >('operacional:prov:criar', 'POST processos/{}/providencias'),
  provStatus: servidor<(id: string, dados: { status: StatusDaProvidencia }) => Providencia>(
    'operacional:prov:status',
    'POST providencias/{}/status',
  ),
  provRemover: servidor<(id: string) => { removido: true }>('operacional:prov:remover', 'POST providencias/{}/remover'),
  provKanban: servidor<() => QuadroDeProvidencias>('operacional:prov:kanban', 'GET providencias/kanban'),
  provKanbanInteiro: servidor<() => QuadroDeProvidencias>(
    'operacional:prov:kanban-inteiro',
    'GET providencias/kanban/todos',
  ),
};
