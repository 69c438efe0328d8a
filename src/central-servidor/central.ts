import type { Limitador } from '../http/limitador.js';
import { criarRota } from '../http/rotas.js';
import type { MeiosDePesquisa, Pesquisas } from './consultas/pesquisas.js';
import type { MeiosDeRevisao } from './consultas/revisao.js';
import type { Eventos } from './conversas/conversas.js';
import type { MeiosDoMonitor, Monitor } from './monitor/monitoramento-006.js';
import type { CalcularPrazo } from './processos/prazos.js';
import type { Banco } from './transacao.js';

/**
 * What the server gets of other subsystems, which core makes and hands in (`core/servicos-do-servidor.ts`). A subject that
 * needs one adds its line; a test hands in its own.
 */
export interface Servicos {
  /** Counts the days of a court's deadline. */
  calcularPrazo?: CalcularPrazo;
  monitor: MeiosDoMonitor;
  pesquisa: MeiosDePesquisa;
  ia: MeiosDeRevisao;
}

/** What the handlers of the central server work with. A subject that keeps something open in memory adds it here. */
export interface Central {
  db: Banco;
  limitar: Limitador;
  /** The open event streams of the chat. */
  conversas: Eventos;
  servicos: Servicos;
  monitor: Monitor;
  pesquisas: Pesquisas;
}

/** A row of the route table, its path below `/v1/operacional/`. */
export const rota = criarRota<Central>('/v1/operacional/');
