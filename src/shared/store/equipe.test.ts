/*
 * Checks how free text is matched to people and areas. Finding a person has to be strict, since a
 * wrong match hands over somebody's lawsuits, while podeSer is lenient and accepts parts of a
 * name.
 */
import { expect, test } from 'vitest';
import { criarNomesDeAreas, normalizarArea } from './areas.js';
import { acharPessoa, podeSer } from './equipe.js';

/**
 * Without their titles the two called Ana Souza are equal, so that name finds neither. The entry
 * without a name must not be the answer to an empty search.
 */
const EQUIPE = [
  { id: 'helena', nome: 'Helena Prado' },
  { id: 'caio', nome: 'Dr. Caio Lemos' },
  { id: 'ana', nome: 'Ana Souza' },
  { id: 'outra', nome: 'Dra. Ana Souza' },
  { id: 'sem', nome: '' },
];

test.each([
  ['helena', 'Caio Lemos', 'helena'],
  ['saiu', 'Helena Prado', undefined],
  ['', 'Dra. HELENA  PRADO', 'helena'],
  ['', 'Drª Helena Prado - OAB/SP 123.456', 'helena'],
  ['', 'Dr.Caio Lemos (OAB 9)', 'caio'],
  ['', 'Ana Souza', undefined],
  ['', 'Drausio Prado', undefined],
  ['', 'Helena', undefined],
  ['', 'OAB/SP 123', undefined],
  ['', undefined, undefined],
])('the id "%s" with the name "%s" means %s', (id, nome, esperado) => {
  expect(acharPessoa(EQUIPE)(id, nome)?.id).toBe(esperado);
});

// Containment counts in both directions: "Ana" lies within Ana Lemos, and "Ana Maria Lemos"
// contains both of its parts.
test.each([
  ...['Ana Lemos', 'Ana', 'Dra. Ana Lemos', 'Dra. Ana', 'Beto Reis, Ana Lemos', 'Ana Lemos e Beto Reis', 'Lemos'],
  ...['Ana Lemos Prado', 'Ana Maria Lemos', 'Beto/Ana', 'ANA LEMOS, OAB/SP 123.456'],
])('"%s" may be Ana Lemos', (escrito) => expect(podeSer('Ana Lemos', escrito)).toBe(true));

// "Ana Prado" shares one part, but neither name contains the other. Parts are compared whole, so
// "Mariana" isn't "Ana".
test.each(['', 'Beto Reis', 'Ana Prado', 'Mariana Lemos', 'Beto e Caio', 'OAB/SP 123', '—'])(
  '"%s" is not Ana Lemos',
  (escrito) => expect(podeSer('Ana Lemos', escrito)).toBe(false),
);

test.each([
  ['Cível', 'Direito Civil', true],
  ['Trabalhista', 'Direito do Trabalho', true],
  ['Família', 'direito de família', true],
  ['Família', 'Família e Sucessões', false],
  ['Direito', 'Civil', false],
])('"%s" and "%s" are one area: %s', (uma, outra, iguais) => {
  // Two areas are the same when their normalized forms are equal.
  expect(normalizarArea(uma) === normalizarArea(outra)).toBe(iguais);
  // Whichever stands first in a report.
  expect(criarNomesDeAreas()(uma) === criarNomesDeAreas()(outra)).toBe(iguais);
});

test('an area goes without "Direito" only where the rest is a name', () => {
  const areas = ['Direito da Saúde', 'Direito à Saúde', 'Direito e Tecnologia'];
  expect(areas.map((area) => criarNomesDeAreas()(area))).toEqual(['Saúde', ...areas.slice(1)]);
  // The office's own money has that name in the same table.
  expect(criarNomesDeAreas()('Administrativo')).toBe('Direito Administrativo');
});
