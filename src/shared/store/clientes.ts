import { type Dados, local, type Sucesso } from '../pedidos.js';
import { nomeComparavel } from '../texto.js';
import type { Processo } from './processos.js';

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

export const pedidosDeClientes = {
  listarClientes: local<() => readonly Cliente[]>('clientes:listar'),
  salvarCliente: local<(dados: Dados<Cliente>) => Cliente>('clientes:salvar'),
  excluirCliente: local<(id: string) => Sucesso>('clientes:excluir'),
  abrirWhatsApp: local<(telefone: string, mensagem: string) => void>('contato:whatsapp'),
};

/** The client that a lawsuit names; of several with one name, none, for the message tells of somebody's lawsuit. */
export function acharCliente(clientes: readonly Cliente[], processo: Processo): Cliente | undefined {
  const vinculado = clientes.find(({ id }) => id === processo.clienteId);
  const nome = nomeComparavel(processo.cliente);
  const homonimos = clientes.filter((cliente) => nome && nomeComparavel(cliente.nome) === nome);
  return vinculado ?? (homonimos.length === 1 ? homonimos[0] : undefined);
}
