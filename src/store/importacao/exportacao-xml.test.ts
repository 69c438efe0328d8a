/*
 * Feeds `parseXml` small exports as text and checks the records, the tolerance for careless
 * markup, the refusals and the cost on long input. The expected values fix details such as the
 * order of fields, the trimming of text and the dropping of empty records.
 */
import { expect, test } from 'vitest';
import { LIMIT } from '../../formats/zip.js';
import { parseXml } from './exportacao-xml.js';

test('reads records of any of the four names whole, their fields as plain text', () => {
  // References are decoded once, so `&amp;lt;` ends as `&lt;` and not as "<". The `item` elements
  // inside `andamentos` are text of that field, as the record around them is already open. The
  // empty `row` yields no record, which leaves three of four.
  const xml = `<?xml version="1.0"?>
    <x:processos total="3" xmlns:x="urn:sistema">
      <!-- <processo><cliente>Apagado</cliente></processo> -->
      <x:processo id="1">
        <x:cliente tipo="pj">Silva &amp; <b>Filhos</b> &amp;lt;SP&gt; &#x41;&#X41;&#65;</x:cliente>
        <andamentos><item>Citação</item> <item>Réplica</item></andamentos>
        <obs><![CDATA[Réu <i>revel</i> & multa < 10% <!DOCTYPE>]]></obs>
        <constructor>sim</constructor><__proto__>p</__proto__><área>Cível</área>
        <cpf/>
      </x:processo>
      <PROCESSO><Item>7</Item><cliente>Ana</cliente></PROCESSO>
      <row></row>
      <registro><a-1.x>1</a-1.x ><A-1.x>2</A-1.x></registro>
    </x:processos>`;
  // Compared as entries because `__proto__` in an object literal would set the prototype instead
  // of a field; entries also show the order.
  expect(parseXml(xml).map((linha) => Object.entries(linha))).toEqual([
    [
      ['cliente', 'Silva & Filhos &lt;SP> AAA'],
      ['andamentos', 'Citação Réplica'],
      ['obs', 'Réu <i>revel</i> & multa < 10% <!DOCTYPE>'],
      ['constructor', 'sim'],
      ['__proto__', 'p'],
      ['área', 'Cível'],
      ['cpf', ''],
    ],
    [
      ['Item', '7'],
      ['cliente', 'Ana'],
    ],
    [
      ['a-1.x', '1'],
      ['A-1.x', '2'],
    ],
  ]);
});

test('older systems escape neither "&" nor control characters', () => {
  // `&copy;` isn't among the references that are recognised, so its "&" stays plain text. `&AMP;`
  // is read in lower case, the control character goes, and the CDATA section keeps `&amp;` as
  // written.
  expect(parseXml('<item><a>Souza & Lima &copy; &AMP;\v</a><b><![CDATA[&amp; &]]></b></item>')).toEqual([
    { a: 'Souza & Lima &copy; &', b: '&amp; &' },
  ]);
});

test.each([
  ['<!DOCTYPE a><item><a>1</a></item>', 'O arquivo XML tem declarações que o Vestorin não aceita'],
  ['<?xml-stylesheet href="a"?><item><a>1</a></item>', 'O arquivo XML tem declarações'],
  ['<processos><a>1</a></processos>', 'Não há processos neste arquivo.'],
  ['<item><a>1</a><b/><a>2</a></item>', 'O arquivo tem dois campos “a”'],
  ['<item>\n<a>1</b>\n</item>', 'O arquivo XML está errado na linha 2'],
  ['<item><a>&#x110000;</a></item>', 'O arquivo XML está errado'],
  [`<a>${'<item><a>1</a></item>'.repeat(20_001)}</a>`, 'O arquivo tem registros demais'],
  [' '.repeat(LIMIT + 1), 'O arquivo passa de 24 MB'],
])('refuses %.40s', (xml, mensagem) => expect(() => parseXml(xml)).toThrow(mensagem));

test.each(['<', '<a>', '</a>', '<a ', '<item>', '<![CDATA[', '&#1', '&'])(
  'a long text made of %s is read in one scan',
  (trecho) => {
    const inicio = process.cpuUsage();
    // `repeat` drops the fraction, so a piece of three characters is repeated 333,333 times.
    const texto = trecho.repeat(1_000_000 / trecho.length);
    // Pieces with "<" break the markup and must be refused; "&" and "&#1" lack the semicolon of a
    // reference, so they come back as plain text.
    if (trecho.startsWith('<')) expect(() => parseXml(`<item><a>${texto}</a></item>`)).toThrow('XML');
    else expect(parseXml(`<item><a>${texto}</a></item>`)).toEqual([{ a: texto }]);
    // A scan that began again at every mark would take many minutes.
    expect(process.cpuUsage(inicio).user).toBeLessThan(5000_000);
  },
);
