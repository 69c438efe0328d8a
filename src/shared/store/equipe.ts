import { nomeComparavel } from '../texto.js';
import type { Colaborador, Departamento, Tarefa } from './cadastros.js';
import type { Processo } from './processos.js';

/** The managers of a department, the principal one first. Older departments have no list of them. */
export const gestoresDe = ({ gestorId, gestoresIds }: Departamento): string[] =>
  [...new Set([gestorId, ...(gestoresIds ?? [])])].filter(Boolean);

/** Whether somebody of this job title manages a department. */
export const funcaoDeGestor = (funcao: string): boolean => /\bgestor(a|es|as)?\b/i.test(funcao);

/** Older and imported records name people and departments only in text; once an id is there, the name no longer counts. */
const aponta = (id: string, nome: string, alvo: { id: string; nome: string }): boolean =>
  id ? id === alvo.id : nomeComparavel(nome) === nomeComparavel(alvo.nome);

/** Whether a collaborator is the one responsible for a task or a lawsuit. */
export const responde = (pessoa: Colaborador, { responsavelId, responsavel }: Tarefa | Processo): boolean =>
  aponta(responsavelId, responsavel, pessoa);

/** Whether a collaborator is responsible for a lawsuit or one of its lawyers. */
export const participa = (pessoa: Colaborador, processo: Processo): boolean =>
  responde(pessoa, processo) || Boolean(processo.advogadosIds?.includes(pessoa.id));

export const pertence = ({ departamentoId, departamento }: Colaborador, alvo: Departamento): boolean =>
  aponta(departamentoId, departamento, alvo);
