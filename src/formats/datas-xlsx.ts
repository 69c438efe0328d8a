import { descendentes, type ElementoXml } from './arvore-xml.js';

/** Turns the number of a cell into a date when the cell's style shows one; whatever else stays as it is. */
export type LeitorDeDatas = (valor: string, estilo: string | undefined) => string;

const DIA = 86_400_000;
/** Day 0 of a workbook. The year 1900 counts as a leap year there, so this holds from March 1900 on. */
const INICIO = Date.UTC(1899, 11, 30);
const INICIO_EM_1904 = Date.UTC(1904, 0, 1);

/** The built-in formats that show a day, those of the East Asian languages included. */
const embutidoDeData = (id: number): boolean =>
  (id >= 14 && id <= 17) || id === 22 || (id >= 27 && id <= 36) || (id >= 50 && id <= 58);

/** No spreadsheet has longer formats. */
const MAIOR_FORMATO = 255;

/** Whether a format shows a day or a year: quoted, escaped and filling characters, colours and conditions aside. */
const mostraData = (formato: string): boolean =>
  /[dy]/i.test(formato.slice(0, MAIOR_FORMATO).replace(/"[^"]*"|[\\_*].|\[[^[\]]*\]/g, ''));

function estilosDeData(estilos: ElementoXml | undefined): ReadonlySet<string> {
  const [celulas] = estilos ? descendentes(estilos, 'cellXfs') : [];
  if (!estilos || !celulas) return new Set();
  const proprios = new Map<string | undefined, string>();
  for (const { atributos } of descendentes(estilos, 'numFmt'))
    proprios.set(atributos.numFmtId, atributos.formatCode ?? '');
  const comData = (id: string | undefined): boolean => {
    const proprio = proprios.get(id);
    return proprio === undefined ? embutidoDeData(Number(id)) : mostraData(proprio);
  };
  return new Set(
    [...descendentes(celulas, 'xf')].flatMap(({ atributos }, indice) =>
      comData(atributos.numFmtId) ? [String(indice)] : [],
    ),
  );
}

/** Reads dates as this workbook writes them: `AAAA-MM-DD`, with the time behind it when the cell has one. */
export function datasDe(estilos: ElementoXml | undefined, pasta: ElementoXml | undefined): LeitorDeDatas {
  const comData = estilosDeData(estilos);
  const [propriedades] = pasta ? descendentes(pasta, 'workbookPr') : [];
  const em1904 = ['1', 'true'].includes(propriedades?.atributos.date1904 ?? '');
  const inicio = em1904 ? INICIO_EM_1904 : INICIO;
  return (valor, estilo) => {
    const numero = Number(valor);
    // Below 1 there is only a time of day, and behind the year 9999 nothing that a calendar shows.
    if (!valor || !estilo || !comData.has(estilo) || !(numero >= 1 && numero < 2_958_466)) return valor;
    const momento = new Date(inicio + Math.round(numero * 1440) * (DIA / 1440)).toISOString();
    return momento.slice(0, 16).replace('T', ' ').replace(' 00:00', '');
  };
}
