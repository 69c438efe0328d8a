import type { Celula } from '../shared/agenda-finance/relatorios.js';
import { dataReal } from '../shared/datas.js';
import { diasEntre } from '../shared/dias.js';
import { compactar } from './compactar.js';
import { escaparXml } from './escapar-xml.js';

interface Planilha {
  /** The name of its one sheet. */
  aba: string;
  /** Lines of text above the table, the first in bold. */
  acima: readonly string[];
  /** Under them the rows can be filtered. */
  cabecalhos: readonly string[];
  linhas: readonly (readonly Celula[])[];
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

/** What figures are shown as; each has a style of its own behind the plain one and the bold one. */
const FORMATOS = {
  reais: '[$R$-416] #,##0.00;-[$R$-416] #,##0.00',
  dia: 'dd/mm/yyyy',
  porcento: '0.00%',
  segundos: '[h]:mm:ss',
};
const [NEGRITO, REAIS, DIA, PORCENTO, SEGUNDOS] = [1, 2, 3, 4, 5];
/** The first number that isn't a built-in format's. */
const PRIMEIRO_FORMATO = 164;

const estilo = (formato: number, fonte: number): string =>
  `<xf numFmtId="${formato}" fontId="${fonte}" fillId="0" borderId="0" xfId="0" applyNumberFormat="1" applyFont="1"/>`;

const codigos = Object.values(FORMATOS);
const numFmts = codigos.map(
  (codigo, indice) => `<numFmt numFmtId="${PRIMEIRO_FORMATO + indice}" formatCode="${escaparXml(codigo)}"/>`,
);
const estilos = [estilo(0, 0), estilo(0, 1), ...codigos.map((_codigo, indice) => estilo(PRIMEIRO_FORMATO + indice, 0))];
const ESTILOS = `${XML}<styleSheet xmlns="${PLANILHA}"><numFmts count="${numFmts.length}">${numFmts.join('')}</numFmts><fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts><fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs><cellXfs count="${estilos.length}">${estilos.join('')}</cellXfs></styleSheet>`;

/** 0 is A, 25 is Z, 26 is AA. */
const letras = (coluna: number): string =>
  (coluna < 26 ? '' : letras(Math.floor(coluna / 26) - 1)) + String.fromCharCode(65 + (coluna % 26));

/** The days of a workbook are counted from here; the year 1900 counts as a leap year, so this holds from March on. */
const DIA_ZERO = '1899-12-30';
const PRIMEIRO_DIA = '1900-03-01';
const SEGUNDOS_DO_DIA = 24 * 60 * 60;

const numero = (onde: string, valor: number, estilo = 0): string => `<c r="${onde}" s="${estilo}"><v>${valor}</v></c>`;

/** A text never counts as a formula, nor loses its zeros, and may run over what is empty beside it. */
function escreverCelula(onde: string, celula: Celula, negrito = false): string {
  if (celula === '') return '';
  if (typeof celula === 'string') {
    return `<c r="${onde}"${negrito ? ` s="${NEGRITO}"` : ''} t="inlineStr"><is><t xml:space="preserve">${escaparXml(celula)}</t></is></c>`;
  }
  if (typeof celula === 'number') return numero(onde, celula);
  if ('reais' in celula) return numero(onde, celula.reais, REAIS);
  if ('porcento' in celula) return celula.porcento === null ? '' : numero(onde, celula.porcento / 100, PORCENTO);
  if ('segundos' in celula) return numero(onde, celula.segundos / SEGUNDOS_DO_DIA, SEGUNDOS);
  const { dia } = celula;
  return dataReal(dia) && dia >= PRIMEIRO_DIA ? numero(onde, diasEntre(DIA_ZERO, dia), DIA) : escreverCelula(onde, dia);
}

/** About how many characters a cell takes: an amount has its sign, its points and its cents. */
function larguraDe(celula: Celula): number {
  if (typeof celula === 'string') return celula.length;
  return typeof celula === 'object' && 'reais' in celula ? String(Math.trunc(celula.reais)).length * 1.3 + 6 : 10;
}

const [LARGURA_MINIMA, LARGURA_MAXIMA] = [9, 60];
const coluna = (largura: number, indice: number): string => {
  const cabivel = Math.min(LARGURA_MAXIMA, Math.max(LARGURA_MINIMA, Math.ceil(largura + 1)));
  return `<col min="${indice + 1}" max="${indice + 1}" width="${cabivel}" customWidth="1"/>`;
};

/** Row by row as bytes: one text of many megabytes takes many times as long. */
function folha({ acima, cabecalhos, linhas }: Planilha): Buffer {
  const nomes = cabecalhos.map((_cabecalho, indice) => letras(indice));
  const larguras = cabecalhos.map(({ length }) => length + 3); // the button of the filter
  const partes: Buffer[] = [];
  function escrever(celulas: readonly Celula[], negrito?: boolean): void {
    const ordem = partes.length + 1;
    let linha = `<row r="${ordem}">`;
    for (let indice = 0; indice < celulas.length; indice++) {
      linha += escreverCelula(nomes[indice]! + ordem, celulas[indice]!, negrito);
    }
    partes.push(Buffer.from(`${linha}</row>`));
  }
  for (const [indice, texto] of acima.entries()) escrever([texto], indice === 0);
  escrever([]);
  escrever(cabecalhos, true);
  const filtro = `A${partes.length}:${nomes.at(-1)}${partes.length + linhas.length}`;
  for (const linha of linhas) {
    escrever(linha);
    for (let indice = 0; indice < linha.length; indice++) {
      larguras[indice] = Math.max(larguras[indice]!, larguraDe(linha[indice]!));
    }
  }
  return Buffer.concat([
    Buffer.from(
      `<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="${PLANILHA}"><sheetViews><sheetView workbookViewId="0"/></sheetViews><sheetFormatPr defaultRowHeight="16"/><cols>${larguras.map(coluna).join('')}</cols><sheetData>`,
    ),
    ...partes,
    Buffer.from(`</sheetData><autoFilter ref="${filtro}"/></worksheet>`),
  ]);
}

/** A workbook of one sheet, whose figures can be added up and whose days can be sorted. */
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
