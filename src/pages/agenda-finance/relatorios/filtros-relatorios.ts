import type { Departamento } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { nomeComparavel } from '../../../shared/texto.js';

/** An area of law as it is compared: "Cível" and "Civil" are one. */
const normalizarArea = (valor: unknown): string => nomeComparavel(valor).replace(/\bcivel\b/g, 'civil');

const AUSENTES = ['', '-', '—', 'nao definido', 'sem departamento', 'nenhum'];
const presente = (nome: unknown): boolean => !AUSENTES.includes(nomeComparavel(nome));

/**
 * Whether a lawsuit belongs to a department; none chosen means any. Older lawsuits tell their department by its name,
 * or only their area of law.
 */
function correspondeDepartamento(
  processo: Pick<Processo, 'departamentoId' | 'departamento' | 'area'>,
  id: string,
  departamentos: readonly Pick<Departamento, 'id' | 'nome'>[] = [],
): boolean {
  if (!id) return true;
  const departamento = departamentos.find((outro) => outro.id === id);
  if (!departamento) return false;
  if (processo.departamentoId) return processo.departamentoId === departamento.id;
  const nome = [processo.departamento, processo.area].find(presente);
  return nome !== undefined && normalizarArea(nome) === normalizarArea(departamento.nome);
}

export const VestorinFiltrosRelatorios = Object.freeze({
  normalizar: nomeComparavel,
  normalizarArea,
  correspondeDepartamento,
});
