/*
 * Runs `parseXlsx` on two saved workbooks and on small archives put together here, and checks the
 * rows, the names of the sheets left aside and the messages of refusal. The helpers build up from
 * a cell to a row to a sheet to an archive, so that a case states just the XML it is about. Many
 * archives hold a worksheet and no workbook part, which the reader accepts. Column names come back
 * as they were written, unlike those of `parseCsv`, which are turned into the form of `chave`.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { montarZip } from '../../testing/zip-de-teste.js';
import { parseXlsx } from './xlsx.js';

const linhasDe = (bytes: Uint8Array) => parseXlsx(bytes).linhas;

test('reads what a spreadsheet program saved', () => {
  const [primeira, segunda] = linhasDe(readFileSync(new URL('../../testing/amostras/planilha.xlsx', import.meta.url)));
  expect(primeira).toEqual({
    'Nº Processo': '0000001-39.2024.8.26.0100',
    Cliente: 'João da Conceição',
    'CPF/CNPJ': '529.982.247-25',
    'Área Jurídica': 'Cível',
    Advogado: 'Márcia Araújo',
    Abertura: '2024-03-07',
    Observações: 'Réu citado; aguarda "contestação"\nPrazo em curso',
  });
  // Half of the name is bold, and so it is stored in two pieces.
  expect(segunda).toMatchObject({ Cliente: 'Irmãos Gonçalves & Filhos – Comércio', 'CPF/CNPJ': '', Abertura: '' });
});

// The time is there only where the cell has one: a whole day gives ten characters, a day with a
// fraction also hours and minutes.
test('a date cell is read as its date, whatever its format; a number stays a number', () => {
  const arquivo = new URL('../../testing/amostras/planilha-com-datas.xlsx', import.meta.url);
  expect(linhasDe(readFileSync(arquivo))).toMatchObject([
    { 'Data de abertura': '2024-03-01', Valor: '1500.5', Audiência: '2024-05-02 14:30' },
    { 'Data de abertura': '1999-12-31', Valor: '12', Audiência: '2024-05-03 09:00' },
  ]);
});

// Day 45352 counted from 1899-12-30 is 2024-03-01; a workbook that counts from 1904 writes the
// same day as 43890, which is 1462 less. Times are rounded to the minute, so 45352.999999 falls on
// the next day. In `"Pasta dy" \d0_d` each d or y is quoted, escaped or a filler, so the number
// stays. Below 1 or past the year 9999 the text is handed back untouched.
test.each([
  ['14', '', '', '45352', '2024-03-01'],
  ['14', '', 'date1904="1"', '43890', '2024-03-01'],
  ['164', 'dd/mm/yyyy;@', '', '45352.999999', '2024-03-02'],
  ['164', '[$-416]d" de "mmmm" de "yyyy', '', '1', '1899-12-31'],
  ['164', '"Pasta dy" \\d0_d', '', '45352', '45352'],
  ['164', 'h:mm', '', '0.5', '0.5'],
  ['2', '', '', '45352', '45352'],
  ['14', '', '', '-3', '-3'],
  ['14', '', '', '1e300', '1e300'],
])('number format %s %s %s: %s is %s', (id, formato, propriedades, valor, esperado) => {
  // A cell's `s` counts the entries of `cellXfs` from 0, so 1 is the format under test. The entry
  // in `cellStyleXfs` must not be counted with them, or every style would move by one.
  const zip = montarZip({
    'xl/workbook.xml': `<workbook><workbookPr ${propriedades}/></workbook>`,
    'xl/styles.xml': `<styleSheet><numFmts><numFmt numFmtId="164" formatCode="${formato.replaceAll('"', '&quot;')}"/></numFmts>
      <cellStyleXfs><xf numFmtId="0"/></cellStyleXfs><cellXfs><xf numFmtId="0"/><xf numFmtId="${id}"/></cellXfs></styleSheet>`,
    'xl/worksheets/sheet1.xml': `<worksheet><row><c r="A1" t="inlineStr"><is><t>x</t></is></c></row>
      <row><c r="A2" s="1"><v>${valor}</v></c></row></worksheet>`,
  });
  expect(linhasDe(zip)).toEqual([{ x: esperado }]);
});

const texto = (referencia: string, valor: string): string =>
  `<c r="${referencia}" t="inlineStr"><is><t>${valor}</t></is></c>`;
const linha = (...celulas: string[]): string => `<row>${celulas.join('')}</row>`;
const planilha = (...linhas: string[]): Buffer =>
  montarZip({ 'xl/worksheets/sheet1.xml': `<worksheet><sheetData>${linhas.join('')}</sheetData></worksheet>` });

// OK is column 401, the last that is allowed, and its letters may be small. The row with nothing
// but an empty A2 yields no record, so the first one read is the row after it. B2 counts for x
// even though A has no value there, and a formula gives its stored result.
test('columns by their letters: the last of two alike counts, those without a header fall away', () => {
  const cabecalho = linha(texto('A1', 'x'), texto('B1', 'x'), texto('C1', '__proto__'), texto('OK1', 'fim'));
  const dados = linha('<c r="B2"><f>1+1</f><v>2</v></c>', texto('C2', 'p'), texto('D2', 'fora'), texto('ok2', 'z'));
  const [lida] = linhasDe(planilha(cabecalho, linha('<c r="A2"/>'), dados));
  expect(Object.entries(lida!)).toEqual([
    ['x', '2'],
    ['__proto__', 'p'],
    ['fim', 'z'],
  ]);
});

test('of two columns alike that the import knows neither is guessed; a line end is one, however it was written', () => {
  const cabecalho = linha(texto('A1', 'Nota'), texto('B1', 'CPF/CNPJ'), texto('C1', 'CPF / CNPJ'));
  const dados = linha(texto('A2', 'Citado_x000d_\nRéplica_x005F_x000D_'), texto('B2', '1'), texto('C2', '2'));
  // The function scores a lone name here, so both CPF columns are known to it and can't be told
  // apart. Without it the same bytes are read, as the next check shows.
  expect(() => parseXlsx(planilha(cabecalho, dados), ([nome]) => Number(nome!.startsWith('CPF')))).toThrow(
    'Duas colunas têm o mesmo nome, “CPF / CNPJ”',
  );
  // `_x000d_` and the line feed behind it make a single break. `_x005F_` stands for an underscore,
  // so what follows it is plain text and not another break.
  expect(linhasDe(planilha(cabecalho, dados))[0]).toMatchObject({ Nota: 'Citado\nRéplica_x000D_' });
});

// Names are compared as text, so sheet10 comes before sheet2.
test('reads the first sheet by name, also one whose elements have a prefix', () => {
  const aba = (valor: string) =>
    `<x:worksheet><x:row><x:c r="A1"><x:v>a</x:v></x:c></x:row><x:row><x:c r="A2"><x:v>${valor}</x:v></x:c></x:row></x:worksheet>`;
  const zip = montarZip({ 'xl/worksheets/sheet2.xml': aba('2'), 'xl/worksheets/sheet10.xml': aba('10') });
  expect(linhasDe(zip)).toEqual([{ a: '10' }]);
});

// The list has one entry: index 0 finds it, 9 lies beyond it, and the last cell has no index at
// all. The bare 9 must not show up as if it were the cell's value.
test('a cell that points to no shared text is empty', () => {
  const celulas = '<sheetData><row><c r="A1"><v>a</v></c><c r="B1"><v>b</v></c><c r="C1"><v>c</v></c></row>';
  const vazias = '<row><c r="A2" t="s"><v>0</v></c><c r="B2" t="s"><v>9</v></c><c r="C2" t="s"/></row></sheetData>';
  const zip = montarZip({
    'xl/sharedStrings.xml': '<sst><si><t>x</t></si></sst>',
    'xl/worksheets/sheet1.xml': celulas + vazias,
  });
  expect(linhasDe(zip)).toEqual([{ a: 'x', b: '', c: '' }]);
});

/**
 * The first of these rows serves as the headings, so a sheet holds one record fewer than
 * `quantidade`.
 */
const muitas = (quantidade: number): Buffer => planilha('<row><c r="A1"><v>1</v></c></row>'.repeat(quantidade));

// A cell without a reference belongs to no column, so two rows of them count as empty. OL is
// column 402, and it is refused even with no value in it.
test.each([
  ['Não há planilhas neste arquivo do Excel', montarZip({ 'xl/workbook.xml': '<workbook/>' })],
  ['A planilha está vazia', planilha(linha(texto('A1', 'só o cabeçalho')))],
  ['A planilha está vazia', planilha('<row><c><v>1</v></c></row>'.repeat(2))],
  ['A planilha tem colunas demais', planilha(linha('<c r="OL1" s="1"/>'))],
  ['A planilha passa de 20.000 linhas', muitas(20_002)],
])('refuses: %s', (mensagem, zip) => expect(() => linhasDe(zip)).toThrow(mensagem));

test('reads 20,000 records', () => expect(linhasDe(muitas(20_001))).toHaveLength(20_000));

/**
 * An empty text writes no cell at all, as a gap in a sheet. Three letters are all there are, so a
 * row can't have more than three columns.
 */
const aba = (valores: readonly string[][], mescladas = ''): string => {
  const linhas = valores.map((celulas, indice) => {
    const textos = celulas.map((valor, coluna) => (valor ? texto(`${'ABC'[coluna]}${indice + 1}`, valor) : ''));
    return `<row r="${indice + 1}">${textos.join('')}</row>`;
  });
  return `<worksheet><sheetData>${linhas.join('')}</sheetData>${mescladas}</worksheet>`;
};

test('the first sheet in sight that has the headings is read, below its title; the others are named', () => {
  const processos = (cliente: string) => aba([['Relação de processos'], [], ['Cliente', 'Área'], [cliente, 'Cível']]);
  const abas = [
    ['Capa', '', aba([['Prado e Lemos'], ['Atualizado', 'ontem']])],
    ['Listas', 'state="hidden"', processos('de uma lista')],
    ['2025', '', processos('Ana')],
    ['2024', '', processos('Caio')],
    ['Plan3', '', '<worksheet><sheetData/></worksheet>'],
  ] as const;
  const nomes = abas.map(([nome, estado], indice) => `<sheet name="${nome}" ${estado} r:id="r${indice}"/>`);
  // The files lie there in any order.
  const relacoes = abas.map(
    (_, indice) => `<Relationship Id="r${indice}" Target="worksheets/sheet${9 - indice}.xml"/>`,
  );
  // The files are numbered backwards, from sheet9 for Capa to sheet5 for Plan3, so only the
  // relations lead to the right one: 2025 is r2 and lies in sheet7.xml. The same sum must stand
  // here and in `relacoes`.
  const zip = montarZip({
    'xl/workbook.xml': `<workbook xmlns:r="r"><sheets>${nomes.join('')}</sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': `<Relationships>${relacoes.join('')}</Relationships>`,
    ...Object.fromEntries(abas.map(([, , xml], indice) => [`xl/worksheets/sheet${9 - indice}.xml`, xml])),
  });
  const contarNomes = (celulas: readonly string[]) => (celulas.includes('Cliente') ? 2 : 0);
  // Listas is hidden and Plan3 has no cells, so neither is named; Capa is named although it has no
  // headings.
  expect(parseXlsx(zip, contarNomes)).toEqual({
    linhas: [{ Cliente: 'Ana', Área: 'Cível' }],
    abasDeFora: ['Capa', '2024'],
  });
});

test('a name that is merged over several rows stands in each of them', () => {
  const valores = [
    ['Cliente', 'Número'],
    ['Marta', '1'],
    ['', '2'],
    ['', '3'],
  ];
  // The range ends at A3, so the row with number 3, whose cell is A4, keeps its empty name.
  const mescladas = '<mergeCells><mergeCell ref="A2:A3"/></mergeCells>';
  const zip = montarZip({ 'xl/worksheets/sheet1.xml': aba(valores, mescladas) });
  expect(linhasDe(zip).map(({ Cliente }) => Cliente)).toEqual(['Marta', 'Marta', '']);
});
