/*
 * Checks what is handed to the system's programs when a file, a folder or a web address is opened.
 * Most tests put doubles in place of those programs and read back the arguments that arrived. The
 * commands for Windows and macOS are only compared as data, so nothing of those systems has to
 * run.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { criarDubles } from '../../testing/dubles.js';
import {
  abrirCaminho,
  abrirEndereco,
  ambienteDosFilhos,
  comandoDeAbrir,
  comandoDeRevelar,
  executarSeparado,
  revelar,
} from './sistema.js';

let dubles: ReturnType<typeof criarDubles>;
let ambiente: NodeJS.ProcessEnv;
let arquivo: string;
beforeEach(() => {
  dubles = criarDubles();
  // The doubles' folder is the whole `PATH`, so a program without a double isn't found; the
  // failure cases depend on that. The key must not reach a child.
  ambiente = { PATH: dubles.pasta, OPENAI_API_KEY: 'segredo' };
  // The name gathers what a shell or a list of arguments could take apart: comma, spaces, a
  // command substitution, quotes, an ampersand and accents.
  arquivo = join(dubles.pasta, "Ata, $(id) 'final' & ação.pdf");
  writeFileSync(arquivo, '');
});

test('children see the environment without its secrets', () => {
  const original = { PATH: '/bin', OPENAI_API_KEY: 'a', openai_api_key: 'b', VESTORIN_DATAJUD_APIKEY: 'c' };
  expect(ambienteDosFilhos(original)).toEqual({ PATH: '/bin' });
  // The secrets are left out of a copy; the environment passed in keeps them.
  expect(original.OPENAI_API_KEY).toBe('a');
});

test('opens a file as one untouched argument', async () => {
  dubles.instalar('xdg-open');
  expect(await abrirCaminho(arquivo, ambiente, 'linux')).toBe('');
  expect(dubles.chamadas('xdg-open')).toEqual([[arquivo]]);
  expect(dubles.ambiente('xdg-open')).not.toContain('segredo');
});

test('tells why a path did not open', async () => {
  // No double is installed yet, so the program is missing. One that exits with 3 gets the same
  // message, while a path that doesn't exist gets another.
  expect(await abrirCaminho(arquivo, ambiente, 'linux')).toMatch(/não encontrou um programa/);
  dubles.instalar('xdg-open', 'exit 3');
  expect(await abrirCaminho(arquivo, ambiente, 'linux')).toMatch(/não encontrou um programa/);
  expect(await abrirCaminho(`${arquivo}.x`, ambiente, 'linux')).toMatch(/^Arquivo ou pasta não encontrado/);
});

test('opens pages of the web and nothing else', async () => {
  dubles.instalar('xdg-open');
  await abrirEndereco('https://exemplo.jus.br/busca?n=1&t="a b"', ambiente, 'linux');
  for (const recusado of ['file:///etc/passwd', 'javascript:alert(1)', '--help', '/etc/passwd', '']) {
    await expect(abrirEndereco(recusado, ambiente, 'linux')).rejects.toThrow('não é de uma página');
  }
  // One call after six attempts: the five refused texts started nothing. The address arrives in
  // its normalized form, with quotes as `%22` and the space as `%20`.
  expect(dubles.chamadas('xdg-open')).toEqual([['https://exemplo.jus.br/busca?n=1&t=%22a%20b%22']]);
});

test('reveals a file in the file manager, or opens its folder where there is none to ask', async () => {
  dubles.instalar('xdg-open');
  dubles.instalar('dbus-send');
  await revelar(arquivo, ambiente, 'linux');
  // The comma has to be encoded, since `dbus-send` separates the items of an array by commas and
  // would see two files here.
  expect(dubles.chamadas('dbus-send')[0]).toContain(
    `array:string:file://${dubles.pasta}/Ata%2C%20$(id)%20'final'%20&%20a%C3%A7%C3%A3o.pdf`,
  );
  expect(dubles.chamadas('xdg-open')).toEqual([]);
  dubles.instalar('dbus-send', 'exit 1');
  await revelar(arquivo, ambiente, 'linux');
  // A failing `dbus-send` leads to the folder that holds the file, not to the file, which
  // `xdg-open` would open.
  expect(dubles.chamadas('xdg-open')).toEqual([[dubles.pasta]]);
});

test('Windows and macOS take the text without a shell', () => {
  // The quotes are part of the expected argument, and `literal` goes with them. A web address
  // takes another program and has neither.
  expect(comandoDeAbrir('C:\\Atas\\a, b.pdf', 'win32')).toEqual({
    programa: 'explorer.exe',
    argumentos: ['"C:\\Atas\\a, b.pdf"'],
    literal: true,
  });
  expect(comandoDeAbrir('https://exemplo.com/?a=1&b=2', 'win32')).toEqual({
    programa: 'rundll32.exe',
    argumentos: ['url.dll,FileProtocolHandler', 'https://exemplo.com/?a=1&b=2'],
  });
  expect(comandoDeRevelar('C:\\a, b.pdf', 'win32').argumentos).toEqual(['/select,"C:\\a, b.pdf"']);
  expect(comandoDeAbrir('/a b.pdf', 'darwin')).toEqual({ programa: 'open', argumentos: ['/a b.pdf'] });
  expect(comandoDeRevelar('/a b.pdf', 'darwin')).toEqual({ programa: 'open', argumentos: ['-R', '/a b.pdf'] });
});

test('a separate program has started when the promise is kept, and a missing one breaks it', async () => {
  dubles.instalar('instalador');
  await executarSeparado(join(dubles.pasta, 'instalador'), ['/S', '--updated']);
  // The promise is kept at the start of the program, not at its end, so its record may come a
  // little later and has to be polled.
  await expect.poll(() => dubles.chamadas('instalador')).toEqual([['/S', '--updated']]);
  await expect(executarSeparado(join(dubles.pasta, 'nenhum'))).rejects.toThrow('ENOENT');
});
