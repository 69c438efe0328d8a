/*
 * Checks the limits on packages of module lists and on the items inside them. `preparar` checks
 * counts and ids and leaves the rest of an item to `limpar`. The last test calls `limpar`
 * directly, since the module name it can be given decides how much text a draft may hold.
 */
import { expect, test } from 'vitest';
import { preparar } from './migracao-modulos.js';
import { conferirTipo, limpar } from './modulos.js';

const item = (idOrigem: unknown = 'a1', campos: object = {}) => ({ idOrigem, titulo: 'Audiência', ...campos });
const muitos = (quantos: number) => Array.from({ length: quantos }, (_, i) => item(`a${i}`));

test('a package holds lists of cleaned items', () => {
  expect(preparar({})).toEqual({});
  // Id 7 may stand in both modules because repeats are looked for within one list. A status is
  // trimmed, and a missing one becomes `ativo`.
  expect(preparar({ agenda: [item(7, { situacao: ' feito ' })], prazos: [item(7)] })).toEqual({
    agenda: [{ idOrigem: '7', titulo: 'Audiência', descricao: '', dados: {}, situacao: 'feito' }],
    prazos: [{ idOrigem: '7', titulo: 'Audiência', descricao: '', dados: {}, situacao: 'ativo' }],
  });
  expect(preparar({ agenda: muitos(150), prazos: muitos(150) }).agenda).toHaveLength(150);
});

// Passing 300 takes a third module, as two full ones make exactly 300. The draft is held to 2,000
// characters here, for `preparar` names no module to `limpar`.
test.each<[string, unknown, string]>([
  ['a module that is not copied', { tarefas: [] }, 'Módulos de importação inválidos'],
  ['no list', { agenda: {} }, 'Lote excede limite de 150 por módulo'],
  ['too many of a module', { agenda: muitos(151) }, 'Lote excede limite de 150 por módulo'],
  [
    'too many',
    { agenda: muitos(150), prazos: muitos(150), financeiro: [item()] },
    'Lote excede 300 registros no total',
  ],
  ['no item', { agenda: [null] }, 'Item de importação inválido'],
  ['no id', { agenda: [item(0)] }, 'ID de origem inválido ou repetido'],
  ['a repeated id', { agenda: [item(), item()] }, 'ID de origem inválido ou repetido'],
  [
    'a long draft',
    { minutas: [item('m', { dados: { texto: 'x'.repeat(2_001) } })] },
    'Campos complementares inválidos',
  ],
])('%s is refused', (_caso, pacote, mensagem) => expect(() => preparar(pacote)).toThrow(mensagem));

test('what an item may hold', () => {
  const campos = (quantos: number) => Object.fromEntries(Array.from({ length: quantos }, (_, i) => [`c${i}`, '']));
  expect(limpar({ titulo: 'x'.repeat(180), dados: campos(30) }).situacao).toBe('ativo');
  expect(limpar({ titulo: 'Recurso', dados: { texto: 'x'.repeat(100_000) } }, 'minutas').titulo).toBe('Recurso');
  // `null` is refused, while a missing `dados` becomes an empty object.
  const ruins = [{ dados: campos(31) }, { dados: { valor: 5 } }, { dados: null }, { dados: { a: 'x'.repeat(2_001) } }];
  for (const ruim of ruins) expect(() => limpar({ titulo: 'Recurso', ...ruim })).toThrow('Campos complementares');
  expect(() => limpar({ titulo: 'x' })).toThrow('Título ou descrição inválidos');
  // A blank is truthy, so it skips the default `ativo` and is empty after trimming.
  expect(() => limpar({ titulo: 'Recurso', situacao: ' ' })).toThrow('Situação inválida');
  // `toString` is inherited by plain objects, so it takes a lookup of own names to refuse it.
  for (const tipo of ['toString', 'Agenda', 'processos']) {
    expect(() => conferirTipo(tipo)).toThrow('Módulo não suportado');
  }
});
