import { hoje } from '../../../shared/datas.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { vencido } from '../../../shared/store/lancamentos.js';
import { mensagemDe, ordemDeTexto } from '../../../shared/texto.js';
import { type Campo, criarCampo, rotular } from '../../base/campos.js';
import { el } from '../../base/elementos.js';
import { fmtDate, mesTxt, money, parseReais, plural } from '../../base/formatos.js';
import { kpis } from '../../base/kpis.js';
import { tabelaDeValores } from '../../base/tabela-de-valores.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

const INDICES = [
  ['ipca', 'IPCA'],
  ['inpc', 'INPC'],
  ['ipcae', 'IPCA-E'],
  ['igpm', 'IGP-M'],
  ['', 'Sem correção'],
] as const;

const TAXAS = [
  ['juros', 'Juros (% ao mês)', 20, '1'],
  ['multa', 'Multa (%)', 100, '2'],
  ['honorarios', 'Honorários (%)', 100, '0'],
] as const;

/** The months that an index has told between two days; the one of the calculation isn't over yet. */
async function consultarIndice(indice: string, vencimento: string, dataCalculo: string) {
  if (!indice) return [];
  if (!vencimento || !dataCalculo) throw new Error('Informe as datas.');
  const [de, ate] = [vencimento.slice(0, 7), dataCalculo.slice(0, 7)];
  return de < ate ? vestorin.indiceEconomico(indice, de, ate) : [];
}

type Debito = ReturnType<typeof VestorinFinanceiroAnalise.atualizarDebito>;

function mostrarDebito(debito: Debito, indice: string): Node[] {
  const meses = `${indice.toUpperCase() || 'sem índice'}, ${plural(debito.mesesCorrigidos, 'mês', 'meses')}`;
  const linhas = [
    ['Valor original', debito.valorOriginal],
    [`Correção (${meses})`, debito.correcao],
    ['Juros', debito.juros],
    ['Multa', debito.multa],
    ['Honorários', debito.honorarios],
    ['Total', debito.total],
  ] as const;
  const memoria = el('details');
  memoria.append(
    el('summary', 'Índices mensais aplicados'),
    el(
      'p',
      debito.memoria.map(({ mes, percentual }) => `${mesTxt(mes)}: ${percentual.toLocaleString('pt-BR')}%`).join(' · '),
    ),
  );
  return [
    kpis([
      {
        rotulo: 'Total atualizado',
        valor: money(debito.total),
        dica: `${debito.diasAtraso} dias de atraso`,
        tom: 'positivo',
      },
    ]),
    tabelaDeValores(['Item', 'Valor'], linhas, { total: true }),
    ...(debito.memoria.length ? [memoria] : []),
    botoesExportar(
      'Memória de cálculo — atualização de débito',
      ['Item', 'Valor'],
      linhas.map(([item, valor]) => [item, money(valor)]),
    ),
  ];
}

/** Brings an overdue debt up to date, whether it is on record or not. */
export function abaDebito(lancamentos: readonly LancamentoFinanceiro[]): Node[] {
  const dia = hoje();
  const vencidas = lancamentos
    .filter((lancamento) => lancamento.tipo === 'Receita' && vencido(lancamento, dia))
    .sort((a, b) => ordemDeTexto(a.vencimento, b.vencimento));
  const grade = el('div', undefined, 'campos');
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
    const escolhida = vencidas.find(({ id }) => id === parcela.value);
    if (!escolhida) return;
    valor.value = money(escolhida.valor);
    vencimento.value = escolhida.vencimento;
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
      'Correção pelo índice oficial (Banco Central), juros simples por dia e multa sobre o valor corrigido. Sem convenção, desde a Lei 14.905/2024 os juros legais seguem a SELIC menos o IPCA: ajuste a taxa ao caso.',
      'dica',
    ),
    grade,
    calcular,
    resultado,
  );
  formulario.addEventListener('submit', async (evento) => {
    evento.preventDefault();
    calcular.disabled = true;
    resultado.replaceChildren(el('p', '◌ Calculando...'));
    const codigo = indice.value;
    const datas = { vencimento: vencimento.value, dataCalculo: dataCalculo.value };
    const [jurosMensal, multaPercentual, honorariosPercentual] = taxas.map((taxa) => taxa.valueAsNumber);
    try {
      const indices = await consultarIndice(codigo, datas.vencimento, datas.dataCalculo);
      const debito = VestorinFinanceiroAnalise.atualizarDebito({
        ...datas,
        valor: parseReais(valor.value),
        indices,
        jurosMensal,
        multaPercentual,
        honorariosPercentual,
      });
      resultado.replaceChildren(...mostrarDebito(debito, codigo));
    } catch (erro) {
      resultado.replaceChildren(el('p', mensagemDe(erro), 'faixa mau'));
    }
    calcular.disabled = false;
    if (document.activeElement === document.body) calcular.focus();
  });
  return [formulario];
}
