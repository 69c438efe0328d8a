import { dataReal } from '../../../shared/datas.js';

const GUARDADA = /^(\d{4})-(\d{1,2})-(\d{1,2})(?!\d)(?:T(\d{2}:\d{2}))?/;
const ESCRITA = /^(\d{1,2})([/.-])(\d{1,2})\2(\d{4}|\d{2})(?!\d)(?:\D+(\d{1,2})[:h](\d{2}))?/;

const dois = (numero: string): string => numero.padStart(2, '0');

/**
 * The day that a text names, YYYY-MM-DD, with THH:MM behind it where it names an hour; nothing where it can't be read.
 * Forms keep dates as such; before they did, people typed them.
 */
export function lerMomento(texto = ''): string {
  const limpo = texto.trim();
  const [, anoGuardado, mesGuardado = '', diaGuardado = '', horaGuardada] = GUARDADA.exec(limpo) ?? [];
  const [, diaEscrito = '', , mesEscrito = '', anoEscrito = '', hora, minuto] = ESCRITA.exec(limpo) ?? [];
  const ano = anoGuardado ?? (anoEscrito.length === 2 ? `20${anoEscrito}` : anoEscrito);
  const data = `${ano}-${dois(mesGuardado || mesEscrito)}-${dois(diaGuardado || diaEscrito)}`;
  if (!dataReal(data)) return '';
  const horario = horaGuardada ?? (hora && `${dois(hora)}:${minuto}`);
  return horario && horario < '24:00' ? `${data}T${horario}` : data;
}
