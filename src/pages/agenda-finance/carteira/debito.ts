import { formatoDeData } from '../../../shared/datas.js';
import { diasEntre } from '../../../shared/dias.js';
import { centavos, emReais } from '../../../shared/dinheiro.js';
import type { VariacaoMensal } from '../../../shared/research/fontes.js';
import { mesesDepois } from '../../../shared/store/parcelas.js';
import { ordemDeTexto } from '../../../shared/texto.js';

interface Debito {
  valor: number;
  vencimento: string;
  dataCalculo: string;
  /** The changes of the index month by month; without them the amount isn't corrected. */
  indices?: readonly VariacaoMensal[];
  jurosMensal?: number;
  multaPercentual?: number;
  honorariosPercentual?: number;
}

function exigirTaxa(nome: string, taxa: number, maxima: number): void {
  if (!(taxa >= 0 && taxa <= maxima)) throw new Error(`Confira ${nome}: de 0 a ${maxima}%.`);
}

/** Whole months and the days beyond them: "1 % ao mês" makes 12 % in a year, however many days that has. */
function tempoEntre(de: string, ate: string): { meses: number; dias: number } {
  let meses = 0;
  while (mesesDepois(de, meses + 1) <= ate) meses++;
  return { meses, dias: diasEntre(mesesDepois(de, meses), ate) };
}

/** The months in which the index counts: that of the due date does, that of the calculation isn't over yet. */
function mesesDeCorrecao(vencimento: string, dataCalculo: string): string[] {
  const meses: string[] = [];
  const primeiro = `${vencimento.slice(0, 7)}-01`;
  for (let mes = primeiro; mes.slice(0, 7) < dataCalculo.slice(0, 7); mes = mesesDepois(primeiro, meses.length)) {
    meses.push(mes.slice(0, 7));
  }
  return meses;
}

/**
 * An overdue debt on a later day: corrected by an index, with simple interest on what was corrected and a fine. The
 * lawyer's fees are taken on the debt, not on its fine.
 */
export function atualizarDebito(debito: Debito) {
  const { vencimento, dataCalculo, indices } = debito;
  const { jurosMensal = 1, multaPercentual = 0, honorariosPercentual = 0 } = debito;
  const valor = Number(debito.valor);
  if (!(valor > 0 && valor <= 10_000_000_000)) throw new Error('Informe um valor maior que zero.');
  if (!formatoDeData(vencimento) || !formatoDeData(dataCalculo) || vencimento > dataCalculo) {
    throw new Error('O cálculo vai até uma data depois do vencimento.');
  }
  exigirTaxa('os juros', jurosMensal, 20);
  exigirTaxa('a multa', multaPercentual, 100);
  exigirTaxa('os honorários', honorariosPercentual, 100);

  const meses = indices ? mesesDeCorrecao(vencimento, dataCalculo) : [];
  const memoria = (indices ?? [])
    .filter(({ mes }) => meses.includes(mes))
    .toSorted((a, b) => ordemDeTexto(a.mes, b.mes));
  const fator = memoria.reduce((produto, { percentual }) => produto * (1 + percentual / 100), 1);
  const atraso = tempoEntre(vencimento, dataCalculo);

  // Each line in whole cents: whoever checks the account adds up what he sees.
  const original = centavos(valor);
  // Where prices fell, the debt keeps its nominal value: falling months only take from what rising ones add.
  const corrigido = Math.max(original, Math.round(original * fator));
  const juros = Math.round((corrigido * jurosMensal * (atraso.meses + atraso.dias / 30)) / 100);
  const multa = Math.round((corrigido * multaPercentual) / 100);
  const honorarios = Math.round(((corrigido + juros) * honorariosPercentual) / 100);
  return {
    valorOriginal: emReais(original),
    fatorCorrecao: Math.round(fator * 1e6) / 1e6,
    mesesCorrigidos: memoria.length,
    correcao: emReais(corrigido - original),
    valorCorrigido: emReais(corrigido),
    diasAtraso: diasEntre(vencimento, dataCalculo),
    atraso,
    juros: emReais(juros),
    multa: emReais(multa),
    honorarios: emReais(honorarios),
    total: emReais(corrigido + juros + multa + honorarios),
    memoria,
    /** Months that should count, but that the index has not told yet. */
    semIndice: meses.filter((mes) => !memoria.some((variacao) => variacao.mes === mes)),
  };
}
