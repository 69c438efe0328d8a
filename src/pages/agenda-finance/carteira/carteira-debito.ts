/*
 * Offers a form that brings an overdue amount up to date with a monthly index, interest, fine and
 * fees, and shows the account under it. Submitting reads the fields at once, asks for the index
 * months, hands everything to atualizarDebito and turns its answer into lines that serve both the
 * table and the export. The paragraph put up while waiting is also the ticket for the answer: a
 * changed field removes it, and a result that comes later has nowhere to go. Failures along the
 * way end as a sentence in that same place.
 */
import { hoje } from '../../../shared/datas.js';
import { taxaTxt } from '../../../shared/escrita.js';
import { vencido } from '../../../shared/store/lancamentos.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { type Campo, criarCampo, rotular } from '../../base/campos.js';
import { el } from '../../base/elementos.js';
import { fmtDate, mesTxt, money, parseReais, plural } from '../../base/formatos.js';
import { kpis } from '../../base/kpis.js';
import { emPalavras } from '../../base/mensagens.js';
import { tabelaDeValores } from '../../base/tabela-de-valores.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import type { Carteira } from './escopo-da-carteira.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

/**
 * Code and label of each index. The empty code stands for no correction: it is falsy, so
 * consultarIndice asks for nothing and mostrarDebito finds no name for it.
 */
const INDICES = [
  ['ipca', 'IPCA'],
  ['inpc', 'INPC'],
  ['ipcae', 'IPCA-E'],
  ['igpm', 'IGP-M'],
  ['', 'Sem correção'],
] as const;

/**
 * Key, label, highest value and starting value. The order counts: the submit handler takes the
 * three numbers by position as juros, multa and honorarios, so a swap here would swap the rates
 * unseen.
 */
const TAXAS = [
  ['juros', 'Juros (% ao mês)', 20, '1'],
  ['multa', 'Multa (%)', 100, '0'],
  ['honorarios', 'Honorários (%)', 100, '0'],
] as const;

type Debito = ReturnType<typeof VestorinFinanceiroAnalise.atualizarDebito>;

/** The months that an index has told between two days; nothing when none was chosen. */
async function consultarIndice(indice: string, vencimento: string, dataCalculo: string) {
  // Undefined says that no index was chosen; the empty list further down says that one was, but
  // with no month to apply.
  if (!indice) return undefined;
  if (!vencimento || !dataCalculo) throw new Error('Informe as datas.');
  // Year and month compare rightly as text. From 2024-03-15 to 2024-06-10 the request goes out
  // with 2024-03 and 2024-06; two days in the same month, or a calculation day in an earlier one,
  // ask for nothing.
  const [de, ate] = [vencimento.slice(0, 7), dataCalculo.slice(0, 7)];
  return de < ate ? vestorin.indiceEconomico(indice, de, ate) : [];
}

/** What the figures are made from. */
interface Calculo {
  indice: string;
  vencimento: string;
  dataCalculo: string;
  taxas: Readonly<Record<(typeof TAXAS)[number][0], number>>;
}

/**
 * Empty when no month lacks its index, and mostrarDebito counts on that to leave the notice out of
 * both the page and the export.
 */
const avisoDeFalta = ({ semIndice }: Debito): string =>
  semIndice.length ? `Índice de ${semIndice.map(mesTxt).join(', ')} ainda não publicado: não aplicado.` : '';

/** Each line of the account: on the screen, and with all that it takes to check it, in the file. */
function linhasDe(debito: Debito, nome: string, { taxas }: Calculo) {
  const { meses, dias } = debito.atraso;
  const mantido = debito.fatorCorrecao < 1 ? '; negativa: mantido o valor original' : '';
  // A zero part drops out: 2 months and 0 days read "2 meses", and with neither the label keeps
  // the rate alone.
  const tempo = [meses && plural(meses, 'mês', 'meses'), dias && plural(dias, 'dia', 'dias')].filter(Boolean);
  return [
    ['Valor original', debito.valorOriginal],
    [
      `Correção (${nome || 'sem índice'}, ${plural(debito.mesesCorrigidos, 'mês', 'meses')}${mantido})`,
      debito.correcao,
    ],
    [
      `Juros simples (${[`${taxaTxt(taxas.juros)} ao mês`, tempo.join(' e ')].filter(Boolean).join(', ')})`,
      debito.juros,
    ],
    [`Multa (${taxaTxt(taxas.multa)} do valor corrigido)`, debito.multa],
    [`Honorários (${taxaTxt(taxas.honorarios)} do valor corrigido com juros)`, debito.honorarios],
    ['Total', debito.total],
  ] as const;
}

function mostrarDebito(debito: Debito, calculo: Calculo): Node[] {
  // Without the first test the empty code would match "Sem correção"; as it is, nome stays empty
  // and the label reads "sem índice".
  const nome = INDICES.find(([codigo]) => codigo && codigo === calculo.indice)?.[1] ?? '';
  const linhas = linhasDe(debito, nome, calculo);
  const falta = avisoDeFalta(debito);
  const memoria = el('details');
  memoria.append(
    el('summary', 'Índices mensais aplicados'),
    el('p', debito.memoria.map(({ mes, percentual }) => `${mesTxt(mes)}: ${taxaTxt(percentual)}`).join(' · ')),
  );
  // The original amount is split off so that the export can put the month-by-month percentages
  // between it and the correction they explain.
  const [original, ...demais] = linhas.map(([item, valor]) => [item, { reais: valor }] as const);
  return [
    kpis([
      {
        rotulo: 'Total atualizado',
        valor: money(debito.total),
        dica: `${plural(debito.diasAtraso, 'dia', 'dias')} de atraso`,
        tom: 'positivo',
      },
    ]),
    ...(falta ? [el('p', falta, 'faixa')] : []),
    tabelaDeValores(['Item', 'Valor'], linhas, { total: true }),
    ...(debito.memoria.length ? [memoria] : []),
    botoesExportar({
      titulo: 'Memória de cálculo — atualização de débito',
      situacao: `Vencimento em ${fmtDate(calculo.vencimento)}, atualizado até ${fmtDate(calculo.dataCalculo)}`,
      cabecalhos: ['Item', 'Valor'],
      linhas: [
        original!,
        ...debito.memoria.map(
          ({ mes, percentual }) => [`${nome} de ${mesTxt(mes)}`, { porcento: percentual }] as const,
        ),
        ...demais,
        ...(falta ? [[falta, '']] : []),
      ],
    }),
  ];
}

/** Brings an overdue debt up to date, whether it is on record or not. */
export function abaDebito({ lancamentos }: Carteira): Node[] {
  const dia = hoje();
  // Filtering makes a new array, so the sort by due date leaves the shared list in its own order.
  const vencidas = lancamentos
    .filter((lancamento) => lancamento.tipo === 'Receita' && vencido(lancamento, dia))
    .sort((a, b) => ordemDeTexto(a.vencimento, b.vencimento));
  const grade = el('div', undefined, 'campos');
  // Each call also places the field in the grid, so the order of the calls below is the order on
  // the page.
  function campo(dados: Campo, valor?: unknown): HTMLInputElement {
    const { controle, caixa } = criarCampo(dados, valor);
    grade.append(caixa);
    return controle as HTMLInputElement;
  }
  const parcela = campo({
    chave: 'parcela',
    rotulo: 'Usar parcela vencida',
    colunas: 12,
    opcoes: () => [
      ['', 'Informar manualmente'],
      ...vencidas.map(({ id, descricao, vencimento, valor: quanto }) => {
        const rotulo = [descricao, fmtDate(vencimento), money(quanto)].join(' · ');
        return [id, rotulo] as const;
      }),
    ],
  });
  const valor = campo({ chave: 'valor', rotulo: 'Valor original (R$)', tipo: 'moeda', colunas: 4 });
  const vencimento = campo({ chave: 'vencimento', rotulo: 'Vencimento', tipo: 'date', colunas: 4 });
  const dataCalculo = campo({ chave: 'dataCalculo', rotulo: 'Calcular até', tipo: 'date', colunas: 4 }, dia);
  const indice = campo({ chave: 'indice', rotulo: 'Índice', colunas: 3, opcoes: () => INDICES }, 'ipca');
  const taxas = TAXAS.map(([chave, rotulo, maxima, inicial]) => {
    const taxa = el('input');
    Object.assign(taxa, { type: 'number', min: '0', max: String(maxima), step: '0.01', value: inicial });
    grade.append(rotular(rotulo, chave, taxa, 3));
    return taxa;
  });
  parcela.addEventListener('change', () => {
    // What came with one goes with it: a search may have passed over somebody else's.
    const escolhida = vencidas.find(({ id }) => id === parcela.value);
    // Goes in as formatted text, since submitting reads the field back through parseReais.
    valor.value = escolhida ? money(escolhida.valor) : '';
    vencimento.value = escolhida?.vencimento ?? '';
  });

  const calcular = el('button', 'Calcular', 'btn primary');
  const resultado = el('div', undefined, 'area');
  resultado.ariaLive = 'polite';
  const formulario = el('form');
  formulario.id = 'debito';
  // The calculation has a sentence of its own for what can't be.
  formulario.noValidate = true;
  formulario.append(
    el(
      'p',
      'Use os juros e a multa do contrato. Sem previsão nele, não há multa, e desde 30/08/2024 a correção é pelo IPCA (CC, art. 389) e os juros, pela taxa legal do Banco Central (CC, art. 406). Para o período anterior, confira o índice e a taxa.',
      'dica',
    ),
    grade,
    calcular,
    resultado,
  );
  // An amount above and another below it would be taken for one account.
  grade.addEventListener('input', () => resultado.replaceChildren());
  formulario.addEventListener('submit', async (evento) => {
    evento.preventDefault();
    calcular.disabled = true;
    // It goes as soon as a field is changed: what is answered after that belongs to other figures, and isn't shown.
    const espera = el('p', 'Calculando…');
    resultado.replaceChildren(espera);
    // Read before the wait, so that the account and its captions describe the figures that were
    // sent, whatever is typed meanwhile.
    const datas = { vencimento: vencimento.value, dataCalculo: dataCalculo.value };
    const [juros, multa, honorarios] = taxas.map((taxa) => taxa.valueAsNumber) as [number, number, number];
    const calculo = { ...datas, indice: indice.value, taxas: { juros, multa, honorarios } };
    try {
      // A year of two digits would bring the interest of two thousand.
      if (![vencimento, dataCalculo].every(({ validity }) => validity.valid)) throw new Error('Confira as datas.');
      const debito = VestorinFinanceiroAnalise.atualizarDebito({
        ...datas,
        valor: parseReais(valor.value),
        indices: await consultarIndice(calculo.indice, datas.vencimento, datas.dataCalculo),
        jurosMensal: juros,
        multaPercentual: multa,
        honorariosPercentual: honorarios,
      });
      // Replacing a paragraph that has already been taken off the page does nothing, which is how
      // a late answer is dropped.
      espera.replaceWith(...mostrarDebito(debito, calculo));
    } catch (erro) {
      espera.replaceWith(el('p', emPalavras(erro), 'faixa mau'));
    }
    calcular.disabled = false;
    // Disabling the button can cost it the focus; it is given back only if nothing else has taken
    // it.
    if (document.activeElement === document.body) calcular.focus();
  });
  return [formulario];
}
