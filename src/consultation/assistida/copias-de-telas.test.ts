/*
 * Checks the copies of court screens on a real disk, each test in a new folder: what is taken out
 * of the page and its text, how the files are named and protected, and how many stay. It also
 * checks which paths are accepted for showing, and that cleaning a malformed page stays quick.
 */
import { readdirSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { diagnosticoValido, salvarDiagnostico } from './copias-de-telas.js';

test('a copy holds neither documents nor scripts, and only the newest stay', () => {
  const pasta = novaPasta();
  const guardar = (numero: string, html = '', texto = 'CPF 111.444.777-35') =>
    salvarDiagnostico({ pasta, numero, html, texto });
  // Handlers in both kinds of quotes and in capitals, an end tag with a space before its bracket,
  // and a last script without an end, from which everything is dropped.
  const html =
    '<p onclick="enviar()" ONLOAD=\'x\'>Maria, 111.444.777-35</p><SCRIPT src="x">segredo</SCRIPT ><b>Fim</b><script>sem fim';
  const copia = guardar('0801234-05.2026.8.26.0100', html);
  expect(copia).toMatch(/diagnostico\/esaj-08012340520268260100-[\d-]+T[\d-]+Z-[0-9a-f]{6}\.html$/);
  // The first line of the file is the notice that the copy carries, so the page begins at index 1.
  expect(readFileSync(copia, 'utf8').split('\n')[1]).toBe('<p>Maria, [documento removido]</p><b>Fim</b>');
  expect(readFileSync(copia.replace(/html$/, 'txt'), 'utf8')).toBe('CPF [documento removido]');
  expect([statSync(copia).mode & 0o777, statSync(join(copia, '..')).mode & 0o777]).toEqual([0o600, 0o700]);

  // Dated one second after the epoch, this copy is surely the oldest. The tenth save below makes
  // eleven, so it goes together with its text: ten pairs remain, twenty files.
  utimesSync(copia, 1, 1);
  for (let vez = 0; vez < 10; vez++) guardar('TJSP');
  expect(readdirSync(join(pasta, 'diagnostico'))).toHaveLength(20);
  expect(diagnosticoValido(pasta, copia)).toBe(false);
});

test('only a copy can be shown', () => {
  const pasta = novaPasta();
  const copia = salvarDiagnostico({ pasta, numero: 'TJSP', html: '', texto: '' });
  writeFileSync(join(pasta, 'esaj-1-x.html'), '');
  // The second file exists and has a fitting name but lies outside the folder of copies; the third
  // is that folder itself; the fourth doesn't end in .html.
  const caminhos = [copia, join(copia, '..', '..', 'esaj-1-x.html'), join(pasta, 'diagnostico'), `${copia}.txt`];
  expect(caminhos.map((caminho) => diagnosticoValido(pasta, caminho))).toEqual([true, false, false, false]);
});

test('a page full of broken tags takes no longer than any other', () => {
  const inicio = process.cpuUsage();
  // Neither page has a script that closes, so semScripts stops at the first opening instead of
  // searching the rest again for each one.
  for (const html of ['<script '.repeat(500_000) + ' on'.repeat(500_000), `<script>${'</script'.repeat(200_000)}`]) {
    salvarDiagnostico({ pasta: novaPasta(), numero: '', html, texto: '' });
  }
  // cpuUsage counts microseconds, so this is two seconds of processor time, which other processes
  // on a busy machine don't add to.
  expect(process.cpuUsage(inicio).user).toBeLessThan(2000_000);
});
