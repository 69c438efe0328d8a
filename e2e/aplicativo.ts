import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import {
  chmodSync,
  chownSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';
import { localizarNavegador } from '../src/platform/localizar-navegador.js';
import { apagarPassageira } from '../src/platform/pastas.js';
import { criarEscritorioDeExemplo } from '../testing/exemplo.js';

const raiz = join(import.meta.dirname, '..');

export interface Computador {
  /** The made-up user's home, with everything that the application keeps. */
  casa: string;
  /** The application's data folder. */
  dados: string;
  ambiente: NodeJS.ProcessEnv;
  /** A program that starts the application for the test, with its arguments. */
  sessao?: readonly string[];
}

export interface Aplicativo {
  pagina: Page;
  processo: ChildProcess;
  /** What the core has written to its console. */
  registro(): string;
  /** Closes the window as its user would and waits until the core has ended. */
  fechar(): Promise<void>;
}

/**
 * A computer of its own for one test. The application finds the real browser there through its usual setting; the
 * only addition is a port on which the test may take the user's place.
 */
export function novoComputador(ambiente: NodeJS.ProcessEnv = {}): Computador {
  const casa = mkdtempSync(join(tmpdir(), 'vestorin-e2e-'));
  const programas = join(casa, 'programas');
  mkdirSync(programas);
  const navegador = join(programas, 'navegador');
  writeFileSync(navegador, `#!/bin/sh\nexec "${localizarNavegador()}" --remote-debugging-port=0 "$@"\n`);
  chmodSync(navegador, 0o755);
  // The last one names a network's own certificates: Node reads all of them at each start, and nothing here needs them.
  const { DISPLAY: _tela, WAYLAND_DISPLAY: _outra, NODE_EXTRA_CA_CERTS: _certificados, ...herdado } = process.env;
  return {
    casa,
    dados: join(casa, 'config', 'Vestorin'),
    ambiente: {
      ...herdado,
      HOME: casa,
      XDG_CONFIG_HOME: join(casa, 'config'),
      PATH: `${programas}${delimiter}${process.env.PATH}`,
      VESTORIN_NAVEGADOR: navegador,
      ...ambiente,
    },
  };
}

/** All that the application keeps, to look for what must not be there. */
export const tudoQueGuarda = ({ dados }: Computador): string =>
  readdirSync(dados, { recursive: true, withFileTypes: true })
    .filter((entrada) => entrada.isFile())
    .map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'latin1'))
    .join('\n');

/** Puts a stand-in for one of the system's programs in place: it answers what the test says. */
export function substituirPrograma(computador: Computador, nome: string, script: string): void {
  const programa = join(computador.casa, 'programas', nome);
  writeFileSync(programa, `#!/bin/sh\n${script}\n`);
  chmodSync(programa, 0o755);
}

/**
 * Takes the user's place at the system's file dialogs. What the answer says is chosen in every dialog from then on;
 * without a path the dialog is closed. To be called before the application starts.
 */
export function responderDialogos(computador: Computador): (escolha?: string) => void {
  const resposta = join(computador.casa, 'escolha');
  // Dialogs are only asked for where there is a screen; the browser itself works without one.
  computador.ambiente.DISPLAY = ':0';
  substituirPrograma(
    computador,
    'navegador',
    `exec "${localizarNavegador()}" --remote-debugging-port=0 --headless=new "$@"`,
  );
  substituirPrograma(computador, 'zenity', `cat "${resposta}" 2>/dev/null || exit 1`);
  return (escolha) => (escolha ? writeFileSync(resposta, `${escolha}\n`) : rmSync(resposta, { force: true }));
}

/** Whether this machine has a key store; tests of remembered secrets need one. */
export const temCofre =
  Boolean(process.env.CI) ||
  ['gnome-keyring-daemon', 'dbus-run-session'].every((programa) => !spawnSync(programa, ['--version']).error);

/** Starts the application beside a key store of its own, which is open. To be called before the application starts. */
export function destrancarCofre(computador: Computador): void {
  const chaves = join(computador.casa, 'chaves');
  mkdirSync(chaves, { mode: 0o700 });
  computador.ambiente = { ...computador.ambiente, XDG_DATA_HOME: chaves, XDG_RUNTIME_DIR: chaves };
  const destrancar = 'printf senha | gnome-keyring-daemon --unlock --components=secrets >/dev/null; exec "$@"';
  computador.sessao = ['dbus-run-session', '--', 'sh', '-c', destrancar, 'sh'];
}

/** The system's account without any rights. */
const NINGUEM = 65_534;

/**
 * Has the application run for an ordinary user, also where the tests are root's: browsers show root another window.
 * Answers where that user finds the application. To be called before it starts.
 */
export function servirUsuarioComum({ casa, ambiente }: Computador): string {
  const aplicativo = join(casa, 'aplicativo');
  cpSync(join(raiz, 'dist'), aplicativo, { recursive: true });
  if (process.getuid?.() !== 0) return aplicativo;
  chownSync(casa, NINGUEM, NINGUEM);
  const descer = `process.setgroups([]);process.setgid(${NINGUEM});process.setuid(${NINGUEM})`;
  Object.assign(ambiente, { TMPDIR: casa, NODE_OPTIONS: `--import=data:text/javascript,${descer}` });
  return aplicativo;
}

/** For the browser's own answer, which comes last on a machine that has much else to do. */
export const PARA_LIGAR = 300_000;

/** How long anything may take on a busy machine, in milliseconds. */
const ESPERA = 60_000;

async function ate<T>(oQue: string, tentar: () => T | undefined | Promise<T | undefined>): Promise<T> {
  const fim = Date.now() + ESPERA;
  while (Date.now() < fim) {
    const achado = await tentar();
    if (achado !== undefined) return achado;
    await esperar(50);
  }
  throw new Error(`Não aconteceu em um minuto: ${oQue}`);
}

export function iniciarNucleo(computador: Computador, aplicativo = join(raiz, 'dist')) {
  const comando = [...(computador.sessao ?? []), process.execPath, join(aplicativo, 'vestorin.js')];
  const processo = spawn(comando[0] as string, comando.slice(1), { env: computador.ambiente });
  let registro = '';
  for (const fluxo of [processo.stdout, processo.stderr]) {
    fluxo.on('data', (texto) => {
      registro += texto;
    });
  }
  const fim = new Promise<number | null>((cumprir) => processo.once('exit', cumprir));
  return { processo, fim, registro: () => registro };
}

/** The windows of this file's tests, each with a diary of what its pages fetched and complained of. */
const janelas = new Map<Page, () => string>();

function acompanhar(pagina: Page, registro: () => string): void {
  const diario: string[] = [];
  const anotar = (linha: string) => diario.push(`${new Date().toISOString().slice(11, 23)} ${linha}`);
  pagina.on('request', (pedido) => anotar(`> ${pedido.url().slice(0, 200)}`));
  pagina.on('requestfinished', (pedido) => anotar(`< ${pedido.url().slice(0, 200)}`));
  pagina.on('requestfailed', (pedido) => anotar(`x ${pedido.url().slice(0, 200)} ${pedido.failure()?.errorText}`));
  pagina.on('framenavigated', (quadro) => anotar(`= ${quadro.url()}`));
  pagina.on('console', (mensagem) => anotar(`${mensagem.type()}: ${mensagem.text()}`));
  pagina.on('pageerror', (erro) => anotar(`error: ${erro.stack}`));
  pagina.on('crash', () => anotar('crashed'));
  janelas.set(pagina, () => [...diario.slice(-500), registro()].join('\n'));
  pagina.once('close', () => janelas.delete(pagina));
}

/** What stood in the windows when something gave up tells more than the line that did. */
export async function retratar(nome: string): Promise<void> {
  const pasta = join(raiz, 'telas', 'falhas');
  const arquivo = join(pasta, nome.replace(/\W+/g, '-').slice(0, 100));
  mkdirSync(pasta, { recursive: true });
  const retratos = [...janelas].map(async ([pagina, diario], n) => {
    writeFileSync(`${arquivo}-${n}.txt`, diario());
    await pagina.screenshot({ path: `${arquivo}-${n}.png`, timeout: 10_000 }).catch(() => undefined);
    const conteudo = await Promise.race([pagina.content(), esperar(10_000, 'The page does not answer.')]);
    writeFileSync(`${arquivo}-${n}.txt`, `${diario()}\n\n${conteudo}`);
  });
  await Promise.allSettled(retratos);
}

/** For what the tests of a file begin with: none of them has failed when that fails. */
export const ouRetratar = (espera: Promise<void>): Promise<void> =>
  espera.catch(async (erro) => {
    await retratar(`entrada ${process.pid}`);
    throw erro;
  });

/** Starts the built application and answers its window, driven as a person would. */
export async function abrirAplicativo(computador: Computador, aplicativo?: string): Promise<Aplicativo> {
  const porta = join(computador.casa, 'config', 'Vestorin Janelas', 'perfil', 'DevToolsActivePort');
  rmSync(porta, { force: true });
  const { processo, fim, registro } = iniciarNucleo(computador, aplicativo);
  const endereco = await ate(`a janela. ${registro()}`, () => {
    if (processo.exitCode !== null) throw new Error(`O aplicativo terminou: ${registro()}`);
    const [numero, caminho] = existsSync(porta) ? readFileSync(porta, 'utf8').split('\n') : [];
    return caminho ? `ws://127.0.0.1:${numero}${caminho}` : undefined;
  });
  const navegador: Browser = await chromium.connectOverCDP(endereco, { timeout: PARA_LIGAR });
  const pagina = await ate('a página', () =>
    navegador
      .contexts()
      .flatMap((contexto) => contexto.pages())
      .find((aberta) => aberta.url().startsWith('https://vestorin.invalid/')),
  );
  pagina.setDefaultTimeout(ESPERA);
  acompanhar(pagina, registro);
  // Nobody types into a page that he doesn't see: its scripts are still on their way.
  await pagina.waitForFunction(() => new Promise(requestAnimationFrame));
  return {
    pagina,
    processo,
    registro,
    async fechar() {
      await pagina.close().catch(() => undefined);
      await fim;
    },
  };
}

/** Waits until a page has its data and is drawn. Before that it hears no keys, and wipes whatever stands in its middle. */
export const pronta = (pagina: Page): Promise<void> =>
  pagina.locator('.carregando:not([hidden])').first().waitFor({ state: 'detached' });

/** Goes to a page of the application, and is there when its user could begin. */
export async function irPara(pagina: Page, endereco: string): Promise<void> {
  await pagina.goto(`https://vestorin.invalid/${endereco}`);
  await pronta(pagina);
}

export const PROPRIETARIO = { email: 'helena@pradolemos.adv.br', senha: 'cartório 2027' };

/** The first start, as the owner of the office lives it: the e-mail once, then a password, then the panel. */
export async function entrar(pagina: Page, antesDeCriar?: () => Promise<void>): Promise<void> {
  await pagina.getByLabel('E-mail do responsável').fill(PROPRIETARIO.email);
  await pagina.getByRole('button', { name: 'Continuar' }).click();
  await pagina.getByLabel('Senha', { exact: true }).fill(PROPRIETARIO.senha);
  await pagina.getByLabel('Confirme a senha').fill(PROPRIETARIO.senha);
  await antesDeCriar?.();
  await pagina.getByRole('button', { name: 'Criar conta' }).click();
  await ouRetratar(pagina.getByRole('heading', { name: 'Painel geral' }).waitFor());
  await pronta(pagina);
}

/** A made-up office at work on a computer of its own, its owner signed in: what most files of tests begin with. */
export async function abrirEscritorio(ambiente?: NodeJS.ProcessEnv) {
  const computador = novoComputador(ambiente);
  const escolher = responderDialogos(computador);
  const { pagina, processo, fechar } = await abrirAplicativo(computador);
  async function encerrar(): Promise<void> {
    await fechar();
    await apagarPassageira(computador.casa);
  }
  try {
    await entrar(pagina);
  } catch (erro) {
    await encerrar();
    throw erro;
  }
  criarEscritorioDeExemplo(computador.dados);
  return { computador, escolher, pagina, processo, encerrar };
}
