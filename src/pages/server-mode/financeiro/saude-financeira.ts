/*
 * Draws the financial health page from a single answer of finSaudePainel: cards with totals on
 * top, then receivables by due range beside income by kind, then the result of each lawsuit. Each
 * refresh reads everything again and replaces the whole area, so no state is kept between
 * drawings.
 */
import { emReais } from '../../../shared/dinheiro.js';
import type { SaudeFinanceira } from '../../../shared/server/livro-caixa.js';
import { card, el, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { kpis } from '../../base/kpis.js';
import { tabelaDeValores } from '../../base/tabela-de-valores.js';
import { acompanhar } from '../atividades.js';
import { emMoeda } from './valores.js';

/**
 * Rows hold a label followed by amounts in centavos, in the order of the columns after the first.
 * Without rows the card shows the text of nenhum instead of a table.
 */
function quadroDeValores(
  titulo: string,
  colunas: readonly string[],
  linhas: readonly (readonly [nome: string, ...valores: number[]])[],
  nenhum: string,
): HTMLElement {
  const quadro = card(titulo);
  // The label is left alone and every number after it becomes reais: 50_000 turns into 500.
  const emTabela = linhas.map(([nome, ...valores]) => [nome, ...valores.map(emReais)]);
  quadro.append(linhas.length ? tabelaDeValores(colunas, emTabela) : vazio(nenhum));
  return quadro;
}

/** How the office's money stands, and what is still to come. */
export async function renderSaudeFinanceira(area: HTMLElement, saida: AbortSignal): Promise<void> {
  // The old content stays until the new answer has arrived, since replaceChildren runs only after
  // the await.
  const atualizar = async () => area.replaceChildren(...desenhar(await vestorin.finSaudePainel()));
  await atualizar();
  // Reached only when the first reading succeeded; a failure goes to the caller and no updates are
  // followed.
  acompanhar(saida, ['financeiro'], atualizar);
}

function desenhar(saude: SaudeFinanceira): HTMLElement[] {
  const { caixa, inadimplencia, receitaPorNatureza } = saude;
  const ladoALado = el('div', undefined, 'lado-a-lado');
  ladoALado.append(
    quadroDeValores(
      'A receber, por vencimento',
      ['Faixa', 'Valor'],
      saude.projecaoRecebiveis.map(({ faixa, valorCentavos }) => [faixa, valorCentavos]),
      'Nada a receber.',
    ),
  );
  // The whole card is left out when there is no income by kind, so its text for an empty table is
  // never shown.
  if (receitaPorNatureza.length) {
    ladoALado.append(
      quadroDeValores(
        'Recebido por natureza',
        ['Natureza', 'Valor'],
        receitaPorNatureza.map(({ natureza, valorCentavos }) => [natureza, valorCentavos]),
        '',
      ),
    );
  }
  return [
    kpis([
      { rotulo: 'Recebido', valor: emMoeda(caixa.recebidoCentavos) },
      { rotulo: 'Pago', valor: emMoeda(caixa.pagoCentavos) },
      {
        rotulo: 'Saldo realizado',
        valor: emMoeda(caixa.saldoRealizadoCentavos),
        tom: caixa.saldoRealizadoCentavos < 0 ? 'alerta' : 'positivo',
      },
      { rotulo: 'A receber', valor: emMoeda(saude.aReceberCentavos) },
      { rotulo: 'A pagar', valor: emMoeda(saude.aPagarCentavos) },
      { rotulo: 'Saldo projetado', valor: emMoeda(saude.saldoProjetadoCentavos) },
      {
        rotulo: 'Inadimplência',
        valor: emMoeda(inadimplencia.valorCentavos),
        dica: plural(inadimplencia.quantidade, 'lançamento vencido', 'lançamentos vencidos'),
        tom: inadimplencia.quantidade ? 'alerta' : '',
      },
    ]),
    ladoALado,
    quadroDeValores(
      'Resultado por processo',
      ['Processo', 'Receita', 'Despesa', 'Resultado'],
      saude.rentabilidadePorProcesso.map(({ titulo, receitaCentavos, despesaCentavos, resultadoCentavos }) => [
        titulo,
        receitaCentavos,
        despesaCentavos,
        resultadoCentavos,
      ]),
      'Nenhum lançamento de processo ainda.',
    ),
  ];
}
