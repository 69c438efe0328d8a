/*
 * Shows income, expense, result and margin for the months of the period, then breaks the amounts
 * down by category and by legal area. The months from dre feed both the table and the categories,
 * whereas the areas are worked out from the entries themselves. Each breakdown is drawn as bars
 * against its own total. The exports follow the same split, one for the months and one for the
 * breakdown.
 */
import { centavos, emReais, percentual } from '../../../shared/dinheiro.js';
import { nomeDoPeriodo } from '../../../shared/escrita.js';
import { el, vazio } from '../../base/elementos.js';
import { mesTxt, money, pctTxt } from '../../base/formatos.js';
import { tabelaDeValores } from '../../base/tabela-de-valores.js';
import { estado, periodoDaPagina } from '../../panel/estado.js';
import { porArea, porCategoria } from '../financeiro/composicao-financeira.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import type { Carteira } from './escopo-da-carteira.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

interface Barra {
  nome: string;
  valor: number;
  detalhe?: string;
}

/**
 * The category block appears only if some name differs from this one, so it must match the label
 * that porCategoria gives.
 */
const SEM_CATEGORIA = 'Sem categoria';

/** Amounts beside their share of the total, the largest first. */
function barras(itens: readonly Barra[], total: number): HTMLElement {
  const lista = el('ul', undefined, 'barras');
  // toSorted copies, so the caller's list, which may also feed the export, keeps its order.
  for (const { nome, valor, detalhe } of itens.toSorted((a, b) => b.valor - a.valor)) {
    // With a total of zero the shares are zero too, without a division by it.
    const parte = total ? percentual(valor, total) : 0;
    const item = el('li');
    const barra = el('div', undefined, 'barra');
    // A share of 0.5 gets a bar 2% wide so that it can be seen, though the text still tells 0.5; a
    // zero or negative share gets no width.
    barra.style.width = `${parte > 0 ? Math.max(2, parte) : 0}%`;
    item.append(el('span', nome), ' ', el('b', money(valor)), ' ', el('small', pctTxt(parte)), barra);
    if (detalhe) item.append(el('small', detalhe, 'detalhe'));
    lista.append(item);
  }
  return lista;
}

function bloco(titulo: string, subtitulo: string, ...partes: readonly HTMLElement[]): HTMLElement {
  const secao = el('section', undefined, 'composicao');
  secao.append(el('h2', titulo), el('p', subtitulo, 'dica'), ...partes);
  return secao;
}

/** What the office earned month by month, and of what that is made. */
export function abaResultado({ lancamentos, intitular }: Carteira): Node[] {
  const { linhas, total } = VestorinFinanceiroAnalise.dre(lancamentos, periodoDaPagina());
  const periodo = nomeDoPeriodo(periodoDaPagina());
  if (!linhas.length) return [vazio('Nada recebido nem pago no período.')];

  // Null rather than zero when nothing came in: there is no margin on no income. Expenses of 500
  // alone make a result of -500 and no percentage.
  const margem = total.receitas ? percentual(centavos(total.resultado), centavos(total.receitas)) : null;
  // One shape for months and total: label, three amounts, margin. The table spreads the amounts as
  // they are and the export tags them as money; the total goes last in both.
  const meses = [
    ...linhas.map(
      ({ mes, totalReceitas, totalDespesas, resultado, margem }) =>
        [mesTxt(mes), [totalReceitas, totalDespesas, resultado], margem] as const,
    ),
    ['Total', [total.receitas, total.despesas, total.resultado], margem] as const,
  ];

  const receitas = porCategoria(linhas, 'receitas');
  const despesas = porCategoria(linhas, 'despesas');
  const areas = porArea(lancamentos, estado.dados.processos, periodoDaPagina());
  // Added in whole cents, since amounts like 0.10 and 0.20 don't add up exactly as fractions. The
  // sum covers the areas alone, and their shares are measured against it rather than against
  // total.receitas.
  const recebidoNasAreas = emReais(areas.reduce((soma, area) => soma + centavos(area.receitas), 0));
  // Only what was imported or foreseen has a category.
  const comCategorias = [...receitas, ...despesas].some(({ nome }) => nome !== SEM_CATEGORIA);
  // A side with no total brings neither heading nor bars.
  const dasCategorias = (titulo: string, itens: readonly Barra[], soma: number) =>
    soma ? [el('h3', `${titulo} · ${money(soma)}`), barras(itens, soma)] : [];

  const composicao = el('div', undefined, comCategorias ? 'lado-a-lado' : '');
  if (comCategorias) {
    composicao.append(
      bloco(
        'Por categoria',
        'De onde vem a receita e para onde vai a despesa no período.',
        ...dasCategorias('Receitas', receitas, total.receitas),
        ...dasCategorias('Despesas', despesas, total.despesas),
      ),
    );
  }
  composicao.append(
    bloco(
      'Por área jurídica',
      'Receita de cada área e o resultado depois das despesas.',
      areas.length
        ? barras(
            areas.map((area) => ({
              nome: area.area,
              valor: area.receitas,
              detalhe: `Despesas ${money(area.despesas)} · Resultado ${money(area.resultado)}`,
            })),
            recebidoNasAreas,
          )
        : vazio('Nenhum lançamento de processo no período.'),
    ),
  );
  // The last export gives each area's result, where the bars measure its income.
  return [
    tabelaDeValores(
      ['Mês', 'Receitas', 'Despesas', 'Resultado', 'Margem'],
      meses.map(([mes, valores, parte]) => [mes, ...valores, pctTxt(parte)]),
      { total: true },
    ),
    botoesExportar({
      titulo: intitular('Resultado mensal'),
      periodo,
      cabecalhos: ['Mês', 'Receitas', 'Despesas', 'Resultado', 'Margem'],
      linhas: meses.map(([mes, valores, parte]) => [mes, ...valores.map((reais) => ({ reais })), { porcento: parte }]),
    }),
    composicao,
    botoesExportar({
      titulo: intitular('Composição por categoria e área'),
      periodo,
      cabecalhos: ['Grupo', 'Nome', 'Valor'],
      linhas: [
        ...receitas.map(({ nome, valor }) => ['Receita', nome, { reais: valor }]),
        ...despesas.map(({ nome, valor }) => ['Despesa', nome, { reais: valor }]),
        ...areas.map(({ area, resultado }) => ['Resultado da área', area, { reais: resultado }]),
      ],
    }),
  ];
}
