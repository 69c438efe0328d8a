import { agrupar } from '../../shared/listas.js';
import type { Cliente } from '../../shared/store/clientes.js';
import { fmtDocumento, norm } from '../base/formatos.js';
import { procNome } from './consultas.js';
import { estado } from './estado.js';

type Opcoes = readonly (readonly [id: string, nome: string])[];

const nomes = (lista: 'colaboradores' | 'departamentos'): Opcoes =>
  estado.dados[lista].map(({ id, nome }) => [id, nome] as const);

/** What the fields of a record offer of the office's own. */
export const processos = (nenhum = 'Sem processo'): Opcoes => [
  ['', nenhum],
  ...estado.dados.processos.map(({ id }) => [id, procNome(id)] as const),
];

/** What tells a client from a namesake. */
export const detalheDoCliente = ({ documento, telefone, email }: Cliente): string =>
  fmtDocumento(documento) || telefone || email || 'sem CPF e telefone';

export function clientes(todos: readonly Cliente[], nenhum: string): Opcoes {
  const porNome = agrupar(todos, ({ nome }) => norm(nome));
  const rotuloDe = (cliente: Cliente) =>
    porNome.get(norm(cliente.nome))!.length > 1 ? `${cliente.nome} · ${detalheDoCliente(cliente)}` : cliente.nome;
  const emOrdem = todos.toSorted((a, b) => a.nome.localeCompare(b.nome, 'pt-BR'));
  return [['', nenhum], ...emOrdem.map((cliente) => [cliente.id, rotuloDe(cliente)] as const)];
}

export const equipe = (): Opcoes => nomes('colaboradores');
export const pessoas = (nenhuma = 'Ninguém'): Opcoes => [['', nenhuma], ...equipe()];
export const departamentos = (): Opcoes => [['', 'Selecione'], ...nomes('departamentos')];

export const nomeDe = (lista: 'colaboradores' | 'departamentos', procurado: unknown): string =>
  estado.dados[lista].find(({ id }) => id === procurado)?.nome ?? '';
