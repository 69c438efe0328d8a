import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { $ } from '../../base/elementos.js';
import { LANCAMENTO } from '../../panel/cadastros/tipo-lancamento.js';
import { abrirModal } from '../../panel/dialogo-registro.js';
import { estado } from '../../panel/estado.js';
import { render } from '../../panel/navegacao.js';

/** The scope of what belongs to no lawsuit, and of what belonged to one that is gone. */
export const ADMINISTRATIVO = 'administrativo';

/** Tells whose entries they are: a lawsuit's, or the office's own. */
export function criarEscopos(): (lancamento: LancamentoFinanceiro) => string {
  const processos = new Set(estado.dados.processos.map(({ id }) => id));
  return ({ processoId }) => (processos.has(processoId) ? processoId : ADMINISTRATIVO);
}

/** Shows the entries of one lawsuit, or the whole office's again. */
export function abrirEscopo(escopo: string | null): void {
  Object.assign(estado, { financeiroEscopo: escopo, escopo: null, busca: '', financeiroFiltro: 'Todos' });
  render();
  // The row that was clicked is gone: the keyboard goes on from the name of what came in its place.
  $('tituloPagina')!.focus();
}

/** A new entry belongs to the lawsuit whose entries are shown. */
export function novoLancamento(): void {
  const { financeiroEscopo } = estado;
  const processoId = financeiroEscopo === ADMINISTRATIVO ? '' : (financeiroEscopo ?? undefined);
  abrirModal(LANCAMENTO, undefined, processoId === undefined ? {} : { processoId });
}
