/*
 * Pairs the lawsuit requests with their channels, each guarded as 'local'; key and channel may
 * differ, as in `abrirLinkTribunal`.
 */
import { local } from './pedidos.js';

const pedidosDeProcessos = {
  listarProcessos: local('processos:listar'),
  salvarProcesso: local('processos:salvar'),
  atualizarProcesso: local('processos:atualizar'),
  excluirProcesso: local('processos:excluir'),
  abrirLinkTribunal: local('processos:abrirTribunal'),
};

export { pedidosDeProcessos };
