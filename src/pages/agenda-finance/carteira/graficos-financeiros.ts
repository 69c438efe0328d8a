import { dataReal } from '../../../shared/datas.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import { dataFinanceiro, liquidado, noPeriodo, type Periodo, pendente } from '../../../shared/store/lancamentos.js';
import { comValor } from './previsoes-financeiras.js';

const TIPOS = ['colunas', 'linhas', 'area', 'pizza'] as const;
export type TipoDeGrafico = (typeof TIPOS)[number];

interface Opcoes extends Periodo {
  /** What is due, in place of what was received and paid. */
  futuro?: boolean;
  /** The months shown where no period says it. */
  quantidade?: number;
  agora?: Date;
}

export interface ModeloGrafico {
  /** A month (YYYY-MM) or a year each. */
  labels: { id: string; rotulo: string; receitas: number; despesas: number }[];
  totais: { receitas: number; despesas: number };
  modo: 'previsto' | 'realizado';
  anual: boolean;
  /** All entries of the kind, also those outside the months shown. */
  quantidadeRegistros: number;
  semDados: boolean;
}

/** More than three years of months are shown year by year. */
const MAX_MESES = 36;
/** A period longer than two centuries is a typing error. */
const MAX_INTERVALO = 2400;

/** Months are counted from the year 0, so that they can be added and compared. */
const mesDe = (data: string): number => Number(data.slice(0, 4)) * 12 + Number(data.slice(5, 7)) - 1;
const anoDe = (mes: number): string => String(Math.floor(mes / 12)).padStart(4, '0');
const idDoMes = (mes: number): string => `${anoDe(mes)}-${String((mes % 12) + 1).padStart(2, '0')}`;

const NOME_DO_MES = new Intl.DateTimeFormat('pt-BR', { month: 'short', year: '2-digit', timeZone: 'UTC' });

/** The first and the last month of the chart, given those in which there is something. */
function intervalo(meses: readonly number[], opcoes: Opcoes): [de: number, ate: number] {
  const { futuro, inicio, fim, agora = new Date() } = opcoes;
  const quantidade = Math.max(1, opcoes.quantidade || 6);
  const atual = agora.getFullYear() * 12 + agora.getMonth();
  if (inicio || fim) {
    const de = inicio ? mesDe(inicio) : meses.reduce((a, b) => Math.min(a, b), mesDe(fim!));
    const ate = fim ? mesDe(fim) : meses.reduce((a, b) => Math.max(a, b), mesDe(inicio!));
    if (de <= ate && ate - de < MAX_INTERVALO) return [de, ate];
  } else if (futuro && meses.length) {
    return [atual, meses.reduce((a, b) => Math.max(a, b), atual + quantidade - 1)];
  }
  const passo = Math.min(quantidade, MAX_MESES) - 1;
  return futuro ? [atual, atual + passo] : [atual - passo, atual];
}

/** Income and expenses side by side, month by month or, over long periods, year by year. */
function extrair(lancamentos: readonly LancamentoFinanceiro[], opcoes: Opcoes = {}): ModeloGrafico {
  const { futuro = false } = opcoes;
  const escolhidos = lancamentos.filter((lancamento) => {
    if (!comValor(lancamento) || !(futuro ? pendente(lancamento) : liquidado(lancamento))) return false;
    const data = dataFinanceiro(lancamento);
    return dataReal(data) && noPeriodo(data, opcoes);
  });
  const meses = escolhidos.map((lancamento) => mesDe(dataFinanceiro(lancamento)));
  const [de, ate] = intervalo(meses, opcoes);
  const anual = ate - de >= MAX_MESES;
  const lugarDe = (mes: number): number => (anual ? Math.floor(mes / 12) - Math.floor(de / 12) : mes - de);
  const labels = Array.from({ length: lugarDe(ate) + 1 }, (_, indice) => {
    const id = anual ? anoDe(de + indice * 12) : idDoMes(de + indice);
    return { id, rotulo: anual ? id : NOME_DO_MES.format(new Date(`${id}-01`)), receitas: 0, despesas: 0 };
  });
  const totais = { receitas: 0, despesas: 0 };
  for (const [indice, { tipo, valor }] of escolhidos.entries()) {
    const label = labels[lugarDe(meses[indice]!)];
    if (!label) continue;
    const serie = tipo === 'Receita' ? 'receitas' : 'despesas';
    label[serie] += Number(valor);
    totais[serie] += Number(valor);
  }
  return {
    labels,
    totais,
    modo: futuro ? 'previsto' : 'realizado',
    anual,
    quantidadeRegistros: escolhidos.length,
    semDados: !totais.receitas && !totais.despesas,
  };
}

/** The top of an axis that holds this value: 1, 2, 2.5 or 5 times a power of ten. */
function niceMax(valor: number): number {
  if (!(valor > 0)) return 1;
  const grandeza = 10 ** Math.floor(Math.log10(valor));
  return grandeza * ([1, 2, 2.5, 5].find((passo) => valor / grandeza <= passo) ?? 10);
}

const GRANDEZAS = [
  [1_000_000, ' mi'],
  [1000, ' mil'],
] as const;

/** An amount in the few characters that stand beside an axis. */
function tick(valor: number): string {
  const [divisor, nome] = GRANDEZAS.find(([grandeza]) => Math.abs(valor) >= grandeza) ?? [1, ''];
  const casas = { maximumFractionDigits: divisor > 1 ? 1 : 0 };
  return `R$ ${(valor / divisor).toLocaleString('pt-BR', casas)}${nome}`;
}

export const VestorinGraficos = Object.freeze({ TIPOS, extrair, niceMax, tick });
