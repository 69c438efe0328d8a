/*
 * Feeds `daOrigem` the name of a judging body alone, without court, degree or class, so that only
 * the wording decides.
 */
import { expect, test } from 'vitest';
import { daOrigem } from './instancia.js';

// The number doesn't end in 0000, so a body above the first instance gives false. An empty name
// matches no row and stays possible.
test.each([
  ['5ª Câmara de Direito Privado', false],
  ['3ª Turma Recursal dos Juizados Especiais', false],
  ['Gab. 12 - Des. Ana Lima', false],
  ['Gabinete da Vice-Presidência', false],
  ['Seção Cível', false],
  ['Foro Central · 3ª Câmara de Direito Privado', false],
  ['2ª Vara Cível do Foro Regional II', true],
  ['1ª Vara da Comarca de João Câmara', true],
  ['Fórum Ministro Henoch Reis · 3ª Vara Cível', true],
  ['Gabinete da 2ª Vara do Trabalho de Santos', true],
  ['1ª Vara Federal da Seção Judiciária de Alagoas', true],
  ['Juizado Especial Cível', true],
  ['Núcleo de Justiça 4.0', true],
  ['', true],
])('"%s" may be where a lawsuit of the first degree began: %s', (orgao, serve) =>
  expect(daOrigem('00012347220248190001', { orgao, classe: '' })).toBe(serve),
);
