/*
 * Feeds whole texts to `parseCsv` and checks the rows, refusals and line numbers that come back.
 * The first cases pass no function that counts known names, so the filled cells alone decide where
 * the headings are; the last ones pass `conhecidos`, which also tells a record from a heading.
 * `numeroDaLinha` knows a row only as the very object that was returned, so a copied row would
 * lose its number.
 */
import { expect, test } from 'vitest';
import { parseCsv } from './csv.js';
import { chave, numeroDaLinha } from './tabela.js';

// A tie between separators goes to the comma: `a;b,c` has two parts either way, so its columns are
// a_b and c.
test.each([
  ['Nº Processo;Nome, Cliente;Área\n1;Ana;Cível', { n_processo: '1', nome_cliente: 'Ana', area: 'Cível' }],
  ['a;b,c\n1;2,3', { a_b: '1;2', c: '3' }],
  [
    '\uFEFFcliente,obs\r\n  Ana ,"linha 1\r\nlinha ""2"", fim"\r\n',
    { cliente: '  Ana ', obs: 'linha 1\r\nlinha "2", fim' },
  ],
  ['a,b\nab"c,"ab"c"d"', { a: 'ab"c', b: 'abc"d"' }],
  ['"Nome\r\ndo cliente";"Telefone\ncelular"\n"Ana\nLima";1', { nome_do_cliente: 'Ana\nLima', telefone_celular: '1' }],
  ['sep=|\r\na;b|c\r\n1|2', { a_b: '1', c: '2' }],
  ['\uFEFFSEP=,\na,b\n1,2', { a: '1', b: '2' }],
  ['a,b\tc;d\te\n1\t2\t3', { a_b: '1', c_d: '2', e: '3' }],
  ['Cliente;;CNJ;;\nAna;;1;;', { cliente: 'Ana', cnj: '1' }],
  ['a,constructor,__proto__\n"","""",""x', { a: '', constructor: '"', proto: 'x' }],
])('%j', (texto, linha) => {
  const [lida, ...outras] = parseCsv(texto);
  // Entries show the order of the columns too, which a comparison of objects passes over.
  expect(Object.entries(lida!)).toEqual(Object.entries(linha));
  expect(outras).toEqual([]);
});

// The row limit leaves out the headings: the last case has 20,002 lines, which is 20,001 records
// and so one too many.
test.each([
  ['a,b\n1,"2\n3,4', 'O arquivo tem aspas que não se fecham'],
  ['a,b\n , \n\n', 'A planilha está vazia'],
  ['Número,numero\n1,2', 'Duas colunas têm o mesmo nome'],
  [';'.repeat(24 * 1024 * 1024), 'A planilha tem colunas demais'],
  ['a,b\n\n1,2\n\n3', 'A linha 5 tem colunas a mais ou a menos'],
  [`a${'\n1'.repeat(20_001)}`, 'A planilha passa de 20.000 linhas'],
])('refuses %.20j', (texto, mensagem) => expect(() => parseCsv(texto)).toThrow(mensagem));

test('titles above the headings are passed over, whatever separates their words', () => {
  const titulos = 'Processos, por cliente, em 2024;;\n;;\n';
  // It answers 2 because `acharCabecalho` takes known headings only from more than one name; with
  // 1, the title, whose commas give it three filled cells, would be chosen.
  const contarNomes = (celulas: readonly string[]) => (celulas.includes('Cliente') ? 2 : 0);
  expect(parseCsv(`${titulos}Cliente;Área;Valor\nAna;Cível;"1,50"`, contarNomes)).toEqual([
    { cliente: 'Ana', area: 'Cível', valor: '1,50' },
  ]);
  expect(parseCsv('Relação de processos\npolo;materia\nAna;Cível')).toEqual([{ polo: 'Ana', materia: 'Cível' }]);
});

const NOMES = ['cliente', 'processo', 'advogado', 'situacao', 'area'];
const conhecidos = (celulas: readonly string[]) =>
  celulas.some((celula) => /^\d{20}$/.test(celula))
    ? -1
    : celulas.filter((celula) => NOMES.includes(chave(celula))).length;
const CNJ = '00000014520248260100';

// A break inside quotes adds no line: in the last case Rui has number 4, though four line breaks
// stand before that row.
test.each([
  [
    'a record with the words of headings',
    `Parte;Posição;Autos;Espécie\nAna;Autor;${CNJ};Civil\nRui;Cliente;;Processo`,
    [2, 3],
  ],
  ['the filters of a report', `Advogado:;Todos;Situação:\n\nCliente;Processo;Área;Advogado\nAna;${CNJ};Civil;Rui`, [4]],
  ['a title and a name over two lines', `Relação\n"Cliente";Processo\n"Ana\nLima";${CNJ}\nRui;`, [3, 4]],
])('headings are found below or above %s, and lines keep their numbers', (_caso, texto, numeros) => {
  const linhas = parseCsv(texto, conhecidos);
  expect(linhas.map((_linha, indice) => numeroDaLinha(linhas, indice))).toEqual(numeros);
});

test('a file without headings is refused, for its first record would be lost', () => {
  expect(() => parseCsv(`Ana;${CNJ}\nRui;1`, conhecidos)).toThrow('Falta a linha com os nomes das colunas');
});

test('reads 20,000 lines', () => expect(parseCsv(`a${'\n1'.repeat(20_000)}`)).toHaveLength(20_000));
