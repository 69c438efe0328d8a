/*
 * Binds the requests about clients to one data folder and one way of opening addresses, leaving
 * checks and storage to the functions it calls.
 */
import type { Atendentes } from '../../shared/pedidos.js';
import type { AbrirEndereco } from '../../shared/sistema.js';
import type { pedidosDeClientes } from '../../shared/store/clientes.js';
import { COLECOES } from '../colecoes.js';
import * as clientes from './clientes.js';
import { montar as montarConversa } from './whatsapp.js';

interface Contexto {
  pasta: string;
  abrirEndereco: AbrirEndereco;
}

export const atendentesDeClientes = ({ pasta, abrirEndereco }: Contexto): Atendentes<typeof pedidosDeClientes> => ({
  listarClientes: () => COLECOES.clientes.ler(pasta),
  salvarCliente: (_pedido, dados) => clientes.salvar(pasta, dados),
  excluirCliente: (_pedido, id) => clientes.excluir(pasta, id),
  // The address is built first; should that fail, nothing is opened.
  abrirWhatsApp: (_pedido, telefone, mensagem) => abrirEndereco(montarConversa(telefone, mensagem)),
});
