/*
 * Sums money by category and by area of law for the financial analyses. Both functions gather
 * amounts in a Map keyed by name, add them in whole cents and turn them back into reais only at
 * the end, since adding fractions such as 0.1 and 0.2 would drift. Categories come out sorted by
 * amount; areas keep the order in which they were first met.
 */
import { formatoDeData } from '../../../shared/datas.js';
import { centavos, emReais } from '../../../shared/dinheiro.js';
import { criarNomesDeAreas } from '../../../shared/store/areas.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { liquidado, type Periodo } from '../../../shared/store/lancamentos.js';
import type { Processo } from '../../../shared/store/processos.js';
import type { VestorinFinanceiroAnalise } from '../carteira/financeiro-analise.js';

type LinhaDaDre = ReturnType<typeof VestorinFinanceiroAnalise.dre>['linhas'][number];

/** What each category brought or cost in all months of a statement, the largest first. */
export function porCategoria(linhas: readonly LinhaDaDre[], tipo: 'receitas' | 'despesas') {
  const somas = new Map<string, number>();
  for (const linha of linhas) {
    for (const [nome, valor] of Object.entries(linha[tipo])) somas.set(nome, (somas.get(nome) ?? 0) + centavos(valor));
  }
  return [...somas].map(([nome, soma]) => ({ nome, valor: emReais(soma) })).sort((a, b) => b.valor - a.valor);
}

/** What was received and paid in the lawsuits of each area of law; one without a date came before every bound. */
export function porArea(
  lancamentos: readonly LancamentoFinanceiro[],
  processos: readonly Processo[],
  { inicio, fim }: Periodo,
) {
  const areaDe = criarNomesDeAreas();
  const areas = new Map(processos.map(({ id, area }) => [id, areaDe(area)]));
  const somas = new Map<string, { receitas: number; despesas: number }>();
  for (const lancamento of lancamentos) {
    const { tipo, processoId, dataLiquidacao, vencimento, valor } = lancamento;
    // The settlement date decides if it can be read as a date, otherwise the due date. With
    // neither, the empty text sorts before a start and is left out, but passes when only an end is
    // given.
    const data = formatoDeData(dataLiquidacao) ? dataLiquidacao : vencimento || '';
    if (!liquidado(lancamento) || (inicio && data < inicio) || (fim && data > fim)) continue;
    // Entries without a lawsuit, with one that isn't in the list or with one whose area has no
    // name are gathered under one heading.
    const area = areas.get(processoId) || 'Administrativo';
    const soma = somas.get(area) ?? { receitas: 0, despesas: 0 };
    // The Map holds the same object that is added to below, so storing it first is enough.
    somas.set(area, soma);
    soma[tipo === 'Receita' ? 'receitas' : 'despesas'] += centavos(valor);
  }
  return [...somas].map(([area, { receitas, despesas }]) => ({
    area,
    receitas: emReais(receitas),
    despesas: emReais(despesas),
    resultado: emReais(receitas - despesas),
  }));
}
