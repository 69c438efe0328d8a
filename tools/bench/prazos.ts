/*
 * Times the calculation of 10,000 court deadlines of 15 days against a bare loop that only skips
 * weekends. Both sides get the same start dates and the same number of days, so the ratio shows
 * the cost of holidays, suspensions and whatever else calcularJudicial does.
 */
import { calcularJudicial } from '../../src/agenda-finance/prazos/prazo-judicial.js';
import type { CalendarioJudicial } from '../../src/shared/agenda-finance/prazos.js';
import { comparar, type Medida } from './medida.js';

const QUANTOS = 10_000;
const DIAS = 15;

const FORO = { tribunal: 'TJRJ', unidade: 'Comarca da Capital' };
const feriados = ['03-03', '03-04', '04-18', '04-21', '04-23', '05-01', '06-19', '10-28', '11-20', '12-08'];
/**
 * Builds the calendar of one year: the same days and months are reused with the year put in front.
 */
const calendario = (ano: number) =>
  ({
    ...FORO,
    ano,
    feriados: feriados.map((dia) => `${ano}-${dia}`),
    suspensoes: [
      { inicio: `${ano}-02-10`, fim: `${ano}-02-14`, motivo: '' },
      { inicio: `${ano}-07-02`, fim: `${ano}-07-31`, motivo: '' },
    ],
  }) as unknown as CalendarioJudicial;

/**
 * Goes round the 365 days of 2025, so each date comes up 27 or 28 times. Date.UTC carries days
 * past the end of January into the following months.
 */
const inicios = Array.from({ length: QUANTOS }, (_, indice) =>
  new Date(Date.UTC(2025, 0, 1 + (indice % 365))).toISOString().slice(0, 10),
);

/** What counting weekdays costs when nothing else is asked. */
function soDatas(inicio: string): string {
  const dia = new Date(`${inicio}T12:00:00Z`);
  // The loop has no step of its own: the count rises only on weekdays, while the date moves on
  // every pass. From Wednesday 2025-01-01 the fifteenth weekday is 2025-01-22.
  for (let contados = 0; contados < DIAS; ) {
    dia.setUTCDate(dia.getUTCDate() + 1);
    // Sunday is 0 and Saturday 6, and both leave a remainder of zero when divided by 6.
    if (dia.getUTCDay() % 6) contados++;
  }
  return dia.toISOString();
}

/** Deadlines over a year with holidays and suspensions. */
export async function medidas(): Promise<Medida[]> {
  // Starts late in December 2025 run into January, so the calendar of 2026 is needed too.
  const calendarios = [2025, 2026].map(calendario);
  const tempos = await comparar(
    () => inicios.map((inicio) => calcularJudicial({ ...FORO, inicio, dias: DIAS }, calendarios)),
    () => inicios.map(soDatas),
    9,
  );
  return [{ nome: '10.000 prazos com feriados e suspensões (só somar dias de semana)', ...tempos, limite: 10 }];
}
