import type { Conferencia } from '../consultation/conferencia.js';
import { servidor } from '../pedidos.js';

/** The lawsuits that an office server follows by itself. */

/** Unread news is counted up to here: nobody needs the figure of what he won't read. */
export const MAIS_NAO_LIDAS = 1_000;

export type FonteDoMonitor = 'datajud' | 'djen' | 'tribunal';

interface AlvoMonitor {
  registroId: string;
  numero: string;
  fonte: FonteDoMonitor;
  ultimaConsulta: string | null;
  ultimaFalha: string;
  /** What its last answer lacked. Servers of earlier versions don't say it. */
  falta?: string;
  proximaConsulta: string | null;
  /** Whether the source has been read once: only what comes later is news. */
  baseline: boolean;
  /** Whether the source is switched on. */
  habilitada: boolean;
}

export interface EventoMonitor {
  id: string;
  registroId: string;
  /** What the office calls the lawsuit. */
  processo?: string;
  numero: string;
  fonte: FonteDoMonitor;
  titulo: string;
  dataEvento: string | null;
  detectadoEm: string;
  lido: boolean;
  resumoIA: string;
  tarefaId: string;
  prioridadeTriagem: 'normal' | 'revisar_com_prioridade';
}

/** The newest publication that a lawsuit had before it was registered: it made no alert. */
export interface PublicadoAntes {
  registroId: string;
  processo: string;
  data: string;
}

export interface PainelMonitor {
  ativo: boolean;
  /** Whether it can explain what was found. Servers of earlier versions don't say it. */
  resumos?: boolean;
  modo: string;
  /** Those asked last; a large office has more of them. */
  alvos: readonly AlvoMonitor[];
  /** How many there are in all, and how many of them failed last. */
  acompanhados?: number;
  comFalha?: number;
  /** Who has answered for them. Servers of earlier versions don't say it. */
  conferencia?: Conferencia;
  /** The newest ones; while some are unread, they don't give way to those that were read. */
  eventos: readonly EventoMonitor[];
  /** At most `MAIS_NAO_LIDAS`. */
  naoLidos: number;
  /** How many of the lawsuits that were registered lately had one, and the latest. Earlier versions don't say it. */
  publicadosAntes?: { total: number; ultimos: readonly PublicadoAntes[] };
  fonte: string;
}

export interface AndamentosDoProcesso {
  processoId: string;
  /** Whether the server asks by itself. Servers of earlier versions don't say it. */
  ativo?: boolean;
  /** Of the movements that are known, the latest are here. */
  total?: number;
  alvos: readonly (Pick<AlvoMonitor, 'numero' | 'fonte' | 'ultimaConsulta' | 'ultimaFalha' | 'baseline'> &
    Partial<AlvoMonitor>)[];
  movimentacoes: readonly {
    titulo: string;
    data: string | null;
    fonte: FonteDoMonitor;
    detectadoEm: string;
    descricao?: string;
    novidade?: boolean;
  }[];
}

export const pedidosDoMonitor = {
  operacionalMonitoramento: servidor<() => PainelMonitor>('operacional:monitoramento', 'GET monitoramento'),
  operacionalProcessoAndamentos: servidor<(id: string) => AndamentosDoProcesso>(
    'operacional:processo:andamentos',
    'GET processos/{}/andamentos',
  ),
  operacionalMonitorMarcarLido: servidor<(id: string) => { lido: true }>(
    'operacional:monitoramento:marcarLido',
    'POST monitoramento/{}/lido',
  ),
  operacionalMonitorMarcarNaoLido: servidor<(id: string) => { lido: false }>(
    'operacional:monitoramento:marcarNaoLido',
    'POST monitoramento/{}/nao-lido',
  ),
  operacionalMonitorCriarTarefa: servidor<(id: string) => { tarefaId: string; reutilizada: boolean; aviso?: string }>(
    'operacional:monitoramento:criarTarefa',
    'POST monitoramento/{}/tarefa',
  ),
  operacionalMonitorResumir: servidor<(id: string) => { resumoIA: string; aviso: string }>(
    'operacional:monitoramento:resumir',
    'POST monitoramento/{}/resumo',
    { segundos: 130 },
  ),
};
