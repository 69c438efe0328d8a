import { compactar } from './compactar.js';
import { escaparXml } from './escapar-xml.js';

export interface Planilha {
  /** The name of its one sheet. */
  aba: string;
  linhas: readonly (readonly string[])[];
  /** The rows in bold, from 1. */
  destaques: readonly number[];
  /** The row of the headings, by which those under it can be filtered. */
  cabecalho: number;
}

const XML = '<?xml version="1.0" encoding="UTF-8"?>';
const PACOTE = 'http://schemas.openxmlformats.org/package/2006';
const PLANILHA = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const RELACOES = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const TIPO = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

const TIPOS = `${XML}<Types xmlns="${PACOTE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/xl/workbook.xml" ContentType="${TIPO}.sheet.main+xml"/><Override PartName="/xl/worksheets/sheet1.xml" ContentType="${TIPO}.worksheet+xml"/><Override PartName="/xl/styles.xml" ContentType="${TIPO}.styles+xml"/></Types>`;

/** Each target by the last word of its type. */
const relacoes = (alvos: Readonly<Record<string, string>>): string => {
  const linhas = Object.entries(alvos).map(
    ([tipo, alvo], indice) => `<Relationship Id="r${indice + 1}" Type="${RELACOES}/${tipo}" Target="${alvo}"/>`,
  );
  return `${XML}<Relationships xmlns="${PACOTE}/relationships">${linhas.join('')}</Relationships>`;
};

/** Style 0 is plain, style 1 bold. */
const ESTILOS = `${XML}<styleSheet xmlns="${PLANILHA}"><fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts><fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs><cellXfs count="2"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/><xf numFmtId="0" fontId="1" fillId="0" borderId="0" xfId="0" applyFont="1"/></cellXfs></styleSheet>`;

/** 0 is A, 25 is Z, 26 is AA. */
const letras = (coluna: number): string =>
  (coluna < 26 ? '' : letras(Math.floor(coluna / 26) - 1)) + String.fromCharCode(65 + (coluna % 26));

function folha({ linhas, destaques, cabecalho }: Planilha): string {
  const colunas = Array.from({ length: Math.max(...linhas.map(({ length }) => length)) }, (_, indice) =>
    letras(indice),
  );
  const partes = linhas.map((celulas, indice) => {
    const numero = indice + 1;
    const estilo = destaques.includes(numero) ? ' s="1"' : '';
    const textos = celulas.map(
      (texto, coluna) =>
        `<c r="${colunas[coluna]}${numero}"${estilo} t="inlineStr"><is><t xml:space="preserve">${escaparXml(texto)}</t></is></c>`,
    );
    return `<row r="${numero}">${textos.join('')}</row>`;
  });
  const ultima = colunas[linhas[cabecalho - 1]!.length - 1];
  return `<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="${PLANILHA}"><sheetViews><sheetView workbookViewId="0"/></sheetViews><sheetFormatPr defaultRowHeight="16"/><sheetData>${partes.join('')}</sheetData><autoFilter ref="A${cabecalho}:${ultima}${linhas.length}"/></worksheet>`;
}

/** A workbook of one sheet. Every cell is a text, so that nothing in it counts as a formula or loses its zeros. */
export const escreverXlsx = (planilha: Planilha): Buffer =>
  compactar([
    ['[Content_Types].xml', TIPOS],
    ['_rels/.rels', relacoes({ officeDocument: 'xl/workbook.xml' })],
    [
      'xl/workbook.xml',
      `${XML}<workbook xmlns="${PLANILHA}" xmlns:r="${RELACOES}"><sheets><sheet name="${escaparXml(planilha.aba)}" sheetId="1" r:id="r1"/></sheets></workbook>`,
    ],
    ['xl/_rels/workbook.xml.rels', relacoes({ worksheet: 'worksheets/sheet1.xml', styles: 'styles.xml' })],
    ['xl/styles.xml', ESTILOS],
    ['xl/worksheets/sheet1.xml', folha(planilha)],
  ]);
