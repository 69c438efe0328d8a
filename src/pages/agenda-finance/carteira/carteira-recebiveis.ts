/*
 * Lays out instalments by how late they are, with what is to be received and what is to be paid
 * side by side. The rows are made once with bare numbers, then dressed as text for the table and
 * tagged as money for the export. Amounts without a certain date stay out of the rows and are only
 * counted in a notice.
 */
import { hoje } from '../../../shared/datas.js';
import { btn, el } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { atrasado, tabelaDeValores } from '../../base/tabela-de-valores.js';
import { abrirIndicador } from '../../panel/navegacao.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import type { Carteira } from './escopo-da-carteira.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

/** What clients owe the office and what it owes, by how late it is. */
export function abaRecebiveis({ lancamentos, departamento, intitular }: Carteira): Node[] {
  const { receber, pagar, semVencimento } = VestorinFinanceiroAnalise.aging(lancamentos, hoje());
  // The two lists are joined by position, so pagar must hold the same bands in the same order as
  // receber. Only the first band, index 0, keeps its name as it is; a later one such as "1 a 30
  // dias" becomes "Vencido há 1 a 30 dias".
  const linhas = receber.map((faixa, indice) => {
    const aPagar = pagar[indice]!;
    // Alone, "1 a 30 dias" reads as if it were due within them.
    const situacao = indice ? `Vencido há ${faixa.faixa.toLowerCase()}` : faixa.faixa;
    return [situacao, faixa.quantidade, faixa.valor, aPagar.quantidade, aPagar.valor] as const;
  });
  const barra = el('div', undefined, 'toolbar');
  barra.append(
    btn('Cobrar vencidos no Financeiro →', () => abrirIndicador('financeiro', 'Receitas vencidas', departamento), ''),
    botoesExportar({
      titulo: intitular('Recebíveis por idade'),
      situacao: `Situação em ${fmtDate(hoje())}`,
      cabecalhos: ['Situação', 'Parcelas a receber', 'A receber', 'Parcelas a pagar', 'A pagar'],
      linhas: linhas.map(([situacao, quantas, valor, quantasAPagar, aPagar]) => [
        situacao,
        quantas,
        { reais: valor },
        quantasAPagar,
        { reais: aPagar },
      ]),
    }),
  );
  const aviso = `${plural(semVencimento, 'valor sem data certa não entra', 'valores sem data certa não entram')} na tabela.`;
  // The overdue mark goes on amounts to receive from the second row on, and not on a zero.
  return [
    tabelaDeValores(
      ['Situação', 'Parcelas a receber', 'A receber', 'Parcelas a pagar', 'A pagar'],
      linhas.map(([faixa, quantas, valor, quantasAPagar, aPagar], indice) => [
        faixa,
        String(quantas),
        indice && valor ? atrasado(valor) : valor,
        String(quantasAPagar),
        aPagar,
      ]),
    ),
    ...(semVencimento ? [el('p', aviso, 'faixa')] : []),
    barra,
  ];
}
