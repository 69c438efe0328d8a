const doisDigitos = (numero: number): string => String(numero).padStart(2, '0');

/** The day of the computer's own calendar: in Brazil the UTC day is already tomorrow's from 21:00 on. */
const diaLocal = (momento: Date): string => {
  const ano = String(momento.getFullYear()).padStart(4, '0');
  return `${ano}-${doisDigitos(momento.getMonth() + 1)}-${doisDigitos(momento.getDate())}`;
};

export const hoje = (): string => diaLocal(new Date());

/** A moment as the agenda writes it, YYYY-MM-DDTHH:MM in the computer's own time zone. */
export const momentoLocal = (momento: Date): string =>
  `${diaLocal(momento)}T${doisDigitos(momento.getHours())}:${doisDigitos(momento.getMinutes())}`;

export const MESES = 'janeiro fevereiro março abril maio junho julho agosto setembro outubro novembro dezembro'.split(
  ' ',
);

/** A day as papers say it. The first of a month is an ordinal. */
export const dataPorExtenso = (dia: Date): string =>
  `${dia.getDate() === 1 ? '1º' : dia.getDate()} de ${MESES[dia.getMonth()]} de ${dia.getFullYear()}`;

/** The stamp of a record: ISO 8601 in UTC with milliseconds. */
export const agoraIso = (): string => new Date().toISOString();

/** The day of a stamp in the computer's own calendar, or empty text when it says none. */
export function diaDoCarimbo(carimbo: string): string {
  const momento = new Date(carimbo);
  return Number.isNaN(momento.getTime()) ? '' : diaLocal(momento);
}

/** The shape of a stored date, YYYY-MM-DD; the day itself may not exist. */
export const formatoDeData = (texto: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(texto);

/** Between them lie all days of an office: a year typed with two digits is one of the first century. */
export const PRIMEIRO_DIA = '1900-01-01';
export const ULTIMO_DIA = '2199-12-31';

/** Whether a date, or a moment, lies where an office can mean it. */
export const dentroDoAlcance = (texto: string): boolean => {
  const dia = texto.slice(0, 10);
  return dia >= PRIMEIRO_DIA && dia <= ULTIMO_DIA;
};

/** Days that every month has: lists of thousands of dates are checked, and the calendar answers slowly. */
const DIA_DE_TODO_MES = /^\d{4}-(?:0[1-9]|1[0-2])-(?:0[1-9]|1\d|2[0-8])$/;

/** A day that the calendar has, as YYYY-MM-DD: one that the month lacks would run over into the next. */
export const dataReal = (valor: unknown): valor is string =>
  typeof valor === 'string' &&
  (DIA_DE_TODO_MES.test(valor) ||
    (formatoDeData(valor) && new Date(`${valor}T12:00:00Z`).getUTCDate() === Number(valor.slice(8))));
