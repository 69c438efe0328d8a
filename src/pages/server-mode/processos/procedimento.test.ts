/*
 * Checks, case by case, which procedure follows from a lawsuit's area and number, including
 * numbers that outweigh the area.
 */
import { expect, test } from 'vitest';
import { procedimentoDe } from './procedimento.js';

/**
 * Thirteen digits precede the segment, which puts it at index 13 of the bare digits.
 */
const numeroDe = (segmento: number) => `0801234-67.2026.${segmento}.26.0100`;

test.each([
  ['Civil', numeroDe(8), 'civil'],
  ['Família e Sucessões', '', 'civil'],
  ['Trabalhista', '', 'trabalhista'],
  ['Civil', numeroDe(5), 'trabalhista'],
  ['Criminal', numeroDe(8), 'corridos'],
  ['Direito Penal', '', 'corridos'],
  ['Infância e Juventude', numeroDe(8), 'corridos'],
  ['', numeroDe(6), 'corridos'],
  ['', numeroDe(8), undefined],
])('a lawsuit of %j, number %j', (area, numeroCNJ, procedimento) =>
  expect(procedimentoDe({ area, numeroCNJ })).toBe(procedimento),
);
