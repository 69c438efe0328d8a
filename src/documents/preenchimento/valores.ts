import type { IdentidadeDocumentos } from '../../shared/documents/identidade.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto, minusculas, somenteDigitos } from '../../shared/texto.js';

export interface Fontes {
  processo: Processo;
  cliente: Cliente | undefined;
  identidade: IdentidadeDocumentos;
  configuracao: ConfiguracaoEscritorio;
  agora: Date;
}

/** Older records and imported ones may hold more than the office's forms ask for. */
const guardado = (registro: object, campo: string): unknown => (registro as Record<string, unknown>)[campo];

const documentoDe = (cliente: Cliente | undefined, digitos?: number): string => {
  const documento = somenteDigitos(cliente?.documento);
  return digitos && documento.length !== digitos ? '' : documento;
};

const enderecoDe = (cliente: Cliente | undefined): string =>
  [cliente?.endereco, cliente?.numero, cliente?.complemento, cliente?.bairro, cliente?.cidade, cliente?.uf]
    .filter(Boolean)
    .join(', ');

/** Made at each use: the first formatter of a process takes as long as the rest of the core's start. */
const emReais = (valor: number): string =>
  valor.toLocaleString('pt-BR', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** Each placeholder that a model may use, and what stands in its place. */
const CAMPOS = {
  cliente: ({ cliente, processo }) => cliente?.nome || processo.cliente,
  nomeCliente: ({ cliente, processo }) => cliente?.nome || processo.cliente,
  cpf: ({ cliente }) => documentoDe(cliente, 11),
  cnpj: ({ cliente }) => documentoDe(cliente, 14),
  cpfCnpj: ({ cliente }) => documentoDe(cliente),
  endereco: ({ cliente }) => enderecoDe(cliente),
  cidade: ({ cliente }) => cliente?.cidade,
  uf: ({ cliente }) => cliente?.uf,
  email: ({ cliente }) => cliente?.email,
  telefone: ({ cliente }) => cliente?.telefone,
  processo: ({ processo }) => processo.numero || processo.numeroInterno,
  numeroCNJ: ({ processo }) => processo.numero,
  numeroInterno: ({ processo }) => processo.numeroInterno,
  area: ({ processo }) => processo.area,
  responsavel: ({ processo }) => processo.responsavel,
  advogado: ({ processo }) => processo.responsavel,
  oab: ({ configuracao }) => guardado(configuracao, 'oab'),
  juizo: ({ processo }) => processo.juizo,
  parteContraria: ({ processo }) => guardado(processo, 'parteContraria'),
  escritorio: ({ identidade, configuracao }) => identidade.nomeExibicao || configuracao.nome,
  data: ({ agora }) => agora.toLocaleDateString('pt-BR', { day: '2-digit', month: '2-digit', year: 'numeric' }),
  dataExtenso: ({ agora }) => agora.toLocaleDateString('pt-BR', { day: 'numeric', month: 'long', year: 'numeric' }),
  status: ({ processo }) => processo.status,
  valorCausa: ({ processo: { valorCausa } }) => (typeof valorCausa === 'number' ? emReais(valorCausa) : valorCausa),
} satisfies Record<string, (fontes: Fontes) => unknown>;

export type Valores = Readonly<Record<keyof typeof CAMPOS, string>>;

export const ALLOWED: ReadonlySet<string> = new Set(Object.keys(CAMPOS));

export const valoresDe = (fontes: Fontes): Valores =>
  Object.fromEntries(Object.entries(CAMPOS).map(([campo, valor]) => [campo, comoTexto(valor(fontes))])) as Valores;

/**
 * The client of a lawsuit: the linked one, or for a lawsuit without a link the only one of that name. A namesake's
 * papers must never end up in a power of attorney.
 */
export function clienteDoProcesso(processo: Processo, clientes: readonly Cliente[]): Cliente | undefined {
  const vinculado = clientes.find(({ id }) => id === processo.clienteId);
  if (vinculado) return vinculado;
  const nome = minusculas(processo.cliente);
  const homonimos = clientes.filter((cliente) => minusculas(cliente.nome) === nome);
  return homonimos.length === 1 ? homonimos[0] : undefined;
}
