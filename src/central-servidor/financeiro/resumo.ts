/*
 * Adds up the ledger entries a member may see into received, paid, outstanding, overdue and
 * projected amounts. One query groups them by nature, type and situation, and the whole answer is
 * then reduced in memory from those few rows. The period in the body limits what was settled,
 * while what is pending counts in full. Amounts stay in cents; the default rate alone is a
 * percentage.
 */
import { hoje } from '../../shared/datas.js';
import type { Natureza, ResumoFinanceiro, TipoProfissional } from '../../shared/server/livro-caixa.js';
import { comoTexto } from '../../shared/texto.js';
import type { Banco } from '../transacao.js';
import { exigirFinanceiro } from './acordos.js';
import { escopoDe, QUANDO, VISIVEIS } from './livro-caixa.js';

/** What the office's books add up to. */

interface Soma extends Record<'valor' | 'vencido' | 'reembolsavel', number> {
  natureza: Natureza;
  tipo: TipoProfissional;
  situacao: 'liquidado' | 'pendente';
}

/** Each situation has its own part of the index and its own sums: one pass over all takes half as long again. */
const SOMAS = `SELECT natureza, tipo, situacao, MAX(${QUANDO}) AS quando, 0 AS vencido, 0 AS reembolsavel,
    SUM(CASE WHEN COALESCE(NULLIF(data_liquidacao, ''), vencimento) BETWEEN :inicio AND :fim
      THEN valor ELSE 0 END) AS valor
  FROM finp_lancamentos WHERE ${VISIVEIS} AND situacao = 'liquidado' GROUP BY natureza, tipo
  UNION ALL
  SELECT natureza, tipo, situacao, MAX(${QUANDO}),
    SUM(CASE WHEN vencimento <> '' AND vencimento < :hoje THEN valor ELSE 0 END),
    SUM(CASE WHEN reembolsavel THEN valor ELSE 0 END), SUM(valor)
  FROM finp_lancamentos WHERE ${VISIVEIS} AND situacao = 'pendente' GROUP BY natureza, tipo
  ORDER BY quando DESC`;

/** What was settled counts in the period; what is pending, whenever it is due. */
export function resumo(db: Banco, token: string, corpo: Readonly<Record<string, unknown>> = {}): ResumoFinanceiro {
  const membro = exigirFinanceiro(db, token, 'visualizar');
  // The same named parameters serve both halves of the union, so the visibility rule from escopoDe
  // holds for settled and pending entries alike.
  const somas = db.prepare<object, Soma>(SOMAS).all({
    ...escopoDe(db, membro),
    inicio: comoTexto(corpo.inicio),
    // Behind every date.
    fim: comoTexto(corpo.fim) || '~',
    hoje: hoje(),
  });
  // Adds one column over the rows of a type and situation, across all natures. Without a matching
  // row the sum is 0, so an empty ledger needs no case of its own.
  const total = (tipo: TipoProfissional, situacao: Soma['situacao'], campo: 'valor' | 'vencido' | 'reembolsavel') =>
    somas.reduce((soma, uma) => soma + (uma.tipo === tipo && uma.situacao === situacao ? uma[campo] : 0), 0);
  const [recebido, pago] = [total('receita', 'liquidado', 'valor'), total('despesa', 'liquidado', 'valor')];
  const [aReceber, aPagar] = [total('receita', 'pendente', 'valor'), total('despesa', 'pendente', 'valor')];
  const vencido = total('receita', 'pendente', 'vencido');
  const porNatureza: Record<string, { recebidoCentavos: number; pendenteCentavos: number }> = {};
  for (const { natureza, tipo, situacao, valor } of somas) {
    // The key is made before the type is looked at, so a nature that has just expenses still
    // appears, with two zeros. Since the rows come sorted by quando, latest first, the keys are
    // added in that order too.
    porNatureza[natureza] ??= { recebidoCentavos: 0, pendenteCentavos: 0 };
    const campo = situacao === 'liquidado' ? 'recebidoCentavos' : 'pendenteCentavos';
    if (tipo === 'receita') porNatureza[natureza][campo] += valor;
  }
  // With 2000 received, 500 paid, 1500 to receive and 300 to pay, the result is 1500 and the
  // projected balance 2700. If 1000 of what is to come is overdue, the rate is 1000 / (1000 +
  // 2000), rounded to one decimal: 33.3. Without anything overdue it is 0, which also avoids
  // dividing zero by zero.
  return {
    receitaRecebidaCentavos: recebido,
    despesaPagaCentavos: pago,
    resultadoCentavos: recebido - pago,
    aReceberCentavos: aReceber,
    aPagarCentavos: aPagar,
    vencidoReceberCentavos: vencido,
    aReembolsarCentavos: total('despesa', 'pendente', 'reembolsavel'),
    saldoProjetadoCentavos: recebido - pago + aReceber - aPagar,
    inadimplencia: vencido ? Math.round((vencido / (vencido + recebido)) * 1_000) / 10 : 0,
    porNatureza,
  };
}
