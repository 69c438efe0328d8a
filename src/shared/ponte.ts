import { pedidosDeAcesso } from './acesso.js';
import { pedidosDeAdministracao } from './administracao.js';
import { pedidosDeArquivos } from './arquivos.js';
import { eventosDeAtualizacao, pedidosDeAtualizacao } from './atualizacao.js';
import { pedidosDeBackup } from './backup.js';
import { pedidosDoBanco } from './banco-processos.js';
import { type Cadastros, type Categoria, pedidosDeCadastros } from './cadastros.js';
import { pedidosDaCentral, pedidosDoPiloto } from './central.js';
import { pedidosDeClientes } from './clientes.js';
import { pedidosDeConsultaTribunal } from './consulta-tribunal.js';
import { eventosDoChat, pedidosDoFluxo } from './conversas.js';
import { pedidosDeDatajud } from './datajud.js';
import { pedidosDoEscritorio } from './escritorio.js';
import { pedidosDeFontes } from './fontes.js';
import { eventosDeIA, pedidosDeIA } from './ia.js';
import { pedidosDeIdentidade } from './identidade.js';
import { pedidosDeMigracao } from './migracao.js';
import { pedidosDeMinutas } from './minutas.js';
import { pedidosDeMni } from './mni.js';
import { pedidosDeModelos } from './modelos.js';
import { pedidosDeModelosProprios } from './modelos-proprios.js';
import { pedidosDeAcompanhamentos, pedidosDeAlertas, pedidosDoAtualizador } from './monitoramento.js';
import { pedidosDoServidor } from './operacional.js';
import type { Dados, Evento, FuncaoDe } from './pedidos.js';
import { pedidosDePesquisa } from './pesquisa.js';
import { pedidosDePrazos } from './prazos.js';
import { pedidosDeProcessos } from './processos.js';
import { pedidosDoProvedor } from './provedor.js';
import { pedidosDeArquivosDoRegistro, pedidosDeCopias } from './registros.js';
import { pedidosDeRelatorios } from './relatorios.js';
import { pedidosDeConsultaDoMembro, pedidosDeDocumentoDoMembro } from './servico-do-servidor.js';
import { pedidosDeTribunais } from './tribunais.js';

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
  ...eventosDeIA,
  ...eventosDoChat,
};
export type DadosDoEvento<E extends keyof typeof EVENTOS> = (typeof EVENTOS)[E] extends Evento<infer D> ? D : never;

type Prometida<F> = F extends (...argumentos: infer A) => infer R ? (...argumentos: A) => Promise<R> : never;

/** The object `vestorin` of the pages. */
export type Ponte = {
  readonly [M in Exclude<keyof typeof PEDIDOS, 'listarRegistros' | 'salvarRegistro'>]: Prometida<
    FuncaoDe<(typeof PEDIDOS)[M]>
  >;
} & {
  readonly [E in keyof typeof EVENTOS]: (aoReceber: (dados: DadosDoEvento<E>) => void) => () => void;
} & {
  // Written out, since a generic function loses its parameter when its type is mapped.
  listarRegistros<C extends Categoria>(categoria: C): Promise<readonly Cadastros[C][]>;
  salvarRegistro<C extends Categoria>(categoria: C, dados: Dados<Cadastros[C]>): Promise<Cadastros[C]>;
};
