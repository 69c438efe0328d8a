/*
 * Runs `read` on sample files and on content built in memory, to show that encoding, packing and
 * folder layout don't change the rows. The extension chooses the format, and the `csv` module is
 * handed in as an argument. The tests on packages also check which entry counts as data, which as
 * the manifest and which as an attachment.
 */
import { readFileSync } from 'node:fs';
import { extname } from 'node:path';
import { expect, test } from 'vitest';
import { montarZip } from '../../../testing/zip-de-teste.js';
import * as csv from '../../formats/csv.js';
import { read } from './leitores-importacao.js';

const ler = (nome: string) =>
  read(readFileSync(new URL(`../../../testing/amostras/${nome}`, import.meta.url)), extname(nome), csv);
const lerTexto = (texto: string, extensao: string) => read(Buffer.from(texto), extensao, csv);

test('a spreadsheet saved in Windows-1252 reads as the same one in UTF-8', () => {
  const { rows, fonte } = ler('planilha-utf-8.csv');
  expect(fonte).toBe('Texto');
  // This row has a dash and a euro sign, which Windows-1252 has and ISO-8859-1 lacks, so confusing
  // the two encodings would show here.
  expect(rows[1]).toMatchObject({
    cliente: 'Irmãos Gonçalves & Filhos – Comércio',
    observacoes: 'Crédito de R$ 1.500,00 (€ 250)',
  });
  expect(ler('planilha-windows-1252.csv').rows).toEqual(rows);
  const unicode = Buffer.from('\uFEFFcliente\tárea\r\nJoão\tCível', 'utf16le');
  // `swap16` turns the bytes around in place, giving big-endian text; the copy keeps the
  // little-endian buffer intact for its own turn.
  for (const bytes of [unicode, Buffer.from(unicode).swap16()]) {
    expect(read(bytes, '.txt', csv).rows).toEqual([{ cliente: 'João', area: 'Cível' }]);
  }
  // In Latin-1 the "ã" is a single byte that isn't valid UTF-8 here, and the XML names no
  // encoding.
  const xml = Buffer.from('<item><cliente>João</cliente></item>', 'latin1');
  expect(read(xml, '.XML', csv)).toMatchObject({ fonte: 'XML', rows: [{ cliente: 'João' }] });
});

test('JSON: a list, or the list under processos, as it stands', () => {
  // Items that are no records, such as 1 and null, pass through untouched, and the byte order mark
  // before the list does no harm.
  expect(lerTexto('\uFEFF[1, null, {"a":2}]', '.json')).toEqual({
    rows: [1, null, { a: 2 }],
    fonte: 'JSON',
    anexos: [],
    pacote: null,
  });
  expect(lerTexto('{"processos":[]}', '.json').rows).toEqual([]);
});

test('a ZIP package: one data file, the manifest at its root, and the other files', () => {
  const { rows, fonte, anexos, pacote } = ler('pacote-transmitido.zip');
  expect(rows).toEqual(ler('planilha-utf-8.csv').rows);
  // These attachments are the paths found in the ZIP; the empty list in `pacote` below is what the
  // manifest names.
  expect([fonte, anexos]).toEqual(['export.csv', ['anexos/petição.pdf']]);
  expect(pacote).toMatchObject({ versao: 1, registros: {}, anexos: [] });
  expect(pacote!.arquivos.size).toBe(3);
});

test('a package whose folder was compressed is read like one whose files were', () => {
  const arquivos = {
    'export.csv': 'a\n1',
    'vestorin-migracao.json': '{"versao":1,"registros":{}}',
    'anexos/a.pdf': 'x',
  };
  const naPasta = Object.fromEntries(Object.entries(arquivos).map(([nome, texto]) => [`Migração 2024/${nome}`, texto]));
  // The entry under `__MACOSX` also ends in .csv: taken for data, it would make two data files and
  // have the package refused.
  const doMac = { 'Migração 2024/': '', ...naPasta, '__MACOSX/Migração 2024/._export.csv': 'x' };
  expect(read(montarZip(doMac), '.zip', csv)).toEqual(read(montarZip(arquivos), '.zip', csv));
  // Without this, the comparison above would also pass if neither package had its manifest
  // recognised.
  expect(read(montarZip(doMac), '.zip', csv).pacote).not.toBeNull();
});

test('an accent written beside its letter, as some Macs do, makes no other name', () => {
  const anexo = 'anexos/petição.pdf';
  const manifesto = JSON.stringify({ versao: 1, registros: {}, anexos: [{ arquivo: anexo }] });
  // NFD splits "ç" and "ã" into letter and accent, so the entry's name differs from the manifest's
  // in its characters though it looks the same. The lookup with the manifest's spelling must still
  // find it.
  const arquivos = { 'a.csv': 'a\n1', 'vestorin-migracao.json': manifesto, [anexo.normalize('NFD')]: 'x' };
  expect(read(montarZip(arquivos), '.zip', csv).pacote?.arquivos.get(anexo)).toBeDefined();
});

const DADOS = { 'dados/Export.JSON': '[{"a":1}]' };
test('what stands elsewhere or under the former name is neither manifest nor data', () => {
  // The CSV isn't data because it lies under a folder named "Anexos", whatever the capitals or
  // depth. All three files end up among the attachments, and `pacote` stays null.
  const outros = { 'pacote/vestorin-migracao.json': 'x', 'morvane-migracao.json': 'x', 'a/Anexos/b/c.csv': 'x' };
  expect(read(montarZip({ ...DADOS, ...outros }), '.zip', csv)).toEqual({
    rows: [{ a: 1 }],
    fonte: 'dados/Export.JSON',
    anexos: Object.keys(outros),
    pacote: null,
  });
});

// The first package has no data file, since a CSV under "documentos" doesn't count; the second has
// two. A version given as text or a missing `registros` makes the manifest wrong, and one byte
// over 1 MiB makes it too large.
test.each([
  [{ 'documentos/a.csv': 'x' }, 'O ZIP precisa ter um só arquivo de dados'],
  [{ ...DADOS, 'b.csv': 'x' }, 'O ZIP precisa ter um só arquivo de dados'],
  [{ ...DADOS, 'vestorin-migracao.json': '{"versao":"1","registros":{}}' }, 'está errada'],
  [{ ...DADOS, 'vestorin-migracao.json': '{"versao":1}' }, 'está errada'],
  [{ ...DADOS, 'vestorin-migracao.json': ' '.repeat(1024 * 1024 + 1) }, 'A lista do pacote é grande demais'],
])('refuses the package %.80j', (arquivos, mensagem) => {
  expect(() => read(montarZip(arquivos), '.zip', csv)).toThrow(mensagem);
});

// The third text opens 101 lists and closes none, as the bracket in quotes is only text. An object
// without `processos` is refused, unlike the empty list under that name, which reads as no rows.
test.each([
  ['{"a":1}', '.json', 'Não há processos neste arquivo'],
  ['[1,', '.json', 'O arquivo está danificado'],
  ['["]",'.repeat(101), '.json', 'O arquivo está danificado'],
  ['x', '.XLS', 'formato antigo do Excel (.xls)'],
  ['x', '.PDF', 'O Vestorin não lê arquivos .pdf'],
])('refuses %s as %s', (texto, extensao, mensagem) => {
  expect(() => lerTexto(texto, extensao)).toThrow(mensagem);
});
