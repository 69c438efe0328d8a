/*
 * Checks that marking alerts as read and marking movements as seen keep each other in step, in
 * both directions. A fresh stub of the bridge answers each test with the same four alerts, and the
 * assertions look at which ids and movements reach the two mocked marking calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { AlertaDjen } from '../../../shared/consultation/monitoramento.js';
import { marcarLidos, marcarVistos } from './novidades-vistas.js';

const NUMERO = '10000012320248190001';
const alerta = (id: string, chave: string) => ({ id, chave }) as AlertaDjen;
const sentenca = alerta('1', `mov:${NUMERO}:a1`);
const situacao = alerta('2', `sit:${NUMERO}:Em andamento>Sentenciado:a1`);
const outra = alerta('3', `mov:${NUMERO}:b2`);
/**
 * No lawsuit number in this key, so it yields no movement: reading it alone must leave the bank
 * untouched.
 */
const intimacao = alerta('4', 'c3');

const alertasMarcarTodos = vi.fn();
const bancoMarcarTodosVistos = vi.fn();
beforeEach(() => {
  vi.clearAllMocks();
  const alertasListar = async () => [sentenca, situacao, outra, intimacao];
  vi.stubGlobal('vestorin', { alertasListar, alertasMarcarTodos, bancoMarcarTodosVistos });
});

test('whoever has read the alert of a movement has seen it in its lawsuit', async () => {
  await marcarLidos([sentenca, intimacao]);
  expect(alertasMarcarTodos).toHaveBeenCalledWith(['1', '4'], true);
  expect(bancoMarcarTodosVistos).toHaveBeenCalledWith([{ numero: NUMERO, novas: ['a1'] }], true);
  await marcarLidos([intimacao]);
  expect(bancoMarcarTodosVistos).toHaveBeenCalledTimes(1);
});

test('whoever has seen a movement finds no alert of it, and those of all others', async () => {
  // Both directions run against one pair of mocks; the flag among the expected arguments tells the
  // rounds apart.
  for (const vistos of [true, false]) {
    await marcarVistos([{ numero: NUMERO, novas: ['a1'] }], vistos);
    expect(bancoMarcarTodosVistos).toHaveBeenCalledWith([{ numero: NUMERO, novas: ['a1'] }], vistos);
    expect(alertasMarcarTodos).toHaveBeenCalledWith(['1', '2'], vistos);
  }
});
