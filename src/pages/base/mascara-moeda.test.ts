/*
 * Checks the money mask as a typist sees it: each row pairs a field's text and caret with the text
 * and caret expected after one pass.
 */
import { expect, test } from 'vitest';
import { mascarar } from './mascara-moeda.js';

// The bar stands for the caret.
test.each([
  ['1|', 'R$ 1|,00'],
  ['R$ 1234|,00', 'R$ 1.234|,00'],
  ['R$ 1.2934|,00', 'R$ 12.934|,00'],
  ['R$ 91|.234,00', 'R$ 91|.234,00'],
  ['R$ 05|,00', 'R$ 5|,00'],
  ['R$ |,00', 'R$ 0|,00'],
  ['R$ 5,1|00', 'R$ 5,1|0'],
  ['R$ 5,123|', 'R$ 5,12|'],
  ['0012,345|', 'R$ 12,34|'],
  ['R$\u00a01.234,567|', 'R$ 1.234,56|'],
  [',|', 'R$ 0,|00'],
  ['|', 'R$ 0|,00'],
  ['2150.37|', 'R$ 2.150,37|'],
  ['2,150.37 |', 'R$ 2.150,37|'],
  ['2150.370|', 'R$ 2.150.370|,00'],
])('"%s" becomes "%s"', (digitado, esperado) => {
  // The bar's index is the caret: '1|' goes in as '1' and 1.
  const { texto, cursor } = mascarar(digitado.replace('|', ''), digitado.indexOf('|'));
  expect(`${texto.slice(0, cursor)}|${texto.slice(cursor)}`).toBe(esperado);
});
