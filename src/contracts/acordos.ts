import { erro } from '../http/recusa.js';
import type { Acordo, TipoDeLancamentoDoAcordo, TotaisAcordo } from '../shared/server/acordos.js';
import { comoTexto } from '../shared/texto.js';

/** The money of an agreement, as both office servers count it. */

/** No amount is larger, in centavos. */
export const MAIOR_VALOR = 10 ** 13;

/** What has moved so far, by kind of entry; `repasseEscritorio` is what lawyers and partners got. */
export type Movimentado = Record<TipoDeLancamentoDoAcordo, number> & { repasseEscritorio?: number };

type Combinado = Pick<Acordo, 'valorAcordoCentavos' | 'percentualBp'>;

/** The office's share, rounded down: a fraction of a centavo is the client's. The product is too long for a number. */
const parte = (valor: number, percentualBp: number): number => Number((BigInt(valor) * BigInt(percentualBp)) / 10_000n);

export function calcularTotais(
  { valorAcordoCentavos, percentualBp }: Combinado,
  movimentado: Movimentado,
): TotaisAcordo {
  const { recebimento, repasse_cliente, retirada_escritorio, repasseEscritorio = 0 } = movimentado;
  const previstoEscritorio = parte(valorAcordoCentavos, percentualBp);
  const parteEscritorio = parte(recebimento, percentualBp);
  const parteCliente = recebimento - parteEscritorio;
  return {
    ...movimentado,
    previstoEscritorio,
    previstoCliente: valorAcordoCentavos - previstoEscritorio,
    parteEscritorio,
    parteCliente,
    saldoEscritorio: parteEscritorio - retirada_escritorio - repasseEscritorio,
    saldoCliente: parteCliente - repasse_cliente,
    pendenteReceber: valorAcordoCentavos - recebimento,
  };
}

/** What each server says when it refuses. */
interface RecusasDeAcordo {
  valor: string;
  percentual: string;
  titulo: string;
  justificativa: string;
  naoComporta: string;
  semMudanca: string;
  tipo: string;
  descricao: string;
  gerente: string;
  /** What an entry would take more than there is of. */
  saldos: Readonly<Record<TipoDeLancamentoDoAcordo, string>>;
}

/** The balance that an entry of each kind draws on. */
const SALDOS = {
  recebimento: 'pendenteReceber',
  repasse_cliente: 'saldoCliente',
  retirada_escritorio: 'saldoEscritorio',
} as const satisfies Readonly<Record<TipoDeLancamentoDoAcordo, keyof TotaisAcordo>>;

type Corpo = Readonly<Record<string, unknown>>;

const inteiro = (valor: unknown, minimo: number, maximo: number): valor is number =>
  Number.isSafeInteger(valor) && (valor as number) >= minimo && (valor as number) <= maximo;

/** Reads what is asked of an agreement, in the order in which a refusal is expected, and holds it to the balances. */
export function criarRegras(recusas: RecusasDeAcordo) {
  const centavos = (valor: unknown, aceitaZero = true): number =>
    inteiro(valor, aceitaZero ? 0 : 1, MAIOR_VALOR) ? valor : erro(recusas.valor);
  const pontos = (valor: unknown): number => (inteiro(valor, 0, 10_000) ? valor : erro(recusas.percentual));
  function texto(valor: unknown, minimo: number, maximo: number, recusa: string): string {
    const limpo = comoTexto(valor).trim();
    return limpo.length >= minimo && limpo.length <= maximo ? limpo : erro(recusa);
  }

  return {
    lerAcordo: (corpo: Corpo) => ({
      valorAcordoCentavos: centavos(corpo.valorAcordoCentavos, false),
      valorCausaOriginalCentavos: centavos(corpo.valorCausaOriginalCentavos ?? 0),
      percentualBp: pontos(corpo.percentualBp),
      titulo: texto(corpo.titulo || 'Acordo judicial', 3, 160, recusas.titulo),
    }),

    /** New terms have to hold all that was received and paid under the old ones. */
    lerRevisao(corpo: Corpo, atual: Combinado, movimentado: Movimentado) {
      const revisao = {
        valorAcordoCentavos: centavos(corpo.valorAcordoCentavos, false),
        percentualBp: pontos(corpo.percentualBp),
        justificativa: texto(corpo.justificativa, 8, 600, recusas.justificativa),
      };
      const { pendenteReceber, saldoCliente, saldoEscritorio } = calcularTotais(revisao, movimentado);
      if (Math.min(pendenteReceber, saldoCliente, saldoEscritorio) < 0) erro(recusas.naoComporta, 409);
      if (revisao.valorAcordoCentavos === atual.valorAcordoCentavos && revisao.percentualBp === atual.percentualBp) {
        erro(recusas.semMudanca);
      }
      return revisao;
    },

    lerLancamento(corpo: Corpo, totais: TotaisAcordo, gestor: boolean) {
      const valorCentavos = centavos(corpo.valorCentavos, false);
      const tipo = comoTexto(corpo.tipo);
      if (!Object.hasOwn(SALDOS, tipo)) erro(recusas.tipo);
      const conhecido = tipo as TipoDeLancamentoDoAcordo;
      const descricao = texto(corpo.descricao, 3, 320, recusas.descricao);
      if (conhecido !== 'recebimento' && !gestor) erro(recusas.gerente, 403);
      if (valorCentavos > totais[SALDOS[conhecido]]) erro(recusas.saldos[conhecido], 409);
      return { tipo: conhecido, valorCentavos, descricao };
    },
  };
}
