import { expect, test } from 'vitest';
import { LIMIT } from '../../formatos/zip.js';
import { parseXml } from './exportacao-xml.js';

test('reads records of any of the four names, their fields as plain text', () => {
  const xml = `<?xml version="1.0"?>
    <processos total="3">
      <processo id="1">
        <cliente tipo="pj">Silva &amp; <b>Filhos</b> &amp;lt;SP&gt; &#x41;&#X41;&#65; &copy;</cliente>
        <obs><![CDATA[Réu <i>revel</i> & multa < 10% e > 5%]]></obs>
        <constructor>sim</constructor><__proto__>fora</__proto__><x:area>fora</x:area><área>Cível</área>
        <aberto>
        <cpf/>
      </processo>
      <PROCESSO><Item>sem fim<cliente>Ana</cliente></ITEM>
      <row></row>
      <registro><a-1.x>1</a-1.x ><A-1.x>2</A-1.x></registro>
    </processos>`;
  const registros: object[] = [
    {
      cliente: 'Silva & Filhos &lt;SP> AAA &copy;',
      obs: 'Réu revel & multa < 10% e > 5%',
      constructor: 'sim',
      área: 'Cível',
      cpf: '',
    },
    { cliente: 'Ana' },
    { 'a-1.x': '1', 'A-1.x': '2' },
  ];
  expect(parseXml(xml)).toEqual(registros);
});

test.each([
  ['<!doctype a><item><a>1</a></item>', 'XML com entidades ou declarações externas não é aceito por segurança'],
  ['<?xml-stylesheet href="a"?><item><a>1</a></item>', 'XML com entidades ou declarações externas'],
  ['<processos><a>1</a></processos>', 'XML sem registros reconhecidos (<processo> ou <registro>).'],
  ['<item><a>1</a><b/><a>2</a></item>', 'Elemento duplicado: a'],
  ['<item><a>&#x110000;</a></item>', 'XML com referência de caractere inválida'],
  ['<item><a>1</a></item>'.repeat(20_001), 'Quantidade de registros excessiva'],
  [' '.repeat(LIMIT + 1), 'XML acima do limite de 24 MB'],
])('refuses %.40s', (xml, mensagem) => expect(() => parseXml(xml)).toThrow(mensagem));

test.each(['<', '<a>', '</a>', '<a ', '<item>', '<![CDATA[', '&#1'])(
  'a long text made of %s is read in one scan',
  (trecho) => {
    const texto = trecho.repeat(2_000_000 / trecho.length);
    const inicio = performance.now();
    expect(() => parseXml(texto)).toThrow('XML sem registros');
    expect(parseXml(`<item><b>1</b>${texto}</item>`)).toEqual([{ b: '1' }]);
    expect(parseXml(`<item><b>${texto}</b></item>`)).toHaveLength(1);
    // A scan that began again at every mark would take many minutes.
    expect(performance.now() - inicio).toBeLessThan(5000);
  },
);
