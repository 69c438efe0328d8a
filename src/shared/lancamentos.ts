import type { LancamentoFinanceiro } from './cadastros.js';
import { formatoDeData } from './datas.js';

/** Inclusive days, empty where the period is open. */
export interface Periodo {
  inicio?: string;
  fim?: string;
}

type Lancamento = LancamentoFinanceiro;

/** Not settled and not cancelled. Entries from elsewhere may say so by no state at all. */
export const pendente = ({ situacao }: Lancamento): boolean => !situacao || situacao === 'Pendente';

/** Income that came in, or an expense that was paid. */
export const liquidado = ({ tipo, situacao }: Lancamento): boolean =>
  (tipo === 'Receita' && situacao === 'Recebido') || (tipo === 'Despesa' && situacao === 'Pago');

/** Due today is not late. */
export const vencido = (lancamento: Lancamento, hoje: string): boolean =>
  pendente(lancamento) && formatoDeData(lancamento.vencimento) && lancamento.vencimento < hoje;

/** The day on which the money moved, or else was due; empty when neither is known. */
export const diaDaLiquidacao = ({ dataLiquidacao, vencimento }: Lancamento): string =>
  [dataLiquidacao, vencimento].find(formatoDeData) ?? '';

export const noPeriodo = (data: string, { inicio, fim }: Periodo): boolean =>
  data !== '' && (!inicio || data >= inicio) && (!fim || data <= fim);

/** The day by which an entry belongs to a period. */
export const dataFinanceiro = ({ situacao, vencimento, dataLiquidacao }: Lancamento): string =>
  situacao === 'Pendente' ? vencimento : dataLiquidacao || vencimento;

/** What came in and went out, and what is agreed to. Entries without a state, and cancelled ones, only count as such. */
export function totaisFinanceiros(lancamentos: readonly Lancamento[]) {
  // An office has tens of thousands of them: they are walked through once, and no text is made for any.
  const porTipo = new Map(['Receita', 'Despesa'].map((tipo) => [tipo, new Map<string, number>()]));
  for (const { tipo, situacao, valor } of lancamentos) {
    const somas = porTipo.get(tipo);
    somas?.set(situacao, (somas.get(situacao) ?? 0) + (Number(valor) || 0));
  }
  const somaDe = (tipo: string, situacao: string): number => porTipo.get(tipo)?.get(situacao) ?? 0;
  const recebido = somaDe('Receita', 'Recebido');
  const pago = somaDe('Despesa', 'Pago');
  return {
    recebido,
    pago,
    recPendente: somaDe('Receita', 'Pendente'),
    pagPendente: somaDe('Despesa', 'Pendente'),
    saldo: recebido - pago,
    quantidade: lancamentos.length,
  };
}

/** The state of an entry and whether it fits an indicator by that name; any other name fits all. */
export function filtrarFinanceiroIndicador(lancamento: Lancamento, indicador: string, hoje: string): boolean {
  const { tipo, situacao } = lancamento;
  const vencimento = String(lancamento.vencimento ?? '').slice(0, 10);
  const esperado = situacao === 'Pendente';
  const atrasado = esperado && vencimento !== '' && vencimento < hoje;
  switch (indicador) {
    case 'Recebido':
    case 'Pago':
      return situacao === indicador && liquidado(lancamento);
    case 'Pendente de recebimento':
      return esperado && tipo === 'Receita';
    case 'Pendente de pagamento':
      return esperado && tipo === 'Despesa';
    case 'Vencidos':
      return atrasado;
    case 'Receitas vencidas':
      return atrasado && tipo === 'Receita';
    case 'Futuros':
      return esperado && vencimento >= hoje;
    default:
      return true;
  }
}
