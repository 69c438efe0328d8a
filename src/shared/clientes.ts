/*
 * Gives the shape of a client and the typed requests by which pages list, save and delete clients
 * or open a WhatsApp message.
 */
import { type Dados, local, type Sucesso } from './pedidos.js';

export interface Cliente {
  id: string;
  nome: string;
  documento: string;
  endereco: string;
  cep: string;
  numero: string;
  complemento: string;
  bairro: string;
  cidade: string;
  uf: string;
  email: string;
  telefone: string;
  nacionalidade: string;
  estadoCivil: string;
  profissao: string;
  rg: string;
  orgaoEmissor: string;
  representante: string;
  representanteCargo: string;
  representanteCpf: string;
  representanteRg: string;
  representantePoderes: string;
  observacoes: string;
  criadoEm: string;
  atualizadoEm: string;
  revisaoIdentidade?: boolean;
}

/**
 * Saving accepts a partial record but answers with a whole Cliente, so callers should go on with
 * the returned one, not with what they sent.
 */
export const pedidosDeClientes = {
  listarClientes: local<() => readonly Cliente[]>('clientes:listar'),
  salvarCliente: local<(dados: Dados<Cliente>) => Cliente>('clientes:salvar'),
  excluirCliente: local<(id: string) => Sucesso>('clientes:excluir'),
  abrirWhatsApp: local<(telefone: string, mensagem: string) => void>('contato:whatsapp'),
};
