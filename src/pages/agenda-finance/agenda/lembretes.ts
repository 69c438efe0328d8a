import { ANTECEDENCIAS } from '../../../shared/store/agenda.js';
import type { EventoAgenda } from '../../../shared/store/cadastros.js';

const MINUTO = 60_000;
/** A reminder is still worth showing to somebody who is a little late. */
const TOLERANCIA = 5 * MINUTO;

/** When the reminder of a scheduled event may be shown, in milliseconds. */
function janelaDe({ situacao, inicio, lembreteMinutos }: EventoAgenda): readonly [de: number, ate: number] | undefined {
  const antecedencia = Number(lembreteMinutos ?? 15);
  const comeca = typeof inicio === 'string' ? Date.parse(inicio) : Number.NaN;
  if (situacao !== 'Agendado' || Number.isNaN(comeca)) return undefined;
  if (!ANTECEDENCIAS.some(([minutos]) => Number(minutos) === antecedencia)) return undefined;
  return [comeca - antecedencia * MINUTO, comeca + TOLERANCIA];
}

function comJanela(eventos: unknown, serve: (de: number, ate: number) => boolean): EventoAgenda[] {
  if (!Array.isArray(eventos)) return [];
  return (eventos as EventoAgenda[]).filter((evento) => {
    const janela = janelaDe(evento);
    return janela !== undefined && serve(...janela);
  });
}

/** The events whose reminder is due at a moment. */
const devidos = (eventos: unknown, momento = new Date()): EventoAgenda[] =>
  comJanela(eventos, (de, ate) => de <= momento.getTime() && momento.getTime() <= ate);

/** The events whose whole time for a reminder fell between two moments, when nobody could see it. */
const perdidos = (eventos: unknown, desde: Date, momento = new Date()): EventoAgenda[] =>
  comJanela(eventos, (de, ate) => de > desde.getTime() && ate < momento.getTime());

export const VestorinLembretes = Object.freeze({ devidos, perdidos });
