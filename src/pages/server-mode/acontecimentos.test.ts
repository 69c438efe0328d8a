/*
 * Checks the wording of audit codes that begin with a module, of one with a name of its own, and
 * of one that no table lists.
 */
import { expect, test } from 'vitest';
import { nomeDaAuditoria } from './acontecimentos.js';

test.each([
  ['processos-arquivo-incluido', 'Processos: arquivo incluído'],
  ['captacao-lead-ganho', 'Captação: virou cliente'],
  ['fin-lancamento-repasse_cliente', 'Financeiro: repasse ao cliente'],
  ['migracao-juridica-004a', 'Clientes e processos copiados de um computador'],
  ['algo_novo', 'Algo novo'],
])('the audit keeps %s and says %s', (codigo, nome) => {
  expect(nomeDaAuditoria(codigo)).toBe(nome);
});
