/*
 * Drives the limiter with a clock set by hand, so no test time passes.
 */
import { expect, test } from 'vitest';
import { criarLimiteDoAcervo } from './limite-do-acervo.js';

test('six searches in any minute; a refused one doesn’t prolong the wait', () => {
  let agora = 0;
  const limitar = criarLimiteDoAcervo(() => agora);
  for (agora = 0; agora < 6000; agora += 1000) limitar();
  for (agora = 6000; agora <= 60_000; agora += 9000) expect(limitar).toThrow('Limite temporário de 6 pesquisas');
  // The search made at 0 is now more than 60,000 old and frees one place; the one made at 1000
  // still counts.
  agora = 60_001;
  limitar();
  expect(limitar).toThrow('Limite temporário de 6 pesquisas');
});
