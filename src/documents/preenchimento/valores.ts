import { dataPorExtenso } from '../../shared/datas.js';
import type { IdentidadeDocumentos } from '../../shared/documents/identidade.js';
import { documentoLimpo, formatarDocumento } from '../../shared/identificadores.js';
import { type Cliente, enderecoEmLinha, municipio } from '../../shared/store/clientes.js';
import { advogadoDoProcesso, type ConfiguracaoEscritorio, nomeDoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto } from '../../shared/texto.js';

export interface Fontes {
  processo: Processo;
  cliente: Cliente | undefined;
  identidade: IdentidadeDocumentos;
  configuracao: ConfiguracaoEscritorio;
  agora: Date;
}

/** Only where it has so many characters, for a place that takes a CPF alone, or a CNPJ. */
const documentoDe = (cliente: Cliente | undefined, tamanho?: number): string =>
  tamanho && documentoLimpo(cliente?.documento).length !== tamanho ? '' : formatarDocumento(cliente?.documento);

/**
 * An amount; a lawsuit that has none is stored with 0. The formatter is made at each use: the first one of a process
 * takes as long as the rest of the core's start.
 */
const emReais = (valor: number): string =>
  valor ? valor.toLocaleString('pt-BR', { minimumFractionDigits: 2, maximumFractionDigits: 2 }) : '';

/** Each placeholder that a model may use, and what stands in its place. */
const CAMPOS = {
  cliente: ({ cliente, processo }) => cliente?.nome || processo.cliente,
  nomeCliente: ({ cliente, processo }) => cliente?.nome || processo.cliente,
  cpf: ({ cliente }) => documentoDe(cliente, 11),
  cnpj: ({ cliente }) => documentoDe(cliente, 14),
  cpfCnpj: ({ cliente }) => documentoDe(cliente),
  endereco: ({ cliente }) => enderecoEmLinha({ ...cliente, cep: '' }),
  cidade: ({ cliente }) => cliente && municipio(cliente)[0],
  uf: ({ cliente }) => cliente && municipio(cliente)[1],
  email: ({ cliente }) => cliente?.email,
  telefone: ({ cliente }) => cliente?.telefone,
  processo: ({ processo }) => processo.numero || processo.numeroInterno,
  numeroCNJ: ({ processo }) => processo.numero,
  numeroInterno: ({ processo }) => processo.numeroInterno,
  area: ({ processo }) => processo.area,
  responsavel: ({ processo }) => processo.responsavel,
  advogado: ({ processo, configuracao }) => advogadoDoProcesso(processo, configuracao).advogado,
  oab: ({ processo, configuracao }) => advogadoDoProcesso(processo, configuracao).oab,
  juizo: ({ processo }) => processo.juizo,
  // Only older records and imported ones have it.
  parteContraria: ({ processo }) => (processo as { parteContraria?: unknown }).parteContraria,
  escritorio: ({ identidade, configuracao }) => identidade.nomeExibicao || nomeDoEscritorio(configuracao),
  data: ({ agora }) => agora.toLocaleDateString('pt-BR', { day: '2-digit', month: '2-digit', year: 'numeric' }),
  dataExtenso: ({ agora }) => dataPorExtenso(agora),
  status: ({ processo }) => processo.status,
  valorCausa: ({ processo: { valorCausa } }) => (typeof valorCausa === 'number' ? emReais(valorCausa) : valorCausa),
} satisfies Record<string, (fontes: Fontes) => unknown>;

export type Valores = Readonly<Record<keyof typeof CAMPOS, string>>;

export const ALLOWED: ReadonlySet<string> = new Set(Object.keys(CAMPOS));

export const valoresDe = (fontes: Fontes): Valores =>
  Object.fromEntries(Object.entries(CAMPOS).map(([campo, valor]) => [campo, comoTexto(valor(fontes))])) as Valores;

const DO_CLIENTE = ['cpf', 'cnpj', 'cpfCnpj', 'endereco', 'cidade', 'uf', 'email', 'telefone'];

/** What nobody would find out by looking for the missing fields in the office's forms. */
export function explicarFaltas(campos: readonly string[], { cliente }: Fontes): string[] {
  const explicacoes: string[] = [];
  if (!cliente && campos.some((campo) => DO_CLIENTE.includes(campo))) {
    explicacoes.push('O processo não está ligado a um cliente, ou há mais de um com este nome: escolha-o no processo.');
  }
  if (campos.includes('oab')) {
    explicacoes.push('A OAB vem de Configurações e só entra nos processos de quem a cadastrou.');
  }
  if (campos.includes('parteContraria')) {
    explicacoes.push('O processo não guarda a parte contrária: escreva o nome dela no modelo, no lugar do marcador.');
  }
  return explicacoes;
}
