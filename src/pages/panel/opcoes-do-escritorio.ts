import { agrupar } from '../../shared/listas.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { Controle } from '../base/erros-de-campo.js';
import { fmtDocumento, norm } from '../base/formatos.js';
import { procComNumero } from './consultas.js';
import { estado } from './estado.js';

type Opcoes = readonly (readonly [id: string, nome: string])[];

const nomes = (lista: 'colaboradores' | 'departamentos'): Opcoes =>
  estado.dados[lista].map(({ id, nome }) => [id, nome] as const);

/** What the fields of a record offer of the office's own. */
export const processos = (nenhum = 'Sem processo'): Opcoes => [
  ['', nenhum],
  ...estado.dados.processos.map(({ id }) => [id, procComNumero(id)] as const),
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

/** Also those who have left: what was theirs is still looked for. */
export const todos = (): Opcoes => nomes('colaboradores');

/** Who can be given something: whoever works here, and those who have it already. */
export const equipe = (escolhidas: unknown = []): Opcoes => {
  const ja = [escolhidas].flat();
  const cabem = estado.dados.colaboradores.filter(({ id, status }) => status !== 'Inativo' || ja.includes(id));
  return cabem.map(({ id, nome }) => [id, nome] as const);
};
export const pessoas = (escolhida?: unknown): Opcoes => [['', 'Ninguém'], ...equipe(escolhida)];

/**
 * Whoever answers for a lawsuit does what is entered for it, unless somebody else is chosen: what is nobody's stands on
 * nobody's list, and nobody is told of two hearings at one hour.
 */
export function proporResponsavel(processo: Controle, responsavel: Controle, novo: boolean): void {
  let proposto = '';
  function propor(): void {
    if (responsavel.value !== proposto) return;
    const dele = estado.dados.processos.find(({ id }) => id === processo.value)?.responsavelId ?? '';
    // Who has left isn't offered.
    proposto = equipe().some(([id]) => id === dele) ? dele : '';
    responsavel.value = proposto;
  }
  processo.addEventListener('change', propor);
  if (novo) propor();
}

/** An import brings people and states of its own: what the form doesn't offer, it would lose. */
export function oferecer(lista: Controle | undefined, guardado: string | undefined): void {
  if (guardado && !lista!.value) (lista as HTMLSelectElement).add(new Option(guardado, guardado, true, true));
}
export const departamentos = (): Opcoes => [['', 'Selecione'], ...nomes('departamentos')];

export const nomeDe = (lista: 'colaboradores' | 'departamentos', procurado: unknown): string =>
  estado.dados[lista].find(({ id }) => id === procurado)?.nome ?? '';
