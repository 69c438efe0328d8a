/*
 * Maps client record operations and the WhatsApp contact to channels through `local`.
 */
import { local } from './pedidos.js';

const pedidosDeClientes = {
  listarClientes: local('clientes:listar'),
  salvarCliente: local('clientes:salvar'),
  excluirCliente: local('clientes:excluir'),
  abrirWhatsApp: local('contato:whatsapp'),
};

export { pedidosDeClientes };
