/*
 * Turns a list of financial entries into the figures of the portfolio: ages of what is pending,
 * indicators, a monthly statement and a ranking of clients. Each function goes through the entries
 * once, asks the shared rules whether an entry is pending, settled or overdue, and adds its amount
 * in whole cents; conversion to reais comes at the end, so fractions don't pile up. Settled money
 * is placed by the day of its settlement and filtered by the period, while pending money ignores
 * the period. The functions keep no state between calls and leave the entries unchanged.
 */
import { formatoDeData } from '../../../shared/datas.js';
import { diasEntre } from '../../../shared/dias.js';
import { centavos, emReais, percentual } from '../../../shared/dinheiro.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { carteiraProcessos, RISCOS } from '../../../shared/store/carteira-processos.js';
import {
  diaDaLiquidacao,
  ePrevisao,
  liquidado,
  noPeriodo,
  type Periodo,
  pendente,
  vencido,
} from '../../../shared/store/lancamentos.js';
import type { Processo } from '../../../shared/store/processos.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { atualizarDebito } from './debito.js';

/**
 * An undefined list becomes an empty one through the default parameters; null would not.
 */
type Lancamentos = readonly LancamentoFinanceiro[] | undefined;
type Momento = Periodo & { hoje: string };

const FAIXAS = ['A vencer', '1 a 30 dias', '31 a 60 dias', '61 a 90 dias', 'Mais de 90 dias'];
/** The most days late in each bucket but the last. */
const LIMITES = [0, 30, 60, 90];

/** What waits to be received and to be paid, by how late it is. */
function aging(lancamentos: Lancamentos = [], hoje: string) {
  // A function, not a shared list: the loop changes the buckets in place, so each side needs its
  // own objects.
  const criar = () => FAIXAS.map((faixa) => ({ faixa, quantidade: 0, valor: 0 }));
  const [receber, pagar] = [criar(), criar()];
  let semVencimento = 0;
  for (const lancamento of lancamentos) {
    if (!pendente(lancamento)) continue;
    // A forecast whose day has passed is only a forecast still.
    if (!formatoDeData(lancamento.vencimento) || (ePrevisao(lancamento) && lancamento.vencimento < hoje)) {
      // Counted whether income or expense, and its amount is added nowhere.
      semVencimento++;
      continue;
    }
    // Zero or less while the day hasn't passed, which the first limit catches.
    const atraso = diasEntre(lancamento.vencimento, hoje);
    const faixas = lancamento.tipo === 'Receita' ? receber : pagar;
    // Past 90 days findIndex gives -1, and at(-1) is the last bucket. So 30 days give index 1, "1
    // a 30 dias", 31 give index 2, and 91 "Mais de 90 dias".
    const faixa = faixas.at(LIMITES.findIndex((limite) => atraso <= limite))!;
    faixa.quantidade++;
    faixa.valor += centavos(lancamento.valor);
  }
  // Up to here valor holds cents; this must run once, after the loop.
  for (const faixa of [...receber, ...pagar]) faixa.valor = emReais(faixa.valor);
  return { receber, pagar, semVencimento };
}

/** What was settled counts in the period; what is pending, whenever it is due. */
function indicadores(lancamentos: Lancamentos = [], { hoje, ...periodo }: Momento) {
  // Amounts in cents. vencido is a part of aReceber, not an addition to it.
  const total = { recebido: 0, pago: 0, aReceber: 0, vencido: 0, aPagar: 0 };
  const recebimentos = { todos: 0, emDia: 0, atrasados: 0, diasDeAtraso: 0 };
  for (const lancamento of lancamentos) {
    const valor = centavos(lancamento.valor);
    const receita = lancamento.tipo === 'Receita';
    // Pending comes first and without a look at the period; a settled entry outside the period
    // adds to nothing.
    if (pendente(lancamento)) {
      total[receita ? 'aReceber' : 'aPagar'] += valor;
      if (receita && vencido(lancamento, hoje)) total.vencido += valor;
    } else if (liquidado(lancamento) && noPeriodo(diaDaLiquidacao(lancamento), periodo)) {
      total[receita ? 'recebido' : 'pago'] += valor;
      if (receita) contarRecebimento(lancamento, recebimentos);
    }
  }
  const { recebido, pago, aReceber, aPagar } = total;
  const { todos, emDia, atrasados, diasDeAtraso } = recebimentos;
  // Still in cents, so that the ratios below are taken from exact sums.
  const resultado = recebido - pago;
  // margem and pontualidade are null when there is nothing to divide by, while the others fall
  // back to 0. inadimplencia weighs what is overdue against overdue plus received: 40 and 300.30
  // give 11.8 %.
  return {
    receitaRealizada: emReais(recebido),
    despesaRealizada: emReais(pago),
    resultado: emReais(resultado),
    margem: recebido ? percentual(resultado, recebido) : null,
    ticketMedio: todos ? emReais(recebido / todos) : 0,
    inadimplencia: total.vencido ? percentual(total.vencido, total.vencido + recebido) : 0,
    atrasoMedioDias: atrasados ? Math.round((diasDeAtraso / atrasados) * 10) / 10 : 0,
    pontualidade: atrasados + emDia ? percentual(emDia, atrasados + emDia) : null,
    aReceber: emReais(aReceber),
    vencidoReceber: emReais(total.vencido),
    aPagar: emReais(aPagar),
    saldoProjetado: emReais(resultado + aReceber - aPagar),
  };
}

function contarRecebimento(
  { vencimento, dataLiquidacao }: LancamentoFinanceiro,
  recebimentos: { todos: number; emDia: number; atrasados: number; diasDeAtraso: number },
): void {
  recebimentos.todos++;
  if (!formatoDeData(vencimento) || !formatoDeData(dataLiquidacao)) return;
  const atraso = diasEntre(vencimento, dataLiquidacao);
  // Paying early counts as on time, and the days gained don't make up for another's delay.
  if (atraso > 0) {
    recebimentos.atrasados++;
    recebimentos.diasDeAtraso += atraso;
  } else recebimentos.emDia++;
}

/** Amounts by name, in the order in which the names first came. */
type Somas = Map<string, number>;
/**
 * A Map takes any name as a key, even "__proto__", and keeps the order of arrival.
 */
const somar = (somas: Somas, nome: string, valor: number) => somas.set(nome, (somas.get(nome) ?? 0) + valor);
const totalDe = (somas: Somas): number => [...somas.values()].reduce((total, valor) => total + valor, 0);
/**
 * Object.fromEntries defines each name as an own property, so "__proto__" survives here as well,
 * where a plain assignment would set the prototype.
 */
const porNome = (somas: Somas): Readonly<Record<string, number>> =>
  Object.fromEntries([...somas].map(([nome, valor]) => [nome, emReais(valor)]));

/** What came in and went out month by month, by category: the statement of an office that counts money when it moves. */
function dre(lancamentos: Lancamentos = [], periodo: Periodo = {}) {
  const meses = new Map<string, { receitas: Somas; despesas: Somas }>();
  for (const lancamento of lancamentos) {
    const data = diaDaLiquidacao(lancamento);
    // An entry without a usable day never reaches the slice that makes its month.
    if (!liquidado(lancamento) || !noPeriodo(data, periodo)) continue;
    const mes = data.slice(0, 7);
    const doMes = meses.get(mes) ?? { receitas: new Map(), despesas: new Map() };
    meses.set(mes, doMes);
    // An empty category counts as missing. Names are cut at 80 characters, so longer ones that
    // begin alike are added together.
    const categoria = (lancamento.categoria || 'Sem categoria').slice(0, 80);
    somar(doMes[lancamento.tipo === 'Receita' ? 'receitas' : 'despesas'], categoria, centavos(lancamento.valor));
  }
  const total = { receitas: 0, despesas: 0 };
  // Months written as year and month sort correctly as text. Months without movement get no row.
  const linhas = [...meses]
    .sort(([a], [b]) => ordemDeTexto(a, b))
    .map(([mes, doMes]) => {
      const receitas = totalDe(doMes.receitas);
      const despesas = totalDe(doMes.despesas);
      // The grand total grows while the rows are built, in cents, so it must not be read before
      // this map has run.
      total.receitas += receitas;
      total.despesas += despesas;
      return {
        mes,
        receitas: porNome(doMes.receitas),
        despesas: porNome(doMes.despesas),
        totalReceitas: emReais(receitas),
        totalDespesas: emReais(despesas),
        resultado: emReais(receitas - despesas),
        margem: receitas ? percentual(receitas - despesas, receitas) : null,
      };
    });
  // The union over the months: a category may be missing from a row's record, so whoever reads a
  // row by these names has to expect undefined.
  const categorias = (tipo: 'receitas' | 'despesas'): string[] =>
    [...new Set(linhas.flatMap((linha) => Object.keys(linha[tipo])))].sort();
  return {
    categoriasReceita: categorias('receitas'),
    categoriasDespesa: categorias('despesas'),
    linhas,
    total: {
      receitas: emReais(total.receitas),
      despesas: emReais(total.despesas),
      resultado: emReais(total.receitas - total.despesas),
    },
  };
}

const SEM_CLIENTE = 'Administrativo / sem cliente';

/** What each client brings and owes. Those of class A bring the first 80 % of what was received, those of B the next 15 %. */
function porCliente(lancamentos: Lancamentos = [], processos: readonly Processo[] = [], { hoje, ...periodo }: Momento) {
  // Looked up once for each entry, so a Map spares a search through the lawsuits each time.
  const doId = new Map(processos.map((processo) => [processo.id, processo]));
  const clientes = new Map<
    string,
    { cliente: string; processos: Set<string>; recebido: number; despesas: number; aReceber: number; vencido: number }
  >();
  for (const lancamento of lancamentos) {
    // Left out before anything is created, so a client whose entries were all cancelled gets no
    // row.
    if (lancamento.situacao === 'Cancelado') continue;
    // Undefined for an entry without a lawsuit or with one that isn't in the list; both go to the
    // office's row.
    const processo = doId.get(lancamento.processoId);
    const nome = processo?.cliente || SEM_CLIENTE;
    // The link decides, so namesakes stay apart; without a link the name has to serve. The name
    // shown is that of the first entry met.
    const chave = processo?.clienteId || nome;
    const cliente = clientes.get(chave) ?? {
      cliente: nome,
      processos: new Set(),
      recebido: 0,
      despesas: 0,
      aReceber: 0,
      vencido: 0,
    };
    clientes.set(chave, cliente);
    // A set, because a lawsuit with several entries counts once. Lawsuits without entries aren't
    // counted.
    if (processo) cliente.processos.add(processo.id);
    const valor = centavos(lancamento.valor);
    const receita = lancamento.tipo === 'Receita';
    if (liquidado(lancamento) && noPeriodo(diaDaLiquidacao(lancamento), periodo)) {
      cliente[receita ? 'recebido' : 'despesas'] += valor;
    } else if (receita && pendente(lancamento)) {
      cliente.aReceber += valor;
      if (vencido(lancamento, hoje)) cliente.vencido += valor;
    }
  }
  // The classes below depend on this order, from the largest payer down. Equal amounts keep the
  // order of arrival.
  const linhas = [...clientes.values()].sort((a, b) => b.recebido - a.recebido);
  const total = linhas.reduce((soma, { recebido }) => soma + recebido, 0);
  let antes = 0;
  return linhas.map(({ recebido, despesas, ...cliente }) => {
    // The share received before this client, not including it: the one who crosses the 80 % is
    // still A. If nothing was received this is NaN, but then the test for zero has already given
    // C.
    const parte = antes / total;
    antes += recebido;
    return {
      cliente: cliente.cliente,
      processos: cliente.processos.size,
      recebido: emReais(recebido),
      despesas: emReais(despesas),
      resultado: emReais(recebido - despesas),
      aReceber: emReais(cliente.aReceber),
      vencido: emReais(cliente.vencido),
      participacao: total ? percentual(recebido, total) : 0,
      curva: !recebido || parte >= 0.95 ? 'C' : parte < 0.8 ? 'A' : 'B',
    };
  });
}

/**
 * The one export, through which pages and tests reach these functions.
 */
export const VestorinFinanceiroAnalise = Object.freeze({
  FAIXAS,
  RISCOS,
  aging,
  indicadores,
  dre,
  porCliente,
  carteiraProcessos,
  atualizarDebito,
});
