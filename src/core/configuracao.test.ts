/*
 * Checks two results of lerConfiguracao that depend on both the environment and files beside the
 * application: the trial mode and the key of the statistics search. Each call gets fresh folders,
 * so a file counts only where the test wrote it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { lerConfiguracao } from './configuracao.js';

// Trimmed, '1' switches on and '0' switches off whatever the build. Other values, such as 'true',
// decide nothing: then it is on when run from its sources or with the marker file, whose mere
// existence counts.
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

test('the key of the court statistics search comes with the distribution, unless the environment names one', () => {
  const pastaAplicativo = novaPasta();
  writeFileSync(join(pastaAplicativo, 'configuracao-distribuicao.json'), '{"datajudChave":"publicada"}');
  const chaveCom = (ambiente: NodeJS.ProcessEnv) =>
    lerConfiguracao({ ambiente, pastaAplicativo, pasta: novaPasta(), empacotado: true }).datajud.chave;
  expect(chaveCom({})).toBe('publicada');
  expect(chaveCom({ VESTORIN_DATAJUD_APIKEY: 'outra' })).toBe('outra');
});
