import { hoje } from '../../../shared/datas.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { el, vazio } from '../../base/elementos.js';
import { pctTxt } from '../../base/formatos.js';
import { atrasado, tabelaDeValores } from '../../base/tabela-de-valores.js';
import { estado } from '../../panel/estado.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

/** What each client brings and owes. */
export function abaClientes(lancamentos: readonly LancamentoFinanceiro[]): Node[] {
  const clientes = VestorinFinanceiroAnalise.porCliente(lancamentos, estado.dados.processos, {
    hoje: hoje(),
    ...estado.filtrosDatas,
  });
  if (!clientes.length) return [vazio('Sem lançamentos vinculados a clientes.')];
  return [
    el('p', 'Curva A: clientes que geram 80% da receita recebida; B: até 95%; C: restante.', 'dica'),
    tabelaDeValores(
      ['Curva', 'Cliente', 'Processos', 'Recebido', 'Participação', 'A receber', 'Vencido'],
      clientes.map(({ curva, cliente, processos, recebido, participacao, aReceber, vencido }) => [
        curva,
        cliente,
        String(processos),
        recebido,
        pctTxt(participacao),
        aReceber,
        vencido ? atrasado(vencido) : '-',
      ]),
      { textos: 2 },
    ),
    botoesExportar(
      'Rentabilidade por cliente',
      ['Curva', 'Cliente', 'Processos', 'Recebido (R$)', 'Participação (%)', 'A receber (R$)', 'Vencido (R$)'],
      clientes.map(({ curva, cliente, processos, recebido, participacao, aReceber, vencido }) => [
        curva,
        cliente,
        processos,
        recebido,
        participacao,
        aReceber,
        vencido,
      ]),
    ),
  ];
}
