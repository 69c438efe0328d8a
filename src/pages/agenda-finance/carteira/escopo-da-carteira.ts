/*
 * Narrows the entries and lawsuits of the panel's state to one department, or hands them over
 * whole when the id matches none. The lawsuits are chosen first and the entries follow through
 * their processoId, so an entry tied to none of those lawsuits is left out of a department's
 * figures.
 */
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { doDepartamento } from '../../../shared/store/equipe.js';
import type { Processo } from '../../../shared/store/processos.js';
import { estado } from '../../panel/estado.js';

/** Whose money the portfolio looks at: the office's, or that of a department's lawsuits. */
export interface Carteira {
  departamento?: string;
  lancamentos: readonly LancamentoFinanceiro[];
  processos: readonly Processo[];
  /** What a file with these figures is called. */
  intitular(nome: string): string;
}

export function carteiraDe(id: string | null | undefined): Carteira {
  const { financeiro, processos, departamentos } = estado.dados;
  const departamento = departamentos.find((outro) => outro.id === id);
  if (!departamento) return { lancamentos: financeiro, processos, intitular: (nome) => nome };
  const { nome } = departamento;
  const deles = processos.filter((um) => doDepartamento(um, departamento));
  const ids = new Set(deles.map((processo) => processo.id));
  return {
    departamento: id!,
    lancamentos: financeiro.filter(({ processoId }) => ids.has(processoId)),
    processos: deles,
    // The department's name goes after the title, while the office's version returns the title
    // unchanged.
    intitular: (titulo) => `${titulo} — ${nome}`,
  };
}
