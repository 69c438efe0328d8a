import { expect, test } from 'vitest';
import { pastaDeAplicativos, pastaDeExecucao } from './pastas.js';

test.each([
  ['linux', { HOME: '/home/ana' }, '/home/ana/.config'],
  ['linux', { HOME: '/home/ana', XDG_CONFIG_HOME: '/dados/ana' }, '/dados/ana'],
  ['linux', { HOME: '/home/ana', XDG_CONFIG_HOME: 'dados' }, '/home/ana/.config'],
  ['darwin', { HOME: '/Users/ana' }, '/Users/ana/Library/Application Support'],
  ['win32', { HOME: '/c/ana', APPDATA: 'C:\\Users\\ana\\AppData\\Roaming' }, 'C:\\Users\\ana\\AppData\\Roaming'],
] as const)('applications of %s with %o', (sistema, ambiente, pasta) => {
  expect(pastaDeAplicativos(ambiente, sistema)).toBe(pasta);
  expect(pastaDeExecucao(ambiente, sistema)).toBe(`${pasta}/Vestorin Janelas`);
});
