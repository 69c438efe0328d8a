import { formatoDeData } from '../../../shared/datas.js';
import { diasEntre } from '../../../shared/dias.js';
import type { VariacaoMensal } from '../../../shared/research/fontes.js';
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

const arredondar = (valor: number, casas = 2): number => Math.round(valor * 10 ** casas) / 10 ** casas;

function exigirTaxa(nome: string, taxa: number, maxima: number): void {
  if (!(taxa >= 0 && taxa <= maxima)) throw new Error(`${nome} fora do limite.`);
}

/**
 * An overdue debt on a later day: corrected by an index, with interest by the day on what was corrected, a fine, and the
 * lawyer's fees on all of it.
 */
export function atualizarDebito(debito: Debito) {
  const { vencimento, dataCalculo, indices = [] } = debito;
  const { jurosMensal = 1, multaPercentual = 0, honorariosPercentual = 0 } = debito;
  const valor = Number(debito.valor);
  if (!(valor > 0 && valor <= 10_000_000_000)) throw new Error('Informe um valor positivo.');
  if (!formatoDeData(vencimento) || !formatoDeData(dataCalculo) || vencimento > dataCalculo) {
    throw new Error('Datas inválidas: o cálculo deve ser posterior ao vencimento.');
  }
  exigirTaxa('Juros', jurosMensal, 20);
  exigirTaxa('Multa', multaPercentual, 100);
  exigirTaxa('Honorários', honorariosPercentual, 100);

  // The index of the month in which the debt fell due counts, that of the month of the calculation isn't known yet.
  const memoria = indices
    .filter(({ mes }) => mes >= vencimento.slice(0, 7) && mes < dataCalculo.slice(0, 7))
    .toSorted((a, b) => ordemDeTexto(a.mes, b.mes));
  const fator = memoria.reduce((produto, { percentual }) => produto * (1 + percentual / 100), 1);
  const corrigido = valor * fator;
  const diasAtraso = diasEntre(vencimento, dataCalculo);
  const juros = (((corrigido * jurosMensal) / 100) * diasAtraso) / 30;
  const multa = (corrigido * multaPercentual) / 100;
  const subtotal = corrigido + juros + multa;
  const honorarios = (subtotal * honorariosPercentual) / 100;
  return {
    valorOriginal: arredondar(valor),
    fatorCorrecao: arredondar(fator, 6),
    mesesCorrigidos: memoria.length,
    correcao: arredondar(corrigido - valor),
    valorCorrigido: arredondar(corrigido),
    diasAtraso,
    juros: arredondar(juros),
    multa: arredondar(multa),
    honorarios: arredondar(honorarios),
    total: arredondar(subtotal + honorarios),
    memoria,
  };
}
