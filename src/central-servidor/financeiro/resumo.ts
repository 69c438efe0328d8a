import { hoje } from '../../shared/datas.js';
import type { Natureza, ResumoFinanceiro } from '../../shared/livro-caixa.js';
import { comoTexto } from '../../shared/texto.js';
import type { Banco } from '../transacao.js';
import { exigirFinanceiro } from './acordos.js';
import { escopoDe, QUANDO, VISIVEIS } from './livro-caixa.js';

/** What the office's books add up to. */

interface SomasDaNatureza {
  natureza: Natureza;
  recebido: number;
  pago: number;
  receber: number;
  pagar: number;
  vencido: number;
  reembolsar: number;
}

const somar = (nome: keyof SomasDaNatureza, condicao: string): string =>
  `SUM(CASE WHEN ${condicao} THEN valor ELSE 0 END) AS ${nome}`;
const LIQUIDADO = `situacao = 'liquidado' AND COALESCE(NULLIF(data_liquidacao, ''), vencimento)
  BETWEEN :inicio AND :fim`;

/** What was settled counts in the period; what is pending, whenever it is due. */
export function resumo(db: Banco, token: string, corpo: Readonly<Record<string, unknown>> = {}): ResumoFinanceiro {
  const membro = exigirFinanceiro(db, token, 'visualizar');
  const naturezas = db
    .prepare<object, SomasDaNatureza>(
      `SELECT natureza, ${somar('recebido', `tipo = 'receita' AND ${LIQUIDADO}`)},
         ${somar('pago', `tipo = 'despesa' AND ${LIQUIDADO}`)},
         ${somar('receber', "tipo = 'receita' AND situacao = 'pendente'")},
         ${somar('pagar', "tipo = 'despesa' AND situacao = 'pendente'")},
         ${somar('vencido', "tipo = 'receita' AND situacao = 'pendente' AND vencimento <> '' AND vencimento < :hoje")},
         ${somar('reembolsar', "tipo = 'despesa' AND situacao = 'pendente' AND reembolsavel")}
       FROM finp_lancamentos WHERE ${VISIVEIS} AND situacao <> 'cancelado'
       GROUP BY natureza ORDER BY MAX(${QUANDO}) DESC`,
    )
    .all({
      ...escopoDe(db, membro),
      inicio: comoTexto(corpo.inicio),
      // Behind every date.
      fim: comoTexto(corpo.fim) || '~',
      hoje: hoje(),
    });
  const total = (nome: Exclude<keyof SomasDaNatureza, 'natureza'>): number =>
    naturezas.reduce((soma, natureza) => soma + natureza[nome], 0);
  const [recebido, pago, aReceber, aPagar] = [total('recebido'), total('pago'), total('receber'), total('pagar')];
  const vencido = total('vencido');
  return {
    receitaRecebidaCentavos: recebido,
    despesaPagaCentavos: pago,
    resultadoCentavos: recebido - pago,
    aReceberCentavos: aReceber,
    aPagarCentavos: aPagar,
    vencidoReceberCentavos: vencido,
    aReembolsarCentavos: total('reembolsar'),
    saldoProjetadoCentavos: recebido - pago + aReceber - aPagar,
    inadimplencia: vencido ? Math.round((vencido / (vencido + recebido)) * 1_000) / 10 : 0,
    porNatureza: Object.fromEntries(
      naturezas.map(({ natureza, recebido: recebidoCentavos, receber }) => [
        natureza,
        { recebidoCentavos, pendenteCentavos: receber },
      ]),
    ),
  };
}
