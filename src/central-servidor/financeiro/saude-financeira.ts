/*
 * Builds the picture of the office's financial health from three readings of the same ledger: the
 * totals of resumo, the pending income in bands by due date, and the settled result of each
 * lawsuit. All of them are limited to what the member may see. The number of overdue entries comes
 * from the bands while their amount comes from resumo, so both must keep the same idea of what is
 * overdue.
 */
import { hoje } from '../../shared/datas.js';
import { key, noDia, plus } from '../../shared/dias.js';
import { type Natureza, NOMES_DAS_NATUREZAS, type SaudeFinanceira } from '../../shared/server/livro-caixa.js';
import type { Banco } from '../transacao.js';
import { exigirFinanceiro } from './acordos.js';
import { escopoDe, VISIVEIS } from './livro-caixa.js';
import { resumo } from './resumo.js';

/** Where the office's money stands and what is still to come, from the entries of its ledger that the member sees. */

const VENCIDOS = 'Vencidos';

export function saudeFinanceira(db: Banco, token: string): SaudeFinanceira {
  // Called without a body, so no period is passed and fim takes its open end.
  const total = resumo(db, token);
  const membro = exigirFinanceiro(db, token, 'visualizar');
  const escopo = escopoDe(db, membro);
  const dia = hoje();
  const em = (dias: number): string => key(plus(noDia(dia), dias));
  // The first matching case wins and the limits are inclusive: what is due today or in exactly 30
  // days is in 'Próximos 30 dias', and day 31 opens the next band. Bands without entries have no
  // row. They are sorted by their earliest date, with entries that have no due date at the end.
  const faixas = db
    .prepare<object, { faixa: string; valorCentavos: number; quantidade: number }>(
      `SELECT CASE WHEN vencimento = '' THEN 'Sem vencimento' WHEN vencimento < :hoje THEN '${VENCIDOS}'
         WHEN vencimento <= :em30 THEN 'Próximos 30 dias' WHEN vencimento <= :em60 THEN '31 a 60 dias'
         WHEN vencimento <= :em90 THEN '61 a 90 dias' ELSE 'Mais de 90 dias' END AS faixa,
         SUM(valor) AS valorCentavos, COUNT(*) AS quantidade
       FROM finp_lancamentos WHERE ${VISIVEIS} AND situacao = 'pendente' AND tipo = 'receita'
       GROUP BY faixa ORDER BY vencimento = '', MIN(vencimento)`,
    )
    .all({ ...escopo, hoje: dia, em30: em(30), em60: em(60), em90: em(90) });
  // There is no such row when nothing is overdue, hence the 0 below. The shared constant keeps
  // this search and the label in the query the same.
  const vencidos = faixas.find(({ faixa }) => faixa === VENCIDOS);
  // Natures without received income are left out and the rest go from largest to smallest.
  // Lawsuits are compared by settled entries alone, so one with just pending money is absent;
  // entries without a lawsuit are left out as well. The sums are made before the join, which
  // merely adds the title.
  return {
    caixa: {
      recebidoCentavos: total.receitaRecebidaCentavos,
      pagoCentavos: total.despesaPagaCentavos,
      saldoRealizadoCentavos: total.resultadoCentavos,
    },
    aReceberCentavos: total.aReceberCentavos,
    aPagarCentavos: total.aPagarCentavos,
    saldoProjetadoCentavos: total.saldoProjetadoCentavos,
    inadimplencia: { valorCentavos: total.vencidoReceberCentavos, quantidade: vencidos?.quantidade ?? 0 },
    projecaoRecebiveis: faixas.map(({ faixa, valorCentavos }) => ({ faixa, valorCentavos })),
    receitaPorNatureza: Object.entries(total.porNatureza)
      .map(([natureza, { recebidoCentavos }]) => ({
        natureza: NOMES_DAS_NATUREZAS[natureza as Natureza],
        valorCentavos: recebidoCentavos,
      }))
      .filter(({ valorCentavos }) => valorCentavos)
      .sort((a, b) => b.valorCentavos - a.valorCentavos),
    rentabilidadePorProcesso: db
      .prepare<object, SaudeFinanceira['rentabilidadePorProcesso'][number]>(
        `SELECT r.titulo, l.receita AS receitaCentavos, l.despesa AS despesaCentavos,
           l.receita - l.despesa AS resultadoCentavos
         FROM (SELECT processo_id, SUM(CASE WHEN tipo = 'receita' THEN valor ELSE 0 END) AS receita,
                 SUM(CASE WHEN tipo = 'despesa' THEN valor ELSE 0 END) AS despesa
               FROM finp_lancamentos WHERE ${VISIVEIS} AND situacao = 'liquidado' AND processo_id IS NOT NULL
               GROUP BY processo_id) l
         JOIN registros r ON r.id = l.processo_id ORDER BY resultadoCentavos DESC, r.titulo`,
      )
      .all(escopo),
  };
}
