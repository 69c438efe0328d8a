/*
 * Draws income and expenses by month as SVG: columns, lines, filled areas or a ring. graficoMeses
 * gets the monthly model from extrair, makes two series of it and picks the drawing by the type
 * kept in the panel's state. For the types with axes, criarEixos works out one scale that grid,
 * shapes and amounts share, which keeps them aligned although the amounts stand in an SVG of their
 * own. The ring needs no scale and is built from the totals alone.
 */
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { el, vazio } from '../../base/elementos.js';
import { money, pctTxt } from '../../base/formatos.js';
import { estado, periodoDaPagina } from '../../panel/estado.js';
import { type ModeloGrafico, type TipoDeGrafico, VestorinGraficos } from './graficos-financeiros.js';

const { extrair, niceMax, tick, TIPOS } = VestorinGraficos;

/** Income and expenses have a colour each, wherever they are drawn. */
interface Serie {
  /**
   * Serves both as the field read from each month and as the CSS class that gives the colour.
   */
  chave: 'receitas' | 'despesas';
  nome: string;
  total: number;
}

type Atributos = Readonly<Record<string, string | number>>;

/**
 * SVG elements work only when created in their namespace; createElement would make unknown HTML
 * tags. Strings among the children become text nodes, so names and amounts are never read as
 * markup.
 */
function svg(tag: string, atributos: Atributos, ...filhos: readonly (Node | string)[]): SVGElement {
  const novo = document.createElementNS('http://www.w3.org/2000/svg', tag);
  for (const [nome, valor] of Object.entries(atributos)) novo.setAttribute(nome, String(valor));
  novo.append(...filhos);
  return novo;
}

/** What is said of a shape while the mouse rests on it. */
const dica = (texto: string): SVGElement => svg('title', {}, texto);

const ALTURA = 318;
const MARGEM = { esquerda: 10, direita: 25, topo: 20, base: 54 };
/** Room for the amounts beside the axis, which stay in sight while the months are moved. */
const EIXO = 84;
/**
 * The height of zero, 264; y grows downwards in SVG, so larger amounts have smaller values.
 */
const BASE = ALTURA - MARGEM.base;
/**
 * The 244 units between zero and the top of the scale.
 */
const CAMPO = BASE - MARGEM.topo;

interface Eixos {
  modelo: ModeloGrafico;
  series: readonly Serie[];
  largura: number;
  /** How wide a bucket is, and where on the canvas its middle and an amount lie. */
  passo: number;
  x(indice: number): number;
  y(valor: number): number;
}

function criarEixos(modelo: ModeloGrafico, series: readonly Serie[]): Eixos & { topo: number } {
  const { labels } = modelo;
  // Up to seven months fill the 636 that remain beside the axis; from eight on, each adds 87 and
  // the drawing has to be scrolled.
  const largura = Math.max(720 - EIXO, labels.length * 87);
  const passo = (largura - MARGEM.esquerda - MARGEM.direita) / labels.length;
  // One top for both series, so that their heights can be compared.
  const topo = niceMax(Math.max(...labels.flatMap(({ receitas, despesas }) => [receitas, despesas])));
  return {
    modelo,
    series,
    largura,
    passo,
    topo,
    // The half puts the point in the middle of its bucket: with six months a bucket is about 100
    // wide and the first middle lies near 60.
    x: (indice) => MARGEM.esquerda + (indice + 0.5) * passo,
    // Zero lands on 264 and the top of the scale on 20.
    y: (valor) => BASE - (valor / topo) * CAMPO,
  };
}

/**
 * Shared by the grid and the amounts, so each line has its number.
 */
const PARTES_DO_EIXO = [0, 0.25, 0.5, 0.75, 1];

/**
 * The line of zero is solid, the others are dashed.
 */
const grade = ({ topo, largura, y }: ReturnType<typeof criarEixos>): SVGElement[] =>
  PARTES_DO_EIXO.map((parte) =>
    svg('line', {
      class: 'grade',
      x1: 0,
      x2: largura - MARGEM.direita,
      y1: y(topo * parte),
      y2: y(topo * parte),
      'stroke-dasharray': parte ? '3 5' : 'none',
    }),
  );

/**
 * Same height and same y as the drawing beside it, without a viewBox, so that the numbers meet
 * their lines. The 4 added lowers the text to centre it on the line.
 */
const valoresDoEixo = ({ topo, y }: ReturnType<typeof criarEixos>): SVGElement =>
  svg(
    'svg',
    { width: EIXO, height: ALTURA, 'aria-hidden': 'true' },
    ...PARTES_DO_EIXO.map((parte) =>
      svg('text', { x: EIXO - 10, y: y(topo * parte) + 4, 'text-anchor': 'end' }, tick(topo * parte)),
    ),
  );

const dicaDoPonto = ({ rotulo, ...valores }: ModeloGrafico['labels'][number], { chave, nome }: Serie): SVGElement =>
  dica(`${rotulo} — ${nome}: ${money(valores[chave])}`);

function colunas({ modelo, series, passo, x, y }: Eixos): SVGElement[] {
  // At most 23 wide; with twelve months a bucket is about 84 and a column about 22.
  const largura = Math.min(23, passo * 0.26);
  return modelo.labels.flatMap((label, indice) =>
    series.map((serie, lado) => {
      // The first series ends 2 left of the middle and the second begins 2 right of it. A zero
      // gives a height of 0, and the corner radius never exceeds half the height.
      const topo = y(label[serie.chave]);
      return svg(
        'rect',
        {
          class: serie.chave,
          x: x(indice) + (lado ? 2 : -2 - largura),
          y: topo,
          width: largura,
          height: BASE - topo,
          rx: Math.min(5, (BASE - topo) / 2),
        },
        dicaDoPonto(label, serie),
      );
    }),
  );
}

function linhas(eixos: Eixos, preenchidas: boolean): SVGElement[] {
  const { modelo, series, x, y } = eixos;
  return series.flatMap((serie) => {
    // Kept as text with two decimals, used alike by the line and by its marks.
    const pontos = modelo.labels.map((label, indice) => [x(indice).toFixed(2), y(label[serie.chave]).toFixed(2)]);
    const traco = `M${pontos.map((ponto) => ponto.join(' ')).join('L')}`;
    // A function because a node has one parent: the same title appended to the line would vanish
    // from the area.
    const soma = () => dica(`${serie.nome} — soma ${money(serie.total)}`);
    // Follows the line, drops to the base, runs back to the first x and closes. It is placed
    // before the line and the marks, which are thus painted over it.
    const area = svg('path', { class: `${serie.chave} sombra`, d: `${traco}V${BASE}H${pontos[0]![0]}Z` }, soma());
    return [
      ...(preenchidas ? [area] : []),
      svg('path', { class: `${serie.chave} traco`, d: traco }, soma()),
      ...modelo.labels.map((label, indice) =>
        svg(
          'circle',
          { class: `${serie.chave} marca`, cx: pontos[indice]![0]!, cy: pontos[indice]![1]!, r: 4 },
          dicaDoPonto(label, serie),
        ),
      ),
    ];
  });
}

/**
 * The order of the children is the order of painting: the grid lies behind the shapes.
 */
function comEixos(tipo: TipoDeGrafico, eixos: ReturnType<typeof criarEixos>): SVGElement {
  const { modelo, largura, x } = eixos;
  return svg(
    'svg',
    {
      width: largura,
      height: ALTURA,
      viewBox: `0 0 ${largura} ${ALTURA}`,
      'aria-label': `Gráfico ${tipo} de ${modelo.modo} por mês: receitas e despesas separadas`,
    },
    ...grade(eixos),
    ...(tipo === 'colunas' ? colunas(eixos) : linhas(eixos, tipo === 'area')),
    ...modelo.labels.map(({ rotulo }, indice) =>
      svg('text', { x: x(indice), y: BASE + 27, 'text-anchor': 'middle' }, rotulo),
    ),
  );
}

const ANEL = { cx: 250, cy: 139, r: 98 };
/**
 * The circumference, about 616, in which the lengths of the arcs are measured.
 */
const VOLTA = 2 * Math.PI * ANEL.r;

function anel({ modo }: ModeloGrafico, series: readonly Serie[]): SVGElement {
  // The shares divide by this total; graficoMeses returns before the ring when the model is marked
  // semDados.
  const total = series.reduce((soma, serie) => soma + serie.total, 0);
  let antes = 0;
  const arcos = series.map((serie) => {
    const parte = serie.total / total;
    // Each arc is a full circle with a single dash, followed by a gap as long as the circumference
    // so that it doesn't repeat. The negative offset moves its start past the arcs before it, and
    // the rotation puts the beginning at the top. With 300 and 100, the first dash is 0.75 × 616 =
    // 462 and the second starts there.
    const arco = svg(
      'circle',
      {
        ...ANEL,
        class: `${serie.chave} arco`,
        'stroke-dasharray': `${parte * VOLTA} ${VOLTA}`,
        'stroke-dashoffset': -antes * VOLTA,
        transform: `rotate(-90 ${ANEL.cx} ${ANEL.cy})`,
      },
      dica(`${serie.nome}: ${money(serie.total)} (${pctTxt(parte * 100)})`),
    );
    antes += parte;
    return arco;
  });
  // A series with zero gets no arc but keeps its line here, 52 below the one before.
  const legenda = series.flatMap(({ chave, nome, total: valor }, indice) => {
    const y = 112 + indice * 52;
    return [
      svg('rect', { class: chave, x: 420, y: y - 11, width: 13, height: 13, rx: 3 }),
      svg('text', { x: 443, y }, nome),
      svg('text', { class: 'valor', x: 443, y: y + 20 }, `${money(valor)} · ${pctTxt((valor / total) * 100)}`),
    ];
  });
  return svg(
    'svg',
    {
      width: 720,
      height: 290,
      viewBox: '0 0 720 290',
      'aria-label': `Composição ${modo}: ${series.map((serie) => `${serie.nome} ${money(serie.total)}`).join(', ')}`,
    },
    svg('circle', { ...ANEL, class: 'arco fundo' }),
    ...arcos.filter((_arco, indice) => series[indice]!.total > 0),
    svg('text', { x: ANEL.cx, y: ANEL.cy - 8, 'text-anchor': 'middle' }, 'Total'),
    svg('text', { class: 'valor', x: ANEL.cx, y: ANEL.cy + 14, 'text-anchor': 'middle' }, money(total)),
    ...legenda,
  );
}

/**
 * Used twice: with totals above the drawing, and without them below it as the key to the colours.
 */
function nomes(series: readonly Serie[], comTotais: boolean): HTMLElement {
  const linha = el('p', undefined, 'series');
  for (const { chave, nome, total } of series) {
    const item = el('span');
    item.append(el('span', `● ${nome}`, chave));
    if (comTotais) item.append(' ', el('b', money(total)));
    linha.append(item);
  }
  return linha;
}

/** Income and expenses side by side: what was received and paid, or what is due. */
export function graficoMeses(
  lancamentos: readonly LancamentoFinanceiro[],
  { quantidade = 6, futuro = false, semTotais = false, periodo = periodoDaPagina() } = {},
): HTMLElement {
  const modelo = extrair(lancamentos, { futuro, quantidade, ...periodo });
  const series: readonly Serie[] = [
    { chave: 'receitas', nome: futuro ? 'A receber' : 'Recebido', total: modelo.totais.receitas },
    { chave: 'despesas', nome: futuro ? 'A pagar' : 'Pago', total: modelo.totais.despesas },
  ];
  const quadro = el('div', undefined, 'grafico');
  if (!semTotais) quadro.append(nomes(series, true));
  // The totals are already in place, so an empty period still shows them above the message.
  if (modelo.semDados) {
    quadro.append(vazio(futuro ? 'Nada vence neste período.' : 'Nada recebido nem pago neste período.'));
    return quadro;
  }
  // A stored value that isn't a known type falls back to columns.
  const tipo = TIPOS.find((outro) => outro === estado.graficoV5) ?? 'colunas';
  // Left undefined for the ring, which decides below both the drawing and whether there is an
  // axis.
  const eixos = tipo === 'pizza' ? undefined : criarEixos(modelo, series);
  const desenho = eixos ? comEixos(tipo, eixos) : anel(modelo, series);
  desenho.setAttribute('role', 'img');
  // What has passed begins at its end: the latest months are those that count.
  const rolo = el('div', undefined, futuro ? 'rolo' : 'rolo do-fim');
  // Many months don't fit: the keyboard has to be able to move them.
  rolo.tabIndex = 0;
  rolo.role = 'group';
  rolo.ariaLabel = 'Gráfico';
  rolo.append(desenho);
  const figura = el('div', undefined, 'desenho');
  // The amounts stay outside the scrolling box, to its left.
  figura.append(...(eixos ? [valoresDoEixo(eixos)] : []), rolo);
  quadro.append(figura, nomes(series, false));
  return quadro;
}
