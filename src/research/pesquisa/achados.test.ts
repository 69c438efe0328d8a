import { expect, test } from 'vitest';
import type { ItemPesquisa } from '../../shared/research/pesquisa.js';
import { consolidarProcessos } from './achados.js';

const item = (fonte: string, mais: Partial<ItemPesquisa> = {}): ItemPesquisa => ({
  tipo: 'processo',
  numero: '00012347220248190001',
  fonte,
  ...mais,
});

test('the statistics are as recent as the newest of the lawsuit’s instances', () => {
  const [processo] = consolidarProcessos([
    item('DataJud/CNJ', { data: '2026-12-10' }),
    item('DataJud/CNJ', { data: '2021-03-01' }),
  ]);
  expect(processo?.estatisticaDe).toBe('2026-12-10');
});
