/*
 * Pins the wording about sources that gave no answer or only part of one, as tables of cases run
 * through two pure functions, lacunasDe and caladas.
 */
import { expect, test } from 'vitest';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import { caladas, lacunasDe } from './conferencia.js';

const AGORA = new Date().toISOString();
const emParte = { tipo: 'manual', motivo: 'Só o 1º grau foi lido.', emParte: true, em: AGORA } as const;

test.each<[string, Partial<ProcessoDoBanco>, boolean, string[]]>([
  ['read everywhere', {}, false, []],
  ['its appeal read nowhere', { verificacao: emParte }, false, ['tribunal só em parte']],
  ['its court never read', { verificacao: emParte, tribunalEm: '' }, false, ['tribunal não lido']],
  ['the same, said elsewhere on the page', { verificacao: emParte }, true, []],
])('a lawsuit’s row says what its reading passes over: %s', (_caso, mais, dito, lacunas) => {
  // The cast lets a case leave out fields that lacunasDe doesn't read; mais is spread last so that
  // it can replace a default, as the empty tribunalEm does.
  const processo = { ultimaFalha: '', tribunalEm: AGORA, diarioEm: AGORA, ...mais } as ProcessoDoBanco;
  expect(lacunasDe(processo, AGORA, dito)).toEqual(lacunas);
});

// Stamps are only compared for equality, so '1' and '2' are enough: one that didn't move means no
// answer from that source.
test.each([
  [{ diarioEm: '2', tribunalEm: '2' }, ''],
  [{ diarioEm: '1', tribunalEm: '1' }, 'o DJEN não respondeu e o tribunal não foi lido'],
  [{ diarioEm: '2', tribunalEm: '2', verificacao: emParte }, 'o tribunal só foi lido em parte'],
])('“nothing new” passes over no source: %j', (depois, dito) => {
  const antes = { diarioEm: '1', tribunalEm: '1' };
  expect(caladas(antes as ProcessoDoBanco, depois as ProcessoDoBanco)).toBe(dito);
});
