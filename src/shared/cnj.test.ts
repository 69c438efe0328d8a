/*
 * Pins down which lawsuit numbers pass validation and how twenty digits are written out, including
 * exact arithmetic on numbers too long for a double.
 */
import { expect, test } from 'vitest';
import { formatar, validar } from './cnj.js';

// Text without digits counts as valid, so requiring a number is a separate check.
test.each([
  ['', true],
  ['sem número', true],
  ['0001234-72.2024.8.19.0001', true],
  ['0001234 72 2024 8 19 0001', true],
  ['0001234-73.2024.8.19.0001', false],
  ['5000001-51.2024.8.26.0100', true], // plain doubles give 52
  ['5000001-52.2024.8.26.0100', false],
  ['0001234-41.2024.0.19.0001', false], // the check digits are right, the segment doesn't exist
  ['001234-72.2024.8.19.0001', false],
])('the number "%s" is valid: %s', (numero, valido) => expect(validar(numero)).toBe(valido));

test('shows 20 digits in the national form and refuses any other length', () => {
  expect(formatar('00012347220248190001')).toBe('0001234-72.2024.8.19.0001');
  expect(formatar(' - ')).toBe('');
  // Wrapped in a function so that the matcher can catch the error.
  expect(() => formatar('123')).toThrow('O número CNJ tem 20 dígitos');
});
