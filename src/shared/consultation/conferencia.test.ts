/*
 * Checks how answers of different ages are summed up, against a fixed moment instead of the real
 * clock. The table gives cobrir lists of answers built by their age in hours and compares the
 * whole coverage; the last test hands such coverages on to conferidoAte.
 */
import { expect, test } from 'vitest';
import { cobrir, conferidoAte } from './conferencia.js';

const AGORA = Date.parse('2027-01-15T15:00:00Z');
const ha = (horas: number, emVao = false) => ({ em: new Date(AGORA - horas * 3_600_000).toISOString(), emVao });
const nunca = (emVao = false) => ({ em: '', emVao });

// A turn lasts 36 hours. In 'asked in vain' all three are past it, yet desde is 50 hours back, not
// 60: failed answers go before silent ones.
test.each([
  ['a day and a half', [ha(1), ha(20), ha(35)], { hoje: 1, calados: 0, falharam: 0, desde: ha(35).em }],
  ['not asked again yet', [ha(1), ha(40), ha(60), nunca()], { hoje: 1, calados: 3, falharam: 0, desde: ha(60).em }],
  ['asked in vain', [ha(60), ha(50, true), ha(40, true)], { hoje: 0, calados: 3, falharam: 2, desde: ha(50).em }],
  ['asked in vain from the start', [ha(60), nunca(true)], { hoje: 0, calados: 2, falharam: 1, desde: '' }],
  ['from the future', [ha(-24 * 365), nunca()], { hoje: 0, calados: 2, falharam: 0, desde: '' }],
  ['just before the clock was put back', [ha(-0.5)], { hoje: 1, calados: 0, falharam: 0, desde: ha(-0.5).em }],
  ['nobody to ask for', [], { hoje: 0, calados: 0, falharam: 0, desde: '' }],
])('how far answers reach: %s', (_caso, respostas, cobertura) =>
  expect(cobrir(respostas, AGORA)).toEqual({ total: respostas.length, ...cobertura }),
);

test('nothing has happened only where everybody was asked for in this turn', () => {
  const lida = cobrir([ha(2), ha(30)], AGORA);
  const conferencia = { processos: lida, tribunais: lida, oabs: lida, djen: lida, publicacoes: lida, falha: '' };
  expect(conferidoAte(conferencia)).toBe(ha(30).em);
  const espera = cobrir([ha(2), ha(40)], AGORA);
  // The answer of 40 hours ago makes calados 1, and one such coverage is enough to empty the
  // result.
  for (const quais of ['processos', 'oabs', 'djen']) expect(conferidoAte({ ...conferencia, [quais]: espera })).toBe('');
  expect(conferidoAte({ ...conferencia, falha: 'Disco cheio' })).toBe('');
});
