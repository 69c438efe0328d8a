import { type ChildProcess, execFileSync, type SpawnOptions, spawn, spawnSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { gravarArquivo } from '../disk/arquivo.js';
import { comoRegistro } from '../shared/texto.js';
import { type Conexao, conectar } from './conexao.js';
import { ambienteDosFilhos } from './sistema.js';

interface OpcoesDoNavegador {
  programa: string;
  /** The browser's own folder: page storage lives here and survives restarts. */
  perfil: string;
  ambiente: NodeJS.ProcessEnv;
  /** Without a screen the windows exist all the same, unseen. */
  invisivel: boolean;
  largura: number;
  altura: number;
}

export interface NavegadorLigado {
  conexao: Conexao;
  /** Waits this long for the browser to close its files before it is stopped, 5 seconds if nothing is said. */
  encerrar(espera?: number): Promise<void>;
}

export interface Navegador extends NavegadorLigado {
  /** The address that the window shows with which the browser began. */
  primeiraJanela: string;
  /** Asks the running browser for one more window without tabs or address bar, showing `endereco`. */
  novaJanela(endereco: string): void;
}

const POLITICAS =
  'Em um computador administrado, as políticas DeveloperToolsAvailability e RemoteDebuggingAllowed precisam permitir que o Vestorin use o navegador.';
export const SEM_ACESSO = `O navegador não deixa o Vestorin usar a própria janela. ${POLITICAS}`;
const PROIBIDO = 'remote debugging is disallowed';

/**
 * What a window shows until the core has recognised it by this address. Up to the question mark it is the window's name:
 * under it the browser remembers its size and its place, and calls it so until a page has a title.
 */
export const enderecoDeEspera = (): string => `data:Vestorin?,#${randomUUID()}`;

const RECURSOS_DESLIGADOS = [
  // A page brought back from there would show old records and wait for answers that were dropped when it was left.
  'BackForwardCache',
  'Translate',
  'OptimizationHints',
  'MediaRouter',
  'AutofillServerCommunication',
  'CertificateTransparencyComponentUpdater',
  'GlobalMediaControls',
  'DialMediaRouteProvider',
  'SignInProfileCreation',
];

/** The owner's password belongs to the system's key store, never to the browser. */
const PREFERENCIAS = {
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  profile: { password_manager_enabled: false, password_manager_leak_detection: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
  browser: { check_default_browser: false },
  intl: { accept_languages: 'pt-BR,pt', selected_languages: 'pt-BR,pt' },
  // Otherwise each sheet of paper ends in an address that exists nowhere.
  printing: { print_header_footer: false },
};

const QUEDAS = 'Crash Reports';

const arquivoDePreferencias = (perfil: string): string => join(perfil, 'Default', 'Preferences');

function lerPreferencias(perfil: string): Record<string, unknown> | undefined {
  try {
    return comoRegistro(JSON.parse(readFileSync(arquivoDePreferencias(perfil), 'utf8')));
  } catch {
    // The browser mends its own file, or begins a new one.
    return undefined;
  }
}

export function prepararPerfil(perfil: string): void {
  if (existsSync(arquivoDePreferencias(perfil))) {
    completarPreferencias(perfil);
    return;
  }
  mkdirSync(join(perfil, 'Default'), { recursive: true, mode: 0o700 });
  writeFileSync(arquivoDePreferencias(perfil), JSON.stringify(PREFERENCIAS));
}

/** A profile of an earlier version learns how to print; what its user has chosen since stays. */
function completarPreferencias(perfil: string): void {
  const guardadas = lerPreferencias(perfil);
  const impressao = comoRegistro(guardadas?.printing);
  if (!guardadas || impressao?.print_header_footer !== undefined) return;
  const printing = { ...impressao, ...PREFERENCIAS.printing };
  try {
    gravarArquivo(arquivoDePreferencias(perfil), JSON.stringify({ ...guardadas, printing }));
  } catch {
    // On a full disk sheets end as they did.
  }
}

/** Whether the browser remembers where its user had left the window: a size that is asked for would come first. */
function temLugar(perfil: string): boolean {
  const { app_window_placement: lugares } = comoRegistro(lerPreferencias(perfil)?.browser) ?? {};
  return Boolean(comoRegistro(lugares)?._Vestorin);
}

/**
 * After a crash of the core, a browser that hangs may still have the profile, or the profile may name another computer
 * with which the home folder is shared. Each would keep the new browser from showing anything.
 */
function soltarPerfil(perfil: string): void {
  if (process.platform === 'win32') {
    soltarNoWindows(perfil);
    return;
  }
  const trava = join(perfil, 'SingletonLock');
  try {
    const [processo = ''] = /\d+$/.exec(readlinkSync(trava)) ?? [];
    if (comandoDe(processo).includes(perfil)) process.kill(Number(processo), 'SIGKILL');
  } catch {
    // Nobody has it, as after every orderly end.
  }
  rmSync(trava, { force: true });
}

/** With what a process was started; fails when there is none of this number. */
const comandoDe = (processo: string): string =>
  process.platform === 'linux'
    ? readFileSync(`/proc/${processo}/cmdline`, 'utf8')
    : execFileSync('ps', ['-ww', '-o', 'command=', '-p', processo], { encoding: 'utf8' });

/** The folder comes through the environment, where nothing in its name means anything to the shell. */
const ENCERRAR_DONOS = `Get-CimInstance Win32_Process | Where-Object { $_.CommandLine -and $_.CommandLine.Contains($env:PERFIL) } |
  ForEach-Object { Stop-Process -Id $_.ProcessId -Force -PassThru } | Wait-Process -Timeout 5`;

function soltarNoWindows(perfil: string): void {
  // Windows itself removes this file when the browser that holds the profile ends.
  if (!existsSync(join(perfil, 'lockfile'))) return;
  const opcoes = { env: { ...ambienteDosFilhos(), PERFIL: perfil }, windowsHide: true, timeout: 20_000 };
  spawnSync('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', ENCERRAR_DONOS], opcoes);
}

/**
 * To bring windows back, the browser notes what was typed into their fields, and of a crash it keeps what stood in the
 * memory. Office data have no place there.
 */
function esquecerDigitado(perfil: string): void {
  for (const pasta of [join('Default', 'Sessions'), QUEDAS]) {
    try {
      rmSync(join(perfil, pasta), { recursive: true, force: true });
    } catch {
      // Some systems keep a file that is still open; the next start tries again.
    }
  }
}

function argumentosDaJanela(opcoes: OpcoesDoNavegador, endereco: string): string[] {
  const administrador = process.getuid?.() === 0;
  return [
    `--user-data-dir=${opcoes.perfil}`,
    `--app=${endereco}`,
    ...(temLugar(opcoes.perfil) ? [] : [`--window-size=${opcoes.largura},${opcoes.altura}`]),
    '--class=Vestorin',
    '--lang=pt-BR',
    '--no-first-run',
    '--no-default-browser-check',
    // News may sound before its user has clicked anywhere.
    '--autoplay-policy=no-user-gesture-required',
    // Without it the browser warns of its own switches, above every page, that security will suffer.
    '--test-type',
    // The system's own sandbox doesn't exist for root.
    ...(administrador ? ['--no-sandbox'] : []),
    ...(opcoes.invisivel ? ['--headless=new'] : []),
  ];
}

/**
 * Starts a browser that is driven over a pipe: a debugging port would let any local program drive pages in which
 * somebody is signed in. It ends by itself when the pipe closes.
 */
export function ligar(
  programa: string,
  argumentos: readonly string[],
  opcoes: Pick<SpawnOptions, 'env' | 'uid' | 'gid'>,
  maiorMensagem?: number,
): NavegadorLigado {
  const processo = spawn(programa, ['--remote-debugging-pipe', ...argumentos], {
    ...opcoes,
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
  });
  const [, , queixas, escrita, leitura] = processo.stdio as unknown as [null, null, Readable, Writable, Readable];
  const conexao = conectar(leitura, escrita, maiorMensagem);
  // Where a policy forbids it, the browser says so here, and then answers nothing.
  queixas.on('data', (queixa) => String(queixa).includes(PROIBIDO) && conexao.desistir(new Error(SEM_ACESSO)));
  const terminou = new Promise<void>((cumprir) => {
    processo.once('exit', () => cumprir());
    processo.once('error', () => cumprir());
  });
  return {
    conexao,
    async encerrar(espera = 5_000) {
      conexao.enviar('Browser.close').catch(() => undefined);
      await esperarFim(processo, terminou, espera);
    },
  };
}

/** Starts the user's browser as the application's screen. */
export function iniciarNavegador(opcoes: OpcoesDoNavegador): Navegador {
  prepararPerfil(opcoes.perfil);
  soltarPerfil(opcoes.perfil);
  // After a crash they are still there.
  esquecerDigitado(opcoes.perfil);
  const primeiraJanela = enderecoDeEspera();
  // Date fields follow the browser's language, which Linux takes from the environment alone.
  // What it keeps of a crash holds pages of the office, and would go to the user's everyday browser.
  const ambiente = {
    ...opcoes.ambiente,
    LANGUAGE: 'pt_BR',
    BREAKPAD_DUMP_LOCATION: join(opcoes.perfil, QUEDAS),
  };
  const { conexao, encerrar } = ligar(
    opcoes.programa,
    [
      ...argumentosDaJanela(opcoes, primeiraJanela),
      // The pages come over the pipe. Nothing else that this browser or a page wants of a network gets out.
      '--host-resolver-rules=MAP * ~NOTFOUND',
      '--no-proxy-server',
      '--webrtc-ip-handling-policy=disable_non_proxied_udp',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-default-apps',
      '--disable-extensions',
      '--disable-sync',
      '--disable-breakpad',
      '--disable-background-timer-throttling',
      '--disable-backgrounding-occluded-windows',
      '--disable-renderer-backgrounding',
      '--disable-hang-monitor',
      '--disable-popup-blocking',
      '--metrics-recording-only',
      '--no-service-autorun',
      '--password-store=basic',
      `--disable-features=${RECURSOS_DESLIGADOS.join(',')}`,
    ],
    { env: ambiente },
  );
  return {
    conexao,
    primeiraJanela,
    novaJanela(novo) {
      if (opcoes.invisivel) {
        conexao.enviar('Target.createTarget', { url: novo, newWindow: true }).catch(() => undefined);
        return;
      }
      // The browser that holds the profile opens the window; this process only hands the wish over.
      const mensageiro = spawn(opcoes.programa, argumentosDaJanela(opcoes, novo), { env: ambiente, stdio: 'ignore' });
      mensageiro.once('error', (erro) => console.error('Não foi possível abrir a janela:', erro.message));
    },
    async encerrar(espera) {
      await encerrar(espera);
      esquecerDigitado(opcoes.perfil);
    },
  };
}

async function esperarFim(processo: ChildProcess, terminou: Promise<void>, espera: number): Promise<void> {
  const limite = setTimeout(() => processo.kill('SIGKILL'), espera);
  await terminou;
  clearTimeout(limite);
}
