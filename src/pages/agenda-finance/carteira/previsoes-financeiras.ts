import { dataReal, hoje as diaDeHoje } from '../../../shared/datas.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { ePrevisao, liquidado, noPeriodo, type Periodo, pendente } from '../../../shared/store/lancamentos.js';
import { ordemDeTexto } from '../../../shared/texto.js';

/** Tells what was paid or received from what is late, what is to come and what has no date. */
function separar(lancamentos: unknown, { hoje = diaDeHoje(), ...periodo }: Periodo & { hoje?: string } = {}) {
  const atrasados: LancamentoFinanceiro[] = [];
  const futuros: LancamentoFinanceiro[] = [];
  const realizados: LancamentoFinanceiro[] = [];
  const semVencimento: LancamentoFinanceiro[] = [];
  const vistos = new Set<string>();
  const lista: readonly LancamentoFinanceiro[] = Array.isArray(lancamentos) ? lancamentos : [];
  for (const [indice, lancamento] of lista.entries()) {
    if (!comValor(lancamento)) continue;
    // Only repeated ids are the same entry: the instalments of one purchase are entries of their own.
    const id = String(lancamento.id || `sem-id-${indice}`);
    if (vistos.has(id)) continue;
    vistos.add(id);
    const { vencimento, dataLiquidacao } = lancamento;
    if (pendente(lancamento)) {
      const expectativa = ePrevisao(lancamento) && vencimento < hoje;
      if (!dataReal(vencimento) || expectativa) semVencimento.push(lancamento);
      else if (noPeriodo(vencimento, periodo)) (vencimento < hoje ? atrasados : futuros).push(lancamento);
    } else if (liquidado(lancamento)) {
      const data = dataLiquidacao || vencimento;
      if (dataReal(data) && noPeriodo(data, periodo)) realizados.push(lancamento);
    }
  }
  for (const lista of [atrasados, futuros]) lista.sort((a, b) => ordemDeTexto(a.vencimento, b.vencimento));
  return {
    atrasados,
    futuros,
    realizados,
    semVencimento,
    receberAtrasado: somar(atrasados, 'Receita'),
    pagarAtrasado: somar(atrasados, 'Despesa'),
    receberFuturo: somar(futuros, 'Receita'),
    pagarFuturo: somar(futuros, 'Despesa'),
  };
}

/** Income or an expense of a real amount; lists from elsewhere may hold anything. */
export const comValor = (lancamento: LancamentoFinanceiro | null | undefined): lancamento is LancamentoFinanceiro => {
  const valor = Number(lancamento?.valor);
  return ['Receita', 'Despesa'].includes(lancamento?.tipo ?? '') && valor > 0 && valor < Infinity;
};

const somar = (lancamentos: readonly LancamentoFinanceiro[], tipo: string): number =>
  lancamentos.reduce((soma, lancamento) => soma + (lancamento.tipo === tipo ? Number(lancamento.valor) : 0), 0);

export const VestorinPrevisoes = Object.freeze({ separar });
