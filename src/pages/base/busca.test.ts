/*
 * Runs each typed text through one search over three sample records and checks how many it finds.
 */
import { expect, test } from 'vitest';
import { criarBusca } from './busca.js';

const encontrar = criarBusca(
  [
    ['José Ramos', '0801234-67.2026.8.26.0100', '(11) 98888-0001'],
    ['Ótica Rosa Íris', '000012', '11.222.333/0001-81'],
    ['Padaria D’Ávila S.A.', '12ABC34501DE35', 'joao.prado@exemplo.com.br'],
  ],
  (textos) => textos,
);

// “(11) ” compares as 11, which stands in one record's phone and another's 11222333000181; “ramos
// iris” finds none, since its words stand in different records.
test.each([
  ['', 3],
  ['jose', 1],
  ['OTICA iris', 1],
  ['08012346720268', 1],
  ['0801234-67', 1],
  ['11988880001', 1],
  ['11 98888', 1],
  ['11222333000181', 1],
  ['0801 ramos', 1],
  ['ramos iris', 0],
  ['0801234-', 1],
  ['(11) ', 2],
  ['12.abc.345/01DE-35', 1],
  ["d'avila s/a", 1],
  ['S/A', 1],
  ['joao.prado@', 1],
])('"%s" finds %i', (texto, quantos) => expect(encontrar(texto)).toHaveLength(quantos));
