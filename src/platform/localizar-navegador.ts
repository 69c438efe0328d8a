import { accessSync, constants, readFileSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, isAbsolute, join } from 'node:path';

/** Inside the folders where Windows and macOS install programs, the preferred one first. */
const INSTALADOS: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  win32: [
    'Google/Chrome/Application/chrome.exe',
    'Chromium/Application/chrome.exe',
    'Microsoft/Edge/Application/msedge.exe',
  ],
  darwin: [
    'Google Chrome.app/Contents/MacOS/Google Chrome',
    'Chromium.app/Contents/MacOS/Chromium',
    'Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ],
};

const NOMES = [
  'google-chrome-stable',
  'google-chrome',
  'chromium',
  'microsoft-edge-stable',
  'microsoft-edge',
  'chromium-browser',
];
const NOMES_DO_WINDOWS = ['chrome.exe', 'chromium.exe', 'msedge.exe'];

export function executavel(arquivo: string): boolean {
  try {
    accessSync(arquivo, constants.X_OK);
    return statSync(arquivo).isFile();
  } catch {
    return false;
  }
}

/** Under the usual name, Ubuntu installs a short script that starts the browser of a Snap. */
const iniciaUmSnap = (arquivo: string): boolean =>
  statSync(arquivo).size < 10_000 && /^#!.*\/snap\/bin\//s.test(readFileSync(arquivo, 'latin1'));

function pastasDeProgramas(ambiente: NodeJS.ProcessEnv, sistema: NodeJS.Platform): string[] {
  const pastas =
    sistema === 'win32'
      ? [ambiente.PROGRAMFILES, ambiente['PROGRAMFILES(X86)'], ambiente.LOCALAPPDATA]
      : ['/Applications', join(ambiente.HOME || homedir(), 'Applications')];
  return pastas.filter((pasta) => pasta !== undefined);
}

/** The program of the browser that shows the windows. */
export function localizarNavegador(ambiente = process.env, sistema: NodeJS.Platform = process.platform): string {
  // A browser in a Snap can't write its profile: hidden folders of the user's home are closed to it.
  const caminho = (ambiente.PATH ?? '').split(delimiter).filter((pasta) => isAbsolute(pasta) && pasta !== '/snap/bin');
  const noCaminho = (nome: string) => caminho.map((pasta) => join(pasta, nome));

  const escolhido = ambiente.VESTORIN_NAVEGADOR?.trim();
  if (escolhido) {
    const programa = (isAbsolute(escolhido) ? [escolhido] : noCaminho(escolhido)).find(executavel);
    if (!programa) throw new Error(`O navegador indicado em VESTORIN_NAVEGADOR não foi encontrado: ${escolhido}`);
    return programa;
  }

  const pastas = pastasDeProgramas(ambiente, sistema);
  const instalados = (INSTALADOS[sistema] ?? []).flatMap((programa) => pastas.map((pasta) => join(pasta, programa)));
  const nomes = sistema === 'win32' ? NOMES_DO_WINDOWS : NOMES;
  const programa = [...instalados, ...nomes.flatMap(noCaminho)].find(
    (arquivo) => executavel(arquivo) && !iniciaUmSnap(arquivo),
  );
  if (!programa) {
    throw new Error('Para usar o Vestorin, instale o Google Chrome ou o Microsoft Edge neste computador.');
  }
  return programa;
}
