/*
 * Saves time entries and compares both the answer and the stored list. All cases share one folder,
 * so entries pile up: an accepted case looks at the last one, and a refused case compares the list
 * before and after.
 */
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { COLECOES } from '../colecoes.js';
import { salvar } from './tempo.js';

const pasta = novaPasta();
const foraDoLimite = 'O tempo vai de 1 segundo a 24 horas';

// 61 seconds round up to 2 minutes, while 90 minutes sent as text become 5400 seconds. A category
// of 100 characters is cut to 90, not refused.
test.each([
  [{ segundos: 61 }, { segundos: 61, minutos: 2 }],
  [{ segundos: 86_400 }, { segundos: 86_400, minutos: 1440 }],
  [
    { segundos: null, minutos: '90' },
    { segundos: 5400, minutos: 90 },
  ],
  [
    { minutos: 1, categoria: 'x'.repeat(100) },
    { categoria: 'x'.repeat(90), faturavel: true, valorHora: 0 },
  ],
  [
    { minutos: 1, valorHora: '250.5', faturavel: false },
    { valorHora: 250.5, faturavel: false },
  ],
])('%o is stored as %o', (entrada, esperado) => {
  const apontamento = salvar(pasta, { descricao: ' Audiência ', ...entrada });
  expect(apontamento).toMatchObject({ descricao: 'Audiência', ...esperado });
  expect(COLECOES.horas.ler(pasta).at(-1)).toEqual(apontamento);
});

// An empty entry counts as 0 minutes and so falls below one second; 1441 minutes make 86,460
// seconds, 60 too many.
test.each([
  [{ segundos: 0 }, foraDoLimite],
  [{ segundos: 86_401 }, foraDoLimite],
  [{ minutos: 1.5 }, foraDoLimite],
  [{ minutos: 1441 }, foraDoLimite],
  [{}, foraDoLimite],
  [{ minutos: 1, descricao: ' ' }, 'Diga o que foi feito, em até 350 caracteres'],
  [{ minutos: 1, processoId: 'p1' }, 'Processo não encontrado'],
  [{ minutos: 1, colaboradorId: 'ana' }, 'Escolha um colaborador ativo'],
  [{ minutos: 1, valorHora: -1 }, 'Confira o valor da hora'],
  [{ minutos: 1, valorHora: 'cem' }, 'Confira o valor da hora'],
])('%o is refused', (entrada, mensagem) => {
  const antes = COLECOES.horas.ler(pasta);
  // The case is spread last, so a blank description of its own replaces the valid one.
  expect(() => salvar(pasta, { descricao: 'Audiência', ...entrada })).toThrow(mensagem);
  expect(COLECOES.horas.ler(pasta)).toEqual(antes);
});
