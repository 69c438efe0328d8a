import { local } from '../pedidos.js';
import type { MotivoDaFonte } from './motivos.js';
import type { CapaDoProcesso, Movimentacao, SituacaoProcesso } from './pesquisa.js';

/** What the process bank keeps of every lawsuit ever found, and what it tells of changes. */

/** Its file in the data folder. */
export const ARQUIVO_DO_BANCO = 'banco-processos.json';

/** Who wrote. */
export type OrigemDaEscrita = 'pesquisa' | 'assistida' | 'busca-tribunal' | 'atualizacao' | 'refresh';

/** Why a lawsuit needs the lawyer at the court. */
export interface Verificacao {
  /** `verificacao` where he can solve what the court asks; else `manual`. */
  tipo: string;
  /** What he reads. */
  motivo: string;
  causa?: MotivoDaFonte;
  /** The court was read, but for another page of the lawsuit. */
  emParte?: true;
  em: string;
}

/** One record as the pages see it. */
export interface ProcessoDoBanco extends CapaDoProcesso {
  ultimoMovimento: Movimentacao | null;
  /** The latest that nobody has seen: a court may enter an act weeks after its day. */
  movimentoNovo: Movimentacao | null;
  quantidadeMovimentos: number;
  /** The day of the gazette that last named it, or empty text. */
  ultimaPublicacao: string;
  /** The same, but for what its followers were told of. */
  publicadoSemAviso: string;
  atualizadoEm: string;
  /** When any source last answered for it. */
  ultimaConsulta: string;
  proximaConsulta: string;
  /** When its court last showed movements, and when the national gazette answered for it. */
  tribunalEm: string;
  diarioEm: string;
  novidades: number;
  /** Which movements nobody has seen, where they are known by more than their number. */
  novas: readonly string[];
  ultimaFalha: string;
  situacao: SituacaoProcesso | null;
  etiquetas: readonly string[];
  conferidoNoTribunalEm: string;
  clientes: readonly { id: string; nome: string }[];
  resumoBusca: string;
  monitorado: boolean;
  carteira: boolean;
  /** Since when the office follows it, or has its number among its own; empty where that isn't known. */
  seguidoEm: string;
  /** The number that it had before, or empty text: what was published under that one stays there. */
  numeroAntigo: string;
  verificacao: Verificacao | null;
}

export interface DetalheDoBanco extends ProcessoDoBanco {
  movimentos: readonly (Movimentacao & { nota?: string; nova: boolean })[];
  detalhes: Readonly<Record<string, unknown>> | null;
  /** Somebody has put back what is new: it counts as seen by a press alone. */
  devolvido: boolean;
}

/** One communication of the gazette, told apart from all others by its key. */
export interface PublicacaoDoProcesso {
  chave: string;
  tipo: string;
  orgao: string;
  data: string;
}

/**
 * What a write changed in a lawsuit that the bank already knew: of a monitored one everything, of one that the office
 * has registered what the gazette published.
 */
export interface MudancaProcesso {
  numero: string;
  numeroFormatado: string;
  tribunal: string;
  classe: string;
  novas: readonly { id: string; data: string; nome: string }[];
  publicacoes: readonly PublicacaoDoProcesso[];
  situacaoAntes: string;
  situacaoDepois: string;
}

export interface FiltroDoBanco {
  q?: string;
  apenasNovidades?: boolean;
  /** Only the lawsuits that the user follows, unless false. */
  monitorados?: boolean;
  /** And those that the office has registered: they are read like the others. */
  daCasa?: boolean;
  /** Only these, each with its 20 digits. */
  numeros?: readonly string[];
  /** Only those that the gazette had named when the office began to follow them, a short while ago. */
  publicadosAntes?: boolean;
  /** The first so many. */
  limite?: number;
}

/** Of the followed lawsuits. */
export interface EstatisticasDoBanco {
  total: number;
  comNovidade: number;
  novidades: number;
  /** Whose court asks for the lawyer. */
  precisamDoAdvogado: number;
  /** How often each is queried. */
  intervaloHoras: number;
}

/** What a search tells of a lawsuit, and whose it is. */
export interface AnotacaoDoBanco {
  resumo?: string;
  cliente?: { id?: string; nome?: string };
}

/** The new movements of one lawsuit that somebody has seen. */
export type MovimentosVistos = Pick<ProcessoDoBanco, 'numero' | 'novas'>;

/** A lawsuit is named by its CNJ number in any punctuation. */
export const pedidosDoBanco = {
  bancoListar: local<(filtro?: FiltroDoBanco) => readonly ProcessoDoBanco[]>('banco:listar'),
  bancoObter: local<(numero: string) => DetalheDoBanco | null>('banco:obter'),
  /** With the office's own lawsuits when `daCasa`. */
  bancoEstatisticas: local<(daCasa?: boolean) => EstatisticasDoBanco>('banco:estatisticas'),
  bancoMarcarVisto: local<(numero: string) => { ok: true }>('banco:marcarVisto'),
  /** These count as seen, or as new again when `sim` is false; without any, whatever is new counts as seen. */
  bancoMarcarTodosVistos:
    local<(vistos?: readonly MovimentosVistos[], sim?: boolean) => { ok: true }>('banco:marcarTodosVistos'),
  bancoRemover: local<(numero: string) => { removido: boolean }>('banco:remover'),
  /** Follows the lawsuit, or stops following it when `sim` is false. */
  bancoMonitorar: local<(numero: string, sim?: boolean) => { ok: true; monitorado: boolean }>('banco:monitorar'),
  bancoAnotar: local<(numero: string, dados: AnotacaoDoBanco) => { ok: boolean }>('banco:anotar'),
};
