/*
 * Checks that the XML reader gives names without prefixes, finds nested elements of the same name,
 * and refuses malformed or risky input.
 */
import { expect, test } from 'vitest';
import { descendentes, lerXml, textoXml } from './arvore-xml.js';

test('reads a document whatever its prefixes, with references, CDATA and comments', () => {
  // The commented `proc` must not be found, and `&amp;lt;` is read once, to `&lt;`.
  const raiz = lerXml(`<?xml version="1.0"?><s:env xmlns:s="urn:x"><!-- <proc id="0"/> -->
    <s:proc s:id="1">A &amp;lt; <![CDATA[<b>]]><proc id="2"/></s:proc></s:env>`);
  const processos = [...descendentes(raiz, 'proc')];
  expect(processos.map(({ atributos }) => atributos.id)).toEqual(['1', '2']);
  expect(textoXml(processos[0]!)).toBe('A &lt; <b>');
});

// Each refusal has "XML" in its message, whichever check raised it.
test.each([
  ['a broken document', '<a><b></a>'],
  ['two roots', '<a/><b/>'],
  ['nothing', ' '],
  ['an entity declaration', '<!DOCTYPE a [<!ENTITY x "y">]><a>&x;</a>'],
  ['endless nesting', '<a>'.repeat(100_000)],
])('refuses %s', (_nome, texto) => expect(() => lerXml(texto)).toThrow('XML'));
