import type { Departamento } from './cadastros.js';

/** The managers of a department, the principal one first. Older departments have no list of them. */
export const gestoresDe = ({ gestorId, gestoresIds }: Departamento): string[] =>
  [...new Set([gestorId, ...(gestoresIds ?? [])])].filter(Boolean);

/** Whether somebody of this job title manages a department. */
export const funcaoDeGestor = (funcao: string): boolean => /\bgestor(a|es|as)?\b/i.test(funcao);
