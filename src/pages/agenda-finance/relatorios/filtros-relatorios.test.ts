/*
 * Checks which field of a lawsuit decides about its department when they disagree: the id comes
 * before the name, a real name before the area, and the area counts when the name stands for no
 * department.
 */
import { expect, test } from 'vitest';
import { VestorinFiltrosRelatorios } from './filtros-relatorios.js';

const DEPARTAMENTOS = [
  { id: 'civil', nome: 'Civil' },
  { id: 'familia', nome: 'Família e Sucessões' },
];

test.each([
  [{ departamentoId: 'civil', departamento: 'Família e Sucessões' }, true],
  [{ departamentoId: 'familia', departamento: 'Civil', area: 'Civil' }, false],
  [{ departamento: ' CÍVEL ' }, true],
  [{ departamento: 'Sem departamento', area: 'Civel' }, true],
  [{ departamento: 'Trabalhista', area: 'Civil' }, false],
  [{ departamento: '', area: '—' }, false],
])('a lawsuit with %j belongs to the department "Civil": %s', (campos, pertence) => {
  const processo = { area: '', ...campos };
  expect(VestorinFiltrosRelatorios.correspondeDepartamento(processo, 'civil', DEPARTAMENTOS)).toBe(pertence);
  // Without a chosen department the list isn't needed.
  expect(VestorinFiltrosRelatorios.correspondeDepartamento(processo, '')).toBe(true);
  // A department that is no longer listed matches nothing.
  expect(VestorinFiltrosRelatorios.correspondeDepartamento(processo, 'excluído', DEPARTAMENTOS)).toBe(false);
});
