import { hoje } from '../../../shared/datas.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { btn, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { atrasado, tabelaDeValores } from '../../base/tabela-de-valores.js';
import { abrirIndicador } from '../../panel/navegacao.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

/** What clients owe the office and what it owes, by how late it is. */
export function abaRecebiveis(lancamentos: readonly LancamentoFinanceiro[]): Node[] {
  const { receber, pagar, semVencimento } = VestorinFinanceiroAnalise.aging(lancamentos, hoje());
  const linhas = receber.map((faixa, indice) => {
    const aPagar = pagar[indice]!;
    return [faixa.faixa, faixa.quantidade, faixa.valor, aPagar.quantidade, aPagar.valor] as const;
  });
  const barra = el('div', undefined, 'toolbar');
  barra.append(
    btn('Cobrar vencidos no Financeiro →', () => abrirIndicador('financeiro', 'Receitas vencidas'), ''),
    botoesExportar(
      'Recebíveis por idade',
      ['Situação', 'Parcelas a receber', 'A receber (R$)', 'Parcelas a pagar', 'A pagar (R$)'],
      linhas,
    ),
  );
  const aviso = `${plural(semVencimento, 'parcela pendente', 'parcelas pendentes')} sem vencimento fora das faixas.`;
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
