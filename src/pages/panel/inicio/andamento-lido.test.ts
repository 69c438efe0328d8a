import { expect, test, vi } from 'vitest';
import type { Andamento } from './andamento-lido.js';

const guarda = { getItem: () => null, setItem: () => undefined };
vi.stubGlobal('localStorage', guarda);
vi.stubGlobal('sessionStorage', guarda);
vi.stubGlobal('location', { search: '' });
vi.stubGlobal('window', { addEventListener: () => undefined });

const lido = (campos: object) =>
  ({ banco: { novidades: 12 }, pendentes: [], naoLidos: 30, publicacoes: 30, ...campos }) as never as Andamento;

test('what was there before a reading failed is no news after it', async () => {
  const { chegou } = await import('./andamento-lido.js');
  const falha = new Error('O arquivo está em uso.');
  expect(chegou(lido({ banco: falha, naoLidos: falha, publicacoes: 0 }), lido({}))).toBe('');
  const antes = lido({ banco: { novidades: 11 }, publicacoes: 28 });
  expect(chegou(antes, lido({}))).toMatch(/^1 nova movimentação registrada.*2 novos alertas/);
});
