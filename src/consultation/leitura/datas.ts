import { dataReal } from '../../shared/datas.js';

const MESES: Readonly<Record<string, string>> = Object.fromEntries(
  ['janeiro', 'fevereiro', 'março', 'abril', 'maio', 'junho', 'julho', 'agosto', 'setembro', 'outubro', 'novembro']
    .concat('dezembro')
    .flatMap((mes, indice) => [mes, mes.slice(0, 3)].map((nome) => [nome, String(indice + 1).padStart(2, '0')]))
    .concat([['marco', '03']]),
);

const HORA = '\\d{1,2}:\\d{2}(?::\\d{2})?';
const SEPARADOR = '\\s*[-–:|]?\\s*';
const NUMERICA = new RegExp(`^(\\d{2})/(\\d{2})/(\\d{4})(?:\\s*(?:às\\s+)?${HORA})?${SEPARADOR}`);
const ISO = new RegExp(`^(\\d{4}-\\d{2}-\\d{2})(?:[T ]\\d{2}:\\d{2}(?::\\d{2})?(?:\\.\\d+)?Z?)?${SEPARADOR}`);
const POR_EXTENSO = new RegExp(
  `^(\\d{1,2})\\s*(?:de\\s+)?([a-zA-ZçÇ]{3,9})\\.?\\s*(?:de\\s+)?(\\d{4})(?:\\s*,?\\s*${HORA})?${SEPARADOR}`,
);

/** The date with which a text begins, as YYYY-MM-DD, and what follows it; nothing when the calendar has no such day. */
export function dataNoInicio(texto: string): { data: string; resto: string } | undefined {
  const aparado = texto.trim();
  const numerica = NUMERICA.exec(aparado);
  const iso = numerica ? null : ISO.exec(aparado);
  const escrita = numerica || iso ? null : POR_EXTENSO.exec(aparado);
  const achado = numerica ?? iso ?? escrita;
  if (!achado) return undefined;
  const data = iso
    ? iso[1]
    : numerica
      ? `${numerica[3]}-${numerica[2]}-${numerica[1]}`
      : `${achado[3]}-${MESES[achado[2]!.toLowerCase()]}-${achado[1]!.padStart(2, '0')}`;
  return dataReal(data) ? { data, resto: aparado.slice(achado[0].length) } : undefined;
}

/** The first DD/MM/YYYY of a text as YYYY-MM-DD; empty without one, or when the calendar lacks that day. */
export function primeiraData(texto: string): string {
  const achada = /\d{2}\/\d{2}\/\d{4}/.exec(texto);
  return (achada && dataNoInicio(achada[0])?.data) ?? '';
}

export const soHora = (texto: string): boolean => new RegExp(`^${HORA}$`).test(texto.trim());

export const temLetras = (texto: string): boolean => /[a-zà-ü]{3}/i.test(texto);

/** A time at the start of a text, and the dash behind it. */
export const HORA_NO_INICIO = new RegExp(`^${HORA}\\s*[-–]?\\s*`);
