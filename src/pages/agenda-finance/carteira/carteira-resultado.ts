import { centavos, emReais, percentual } from '../../../shared/dinheiro.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { el, vazio } from '../../base/elementos.js';
import { mesTxt, money, pctTxt } from '../../base/formatos.js';
import { tabelaDeValores } from '../../base/tabela-de-valores.js';
import { estado } from '../../panel/estado.js';
import { porArea, porCategoria } from '../financeiro/composicao-financeira.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

interface Barra {
  nome: string;
  valor: number;
  detalhe?: string;
  titulo?: string;
}

const SEM_CATEGORIA = 'Sem categoria';

/** Amounts beside their share of the total, the largest first. */
function barras(itens: readonly Barra[], total: number): HTMLElement {
  const lista = el('ul', undefined, 'barras');
  for (const { nome, valor, detalhe, titulo } of itens.toSorted((a, b) => b.valor - a.valor)) {
    const parte = total ? percentual(valor, total) : 0;
    const item = el('li');
    const rotulo = el('span', nome);
    if (titulo) rotulo.title = titulo;
    const barra = el('div', undefined, 'barra');
    barra.style.width = `${parte > 0 ? Math.max(2, parte) : 0}%`;
    item.append(rotulo, ' ', el('b', money(valor)), ' ', el('small', pctTxt(parte)), barra);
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
export function abaResultado(lancamentos: readonly LancamentoFinanceiro[]): Node[] {
  const { linhas, total } = VestorinFinanceiroAnalise.dre(lancamentos, estado.filtrosDatas);
  if (!linhas.length) return [vazio('Sem recebimentos ou pagamentos liquidados no período.')];

  const meses = linhas.map(({ mes, totalReceitas, totalDespesas, resultado, margem }) => [
    mesTxt(mes),
    totalReceitas,
    totalDespesas,
    resultado,
    pctTxt(margem),
  ]);
  const margem = total.receitas ? percentual(centavos(total.resultado), centavos(total.receitas)) : null;
  meses.push(['Total', total.receitas, total.despesas, total.resultado, pctTxt(margem)]);

  const receitas = porCategoria(linhas, 'receitas');
  const despesas = porCategoria(linhas, 'despesas');
  const areas = porArea(lancamentos, estado.dados.processos, estado.filtrosDatas);
  const recebidoNasAreas = emReais(areas.reduce((soma, area) => soma + centavos(area.receitas), 0));
  const semCategoria = [...receitas, ...despesas].some(({ nome, valor }) => nome === SEM_CATEGORIA && valor);
  const dasCategorias = (titulo: string, itens: readonly Barra[], soma: number) =>
    soma
      ? [
          el('h3', `${titulo} · ${money(soma)}`),
          barras(
            itens.map((item) =>
              item.nome === SEM_CATEGORIA ? { ...item, titulo: 'Defina a categoria ao cadastrar o lançamento' } : item,
            ),
            soma,
          ),
        ]
      : [];

  const ladoALado = el('div', undefined, 'lado-a-lado');
  ladoALado.append(
    bloco(
      'Por categoria',
      'De onde vem a receita e para onde vai a despesa no período.',
      ...dasCategorias('Receitas', receitas, total.receitas),
      ...dasCategorias('Despesas', despesas, total.despesas),
      ...(semCategoria
        ? [el('p', 'Dica: preencha a categoria ao cadastrar os lançamentos para uma análise mais útil.', 'dica')]
        : []),
    ),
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
        : vazio('Sem lançamentos vinculados a processos no período.'),
    ),
  );
  return [
    tabelaDeValores(['Mês', 'Receitas', 'Despesas', 'Resultado', 'Margem'], meses, { total: true }),
    botoesExportar('Resultado mensal', ['Mês', 'Receitas (R$)', 'Despesas (R$)', 'Resultado (R$)', 'Margem'], meses),
    ladoALado,
    botoesExportar(
      'Composição por categoria e área',
      ['Grupo', 'Nome', 'Valor (R$)'],
      [
        ...receitas.map(({ nome, valor }) => ['Receita', nome, valor]),
        ...despesas.map(({ nome, valor }) => ['Despesa', nome, valor]),
        ...areas.map(({ area, resultado }) => ['Área', area, resultado]),
      ],
    ),
  ];
}
