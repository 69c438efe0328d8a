/*
 * Checks when updating counts as switched off, and at which moments a running updater asks its
 * origin for news. Both tests build the handlers through one helper whose platform functions are
 * mocks, so nothing is installed and nothing quits.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { atendentesDeAtualizacao } from './atendentes.js';

const pedido = { janela: undefined };
const atender = (empacotado: boolean, origem?: string) =>
  atendentesDeAtualizacao({
    pasta: '/nenhuma',
    configuracao: { contaUrl: origem },
    empacotado,
    versao: '6.0.0',
    executar: vi.fn(),
    empurrar: vi.fn(),
    sair: vi.fn(),
  });

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  ['a build that is not installed', false, 'https://vestorin.example'],
  ['no update origin', true, undefined],
  ['an update origin that is not secure', true, 'http://vestorin.example'],
])('%s says that updating is off', async (_caso, empacotado, origem) => {
  // The insecure origin makes the updater's constructor throw, which is caught and logged; the
  // mock keeps that warning out of the test output.
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  const atendentes = atender(empacotado, origem);
  expect(atendentes.atualizacaoStatus(pedido)).toEqual({ versaoAtual: '6.0.0', pronta: null, desligada: true });
  expect(await atendentes.atualizacaoVerificar(pedido)).toEqual({ nova: false, desligada: true });
  expect(() => atendentes.atualizacaoInstalar(pedido)).toThrow('Este Vestorin não se atualiza sozinho.');
});

test('checks 30 seconds after the start, then every 6 hours', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval'] });
  const buscar = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(null, { status: 404 }));
  const atendentes = atender(true, 'https://vestorin.example');
  // Each row moves the clock by `espera` and gives the total of requests so far. The interval
  // counts from the start, not from the first check: 30 s plus 6 h less 30 s is 6 h, when the
  // second request is due.
  for (const [espera, feitas] of [
    [29_999, 0],
    [1, 1],
    [6 * 3_600_000 - 30_000, 2],
    [6 * 3_600_000, 3],
  ] as const) {
    vi.advanceTimersByTime(espera);
    expect(buscar).toHaveBeenCalledTimes(feitas);
    // A check that still runs would take the next one in.
    if (feitas) await atendentes.atualizacaoVerificar(pedido);
  }
  expect(buscar).toHaveBeenCalledTimes(3);
});
