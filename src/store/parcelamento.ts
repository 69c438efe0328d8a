/*
 * Turns one finance entry into 1 to 24 records that share a group id, and appends them to the
 * stored list in one write. The series is built and validated in full before that write, so an
 * exception on the way leaves none of it behind.
 */
import { randomUUID } from 'node:crypto';
import type { LancamentoFinanceiro } from '../shared/acervo.js';
import { agoraIso, dataReal, formatoDeData } from '../shared/datas.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';
import { gravar, listar } from './registros.js';
import { validar } from './validacao-registros.js';

const TOTAL_MAXIMO_EM_CENTAVOS = 100_000_000_000;

/** Splits a finance entry into monthly ones. `valor` is the total, `vencimento` the first due date. */
export function salvarParcelamento(pasta: string, entrada: unknown): readonly LancamentoFinanceiro[] {
  const dados = comoRegistro(entrada) ?? {};
  // Missing, empty or 0 means a single instalment.
  const parcelas = Number(dados.parcelas || 1);
  if (!Number.isInteger(parcelas) || parcelas < 1 || parcelas > 24) {
    throw new Error('Parcelas devem estar entre 1 e 24');
  }
  const total = Math.round(Number(dados.valor) * 100);
  // Each instalment gets at least one cent. The negated test also refuses NaN, which fails both
  // comparisons.
  if (!(total >= parcelas && total <= TOTAL_MAXIMO_EM_CENTAVOS)) throw new Error('Valor total inválido');
  const primeiro = comoTexto(dados.vencimento);
  if (!formatoDeData(primeiro)) throw new Error('Informe o primeiro vencimento');
  if (!dataReal(primeiro)) throw new Error('Data inválida');

  const grupoId = randomUUID();
  const agora = agoraIso();
  const centavos = Math.floor(total / parcelas);
  const novos = Array.from({ length: parcelas }, (_, indice) => {
    // The last one takes what rounding down left: 100.00 in three gives 33.33, 33.33 and 33.34.
    const ultima = indice === parcelas - 1;
    const campos = validar(pasta, 'financeiro', {
      ...dados,
      valor: (ultima ? total - centavos * indice : centavos) / 100,
      vencimento: mesesDepois(primeiro, indice),
      grupoId,
      numeroParcela: indice + 1,
      totalParcelas: parcelas,
      valorTotal: total / 100,
    });
    return { id: randomUUID(), ...campos, criadoEm: agora, atualizadoEm: agora };
  });
  gravar(pasta, 'financeiro', [...listar(pasta, 'financeiro'), ...novos]);
  return novos;
}

/** The same day some months later, or that month's last day when it is shorter. */
function mesesDepois(data: string, meses: number): string {
  // Day 0 of the month after the target is the target's last day: 2026-01-31 plus one month
  // reaches 2026-02-28, and min(31, 28) keeps 28.
  const dia = Number(data.slice(8));
  const vencimento = new Date(`${data.slice(0, 7)}-01T12:00:00Z`);
  vencimento.setUTCMonth(vencimento.getUTCMonth() + meses + 1, 0);
  vencimento.setUTCDate(Math.min(dia, vencimento.getUTCDate()));
  return vencimento.toISOString().slice(0, 10);
}
