/*
 * Prepares a profile with no preferences, with some, or with a print choice already made, then
 * reads back the file the browser would load.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { prepararPerfil } from './navegador.js';

test.each([
  [undefined, false],
  [{ zoom: 1, printing: { papel: 'A4' } }, false],
  // Its user wants dates and titles on his sheets.
  [{ zoom: 1, printing: { papel: 'A4', print_header_footer: true } }, true],
])('a profile with %j prints an address at the foot of each sheet: %s', (guardadas, rodape) => {
  const perfil = novaPasta();
  const arquivo = join(perfil, 'Default', 'Preferences');
  if (guardadas) {
    mkdirSync(join(perfil, 'Default'));
    writeFileSync(arquivo, JSON.stringify(guardadas));
  }
  prepararPerfil(perfil);
  const { printing, zoom } = JSON.parse(readFileSync(arquivo, 'utf8'));
  // `papel` must survive beside the added setting, so a merge that replaced `printing` whole would
  // fail here, as `zoom` would expose one that dropped other keys.
  expect(printing).toEqual({ ...guardadas?.printing, print_header_footer: rodape });
  expect(zoom).toBe(guardadas?.zoom);
});
