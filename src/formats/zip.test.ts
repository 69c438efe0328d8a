/*
 * Feeds zipEntries sample archives from disk and ones montarZip builds in memory, some with bytes
 * overwritten in place. Overwriting keeps every length, so the offsets stored in the archive still
 * hold and reading gets as far as the check under test. Refusals are matched by message, since
 * each stands for a different check.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { montarZip } from '../../testing/zip-de-teste.js';
import { LIMIT, zipEntries } from './zip.js';

const amostra = (nome: string): Buffer => readFileSync(new URL(`../../testing/amostras/${nome}`, import.meta.url));

test.each(['pacote-transmitido.zip', 'pacote-comentado.zip'])('reads what the zip command wrote: %s', (nome) => {
  const entradas = zipEntries(amostra(nome));
  expect([...entradas.keys()]).toEqual(['export.csv', 'vestorin-migracao.json', 'anexos/petição.pdf']);
  expect(entradas.get('export.csv')).toEqual(amostra('planilha-utf-8.csv'));
  expect(entradas.get('anexos/petição.pdf')?.toString()).toBe('%PDF-1.4\n%fim\n');
});

test('a workbook with a password says how it can be read', () => {
  // Zeros on both sides hold no end record, so the search for it runs out before the UTF-16 name
  // is looked for.
  const protegido = Buffer.concat([Buffer.alloc(512), Buffer.from('EncryptedPackage', 'utf16le'), Buffer.alloc(512)]);
  expect(() => zipEntries(protegido)).toThrow('tem senha');
});

test('reads names in the code page of a Brazilian Windows, and passes over what macOS adds', () => {
  const zip = montarZip({ 'petiXXo.pdf': 'a', '__MACOSX/._petição.pdf': 'b', 'dados/.DS_Store': 'c' });
  const nome = Buffer.from([0x87, 0xc6]);
  // Both the entry's own header and the directory hold the name, hence the loop. 0x87 can't begin
  // a UTF-8 character, so the name is read by the CP850 table.
  for (let posicao = zip.indexOf('XX'); posicao >= 0; posicao = zip.indexOf('XX')) nome.copy(zip, posicao);
  expect([...zipEntries(zip).keys()]).toEqual(['petição.pdf']);
});

test('finds the directory behind the longest comment, and none behind more', () => {
  const zip = montarZip({ 'a.txt': 'a' });
  // A comment's length has 16 bits. The search goes back 22 + 65,535 = 65,557 bytes, so one more
  // puts the record out of reach.
  expect(zipEntries(Buffer.concat([zip, Buffer.alloc(65_535)])).size).toBe(1);
  expect(() => zipEntries(Buffer.concat([zip, Buffer.alloc(65_536)]))).toThrow('O arquivo está danificado');
});

test.each(['dados/../x.csv', '/x.csv', 'a\\x.csv', 'C:x.csv'])('refuses the path %s', (caminho) => {
  expect(() => zipEntries(montarZip({ [caminho]: 'a' }))).toThrow('Caminho inseguro no ZIP');
});

test('refuses more than 200 entries, and two of one name', () => {
  const arquivos = (quantidade: number) =>
    montarZip(Object.fromEntries(Array.from({ length: quantidade }, (_, numero) => [`${numero}.txt`, ''])));
  expect(zipEntries(arquivos(200)).size).toBe(200);
  expect(() => zipEntries(arquivos(201))).toThrow('O ZIP tem mais de 200 arquivos');
  const repetido = montarZip({ 'a.txt': 'a', 'b.txt': 'b' });
  // The last occurrence is the one in the directory, the only place from which names are read.
  repetido.write('a', repetido.lastIndexOf('b.txt'));
  expect(() => zipEntries(repetido)).toThrow('Nomes de arquivo duplicados dentro do ZIP');
});

/** Offsets in the directory's header of the compressed entry `export.csv`. */
test.each([
  ['its signature', 0, 0, 'O arquivo está danificado'],
  ['encryption', 8, 1, 'ZIP criptografado requer extração autorizada antes da importação'],
  ['another method', 10, 12, 'Compressão ZIP não suportada'],
  ['data passed off as stored', 10, 0, 'Tamanho ZIP divergente'],
  ['the digest', 16, 1, 'Verificação CRC do ZIP falhou'],
  ['a cut stream', 20, 40, 'O arquivo está danificado'],
  ['data beyond the end', 20, 60_000, 'ZIP truncado'],
  ['the size', 24, 1, 'Tamanho ZIP divergente'],
  ['a size beyond the limit', 26, LIMIT / 65_536 + 1, 'ZIP excede 24 MB descompactados'],
  ['the place of the data', 42, 1, 'Entrada ZIP inválida'],
])('refuses a change of %s', (_, posicao, valor, mensagem) => {
  const zip = Buffer.from(amostra('pacote-comentado.zip'));
  // Two bytes change in the first directory header. Sizes take four, so offset 26 is the upper
  // half of the one at 24: 385 × 65,536 = 25,231,360, just above LIMIT.
  zip.writeUInt16LE(valor, zip.indexOf('PK\x01\x02') + posicao);
  expect(() => zipEntries(zip)).toThrow(mensagem);
});
