import { expect, test } from 'vitest';
import { parseCsv } from '../../formats/csv.js';
import { chave, numeroDaLinha } from '../../formats/tabela.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { Processo } from '../../shared/store/processos.js';
import { analisar, colunasSemCampo, contarNomes, dataISO, extrair } from './migracao-core.js';

test.each([
  ['Nº Processo', 'n_processo'],
  [' CPF/CNPJ ', 'cpf_cnpj'],
  ['(Área  Jurídica)', 'area_juridica'],
])('the column %s is %s', (nome, esperada) => expect(chave(nome)).toBe(esperada));

const TABELA = 'Cliente;Processo;Área;Responsável\nAna;0000001-39.2024.8.26.0100;Cível;Rui\nBia;;Cível;Rui';
/**
 * Of these names `contarNomes` knows only Área. The nearly empty line with 2026 has to stay a row
 * of its own.
 */
const PROPRIA = 'Partes;Autos;Vara;Área\n;;2026;\nAna x Rui;0000001-39.2024.8.26.0100;3ª;Cível';
/**
 * The last line has the words Cliente and Processo, two known names against the one, Parte, in the
 * real heading. Its old number has 15 digits, so `ehDado` makes the line count 0 and the heading
 * wins.
 */
const ESTRANHA =
  'Parte;Posição;Autos;Espécie\nAna;Autor;2003.61.00.012345-6;Ação\nRui;Cliente;2004.61.00.012345-6;Processo';

test.each([
  ['filters that are wider than the table', `Cliente:;Todos;Situação:;Ativos;Área:;Todas\n${TABELA}`, [3, 4]],
  ['a filter by a lawsuit', `Processo:;0000001-39.2024.8.26.0100\n${TABELA}`, [3, 4]],
  ['a title with many commas', `Silva, Souza, Lima, Prado, Reis e Advogados\n${TABELA}`, [3, 4]],
  ['a title of two cells above one known name', `Prado e Lemos;Janeiro;;\n${PROPRIA}`, [3, 4]],
  ['records that have numbers of former times', ESTRANHA, [2, 3]],
])('%s take no line from a table', (_caso, texto, numeros) => {
  const linhas = parseCsv(texto, contarNomes);
  expect(linhas.map((_linha, indice) => numeroDaLinha(linhas, indice))).toEqual(numeros);
});

// `HORA` cuts off what follows the first ten characters, if it looks like a time or a court's
// remark. No time zone is applied: the day stays as written. A dash has no digit and so counts as
// no date.
test.each([
  [' 29/02/2024 ', '2024-02-29'],
  ['2024-12-31', '2024-12-31'],
  ['2024-03-01 00:00:00', '2024-03-01'],
  ['2024-03-01T03:00:00.000Z', '2024-03-01'],
  ['01/03/2024 14:30', '2024-03-01'],
  ['12/03/2021 às 14:05 - Livre', '2021-03-12'],
  ['12/03/2021 14:05 - Livre', '2021-03-12'],
  ['-', ''],
  ['', ''],
])('the date %j is %j', (texto, data) => expect(dataISO(texto)).toBe(data));

// The first two have the right form but name no acceptable day: 2023 has no 29 February, and 0099
// lies below the year 100. The others fail on their form; "cedo" is no time, so it stays in the
// text and in the message.
test.each([
  ['29/02/2023', 'Confira a data: 29/02/2023'],
  ['0099-01-01', 'Confira a data: 0099-01-01'],
  ['2024/02/29', 'Escreva a data como 05/03/2024, não 2024/02/29'],
  ['5/3/2024', 'Escreva a data como 05/03/2024, não 5/3/2024'],
  ['2024-03-01 cedo', 'Escreva a data como 05/03/2024, não 2024-03-01 cedo'],
])('refuses the date %s', (texto, mensagem) => expect(() => dataISO(texto)).toThrow(mensagem));

// The order in `ALIASES` decides, not the order in the row: NOME goes before Parte. Two columns
// with the same normalised name share one place, and the last one stays. Parte isn't used beside a
// column Cliente, even an empty one, as it may name the opponent. A malformed date such as
// 5/3/2021 is still handed on, so that `dataISO` can complain of it instead of its being lost.
test.each([
  [{ Parte: 'B', 'Nome civil': 'x', NOME: ' A ' }, 'cliente', 'A'],
  // The wizard's own labels, and what people write.
  [{ 'CPF/CNPJ do cliente': '1' }, 'cpfCnpj', '1'],
  [{ 'Data de abertura': '2' }, 'abertura', '2'],
  [{ 'Número CNJ': '3' }, 'numero', '3'],
  [{ 'Advogado(a) responsável': 'B' }, 'responsavel', 'B'],
  [{ cliente: 'primeira', CLIENTE: 'última' }, 'cliente', 'última'],
  [{ cliente: ' ', nome: 'Ana' }, 'cliente', 'Ana'],
  [{ Cliente: '', Parte: 'Banco' }, 'cliente', ''],
  [{ Cliente: '王伟' }, 'cliente', '王伟'],
  [{ 'CPF/CNPJ': '1', cpfCnpj: 2 }, 'cpfCnpj', '2'],
  [{ cliente: { id: 1 }, nome: null }, 'cliente', ''],
  [{ historico: [{ data: '2024-01-02', texto: 'Citação' }, 'Réplica'] }, 'observacoes', '2024-01-02; Citação; Réplica'],
  [{ Advogado: '-', Responsável: ' — ' }, 'responsavel', ''],
  // Courts write there how a lawsuit was assigned.
  [{ Distribuição: 'Por dependência' }, 'abertura', ''],
  [{ Distribuição: '12/03/2021 - Livre' }, 'abertura', '12/03/2021 - Livre'],
  [{ Distribuição: '5/3/2021' }, 'abertura', '5/3/2021'],
  [{ CPF: '000.000.000-00', CNPJ: '1' }, 'cpfCnpj', '1'],
  [{ constructor: 'x' }, 'status', ''],
] as const)('%j has as %s %j', (linha, campo, valor) => expect(extrair(linha, campo)).toBe(valor));

/**
 * Their check digits are right. The third is already registered, the other two are free.
 */
const NUMEROS = ['0000001-39.2024.8.26.0100', '0000002-24.2024.8.26.0100', '0000003-09.2024.8.26.0100'] as const;
const linha = { cliente: 'Ana', area: 'Cível', responsavel: 'Bia' };
/**
 * The lawsuit without a number must not make a duplicate of each row that has none: the row with
 * "s/n" below has to wait instead.
 */
const processos = [{ numero: NUMEROS[2] }, { numero: '' }] as Processo[];
/**
 * The first two are the same name once compared, so only a document can tell them apart. Bento has
 * one already.
 */
const clientes = [
  ...['José  Lima', 'jose lima', 'Ana'].map((nome) => ({ nome })),
  { nome: 'Bento', documento: '11144477735' },
] as Cliente[];

test('a good row becomes a new lawsuit', () => {
  // The limit of 200 characters holds for client, area and lawyer, not for the notes.
  const observacoes = 'x'.repeat(4001);
  const lote = analisar(
    [{ ...linha, cnj: NUMEROS[0].replace(/\D/g, ''), cpf: '529.982.247-25', data_abertura: '07/03/2024', observacoes }],
    processos,
    clientes,
  );
  expect(lote).toEqual({
    novos: [
      {
        ...linha,
        // As the office's own forms store it.
        area: 'Civil',
        numero: NUMEROS[0],
        status: 'Em análise',
        abertura: '2024-03-07',
        observacoes,
        cpfCnpj: '52998224725',
      },
    ],
    ignorar: [],
    falhas: [],
    reunidos: [{ nome: 'Ana', processos: 1, cadastrado: true }],
    ausentes: [],
    total: 1,
    apto: true,
    contagem: { importar: 1, duplicados: 0, pendencias: 0 },
  });
});

// Ten digits are padded to the eleven of a CPF, and the result is valid. "191" is shorter than the
// eight digits `comZeros` asks for, so it stays as it is and the row fails.
test.each([
  ['1234567890', '01234567890'],
  ['191', '191'],
])('a document that a spreadsheet took for a number gets its zeros back: %s', (cpf, esperado) => {
  const { novos, falhas } = analisar([{ ...linha, numero: NUMEROS[0], cpf }]);
  expect([...novos.map(({ cpfCnpj }) => cpfCnpj), ...falhas.map(() => cpf)]).toEqual([esperado]);
});

// A row gets only the first reason that `examinar` meets. That is why the cases about area, length
// and document can do without a number: those checks come before it.
test.each([
  [null, 'Este registro não pode ser lido'],
  [[], 'Este registro não pode ser lido'],
  [{ ...linha, area: ' ' }, 'Falta o cliente, a área ou o responsável'],
  [{ ...linha, responsavel: 'x'.repeat(201) }, 'Um campo passa de 200 caracteres'],
  [{ ...linha, cpf: '111.111.111-11' }, 'Este CPF ou CNPJ não existe'],
  [{ ...linha, numero: '0000001-40.2024.8.26.0100' }, 'Este número CNJ não existe'],
  [{ ...linha, numero: NUMEROS[0], abertura: '45358' }, 'Escreva a data como 05/03/2024, não 45358'],
  [{ ...linha, numero: 's/n' }, 'Sem número CNJ não dá para importar: descarte a linha e cadastre o processo à mão'],
  [
    { ...linha, cliente: 'José Lima', numero: NUMEROS[0], cpf: '-' },
    'Há mais de um cliente com este nome: informe o CPF ou o CNPJ',
  ],
  // Whatever would end the import is told of its line.
  [
    { ...linha, cliente: 'Bento', numero: NUMEROS[0] },
    'Já existe um cliente com este nome e com CPF ou CNPJ: informe-o',
  ],
  [{ ...linha, cpf: '11144477735', numero: NUMEROS[0] }, 'Este CPF ou CNPJ é de Bento. Confira o nome'],
])('the row %.80j waits', (pendente, motivo) => {
  const lote = analisar([pendente], processos, clientes);
  expect(lote).toMatchObject({ falhas: [{ linha: 2, motivo }], apto: false, contagem: { importar: 0, pendencias: 1 } });
});

test('a number counts once, also when its first row waits for its date; a row refused before that leaves it free', () => {
  const lote = analisar(
    [
      { ...linha, numero: NUMEROS[2] },
      { ...linha, numero: NUMEROS[0], abertura: '31/02/2024' },
      { ...linha, numero: NUMEROS[0] },
      { ...linha, numero: NUMEROS[1], area: '' },
      { ...linha, numero: NUMEROS[1] },
      { ...linha, cliente: 'José Lima', numero: NUMEROS[1] },
    ],
    processos,
    clientes,
  );
  expect(lote.ignorar).toEqual([
    { linha: 2, motivo: 'Ana: o processo já está cadastrado' },
    { linha: 4, motivo: 'Ana: o processo já está no arquivo' },
    { linha: 7, motivo: 'José Lima: o processo já está no arquivo, com Ana' },
  ]);
  expect(lote.falhas.map((falha) => falha.linha)).toEqual([3, 5]);
  expect(lote.novos.map((novo) => novo.numero)).toEqual([NUMEROS[1]]);
});

const DUAS = 'O arquivo tem CPF ou CNPJ em mais de uma coluna';
// CPF beside CNPJ may both be the client's, so only the line that fills both waits. With any other
// pair, one line with two different documents puts the whole file in doubt. "191" is no valid
// document, yet the question about the columns comes first.
test.each([
  [
    'people and companies',
    [
      { CPF: '52998224725', CNPJ: '-' },
      { CPF: '', CNPJ: '11222333000181' },
    ],
    undefined,
    [],
  ],
  ['one line with both', [{ CPF: '52998224725', CNPJ: '11222333000181' }, { CPF: '52998224725' }], undefined, [2]],
  // Its second line would get the opponent's.
  ['the other party', [{ CPF: '52998224725', 'CPF/CNPJ': '11222333000181' }, { 'CPF/CNPJ': '191' }], undefined, [2, 3]],
  ['the other party, by any name', [{ CPFCNPJ: '52998224725', CPF: '11144477735' }, { CPF: '191' }], undefined, [2, 3]],
  [
    'a chosen one',
    [
      { cpfCnpj: '52998224725', 'CPF/CNPJ': '1' },
      { cpfCnpj: '', 'CPF/CNPJ': '1' },
    ],
    'cpfCnpj',
    [],
  ],
] as const)('two columns with documents: %s', (_caso, documentos, escolhido, esperam) => {
  // Different names and numbers keep the rules for namesakes and duplicates out of these cases.
  const linhas = documentos.map((um, indice) => ({
    ...linha,
    cliente: `Ana ${indice}`,
    numero: NUMEROS[indice],
    ...um,
  }));
  // The column is missing for the whole file when more than half of the rows wait for it: one of
  // two isn't enough, two of two are.
  const { falhas, novos, ausentes } = analisar(linhas, [], [], { escolhidos: new Set(escolhido ? [escolhido] : []) });
  // Where most lines wait for it, the column is asked for once.
  expect(ausentes).toEqual(esperam.length > 1 ? ['cpfCnpj'] : []);
  expect(falhas.map((falha) => [falha.linha, falha.motivo.startsWith(DUAS)])).toEqual(esperam.map((um) => [um, true]));
  // An empty chosen column stays empty; the value 1 beside it isn't used instead.
  if (escolhido) expect(novos.map(({ cpfCnpj }) => cpfCnpj)).toEqual(['52998224725', '']);
});

// Works in either order because `analisar` gathers the documents of each name before it examines
// the first row.
test.each([[['52998224725', '', '11144477735']], [['', '52998224725', '11144477735']]])(
  'of two namesakes in a file, a line without a document is nobody’s, in whichever order: %j',
  (documentos) => {
    const linhas = documentos.map((cpf, indice) => ({ ...linha, numero: NUMEROS[indice], cpf }));
    expect(analisar(linhas).falhas).toEqual([
      { linha: documentos.indexOf('') + 2, motivo: 'Há mais de um cliente com este nome: informe o CPF ou o CNPJ' },
    ]);
  },
);

// Nome completo repeats the client, so nothing is lost with it. Pasta says something only in the
// second row, and there Descrição differs from Observações, which goes before it.
test('names the columns that an import leaves out: unknown ones, and those whose place another one takes', () => {
  const linhas = [
    { Cliente: 'Ana', 'Nome completo': 'Ana', Pasta: '', Descrição: 'Citado', Observações: 'Citado' },
    { Cliente: 'Bia', 'Nome completo': 'Bia', Pasta: '17', Descrição: 'Réplica', Observações: 'Citado' },
    null,
  ];
  expect(colunasSemCampo(linhas)).toEqual(['Pasta', 'Descrição']);
});

test.each([[{}], [Array(20_001).fill(linha)]])('a batch that is no list, or too long a one, is refused', (lote) => {
  expect(() => analisar(lote)).toThrow('Este arquivo não pode ser lido');
});
