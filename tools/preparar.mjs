// Sets a fresh machine up, with nothing but Node's own modules: packages, and on Debian as root the system's programs.
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, dirname, join } from 'node:path';

const raiz = join(import.meta.dirname, '..');

/** Debian's packages, each with the programs of which one is enough. */
const PARA_USAR = {
  chromium: ['chromium', 'google-chrome-stable', 'google-chrome', 'microsoft-edge-stable'],
  zenity: ['zenity', 'kdialog'],
  'xdg-utils': 'xdg-open',
};
const PARA_TESTAR = {
  'dbus-daemon': 'dbus-run-session',
  'gnome-keyring': 'gnome-keyring-daemon',
  'poppler-utils': 'pdftotext',
  zip: 'zip',
  xvfb: 'Xvfb',
  openbox: 'openbox',
  python3: 'python3',
};
/** The office server's database compiles itself where no ready-made one can be fetched. */
const PARA_COMPILAR = { python3: 'python3', make: 'make', 'g++': ['g++', 'c++', 'clang++'] };
/** They have no program of their own: Portuguese for the browser, and the signs of the menu. */
const COMPANHEIROS = { chromium: ['chromium-l10n', 'fonts-dejavu-core', 'fonts-noto-color-emoji'] };

const caminho = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
const existe = (programas) =>
  [programas].flat().some((programa) => caminho.some((pasta) => existsSync(join(pasta, programa))));

const executar = (programa, argumentos, opcoes = {}) =>
  new Promise((cumprir, recusar) => {
    const falhar = () => recusar(new Error(`Falhou: ${programa} ${argumentos.join(' ')}`));
    spawn(programa, argumentos, { cwd: raiz, stdio: 'inherit', ...opcoes })
      .on('error', falhar)
      .on('close', (codigo) => (codigo === 0 ? cumprir() : falhar()));
  });

/** Most installations of Node.js bring the headers to compile against; without this they are fetched all the same. */
const pastaDoNode = join(dirname(process.execPath), '..');
const CABECALHOS = existsSync(join(pastaDoNode, 'include/node/node.h')) && { npm_config_nodedir: pastaDoNode };

function npm(...argumentos) {
  const windows = process.platform === 'win32';
  const ambiente = { ...CABECALHOS, ...process.env, JOBS: 'max' };
  return executar(windows ? 'npm.cmd' : 'npm', [...argumentos, '--loglevel=error'], { shell: windows, env: ambiente });
}

/** Only the database has something to do after its installation, which takes a minute that not everybody needs. */
async function instalarPacotes() {
  const digesto = createHash('sha256')
    .update(readFileSync(join(raiz, 'package-lock.json')))
    .digest('hex');
  const marca = join(raiz, 'node_modules', '.instalado');
  if (existsSync(marca) && readFileSync(marca, 'utf8') === digesto) return;
  console.log('Instalando os pacotes do Vestorin…');
  await npm('ci', '--ignore-scripts', '--no-audit', '--no-fund');
  writeFileSync(marca, digesto);
}

function bancoAbre() {
  try {
    const Sqlite = createRequire(import.meta.url)('better-sqlite3');
    new Sqlite(':memory:').close();
    return true;
  } catch {
    return false;
  }
}

async function prepararBanco() {
  if (bancoAbre()) return true;
  console.log('Preparando o banco de dados do servidor do escritório (pode levar um minuto)…');
  await npm('rebuild', 'better-sqlite3').catch(({ message }) => console.warn(message));
  return bancoAbre();
}

async function instalarProgramas(programas) {
  const administrador = process.platform === 'linux' && process.getuid() === 0 && existe('apt-get');
  if (!administrador) return;
  const faltam = Object.keys(programas).filter((pacote) => !existe(programas[pacote]));
  if (!faltam.length) return;
  const pacotes = faltam.flatMap((pacote) => [pacote, ...(COMPANHEIROS[pacote] ?? [])]);
  console.log(`Instalando ${pacotes.join(', ')}…`);
  const ambiente = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
  try {
    await executar('apt-get', ['update', '-qq'], ambiente);
    await executar('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...pacotes], ambiente);
  } catch (erro) {
    // Nothing here is needed to start but the browser, and the application says so itself when there is none.
    console.warn(erro.message);
  }
}

/** What each use of this folder needs of the system. */
const PROGRAMAS = {
  usar: PARA_USAR,
  servir: PARA_COMPILAR,
  testar: { ...PARA_USAR, ...PARA_TESTAR, ...PARA_COMPILAR },
};

/** Answers whether the office server can have its database on this machine; who only opens the application needs none. */
export async function preparar(para = 'usar') {
  const programas = instalarProgramas(PROGRAMAS[para]);
  await instalarPacotes();
  if (para === 'usar') return programas;
  if (!Object.values(PARA_COMPILAR).every(existe)) await programas;
  const [banco] = await Promise.all([prepararBanco(), programas]);
  return banco;
}

if (process.argv[1] === import.meta.filename) await preparar('testar');
