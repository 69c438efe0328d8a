/*
 * Builds small folder trees under a new root for each test and runs the browser search on them,
 * with environment and platform handed in as arguments. The expected result is the path of a file
 * just created, or an error. Files are added between searches, so their order within a test
 * matters.
 */
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { localizarNavegador } from './localizar-navegador.js';

let raiz: string;
beforeEach(() => {
  raiz = novaPasta();
});

/**
 * An empty file with mode 755 passes for a browser, because the search never starts what it finds.
 */
function instalar(arquivo: string, conteudo = ''): string {
  const programa = join(raiz, arquivo);
  mkdirSync(dirname(programa), { recursive: true });
  writeFileSync(programa, conteudo);
  chmodSync(programa, 0o755);
  return programa;
}

test('prefers Chrome wherever it is, passes over what cannot run, and obeys the setting', () => {
  const edge = instalar('a/microsoft-edge');
  const chromium = instalar('b/chromium');
  // A folder has the execute bit too, so only the check for a regular file rejects it. Chromium in
  // `b` then beats Edge in `a`: each name is tried in all folders before the next.
  mkdirSync(join(raiz, 'a/google-chrome'));
  const PATH = [join(raiz, 'a'), join(raiz, 'b')].join(delimiter);
  expect(localizarNavegador({ PATH }, 'linux')).toBe(chromium);
  expect(localizarNavegador({ PATH, VESTORIN_NAVEGADOR: edge }, 'linux')).toBe(edge);
  expect(localizarNavegador({ PATH, VESTORIN_NAVEGADOR: 'microsoft-edge' }, 'linux')).toBe(edge);
  expect(() => localizarNavegador({ PATH, VESTORIN_NAVEGADOR: '/nenhum' }, 'linux')).toThrow('/nenhum');
});

test('finds the programs of Windows and macOS where they install themselves', () => {
  const edge = instalar('x86/Microsoft/Edge/Application/msedge.exe');
  const windows = { PROGRAMFILES: join(raiz, 'pf'), 'PROGRAMFILES(X86)': join(raiz, 'x86'), LOCALAPPDATA: raiz };
  expect(localizarNavegador(windows, 'win32')).toBe(edge);
  const doUsuario = instalar('Google/Chrome/Application/chrome.exe');
  expect(localizarNavegador(windows, 'win32')).toBe(doUsuario);
  const mac = instalar('Applications/Chromium.app/Contents/MacOS/Chromium');
  expect(localizarNavegador({ HOME: raiz }, 'darwin')).toBe(mac);
});

test('says what to install when there is none, or none that can write its profile', () => {
  expect(() => localizarNavegador({ PATH: raiz }, 'linux')).toThrow('instale o Google Chrome');
  // Executable, but short and naming `/snap/bin/` after its `#!`, so it counts as a Snap launcher
  // and is passed over.
  instalar(
    'chromium-browser',
    '#!/bin/sh\nif ! [ -x /snap/bin/chromium ]; then exit 1; fi\nexec /snap/bin/chromium "$@"\n',
  );
  expect(() => localizarNavegador({ PATH: raiz }, 'linux')).toThrow('instale o Google Chrome');
});
