/*
 * Estimates the last day of a deadline by walking the calendar one day at a time and counting only
 * business days. Input is checked first, and a refusal is thrown as an error whose message is
 * meant for the user.
 */
import { dataReal, dentroDoAlcance } from '../../../shared/datas.js';
import { fimDeSemana, isRecessoCpc, key, noDia, plus } from '../../../shared/dias.js';
import { eFeriadoNacional, feriadosNacionais, pascoa } from '../../../shared/feriados.js';

export const AVISO_DE_ESTIMATIVA =
  'Estimativa, já sem fins de semana, feriados nacionais e a suspensão de 20/12 a 20/01: confira os feriados locais e as suspensões do tribunal. O dia acaba à meia-noite do tribunal.';

/** An estimate in business days that knows no court's calendar. */
function calcular(inicio: unknown, quantidade: unknown, { recessoCpc = true } = {}) {
  if (!dataReal(inicio) || !dentroDoAlcance(inicio)) throw new Error('Informe uma data válida');
  // An empty text turns into 0 and is refused by the lower limit.
  const dias = Number(quantidade);
  if (!Number.isInteger(dias) || dias < 1 || dias > 730) throw new Error('Informe de 1 a 730 dias');
  let dia = noDia(inicio);
  // The start itself is not counted, and the step comes before the test, so the loop can only end
  // on a business day. One day from a Friday gives Monday, unless that is a holiday.
  for (let contados = 0; contados < dias; ) {
    dia = plus(dia);
    if (!(fimDeSemana(dia) || eFeriadoNacional(dia) || (recessoCpc && isRecessoCpc(dia)))) contados++;
  }
  return {
    vencimento: key(dia),
    dias,
    aviso: AVISO_DE_ESTIMATIVA,
  };
}

export const VestorinPrazoAproximado = Object.freeze({ calcular, feriados: feriadosNacionais, pascoa });
