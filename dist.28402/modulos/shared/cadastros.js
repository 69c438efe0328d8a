/*
 * Maps generic record operations to channels through `local`, alongside instalment, checklist and
 * notification requests under their own prefixes.
 */
import { local } from './pedidos.js';

const pedidosDeCadastros = {
  listarRegistros: local('cadastros:listar'),
  salvarRegistro: local('cadastros:salvar'),
  excluirRegistro: local('cadastros:excluir'),
  salvarParcelamento: local('financeiro:parcelar'),
  criarChecklist: local('tarefas:checklist'),
  listarNotificacoes: local('tarefas:notificacoes'),
};

export { pedidosDeCadastros };
