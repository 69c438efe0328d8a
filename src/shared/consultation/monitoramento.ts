import { local } from '../pedidos.js';

/** What the application looks up again by itself, and the alerts that come of it. */

/** The alert box, in the data folder. */
export const ARQUIVO_DE_ALERTAS = 'alertas-djen.json';

/** Of lawyers as of lawsuits. */
export const MAXIMO_DE_ACOMPANHAMENTOS = 100;

/** In place of a follow-up's id: what changed in a lawsuit, and wasn't published. */
export const MUDANCAS_DE_PROCESSOS = 'processos-monitorados';

/** One piece of news, as whoever found it hands it on. */
export interface NovidadeDjen {
  processo: string;
  tipo: string;
  orgao: string;
  /** YYYY-MM-DD */
  data: string;
  /** The same news always has the same key, and is told once. */
  chave: string;
}

export interface AlertaDjen extends NovidadeDjen {
  id: string;
  acompanhamentoId: string;
  /** Who found it, in words: several lawyers may have. */
  origem: string;
  lido: boolean;
  criadoEm: string;
  lidoEm?: string;
}

/** Whether the gazette published it; the rest are changes in followed lawsuits. */
export const doDiario = ({ acompanhamentoId }: AlertaDjen): boolean => acompanhamentoId !== MUDANCAS_DE_PROCESSOS;

/** A lawsuit or a lawyer's registration that is watched in the national gazette. */
export interface AcompanhamentoDjen {
  id: string;
  tipo: 'cnj' | 'oab';
  valor: string;
  uf: string;
  criadoEm: string;
  /** When the gazette last answered, and when it was last asked. */
  ultimaConsultaEm: string | null;
  tentadoEm?: string;
  ultimoResultado: number;
  /** Until the first answer, which only tells what is there already. */
  primeiraConsulta: boolean;
  assinaturasVistas: readonly string[];
  /** Of the last check that found any. */
  novidades: readonly NovidadeDjen[];
  estado: string;
  erro: string;
  cobertura: string;
  /** Where there was more than the first answer carried: what is as old as this day was there from the start. */
  conhecidoAte?: string;
  /** The days of the newest publications that are known, three at most. */
  ultimosDias?: readonly string[];
  /** The gazette announced more than it showed the last time. */
  incompleta?: boolean;
}

export interface VerificacaoDjen {
  registro: AcompanhamentoDjen;
  novidades: readonly NovidadeDjen[];
  /** How many of them nobody had been told of. */
  alertas: number;
  primeiraConsulta: boolean;
  coberturaIncompleta: boolean;
}

/** A pass was asked for while another one runs. */
export interface Ocupado {
  ocupado: true;
}

export interface PassadaDjen {
  verificados: number;
  referencias: number;
  novos: number;
  falhas: number;
  pendentes: number;
}

export interface PassadaProcessos {
  atualizados: number;
  /** Movements and publications. */
  novidades: number;
  publicacoes: number;
  falhas: number;
  pendentesRestantes: number;
}

/** How many movements and publications are new. */
export type ProcessoAtualizado =
  { atualizado: true; novidades: number; publicacoes: number } | { atualizado: false; erro: string };

export interface FiltroDeAlertas {
  apenasNaoLidos?: boolean;
  apenasLidos?: boolean;
  /** Only of these lawsuits, each with its 20 digits. */
  numeros?: readonly string[];
  /** The newest so many. */
  limite?: number;
}

export const pedidosDeAlertas = {
  alertasListar: local<(opcoes?: FiltroDeAlertas) => readonly AlertaDjen[]>('alertas:listar'),
  alertasContar: local<() => number>('alertas:contar'),
  alertasMarcarLido: local<(id: string) => AlertaDjen>('alertas:marcarLido'),
  /** As read, or as still to be read when `lidos` is false. */
  alertasMarcarTodos: local<(ids?: readonly string[], lidos?: boolean) => { marcados: number }>('alertas:marcarTodos'),
  /** What the office was told of publications, by the keys that the gazette gives them: nothing for most. */
  alertasDosTeores: local<(chaves: readonly string[]) => Readonly<Record<string, AlertaDjen>>>('alertas:dosTeores'),
  alertasRemover: local<(id: string) => true>('alertas:remover'),
};

export const pedidosDeAcompanhamentos = {
  alertasVerificarAgora: local<() => PassadaDjen | Ocupado>('alertas:verificarAgora'),
  listarAcompanhamentos: local<() => readonly AcompanhamentoDjen[]>('acompanhamento:listar'),
  adicionarAcompanhamento:
    local<(dados: { tipo: AcompanhamentoDjen['tipo']; valor: string }) => AcompanhamentoDjen>(
      'acompanhamento:adicionar',
    ),
  removerAcompanhamento: local<(id: string) => true>('acompanhamento:remover'),
  verificarAcompanhamento: local<(id: string) => VerificacaoDjen>('acompanhamento:verificar'),
};

export const pedidosDoAtualizador = {
  bancoAtualizarAgora: local<() => PassadaProcessos | Ocupado>('banco:atualizarAgora'),
  bancoAtualizarUm: local<(numero: string) => ProcessoAtualizado>('banco:atualizarUm'),
};
