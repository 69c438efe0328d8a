/*
 * Packs files and unpacks them again, and writes a text into XML and reads it back, so that
 * `compactar` and `escaparXml` are both held to what a reader gets out of their output.
 */
import { expect, test } from 'vitest';
import { lerXml, textoXml } from './arvore-xml.js';
import { compactar } from './compactar.js';
import { escaparXml } from './escapar-xml.js';
import { zipEntries } from './zip.js';

test('an archive gives back its files, in their order', () => {
  const imagem = Buffer.from(Array.from({ length: 5000 }, (_, indice) => (indice * indice) % 251));
  const arquivos = new Map<string, string | Buffer>([
    ['word/document.xml', 'Petição de José'],
    ['word/media/marca.png', imagem],
    ['vazio.xml', ''],
  ]);
  const lidos = [...zipEntries(compactar(arquivos))];
  expect(lidos).toEqual([...arquivos].map(([nome, conteudo]) => [nome, Buffer.from(conteudo)]));
  // Without files only the end record is left: 8 bytes of `FIM` and 14 of counts, size and offset.
  expect(compactar([]).length).toBe(22);
});

test('a text stands in XML as it is, without what XML has no way to write', () => {
  const texto = '"Souza & Cia" <d\'Ávila>\t\n';
  expect(textoXml(lerXml(`<t>${escaparXml(`${texto}\0\v\x1f\uffff\ufffe`)}</t>`))).toBe(texto);
});
