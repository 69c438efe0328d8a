import { UFS } from '../identificadores.js';
import { type Dados, local, type Sucesso } from '../pedidos.js';
import { comoTexto, nomeComparavel } from '../texto.js';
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

/**
 * Lists from elsewhere write a town with its state, "Cunha/SP", "Cunha - SP" or "Cunha SP", whether it has a field of its
 * own or not.
 */
export function municipio({ cidade, uf }: Pick<Cliente, 'cidade' | 'uf'>): [cidade: string, uf: string] {
  const [, nome = '', sigla = ''] = /^(.*[^\s,/(–-])[\s,/(–-]+([a-z]{2})\)?\s*$/i.exec(cidade) ?? [];
  const estado = sigla.toUpperCase();
  const repetido = UFS.has(estado) && (!uf || uf.trim().toUpperCase() === estado);
  return repetido ? [nome, estado] : [cidade, uf];
}

/** Street, number and town in one line. */
export const enderecoEmLinha = (cliente: Partial<Cliente>): string => {
  const { endereco, numero, complemento, bairro, cidade = '', uf = '', cep } = cliente;
  return [endereco, numero, complemento, bairro, ...municipio({ cidade, uf }), cep].filter(Boolean).join(', ');
};

/** No placeholder names who signs for a child or a company: whoever fills a text of the office's own is told. */
export const assinaPorOutro = (representante: unknown): string[] => {
  const quem = comoTexto(representante).trim();
  return quem ? [`Se o cliente assina, é por ${quem}: confira no documento.`] : [];
};

export const pedidosDeClientes = {
  listarClientes: local<() => readonly Cliente[]>('clientes:listar'),
  salvarCliente: local<(dados: Dados<Cliente>) => Cliente>('clientes:salvar'),
  excluirCliente: local<(id: string) => Sucesso>('clientes:excluir'),
  abrirWhatsApp: local<(telefone: string, mensagem: string) => void>('contato:whatsapp'),
};

/** Who a lawsuit's client may be: the linked one alone, or without a link whoever has its client's name. */
export function clientesPossiveis(
  clientes: readonly Cliente[],
  { clienteId, cliente }: Pick<Processo, 'clienteId' | 'cliente'>,
): readonly Cliente[] {
  if (clienteId) return clientes.filter(({ id }) => id === clienteId);
  const nome = nomeComparavel(cliente);
  return nome ? clientes.filter((um) => nomeComparavel(um.nome) === nome) : [];
}

/**
 * The client of a lawsuit. A lost link means nobody, and so do several of one name: a namesake must get neither his
 * papers nor his news.
 */
export function acharCliente(clientes: readonly Cliente[], processo: Processo): Cliente | undefined {
  const [unico, outro] = clientesPossiveis(clientes, processo);
  return outro ? undefined : unico;
}
