/** Days as moments at noon UTC: no time zone and no change of clocks moves them. */

const DIA = 24 * 60 * 60 * 1000;

export const noDia = (data: string): Date => new Date(`${data}T12:00:00Z`);

/** The day as it is stored, YYYY-MM-DD. */
export const key = (dia: Date): string => dia.toISOString().slice(0, 10);

export const plus = (dia: Date, n = 1): Date => new Date(dia.getTime() + n * DIA);

export const fimDeSemana = (dia: Date): boolean => dia.getUTCDay() % 6 === 0;

/** How many days the second date lies after the first; below 0 when it lies before. */
export const diasEntre = (de: string, ate: string): number => Math.round((Date.parse(ate) - Date.parse(de)) / DIA);

/** From 20 December to 20 January deadlines rest (CPC art. 220). */
export function isRecessoCpc(dia: Date): boolean {
  const mes = dia.getUTCMonth();
  return mes === 11 ? dia.getUTCDate() >= 20 : mes === 0 && dia.getUTCDate() <= 20;
}
