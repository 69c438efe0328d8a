/*
 * Follows ids from the collaborator to the department and on to its manager, with empty text where
 * nothing is found.
 */
import type { Colaborador, Departamento } from '../../shared/store/cadastros.js';

/** Department and supervisor of whoever answers for a lawsuit. */
export function departamentoDo(
  responsavel: Colaborador | undefined,
  departamentos: readonly Departamento[],
  colaboradores: readonly Colaborador[],
): { departamento: string; supervisor: string } {
  const dele = departamentos.find(({ id }) => id === responsavel?.departamentoId);
  const gestor = colaboradores.find(({ id }) => id === dele?.gestorId);
  // A manager found by id goes before the name written in the department.
  return { departamento: dele?.nome ?? '', supervisor: gestor?.nome ?? dele?.responsavel ?? '' };
}
