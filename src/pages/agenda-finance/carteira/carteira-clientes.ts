/*
 * Draws the ranking of clients by what they brought in, with their share of it and what they still
 * owe. One computed list feeds both the table on the page and the rows for export, so the two
 * can't disagree. Only the dress differs: the page gets percentages as text and a mark on overdue
 * amounts, the export gets bare numbers tagged as money or percentage. A column added to one has
 * to be added to the other, headings included.
 */
import { hoje } from '../../../shared/datas.js';
import { nomeDoPeriodo } from '../../../shared/escrita.js';
import { el, vazio } from '../../base/elementos.js';
import { fmtDate, pctTxt } from '../../base/formatos.js';
import { atrasado, tabelaDeValores } from '../../base/tabela-de-valores.js';
import { estado, periodoDaPagina } from '../../panel/estado.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import type { Carteira } from './escopo-da-carteira.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

/** What each client brings and owes. */
export function abaClientes({ lancamentos, intitular }: Carteira): Node[] {
  // Two clocks run here: what was received follows the page's period, while what is due or overdue
  // is told as of today.
  const clientes = VestorinFinanceiroAnalise.porCliente(lancamentos, estado.dados.processos, {
    hoje: hoje(),
    ...periodoDaPagina(),
  });
  if (!clientes.length) return [vazio('Nenhum lançamento de cliente.')];
  return [
    el('p', 'Grupo A: os clientes que trazem 80% do recebido; B: até 95%; C: os demais.', 'dica'),
    tabelaDeValores(
      ['Grupo', 'Cliente', 'Processos', 'Recebido', 'Participação', 'A receber', 'Vencido'],
      clientes.map(({ curva, cliente, processos, recebido, participacao, aReceber, vencido }) => [
        curva,
        cliente,
        String(processos),
        recebido,
        pctTxt(participacao),
        aReceber,
        vencido ? atrasado(vencido) : '—',
      ]),
      { textos: 2 },
    ),
    botoesExportar({
      titulo: intitular('Rentabilidade por cliente'),
      situacao: `Recebido: ${nomeDoPeriodo(periodoDaPagina()).toLowerCase()} · A receber e vencido: em ${fmtDate(hoje())}`,
      cabecalhos: ['Grupo', 'Cliente', 'Processos', 'Recebido', 'Participação', 'A receber', 'Vencido'],
      linhas: clientes.map(({ curva, cliente, processos, recebido, participacao, aReceber, vencido }) => [
        curva,
        cliente,
        processos,
        { reais: recebido },
        { porcento: participacao },
        { reais: aReceber },
        { reais: vencido },
      ]),
    }),
  ];
}
