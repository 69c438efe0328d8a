const doisDigitos = (numero: number): string => String(numero).padStart(2, '0');

/** The day of the computer's own calendar: in Brazil the UTC day is already tomorrow's from 21:00 on. */
export const hoje = (agora = new Date()): string =>
  `${String(agora.getFullYear()).padStart(4, '0')}-${doisDigitos(agora.getMonth() + 1)}-${doisDigitos(agora.getDate())}`;

/** The stamp of a record: ISO 8601 in UTC with milliseconds. */
export const agoraIso = (): string => new Date().toISOString();

/** The shape of a stored date, YYYY-MM-DD; the day itself may not exist. */
export const formatoDeData = (texto: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(texto);

/** A day that the calendar has, as YYYY-MM-DD: one that the month lacks would run over into the next. */
export const dataReal = (valor: unknown): valor is string =>
  typeof valor === 'string' &&
  formatoDeData(valor) &&
  new Date(`${valor}T12:00:00Z`).getUTCDate() === Number(valor.slice(8));
