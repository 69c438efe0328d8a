/*
 * Decides what fills the finance area from the shared state. An open record comes first and shows
 * its receipts alone. Otherwise the entries are cut to the chosen period, and the scope kept in
 * the state picks between the summary of them all and the detail of one scope. The scope is
 * checked against the known lawsuits before it is used, so that step must stay ahead of the
 * choice.
 */
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { dataFinanceiro } from '../../../shared/store/lancamentos.js';
import { card } from '../../base/elementos.js';
import { VestorinRepositorio } from '../../base/repositorio-ui.js';
import { comParcela } from '../../panel/cadastros/tipo-lancamento.js';
import { dentroPeriodo } from '../../panel/consultas.js';
import { estado } from '../../panel/estado.js';
import { comFichaAberta, intitularFicha } from '../../panel/fichas.js';
import { ADMINISTRATIVO, criarEscopos } from './escopo-financeiro.js';
import { renderFinanceiroDetalhe } from './financeiro-detalhe.js';
import { renderFinanceiroResumo } from './financeiro-resumo.js';

/** The office's entries: all of them in short, those of one lawsuit, or the receipts of one entry. */
export function renderFinanceiro(area: HTMLElement): void {
  const aberto = comFichaAberta('financeiro');
  if (aberto) {
    abrirComprovantesLancamento(area, aberto);
    return;
  }
  const { financeiro, processos } = estado.dados;
  const doPeriodo = financeiro.filter((lancamento) => dentroPeriodo(dataFinanceiro(lancamento)));
  const processo = processos.find(({ id }) => id === estado.financeiroEscopo);
  // A scope whose lawsuit is no longer in the list falls back to the summary. The administrative
  // scope matches no lawsuit, so it needs its own exception here.
  if (!processo && estado.financeiroEscopo !== ADMINISTRATIVO) estado.financeiroEscopo = null;
  const escopo = estado.financeiroEscopo;
  if (!escopo) {
    renderFinanceiroResumo(area, doPeriodo);
    return;
  }
  const escopoDe = criarEscopos();
  const daqui = (lancamento: LancamentoFinanceiro) => escopoDe(lancamento) === escopo;
  const mostrados = doPeriodo.filter(daqui);
  // The last argument counts this scope's entries that the period hides: 5 in the scope with 2 in
  // the period gives 3.
  renderFinanceiroDetalhe(area, mostrados, processo, financeiro.filter(daqui).length - mostrados.length);
}

/** The files that prove an entry; attaching one settles nothing. */
function abrirComprovantesLancamento(area: HTMLElement, lancamento: LancamentoFinanceiro): void {
  const dica = 'Anexar não muda a situação do lançamento.';
  intitularFicha('financeiro', `Comprovantes — ${comParcela(lancamento)}`, dica);
  const quadro = card();
  VestorinRepositorio.montar(quadro, { escopo: 'financeiro', entidadeId: lancamento.id, titulo: 'Comprovantes' });
  area.append(quadro);
}
