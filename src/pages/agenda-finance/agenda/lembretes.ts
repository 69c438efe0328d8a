import { ANTECEDENCIAS, acabaEm, FIM_DO_DIA, momentoDoEvento } from '../../../shared/store/agenda.js';
import type { EventoAgenda } from '../../../shared/store/cadastros.js';
import { comoTexto } from '../../../shared/texto.js';

const MINUTO = 60_000;
/** A reminder is still worth showing to somebody who is a little late. */
const TOLERANCIA = 5 * MINUTO;

/** What a reminder is of: the beginning, or the last day of a deadline that runs for weeks. */
export const lembradoEm = ({ tipo, inicio, fim }: EventoAgenda): string =>
  momentoDoEvento(tipo, comoTexto(inicio), comoTexto(fim));

/** When the reminder of a scheduled event may be shown, in milliseconds. */
function janelaDe(evento: EventoAgenda): readonly [de: number, ate: number] | undefined {
  const { situacao, tipo, inicio, fim, lembreteMinutos } = evento;
  const antecedencia = Number(lembreteMinutos ?? 15);
  const momento = lembradoEm(evento);
  // What can be done until midnight is reminded of in the morning: later there is nobody at work.
  const comeca = Date.parse(tipo === 'Prazo' ? momento.replace(FIM_DO_DIA, '09:00') : momento);
  if (situacao !== 'Agendado' || Number.isNaN(comeca)) return undefined;
  if (!ANTECEDENCIAS.some(([minutos]) => Number(minutos) === antecedencia)) return undefined;
  // A deadline isn't late before midnight, whatever hour stands beside it.
  const passa = tipo === 'Prazo' ? Date.parse(acabaEm({ rotulo: tipo, inicio, fim })) + MINUTO : comeca + TOLERANCIA;
  return [comeca - antecedencia * MINUTO, passa];
}

function comJanela(
  eventos: unknown,
  serve: (de: number, ate: number, evento: EventoAgenda) => boolean,
): EventoAgenda[] {
  if (!Array.isArray(eventos)) return [];
  return (eventos as EventoAgenda[]).filter((evento) => {
    const janela = janelaDe(evento);
    return janela !== undefined && serve(...janela, evento);
  });
}

/** The events whose reminder is due at a moment. */
const devidos = (eventos: unknown, momento = new Date()): EventoAgenda[] =>
  comJanela(eventos, (de, ate) => de <= momento.getTime() && momento.getTime() <= ate);

/**
 * The events whose reminder has come and wasn't over yet at `desde`, however long ago that was. What was entered after
 * the fact needs none.
 */
const abertos = (eventos: unknown, desde: number, momento = new Date()): EventoAgenda[] =>
  comJanela(
    eventos,
    (de, ate, { atualizadoEm }) => de <= momento.getTime() && ate >= desde && !(ate < Date.parse(atualizadoEm)),
  );

export const VestorinLembretes = Object.freeze({ devidos, abertos });
