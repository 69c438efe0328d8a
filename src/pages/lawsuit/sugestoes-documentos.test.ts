/*
 * Checks that accented names, and a longer form such as `Direito do Trabalho`, each lead to a
 * document expected for that area.
 */
import { expect, test } from 'vitest';
import { sugestoesDe } from './sugestoes-documentos.js';

test.each([
  ['Família e Sucessões', 'Certidões pertinentes'],
  ['Previdenciário', 'CNIS'],
  ['Tributário', 'Notificações fiscais'],
  ['Imobiliário', 'Matrícula do imóvel'],
  ['Direito do Trabalho', 'Holerites'],
  ['Administrativo', 'Procuração'],
])('an area written with accents finds its own list: %s', (area, documento) =>
  expect(sugestoesDe(area)).toContain(documento),
);
