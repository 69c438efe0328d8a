import { type SpawnOptions, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { basename, dirname, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';

const SEGREDOS = ['OPENAI_API_KEY', 'VESTORIN_DATAJUD_APIKEY'];

/** What children of the core may see of its environment: the browser among them shows outside pages. */
export function ambienteDosFilhos(ambiente = process.env): NodeJS.ProcessEnv {
  // Windows ignores the letter case of these names.
  return Object.fromEntries(Object.entries(ambiente).filter(([nome]) => !SEGREDOS.includes(nome.toUpperCase())));
}

/** Only Linux runs desktops that may have no screen at all. */
export const temTela = (ambiente: NodeJS.ProcessEnv, sistema: NodeJS.Platform = process.platform): boolean =>
  sistema !== 'linux' || Boolean(ambiente.DISPLAY || ambiente.WAYLAND_DISPLAY);

interface Comando {
  programa: string;
  argumentos: readonly string[];
  /** Explorer reads its command line by rules of its own, so its arguments come already quoted. */
  literal?: boolean;
}

const separado = (ambiente?: NodeJS.ProcessEnv): SpawnOptions => ({
  detached: true,
  stdio: 'ignore',
  env: ambienteDosFilhos(ambiente),
});

/** Starts a program that outlives the core; fails when it can't be started. */
export function executarSeparado(programa: string, argumentos: readonly string[] = []): Promise<void> {
  return new Promise((resolver, rejeitar) => {
    const filho = spawn(programa, argumentos, separado());
    filho.once('error', rejeitar);
    filho.once('spawn', () => {
      filho.unref();
      resolver();
    });
  });
}

/** Starts this very program once more, as a process that outlives this one. */
export function repetirPrograma(variaveis: Record<string, string>): void {
  const filho = spawn(process.execPath, [...process.execArgv, ...process.argv.slice(1)], {
    detached: true,
    stdio: 'ignore',
    windowsHide: true,
    env: { ...process.env, ...variaveis },
  });
  filho.once('error', (erro) => console.error(erro.message)).unref();
}

/** Some openers stay until the program that they opened is closed: one that still runs by then did its work. */
const ESPERA_DO_ABRIDOR = 3000;

/** Whether the system's opener took the request. */
function pedirAoSistema({ programa, argumentos, literal }: Comando, ambiente: NodeJS.ProcessEnv): Promise<boolean> {
  return new Promise((resolver) => {
    const filho = spawn(programa, argumentos, { ...separado(ambiente), windowsVerbatimArguments: literal });
    const prazo = setTimeout(resolver, ESPERA_DO_ABRIDOR, true);
    const terminar = (aceito: boolean) => {
      clearTimeout(prazo);
      resolver(aceito);
    };
    filho.once('error', () => terminar(false));
    // Explorer ends with 1 also when all went well.
    filho.once('exit', (codigo) => terminar(codigo === 0 || programa === 'explorer.exe'));
    filho.unref();
  });
}

/** No command here passes through a shell, and none can take the text for an option. */
export function comandoDeAbrir(alvo: string, sistema: NodeJS.Platform): Comando {
  if (sistema === 'darwin') return { programa: 'open', argumentos: [alvo] };
  if (sistema !== 'win32') return { programa: 'xdg-open', argumentos: [alvo] };
  return /^https?:/.test(alvo)
    ? { programa: 'rundll32.exe', argumentos: ['url.dll,FileProtocolHandler', alvo] }
    : { programa: 'explorer.exe', argumentos: [`"${alvo}"`], literal: true };
}

export function comandoDeRevelar(caminho: string, sistema: NodeJS.Platform): Comando {
  if (sistema === 'darwin') return { programa: 'open', argumentos: ['-R', caminho] };
  if (sistema === 'win32') return { programa: 'explorer.exe', argumentos: [`/select,"${caminho}"`], literal: true };
  // dbus-send would take a comma for the beginning of the next address.
  const endereco = pathToFileURL(caminho).href.replaceAll(',', '%2C');
  return {
    programa: 'dbus-send',
    argumentos: [
      '--session',
      '--print-reply',
      '--dest=org.freedesktop.FileManager1',
      '/org/freedesktop/FileManager1',
      'org.freedesktop.FileManager1.ShowItems',
      `array:string:${endereco}`,
      'string:',
    ],
  };
}

/** Opens a file or a folder with its usual program; answers why it couldn't, or an empty text. */
export async function abrirCaminho(
  caminho: string,
  ambiente = process.env,
  sistema: NodeJS.Platform = process.platform,
): Promise<string> {
  const alvo = resolve(caminho);
  if (!existsSync(alvo)) return `Arquivo ou pasta não encontrado: ${alvo}`;
  const aberto = await pedirAoSistema(comandoDeAbrir(alvo, sistema), ambiente);
  return aberto ? '' : `O sistema não encontrou um programa que abra ${basename(alvo)}.`;
}

/** Opens a page of the web in the user's browser. */
export async function abrirEndereco(
  endereco: string,
  ambiente = process.env,
  sistema: NodeJS.Platform = process.platform,
): Promise<void> {
  const url = URL.canParse(endereco) ? new URL(endereco) : undefined;
  if (url?.protocol !== 'https:' && url?.protocol !== 'http:') throw new Error('Este endereço não é de uma página.');
  const aberto = await pedirAoSistema(comandoDeAbrir(url.href, sistema), ambiente);
  if (!aberto) throw new Error('O sistema não conseguiu abrir o navegador.');
}

/** Shows a file selected in the file manager, or at least its folder. */
export async function revelar(
  caminho: string,
  ambiente = process.env,
  sistema: NodeJS.Platform = process.platform,
): Promise<void> {
  const alvo = resolve(caminho);
  if (!existsSync(alvo)) throw new Error(`Arquivo não encontrado: ${alvo}`);
  if (await pedirAoSistema(comandoDeRevelar(alvo, sistema), ambiente)) return;
  const erro = await abrirCaminho(dirname(alvo), ambiente, sistema);
  if (erro) throw new Error(erro);
}
