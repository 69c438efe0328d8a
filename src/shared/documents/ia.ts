import { type Cancelado, evento, local } from '../pedidos.js';

/** What the pages ask of the language models: reviews, questions, and how both are set up. */

export type ProvedorIA = 'ollama' | 'openai';

/** The tasks of a review, each with the longest text that it takes. */
export const LIMITES_DA_REVISAO = {
  revisao: 30_000,
  jurisprudencia: 3000,
  pesquisa: 3000,
  resumo_movimentacao: 4000,
} as const;
export type TipoRevisao = keyof typeof LIMITES_DA_REVISAO;

/** Tokens that a model reports; absent where it tells nothing. */
export interface Consumo {
  input_tokens?: unknown;
  output_tokens?: unknown;
}

/** What this installation has asked of the models. Days and months are the office's own. */
export interface ResumoConsumo {
  hoje: string;
  consultasHoje: number;
  consultasMes: number;
  tokensEntrada: number;
  tokensSaida: number;
  limiteDiario: number;
  limiteMensal: number;
  emAndamento: number;
  observacao: string;
}

export interface Controlado {
  controleConsumo: ResumoConsumo;
}

export interface PedidoRevisao {
  tipo: TipoRevisao;
  texto: string;
  /** The user's explicit yes to this one review. */
  consentiu: boolean;
  /** To whom he said so; another one isn't asked. */
  provedor?: ProvedorIA;
}

/**
 * What keeps a model from being asked: no public collection to search, the cloud switched off, no key for it, or no leave
 * to send it documents. `nunca`: nobody whom this installation may ask could do it.
 */
export type Impedimento = 'acervo' | 'nuvem' | 'chave' | 'dados' | 'nunca';

/** Who would answer now, and what keeps him from reviewing a document or from searching the law. */
export interface EstadoRevisor {
  provedor: ProvedorIA;
  /** Whether the cloud can be chosen here. */
  nuvem: boolean;
  revisao?: Impedimento;
  pesquisa?: Impedimento;
}

export interface ResultadoRevisao {
  tipo: TipoRevisao;
  texto: string;
  modelo: string;
  consultadoEm: string;
  fontesOficiais: readonly string[];
  status: 'sugestoes_a_revisar' | 'fontes_a_conferir' | 'sem_fontes_oficiais';
  consumo: Consumo;
  aviso: string;
}

export interface DocumentoImportado {
  nome: string;
  formato: '.docx' | '.pdf';
  texto: string;
}

export interface VerificacaoProvedor {
  provedor: ProvedorIA;
  modelo: string;
  configurado: boolean;
  /** Null where nothing was asked of the provider. */
  conectado: boolean | null;
  detalhe: string;
}

export interface EstadoIntegracoes {
  modoHomologacao: boolean;
  datajudLab: boolean;
  iaLab: boolean;
  provedorIA: ProvedorIA;
  chaveIAConfigurada: boolean;
  iaCredenciaisDisponiveis: boolean;
  verificacao: VerificacaoProvedor;
  aviso: string;
}

export interface ResultadoAdvocaciaAberta {
  consulta: string;
  fonte: string;
  consultadoEm: string;
  trecho: string;
  links: readonly string[];
  ferramenta: string;
  aviso: string;
}

export interface ModeloAssistente {
  nome: string;
  tamanhoBytes: number;
  provedor?: string;
}

export interface MensagemAssistente {
  role: 'user' | 'assistant';
  content: string;
}

interface PedidoAssistente {
  /** Chosen by the page, to tell the parts of its answers apart. */
  requisicaoId: string;
  modelo: string;
  pergunta: string;
  historico?: readonly MensagemAssistente[];
  compartilharContexto?: boolean;
  processoId?: string;
  minutaId?: string;
  /** The rest counts for models outside this computer only. */
  compartilharExternamente?: boolean;
  pesquisaWeb?: boolean;
  usarAdvocaciaAberta?: boolean;
}

interface RespostaBase {
  texto: string;
  modelo: string;
  /** What the answer was given to read. */
  fontes: readonly string[];
  geradoEm: string;
  /** Cut short by the model's limit. */
  incompleta: boolean;
  aviso: string;
}
export interface RespostaLocal extends RespostaBase {
  duracaoMs: number;
}
export interface RespostaNuvem extends RespostaBase {
  fontePublica: { nome: string; consultadoEm: string; links: readonly string[] } | null;
  consumo: Consumo | null;
}

export interface ParteAssistente {
  requisicaoId: string;
  parte: string;
}

export const pedidosDeIA = {
  revisorEstado: local<() => EstadoRevisor>('revisor:estado'),
  revisorImportar: local<() => DocumentoImportado | Cancelado>('revisor:importar'),
  revisorExecutar: local<(pedido: PedidoRevisao) => ResultadoRevisao & Partial<Controlado>>('revisor:executar'),
  pesquisarAdvocaciaAberta: local<(tema: string) => ResultadoAdvocaciaAberta>('assistente:advocaciaAberta'),
  abrirFonteAdvocacia: local<(url: string) => void>('assistente:abrirFonteAdvocacia'),
  modelosAssistente: local<() => readonly ModeloAssistente[]>('assistente:modelos'),
  consumoAssistente: local<() => ResumoConsumo>('assistente:consumo'),
  perguntarAssistente:
    local<(entrada: PedidoAssistente) => RespostaLocal | (RespostaNuvem & Controlado)>('assistente:perguntar'),
  statusIntegracoes: local<() => EstadoIntegracoes>('integracoes:status'),
  configurarProvedorIA: local<(provedor: ProvedorIA) => { provedor: ProvedorIA }>('integracoes:provedorIA'),
  configurarChaveIA: local<(chave: string) => { configurada: boolean }>('integracoes:chaveIA'),
};

export const eventosDeIA = {
  ouvirPartesAssistente: evento<ParteAssistente>('assistente:parcial'),
};
