import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testes/pasta-de-testes.js';
import { lerConfiguracao } from './configuracao.js';

test.each([
  [' 1 ', 'installed', true],
  ['0', 'from its sources', false],
  ['true', 'from its sources', true],
  ['true', 'installed', false],
  [undefined, 'from its sources', true],
  [undefined, 'installed', false],
  [undefined, 'installed, with the marker', true],
  ['0', 'installed, with the marker', false],
])('VESTORIN_MODO_HOMOLOGACAO %j in a build %s: %s', (pedido, build, ligado) => {
  const pastaAplicativo = novaPasta();
  if (build.endsWith('marker')) writeFileSync(join(pastaAplicativo, 'HOMOLOGACAO-VESTORIN.flag'), '');
  const ambiente = { VESTORIN_MODO_HOMOLOGACAO: pedido };
  const empacotado = build.startsWith('installed');
  const { modoHomologacao } = lerConfiguracao({ ambiente, pastaAplicativo, pasta: novaPasta(), empacotado });
  expect(modoHomologacao).toBe(ligado);
});
