import { formatoDeData } from '../datas.js';
import { centavos, emReais } from '../dinheiro.js';
import type { LancamentoFinanceiro } from './cadastros.js';

/** Inclusive days, empty where the period is open. */
export interface Periodo {
  inicio?: string;
  fim?: string;
}

type Lancamento = LancamentoFinanceiro;

/** The mark by which a lawsuit's forecast of fees is found again among the entries. */
export const ORIGEM_DA_PREVISAO = 'honorarios-percentuais-v526';

/** Whether an entry is the forecast that the application made by itself, and that nobody has settled. */
export const ePrevisao = ({ origem, situacao }: Partial<Lancamento>): boolean =>
  origem === ORIGEM_DA_PREVISAO && situacao === 'Pendente';

/** Not settled and not cancelled. Entries from elsewhere may say so by no state at all. */
export const pendente = ({ situacao }: Lancamento): boolean => !situacao || situacao === 'Pendente';

/** Income that came in, or an expense that was paid. */
export const liquidado = ({ tipo, situacao }: Lancamento): boolean =>
  (tipo === 'Receita' && situacao === 'Recebido') || (tipo === 'Despesa' && situacao === 'Pago');

/** Due today is not late, and what may never come is never owed. */
export const vencido = (lancamento: Lancamento, hoje: string): boolean =>
  pendente(lancamento) &&
  !ePrevisao(lancamento) &&
  formatoDeData(lancamento.vencimento) &&
  lancamento.vencimento < hoje;

/** The day on which the money moved, or else was due; empty when neither is known. */
export const diaDaLiquidacao = ({ dataLiquidacao, vencimento }: Lancamento): string =>
  [dataLiquidacao, vencimento].find(formatoDeData) ?? '';

export const noPeriodo = (data: string, { inicio, fim }: Periodo): boolean =>
  data !== '' && (!inicio || data >= inicio) && (!fim || data <= fim);

/** The day by which an entry belongs to a period. */
export const dataFinanceiro = ({ situacao, vencimento, dataLiquidacao }: Lancamento): string =>
  situacao === 'Pendente' ? vencimento : dataLiquidacao || vencimento;

/** What came in and went out, and what is agreed to. Cancelled entries only count as such. */
export function totaisFinanceiros(lancamentos: readonly Lancamento[]) {
  const total = { recebido: 0, pago: 0, recPendente: 0, pagPendente: 0 };
  for (const lancamento of lancamentos) {
    const valor = centavos(lancamento.valor);
    const receita = lancamento.tipo === 'Receita';
    if (liquidado(lancamento)) total[receita ? 'recebido' : 'pago'] += valor;
    else if (pendente(lancamento)) total[receita ? 'recPendente' : 'pagPendente'] += valor;
  }
  const { recebido, pago, recPendente, pagPendente } = total;
  return {
    recebido: emReais(recebido),
    pago: emReais(pago),
    recPendente: emReais(recPendente),
    pagPendente: emReais(pagPendente),
    saldo: emReais(recebido - pago),
    quantidade: lancamentos.length,
  };
}

/** Whether an indicator of this name has counted an entry; any other name counts all. */
export function filtrarFinanceiroIndicador(lancamento: Lancamento, indicador: string, hoje: string): boolean {
  const { tipo } = lancamento;
  const vencimento = String(lancamento.vencimento ?? '').slice(0, 10);
  const esperado = pendente(lancamento);
  const atrasado = esperado && !ePrevisao(lancamento) && vencimento !== '' && vencimento < hoje;
  switch (indicador) {
    case 'Recebido':
    case 'Pago':
      return lancamento.situacao === indicador && liquidado(lancamento);
    case 'A receber':
      return esperado && tipo === 'Receita';
    case 'A pagar':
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
