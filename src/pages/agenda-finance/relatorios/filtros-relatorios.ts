/*
 * Gathers the comparisons that report filters use, with the department test built on
 * doDepartamento.
 */
import { normalizarArea } from '../../../shared/store/areas.js';
import type { Departamento } from '../../../shared/store/cadastros.js';
import { doDepartamento } from '../../../shared/store/equipe.js';
import type { Processo } from '../../../shared/store/processos.js';
import { nomeComparavel } from '../../../shared/texto.js';

/** Whether a lawsuit belongs to a department; none chosen means any. */
function correspondeDepartamento(
  processo: Pick<Processo, 'departamentoId' | 'departamento' | 'area'>,
  id: string,
  departamentos: readonly Pick<Departamento, 'id' | 'nome'>[] = [],
): boolean {
  const departamento = departamentos.find((outro) => outro.id === id);
  // The empty id has to be tested first, since it finds no department either; an id that is set
  // but unknown lets no lawsuit through, instead of all of them.
  return !id || (departamento !== undefined && doDepartamento(processo, departamento));
}

export const VestorinFiltrosRelatorios = Object.freeze({
  normalizar: nomeComparavel,
  normalizarArea,
  correspondeDepartamento,
});
