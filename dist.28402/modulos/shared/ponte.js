/*
 * Merges the request tables of the separate subjects into `PEDIDOS` and the event tables into
 * `EVENTOS`, both keyed by method name. A new subject takes part once its table is spread here.
 */
import { pedidosDeAcesso } from './acesso.js';
import { pedidosDeArquivos } from './arquivos.js';
import { eventosDeAtualizacao, pedidosDeAtualizacao } from './atualizacao.js';
import { pedidosDeBackup } from './backup.js';
import { pedidosDoBanco } from './banco-processos.js';
import { pedidosDeCadastros } from './cadastros.js';
import { pedidosDeClientes } from './clientes.js';
import { pedidosDoEscritorio } from './escritorio.js';
import { pedidosDeFontes } from './fontes.js';
import { pedidosDeMigracao } from './migracao.js';
import { pedidosDeProcessos } from './processos.js';
import { pedidosDeTribunais } from './tribunais.js';

/**
 * The keys share one namespace: if two tables used the same name, the one spread later would
 * silently replace the earlier.
 */
const PEDIDOS = {
  ...pedidosDeAcesso,
  ...pedidosDeAtualizacao,
  ...pedidosDeProcessos,
  ...pedidosDeClientes,
  ...pedidosDeCadastros,
  ...pedidosDoEscritorio,
  ...pedidosDeArquivos,
  ...pedidosDeBackup,
  ...pedidosDeMigracao,
  ...pedidosDeTribunais,
  ...pedidosDeFontes,
  ...pedidosDoBanco,
};
const EVENTOS = {
  ...eventosDeAtualizacao,
};

export { EVENTOS, PEDIDOS };
