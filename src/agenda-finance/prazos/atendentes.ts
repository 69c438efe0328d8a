/*
 * Ties each request about deadlines to the function that answers it, with `onde` telling where the
 * calendars are kept.
 */
import type { pedidosDePrazos } from '../../shared/agenda-finance/prazos.js';
import type { Atendentes } from '../../shared/pedidos.js';
import { type Calendarios, lerCalendarios, removerCalendario, salvarCalendario } from './calendarios.js';
import { calcularJudicial } from './prazo-judicial.js';
import { calcular } from './simulacao.js';

export const atendentesDePrazos = (onde: Calendarios): Atendentes<typeof pedidosDePrazos> => ({
  // Reads the calendars anew for each calculation, so one saved a moment ago already counts.
  calcularPrazoJudicial: (_pedido, entrada) => calcularJudicial(entrada, lerCalendarios(onde)),
  calcularPrazo: (_pedido, entrada) => calcular(entrada),
  listarCalendariosJudiciais: () => lerCalendarios(onde),
  salvarCalendarioJudicial: (_pedido, dados) => salvarCalendario(onde, dados),
  removerCalendarioJudicial: (_pedido, id) => removerCalendario(onde, id),
});
