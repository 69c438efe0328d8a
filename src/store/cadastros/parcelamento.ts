/*
 * Turns one finance request into a group of monthly entries and stores them in a single write. The
 * request is checked first, then the total is divided in whole cents, and each part passes through
 * the kind's own validation. The write comes last, so a refusal on any instalment leaves the
 * collection as it was.
 */
import { randomUUID } from 'node:crypto';
import { agoraIso, dataReal, formatoDeData } from '../../shared/datas.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';
import type { LancamentoFinanceiro } from '../../shared/store/cadastros.js';
import { dividirEmParcelas } from '../../shared/store/parcelas.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { validar } from './validacao.js';

const TOTAL_MAXIMO_EM_CENTAVOS = 100_000_000_000;

/** Splits a finance entry into monthly ones. `valor` is the total, `vencimento` the first due date. */
export function salvarParcelamento(pasta: string, entrada: unknown): readonly LancamentoFinanceiro[] {
  const dados = comoRegistro(entrada) ?? {};
  // Missing, empty or zero counts as one instalment.
  const parcelas = Number(dados.parcelas || 1);
  if (!Number.isInteger(parcelas) || parcelas < 1 || parcelas > 24) {
    throw recusaDe('parcelas', 'Informe de 1 a 24 parcelas');
  }
  const total = Math.round(Number(dados.valor) * 100);
  if (total > TOTAL_MAXIMO_EM_CENTAVOS) throw recusaDe('valor', 'Informe um valor de até 1 bilhão de reais');
  // Written as a negation so that NaN, as from '1.000,00', is refused too; each instalment needs
  // at least one cent.
  if (!(total >= parcelas)) throw recusaDe('valor', 'Informe um valor maior que zero');
  const primeiro = comoTexto(dados.vencimento);
  if (!formatoDeData(primeiro)) throw recusaDe('vencimento', 'Informe o primeiro vencimento');
  if (!dataReal(primeiro)) throw recusaDe('vencimento', 'Informe uma data válida');

  const grupoId = randomUUID();
  const agora = agoraIso();
  const novos = dividirEmParcelas(total, parcelas, primeiro).map(({ centavos, vencimento }, indice) => {
    // The computed values follow the spread and so win over the same names in the request.
    const campos = validar(pasta, 'financeiro', {
      ...dados,
      valor: centavos / 100,
      vencimento,
      grupoId,
      numeroParcela: indice + 1,
      totalParcelas: parcelas,
      valorTotal: total / 100,
    });
    return { id: randomUUID(), ...campos, criadoEm: agora, atualizadoEm: agora };
  });
  COLECOES.financeiro.gravar(pasta, [...COLECOES.financeiro.ler(pasta), ...novos]);
  return novos;
}
