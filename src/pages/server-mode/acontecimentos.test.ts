import { expect, test } from 'vitest';
import { nomeDaAuditoria } from './acontecimentos.js';

test('what the audit keeps as a code is said in words', () => {
  expect(
    ['processos-arquivo-incluido', 'captacao-lead-convertido', 'migracao-juridica-004a', 'algo_novo'].map(
      nomeDaAuditoria,
    ),
  ).toEqual([
    'Processos: arquivo incluído',
    'Captação: virou cliente',
    'Clientes e processos copiados de um computador',
    'Algo novo',
  ]);
});
