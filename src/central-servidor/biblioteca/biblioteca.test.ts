/*
 * Runs the library functions directly on the office that `escritorioNoServidor` makes, through the
 * tokens of its people and with no HTTP between. The tests follow an item from creation through
 * search, change and removal, then check the limit of 100 rows, who may do what, and the filling
 * of `resumo` in a table that lacks it. The order of calls counts, since lists put what changed
 * last first.
 */
import { expect, test } from 'vitest';
import { escritorioNoServidor, novaPessoa } from '../../../testing/escritorio-no-servidor.js';
import { atualizar, buscar, criar, listar, obter, preparar, remover } from './biblioteca.js';

test('what the office has written is found again by any of its words', () => {
  const { db, helena, ana, carla } = escritorioNoServidor();
  const texto = `A jornada${' '.repeat(50)}foi provada.\nDesconto de 100% do aluguel`;
  const { item } = criar(db, helena.token, {
    titulo: 'Contestação — horas extras',
    tipo: 'tese',
    resultado: 'ganho',
    tags: ['trabalhista', 'horas extras'],
    texto,
  });
  expect(item).toMatchObject({
    tipoRotulo: 'Tese',
    resultadoRotulo: 'Favorável',
    tags: ['trabalhista', 'horas extras'],
    texto,
  });
  // Neither value is in its list: the type falls back to 'peca' and the outcome to the empty one,
  // which the filter by 'peca' below relies on.
  criar(db, helena.token, { titulo: 'Locação', tipo: 'constructor', resultado: 'talvez' });
  const achar = (q: string, filtros = {}) => buscar(db, ana.token, { q, ...filtros }).itens.map(({ titulo }) => titulo);
  // Accents and case don't count, 'hora' is found inside 'horas', and '100%' is looked for as
  // '100'. In the last query 'trabalhista' takes all eight places, so 'locacao' is never asked
  // for.
  for (const q of ['contestacao', 'CONTESTAÇÃO', 'hora contestacao', '100%', `${'trabalhista '.repeat(8)} locacao`]) {
    expect(achar(q)).toEqual(['Contestação — horas extras']);
  }
  expect(achar('contestacao locacao')).toEqual([]);
  // 'a' is too short and '%_' is nothing but wildcards, so no condition is left and both items
  // come, the later one first.
  expect(achar('a %_')).toEqual(['Locação', 'Contestação — horas extras']);
  expect(achar('', { tipo: 'peca' })).toEqual(['Locação']);
  expect(achar('', { tipo: 'outra coisa', resultado: 'ganho' })).toEqual(['Contestação — horas extras']);
  expect(buscar(db, ana.token, { q: '100% a' })).toMatchObject({ total: 1, termos: ['100%'] });
  expect(listar(db, ana.token).itens[1]).toMatchObject({
    resumo: 'A jornada foi provada. Desconto de 100% do aluguel',
  });
  expect(listar(db, carla.token).itens).toEqual([]);

  // Only the area is sent, yet 'jornada' must still be found: the search text is made again from
  // the stored fields and the new one.
  atualizar(db, helena.token, item.id, { area: 'Previdenciário' });
  expect(achar('previdenciario jornada')).toEqual(['Contestação — horas extras']);
  expect(obter(db, ana.token, item.id).item.texto).toBe(texto);
});

test('a list that holds only the latest texts says so, and templates are found behind them', () => {
  const { db, helena } = escritorioNoServidor();
  criar(db, helena.token, { titulo: 'Procuração', tipo: 'modelo' });
  // With the template these 99 make exactly 100, which is not yet more than a list holds; the next
  // one pushes the template out.
  for (let n = 1; n < 100; n++) criar(db, helena.token, { titulo: `Decisão ${n}`, tipo: 'decisao' });
  expect(listar(db, helena.token)).toMatchObject({ haMais: false, itens: { length: 100 } });
  criar(db, helena.token, { titulo: 'Decisão 100', tipo: 'decisao' });
  expect(listar(db, helena.token)).toMatchObject({ haMais: true, itens: { length: 100 } });
  expect(buscar(db, helena.token, { tipo: 'modelo' })).toMatchObject({
    haMais: false,
    itens: [{ titulo: 'Procuração' }],
  });
});

test('whoever may change documents may change any item, but remove only his own', () => {
  const { db, escritorioId, helena, ana, beto } = escritorioNoServidor();
  const { item } = criar(db, helena.token, { titulo: 'Modelo de procuração' });
  const rita = novaPessoa(db, escritorioId, 'Rita Sá', ['documentos.editar']);
  expect(atualizar(db, rita.token, item.id, { titulo: 'Procuração' }).item).toMatchObject({ autorId: helena.id });
  expect(() => remover(db, rita.token, item.id)).toThrow('Só o gerente ou quem criou pode excluir.');
  expect(() => atualizar(db, ana.token, item.id, {})).toThrow('Peça ao gerente do escritório o acesso aos documentos');
  expect(() => listar(db, beto.token)).toThrow('Peça ao gerente do escritório o acesso aos documentos');
  expect(() => criar(db, rita.token, { titulo: ' x ' })).toThrow('Informe o título.');
  remover(db, helena.token, item.id);
  expect(() => obter(db, helena.token, item.id)).toThrow('Este texto não está mais na biblioteca');
});

test('a library of an earlier version gains the beginnings of its texts', () => {
  const { db, helena } = escritorioNoServidor();
  criar(db, helena.token, { titulo: 'Locação', texto: 'Cláusula\nprimeira' });
  // Without the column the table looks like an older one, so `preparar` has to add and fill it.
  db.exec('ALTER TABLE bib_itens DROP COLUMN resumo');
  preparar(db);
  expect(listar(db, helena.token).itens).toMatchObject([{ titulo: 'Locação', resumo: 'Cláusula primeira' }]);
});
