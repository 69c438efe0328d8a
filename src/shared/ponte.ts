/*
 * Joins the request rows and event rows that the subjects declare into two tables, and derives
 * from them the type of the object that pages call. A request row carries its function type only
 * for the compiler; `FuncaoDe` takes it out again and `Prometida` makes its answer a promise. An
 * event row becomes a method that takes a receiver instead. The tables are built by spreading, so
 * where two families use the same key the later one replaces the earlier without an error: keys
 * have to differ across all families, not just within one.
 */
import { pedidosDeAcesso } from './acesso.js';
import { pedidosDePrazos } from './agenda-finance/prazos.js';
import { pedidosDeRelatorios } from './agenda-finance/relatorios.js';
import { eventosDeAtualizacao, pedidosDeAtualizacao } from './atualizacao.js';
import { pedidosDaCentral, pedidosDoPiloto } from './consultation/central-de-monitoramento.js';
import { pedidosDeConferencia } from './consultation/conferencia.js';
import { eventosDeConsultaTribunal, pedidosDeConsultaTribunal } from './consultation/consulta-tribunal.js';
import { pedidosDeAcompanhamentos, pedidosDeAlertas, pedidosDoAtualizador } from './consultation/monitoramento.js';
import { eventosDeIA, pedidosDeIA } from './documents/ia.js';
import { pedidosDeIdentidade } from './documents/identidade.js';
import { pedidosDeMinutas } from './documents/minutas.js';
import { pedidosDeModelos } from './documents/modelos.js';
import { pedidosDeModelosProprios } from './documents/modelos-proprios.js';
import type { Dados, Evento, FuncaoDe } from './pedidos.js';
import { pedidosDoBanco } from './research/banco-processos.js';
import { pedidosDeDatajud } from './research/datajud.js';
import { pedidosDeFontes } from './research/fontes.js';
import { pedidosDeMni } from './research/mni.js';
import { pedidosDePesquisa } from './research/pesquisa.js';
import { pedidosDoProvedor } from './research/provedor.js';
import { pedidosDeTribunais } from './research/tribunais.js';
import { pedidosDeAdministracao } from './server/administracao.js';
import { eventosDoChat, pedidosDoFluxo } from './server/conversas.js';
import { pedidosDoServidor } from './server/pedidos-do-servidor.js';
import { pedidosDeConsultaDoMembro, pedidosDeDocumentoDoMembro } from './server/pesquisa-e-revisao.js';
import { pedidosDeArquivosDoRegistro, pedidosDeCopias } from './server/registros.js';
import { pedidosDeArquivos } from './store/arquivos.js';
import { pedidosDeBackup } from './store/backup.js';
import { type Cadastros, type Categoria, pedidosDeCadastros } from './store/cadastros.js';
import { pedidosDeClientes } from './store/clientes.js';
import { pedidosDoEscritorio } from './store/escritorio.js';
import { pedidosDeMigracao } from './store/migracao.js';
import { pedidosDeProcessos } from './store/processos.js';

/** Every request of the pages, family by family. */
export const PEDIDOS = {
  ...pedidosDeAcesso,
  ...pedidosDeAdministracao,
  ...pedidosDeAtualizacao,
  ...pedidosDeProcessos,
  ...pedidosDeClientes,
  ...pedidosDeCadastros,
  ...pedidosDePrazos,
  ...pedidosDeRelatorios,
  ...pedidosDoEscritorio,
  ...pedidosDeArquivos,
  ...pedidosDeBackup,
  ...pedidosDeModelosProprios,
  ...pedidosDeIdentidade,
  ...pedidosDeModelos,
  ...pedidosDeIA,
  ...pedidosDeMinutas,
  ...pedidosDeMigracao,
  ...pedidosDeTribunais,
  ...pedidosDeConsultaTribunal,
  ...pedidosDeFontes,
  ...pedidosDeMni,
  ...pedidosDoProvedor,
  ...pedidosDoBanco,
  ...pedidosDePesquisa,
  ...pedidosDeDatajud,
  ...pedidosDeAlertas,
  ...pedidosDeAcompanhamentos,
  ...pedidosDoAtualizador,
  ...pedidosDeConferencia,
  ...pedidosDaCentral,
  ...pedidosDoPiloto,
  ...pedidosDoServidor,
  ...pedidosDeArquivosDoRegistro,
  ...pedidosDeCopias,
  ...pedidosDeDocumentoDoMembro,
  ...pedidosDoFluxo,
  ...pedidosDeConsultaDoMembro,
};

/** What the core pushes to the pages, by the name of the bridge method that subscribes to it. */
export const EVENTOS = {
  ...eventosDeAtualizacao,
  ...eventosDeConsultaTribunal,
  ...eventosDeIA,
  ...eventosDoChat,
};
/**
 * Reads the payload type back from the optional `tipo` of the row, which `evento` never fills at
 * run time: a row made with `evento<string>('x')` gives `string` here.
 */
export type DadosDoEvento<E extends keyof typeof EVENTOS> = (typeof EVENTOS)[E] extends Evento<infer D> ? D : never;

/**
 * Wraps the declared answer whole, so rows name the plain result: `(numero: string) =>
 * DetalheDoBanco | null` becomes `(numero: string) => Promise<DetalheDoBanco | null>`.
 */
type Prometida<F> = F extends (...argumentos: infer A) => infer R ? (...argumentos: A) => Promise<R> : never;

/** The object `vestorin` of the pages. */
export type Ponte = {
  /**
   * A row added to a family appears here by itself. The two left out would otherwise get a second,
   * looser signature from the intersection. `Exclude` accepts names that no row has, so renaming
   * either row means changing both this list and the signatures below.
   */
  readonly [M in Exclude<keyof typeof PEDIDOS, 'listarRegistros' | 'salvarRegistro'>]: Prometida<
    FuncaoDe<(typeof PEDIDOS)[M]>
  >;
} & {
  /**
   * Unlike a request, this returns at once and not through a promise. The payload follows from the
   * same key, so a receiver is checked against its own event.
   */
  readonly [E in keyof typeof EVENTOS]: (aoReceber: (dados: DadosDoEvento<E>) => void) => () => void;
} & {
  // Written out, since a generic function loses its parameter when its type is mapped.
  listarRegistros<C extends Categoria>(categoria: C): Promise<readonly Cadastros[C][]>;
  /**
   * The category decides which fields are accepted and which record comes back. As `Dados` makes
   * every field optional, a forgotten one passes the compiler.
   */
  salvarRegistro<C extends Categoria>(categoria: C, dados: Dados<Cadastros[C]>): Promise<Cadastros[C]>;
};
