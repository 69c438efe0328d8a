import { pedidosDeAcordos } from './acordos.js';
import { pedidosDoAndamento } from './andamento-do-processo.js';
import { pedidosDaBiblioteca } from './biblioteca.js';
import { pedidosDaCaptacao } from './captacao.js';
import { pedidosDoChat } from './conversas.js';
import { pedidosDeItens } from './itens-modulares.js';
import { pedidosDoLivroCaixa } from './livro-caixa.js';
import { pedidosDeMembros } from './membros.js';
import { pedidosDoMonitor } from './monitor-do-servidor.js';
import { pedidosDePesquisaNoServidor } from './pesquisa-e-revisao.js';
import { pedidosDeRegistros } from './registros.js';

/** Every request that the office server answers. */
export const pedidosDoServidor = {
  ...pedidosDeMembros,
  ...pedidosDeRegistros,
  ...pedidosDeItens,
  ...pedidosDoChat,
  ...pedidosDeAcordos,
  ...pedidosDoLivroCaixa,
  ...pedidosDoAndamento,
  ...pedidosDoMonitor,
  ...pedidosDaCaptacao,
  ...pedidosDaBiblioteca,
  ...pedidosDePesquisaNoServidor,
};
