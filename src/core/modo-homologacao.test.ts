/*
 * Checks that '1' turns the lab on even when packaged, '0' turns it off, and anything else leaves
 * it on only when unpackaged.
 */
import { expect, test } from 'vitest';
import { configurar } from './modo-homologacao.js';

test.each([
  [' 1 ', true, true],
  ['0', false, false],
  ['true', false, true],
  ['true', true, false],
  [undefined, false, true],
  [undefined, true, false],
])('request %j, packaged %s: lab %s', (pedido, empacotado, ligado) => {
  // configurar writes into this object, so each row needs its own.
  const ambiente: NodeJS.ProcessEnv = { VESTORIN_MODO_HOMOLOGACAO: pedido };
  expect(configurar(ambiente, { empacotado })).toEqual({
    homologacao: ligado,
    datajudLab: ligado,
    iaNuvemLab: ligado,
  });
  expect(ambiente).toMatchObject({
    VESTORIN_DATAJUD_LAB: ligado ? '1' : '0',
    VESTORIN_IA_NUVEM_LAB: ligado ? '1' : '0',
  });
});
