import type { Limitador } from '../http/limitador.js';
import { criarRota, type Rota } from '../http/rotas.js';
import type { SituacaoDatajud } from '../shared/research/datajud.js';
import type { PedidoPesquisa, ResultadoPesquisa } from '../shared/research/pesquisa.js';
import type { LinhaAuditoria } from '../shared/server/administracao.js';
import type { Eventos } from './escritorio/conversas.js';
import type { MeiosDoMonitorLocal, MonitorLocal } from './escritorio/monitor-006-local.js';
import type { ContaOperacional, EstadoAdministrativo } from './estado.js';
import type { Sessoes } from './sessoes.js';

/** The research that the core hands in: only public sources, nobody's own access to a court. */
export interface PesquisaPublica {
  monitor: MeiosDoMonitorLocal;
  situacao(): SituacaoDatajud;
  pesquisar(pedido: PedidoPesquisa): Promise<ResultadoPesquisa>;
}

/** What the handlers of the local office service work with. A subject that keeps something open in memory adds it here. */
export interface Local {
  estado: EstadoAdministrativo;
  /** Writes the whole state. Each handler that changed it calls this before it answers. */
  salvar(): void;
  /** Adds a line to the audit log, after saving; `ator` is the id of an account, or "sistema". */
  auditar(acao: string, ator: string, detalhe?: object): void;
  /** The newest lines of the audit log, oldest first. */
  auditoria(quantas: number): Partial<LinhaAuditoria>[];
  /** The account of an open session, or a refusal. */
  conta(token: string): ContaOperacional;
  /** Those of the office accounts. */
  sessoes: Sessoes<{ usuarioId: string }>;
  /** One throttle for all sign-ins. */
  limitar: Limitador;
  /** Those of the administration end with any change of the account: they hold for the version that it had. */
  sessoesDoConsole: Sessoes<{ contaId: string; versao: number }>;
  /** Who may become the owner, and the digest of the token that was chosen for it. */
  primeiroAcesso: { email: string; token: string };
  /** The open event streams of the chat. */
  conversas: Eventos;
  pesquisa: PesquisaPublica;
  limitarPesquisa(escritorioId: string, usuarioId: string): void;
  monitor: MonitorLocal;
}

const crua = criarRota<Local>('/v1/operacional/');

/** A row of the route table behind the sign-in: `rota('GET chat/equipe', ({ estado }, conta, { em }) => …)`. */
export const rota = <const L extends `${'GET' | 'POST'} ${string}`>(
  linha: L,
  atender: (local: Local, conta: ContaOperacional, pedido: PedidoDe<L>) => unknown,
  opcoes?: { status?: number; limite?: number },
): Rota<Local> =>
  crua(linha, (local, pedido) => atender(local, local.conta(pedido.token), pedido as PedidoDe<L>), opcoes);

type PedidoDe<L extends string> = Parameters<Parameters<typeof crua<L & `${'GET' | 'POST'} ${string}`>>[1]>[1];

/** The same for whoever isn't signed in yet. */
export const rotaAberta = crua;
