import { dataReal } from '../shared/datas.js';
import { diasEntre } from '../shared/dias.js';
import { compactar } from './compactar.js';
import { escaparXml } from './escapar-xml.js';

/** What a number is shown as, by the number format that says so. */
const FORMATOS = {
  reais: '[$R$-416] #,##0.00;-[$R$-416] #,##0.00',
  dia: 'dd/mm/yyyy',
  porcento: '0.00%',
  duracao: '[h]:mm:ss',
};
type Formato = Exclude<keyof typeof FORMATOS, 'dia'>;

/** A text never counts as a formula, nor loses its zeros; a day is written YYYY-MM-DD. */
export type CelulaXlsx = string | number | { dia: string } | { valor: number; formato: Formato };

interface Planilha {
  /** The name of its one sheet. */
  aba: string;
  /** Lines of text above the table, the first in bold. */
  acima: readonly string[];
  /** Under them the rows can be filtered. */
  cabecalhos: readonly string[];
  linhas: readonly (readonly CelulaXlsx[])[];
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

/** Style 0 is plain, style 1 bold; those of the number formats follow in their order. */
const NEGRITO = 1;
const estiloDe = (formato: keyof typeof FORMATOS): number => NEGRITO + 1 + Object.keys(FORMATOS).indexOf(formato);
/** The first number that isn't a built-in format's. */
const PRIMEIRO_FORMATO = 164;

const estilo = (formato: number, fonte: number): string =>
  `<xf numFmtId="${formato}" fontId="${fonte}" fillId="0" borderId="0" xfId="0" applyNumberFormat="1" applyFont="1"/>`;

const codigos = Object.values(FORMATOS);
const ESTILOS = `${XML}<styleSheet xmlns="${PLANILHA}"><numFmts count="${codigos.length}">${codigos
  .map((codigo, indice) => `<numFmt numFmtId="${PRIMEIRO_FORMATO + indice}" formatCode="${escaparXml(codigo)}"/>`)
  .join(
    '',
  )}</numFmts><fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts><fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs><cellXfs count="${codigos.length + 2}">${estilo(0, 0)}${estilo(0, 1)}${codigos.map((_codigo, indice) => estilo(PRIMEIRO_FORMATO + indice, 0)).join('')}</cellXfs></styleSheet>`;

/** 0 is A, 25 is Z, 26 is AA. */
const letras = (coluna: number): string =>
  (coluna < 26 ? '' : letras(Math.floor(coluna / 26) - 1)) + String.fromCharCode(65 + (coluna % 26));

/** The days of a workbook are counted from here; the year 1900 counts as a leap year, so this holds from March on. */
const DIA_ZERO = '1899-12-30';
const PRIMEIRO_DIA = '1900-03-01';

const numero = (onde: string, valor: number, estilo = 0): string => `<c r="${onde}" s="${estilo}"><v>${valor}</v></c>`;

function escreverCelula(onde: string, celula: CelulaXlsx, negrito = false): string {
  // A text may run over what is empty beside it.
  if (celula === '') return '';
  if (typeof celula === 'string') {
    return `<c r="${onde}"${negrito ? ` s="${NEGRITO}"` : ''} t="inlineStr"><is><t xml:space="preserve">${escaparXml(celula)}</t></is></c>`;
  }
  if (typeof celula === 'number') return numero(onde, celula);
  if ('valor' in celula) return numero(onde, celula.valor, estiloDe(celula.formato));
  const { dia } = celula;
  return dataReal(dia) && dia >= PRIMEIRO_DIA
    ? numero(onde, diasEntre(DIA_ZERO, dia), estiloDe('dia'))
    : escreverCelula(onde, dia);
}

const [LARGURA_MINIMA, LARGURA_MAXIMA] = [9, 60];

/** About how many characters a cell takes; an amount has its sign, its points and its cents. */
const larguraDe = (celula: CelulaXlsx): number => {
  if (typeof celula === 'string') return celula.length;
  return typeof celula === 'object' && 'valor' in celula ? String(Math.trunc(celula.valor)).length * 1.3 + 6 : 10;
};

function colunas({ cabecalhos, linhas }: Planilha): string {
  const larguras = cabecalhos.map((cabecalho, coluna) => {
    let maior = cabecalho.length + 3; // the button of the filter
    for (const linha of linhas) maior = Math.max(maior, larguraDe(linha[coluna]!));
    return Math.min(LARGURA_MAXIMA, Math.max(LARGURA_MINIMA, Math.ceil(maior + 1)));
  });
  return larguras
    .map((largura, coluna) => `<col min="${coluna + 1}" max="${coluna + 1}" width="${largura}" customWidth="1"/>`)
    .join('');
}

/** Row by row as bytes: one text of many megabytes takes many times as long. */
function folha(planilha: Planilha): Buffer {
  const { acima, cabecalhos, linhas } = planilha;
  const nomes = cabecalhos.map((_cabecalho, coluna) => letras(coluna));
  const partes: Buffer[] = [];
  function escrever(celulas: readonly CelulaXlsx[], negrito?: boolean): void {
    const numero = partes.length + 1;
    const escritas = celulas.map((celula, coluna) => escreverCelula(`${nomes[coluna]}${numero}`, celula, negrito));
    partes.push(Buffer.from(`<row r="${numero}">${escritas.join('')}</row>`));
  }
  for (const [indice, texto] of acima.entries()) escrever([texto], indice === 0);
  escrever([]);
  escrever(cabecalhos, true);
  const filtro = `A${partes.length}:${nomes.at(-1)}${partes.length + linhas.length}`;
  for (const linha of linhas) escrever(linha);
  return Buffer.concat([
    Buffer.from(
      `<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="${PLANILHA}"><sheetViews><sheetView workbookViewId="0"/></sheetViews><sheetFormatPr defaultRowHeight="16"/><cols>${colunas(planilha)}</cols><sheetData>`,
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
