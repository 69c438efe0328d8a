/*
 * Describes what passes between the pages and the deadline calculations: the stored court
 * calendars, the input and result of a judicial deadline, and a simpler simulation. The judicial
 * calculation names a court and unit and reports which years had no calendar, whereas the
 * simulation is handed its holidays and suspensions by the caller. The request table at the end
 * ties each call to its channel and types.
 */
import { local, type Sucesso } from '../pedidos.js';

export interface Suspensao {
  inicio: string;
  fim: string;
  motivo: string;
}

/** A file with more isn't read. */
export const MAXIMO_DE_CALENDARIOS = 2000;

/** The days of one year on which a court unit doesn't work, as somebody of the office has read them at the source. */
export interface CalendarioJudicial {
  tribunal: string;
  unidade: string;
  ano: number;
  fonteUrl: string;
  ato: string;
  revisor: string;
  /**
   * Only true fits, so a complete calendar can't be typed without the confirmation.
   */
  coberturaConfirmada: true;
  feriados: readonly string[];
  suspensoes: readonly Suspensao[];
  id: string;
  conferidoEm: string;
  versao: number;
}

export type RegimeDePrazo = 'cpc_uteis' | 'corridos_especiais';
export type MarcoInicial = 'marco_confirmado' | 'disponibilizacao_dje' | 'publicacao_dje';

export interface EntradaPrazoJudicial {
  inicio: string;
  /**
   * Accepts text too, as a form field gives it; the result always has a number.
   */
  dias: number | string;
  regime?: RegimeDePrazo;
  evento?: MarcoInicial;
  tribunal: string;
  unidade: string;
}

/** A deadline as the calendars give it. It is never final: the lawyer reads the warnings and decides. */
export interface PreviaPrazoJudicial {
  inicio: string;
  evento: MarcoInicial;
  regime: RegimeDePrazo;
  tribunal: string;
  unidade: string;
  dias: number;
  termoInicial: string;
  publicacao: string | null;
  vencimento: string;
  prorrogacaoDias: number;
  anosConsultados: readonly number[];
  /**
   * Years listed here go with `calendarioCompleto`, so show them beside the due date rather than
   * the date alone.
   */
  anosSemCalendario: readonly number[];
  calendarioCompleto: boolean;
  motivosIgnorados: readonly string[];
  fontes: readonly Pick<CalendarioJudicial, 'ano' | 'fonteUrl' | 'ato' | 'revisor' | 'conferidoEm' | 'versao'>[];
  alertas: readonly string[];
  fonteNorma: string;
  fonteDje: string;
  /**
   * A single literal: no other state can be given to a result without changing this type.
   */
  estado: 'PREVIA_PENDENTE_CONFERENCIA';
  protocoloAutomatico: false;
}

interface EntradaSimulacao {
  inicio: string;
  dias: number | string;
  tipo?: 'uteis' | 'corridos';
  feriados?: readonly string[];
  /**
   * Plain strings, not the Suspensao ranges that a calendar holds, so a calendar's list can't be
   * passed on as it is.
   */
  suspensoes?: readonly string[];
}

export interface SimulacaoPrazo {
  vencimento: string;
  tipo: 'uteis' | 'corridos';
  contados: number;
  exclusaoInicial: true;
  feriadosInformados: number;
  suspensoesInformadas: number;
  aviso: string;
}

/**
 * Saving takes a Partial, so any field may be missing on arrival, `coberturaConfirmada` included.
 */
export const pedidosDePrazos = {
  calcularPrazoJudicial: local<(entrada: EntradaPrazoJudicial) => PreviaPrazoJudicial>('calc:prazoJudicial'),
  calcularPrazo: local<(entrada: EntradaSimulacao) => SimulacaoPrazo>('calc:prazo'),
  listarCalendariosJudiciais: local<() => readonly CalendarioJudicial[]>('calc:calendarios'),
  salvarCalendarioJudicial: local<(dados: Partial<CalendarioJudicial>) => CalendarioJudicial>('calc:salvarCalendario'),
  removerCalendarioJudicial: local<(id: string) => Sucesso>('calc:removerCalendario'),
};
