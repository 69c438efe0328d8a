/*
 * Checks which kind of deadline a lawsuit gets from its area and its number, including words that
 * merely look like a criminal or insolvency matter.
 */
import { expect, test } from 'vitest';
import { procedimentoDe } from './procedimento.js';

/**
 * The digit that tells the branch of justice stands after 7 + 2 + 4 others, at index 13 of 20.
 */
const numeroDe = (segmento: number) => `0801234-67.2026.${segmento}.26.0100`;

// The old number at the end has 16 digits with a 5 at index 13; only the check of the length keeps
// it from passing for a labour lawsuit.
test.each([
  ['Civil', numeroDe(8), 'civil'],
  ['Família e Sucessões', '', 'civil'],
  ['Trabalhista', '', 'trabalhista'],
  ['Civil', numeroDe(5), 'trabalhista'],
  ['Criminal', numeroDe(8), 'corridos'],
  ['Direito Penal', '', 'corridos'],
  ['Tribunal do Júri', numeroDe(8), 'corridos'],
  ['Violência doméstica', numeroDe(8), 'corridos'],
  ['Infância e Juventude', numeroDe(8), 'corridos'],
  ['Falência e Recuperação Judicial', numeroDe(8), 'corridos'],
  ['Militar', numeroDe(4), 'civil'],
  ['Militar', numeroDe(8), 'corridos'],
  ['Eleitoral', '', 'corridos'],
  ['Discriminação no trânsito', numeroDe(8), 'civil'],
  ['Recuperação de crédito', numeroDe(8), 'civil'],
  ['', numeroDe(6), 'corridos'],
  ['', numeroDe(8), undefined],
  // An old number, and not of a labour court.
  ['Civil', '583.00.2005.123456-7', 'civil'],
])('a lawsuit of %j, number %j', (area, numero, procedimento) =>
  expect(procedimentoDe({ area, numero })).toBe(procedimento),
);
