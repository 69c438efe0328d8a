// Sets a fresh machine up, with nothing but Node's own modules: packages, and on Debian as root the system's programs.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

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
/** They have no program of their own: Portuguese for the browser, and the signs of the menu. */
const COMPANHEIROS = { chromium: ['chromium-l10n', 'fonts-dejavu-core', 'fonts-noto-color-emoji'] };

const caminho = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
const existe = (programas) =>
  [programas].flat().some((programa) => caminho.some((pasta) => existsSync(join(pasta, programa))));

function executar(programa, argumentos, opcoes = {}) {
  const { status, error } = spawnSync(programa, argumentos, { cwd: raiz, stdio: 'inherit', ...opcoes });
  if (error || status !== 0) throw new Error(`Falhou: ${programa} ${argumentos.join(' ')}`);
}

function instalarPacotes() {
  const digesto = createHash('sha256')
    .update(readFileSync(join(raiz, 'package-lock.json')))
    .digest('hex');
  const marca = join(raiz, 'node_modules', '.instalado');
  if (existsSync(marca) && readFileSync(marca, 'utf8') === digesto) return;
  console.log('Instalando os pacotes do Vestorin…');
  const windows = process.platform === 'win32';
  executar(windows ? 'npm.cmd' : 'npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { shell: windows });
  writeFileSync(marca, digesto);
}

function instalarProgramas(programas) {
  const administrador = process.platform === 'linux' && process.getuid() === 0 && existe('apt-get');
  if (!administrador) return;
  const faltam = Object.keys(programas).filter((pacote) => !existe(programas[pacote]));
  if (!faltam.length) return;
  const pacotes = faltam.flatMap((pacote) => [pacote, ...(COMPANHEIROS[pacote] ?? [])]);
  console.log(`Instalando ${pacotes.join(', ')}…`);
  const ambiente = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
  try {
    executar('apt-get', ['update', '-qq'], ambiente);
    executar('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...pacotes], ambiente);
  } catch (erro) {
    // Nothing here is needed to start but the browser, and the application says so itself when there is none.
    console.warn(erro.message);
  }
}

export function preparar({ testes = false } = {}) {
  instalarPacotes();
  instalarProgramas(testes ? { ...PARA_USAR, ...PARA_TESTAR } : PARA_USAR);
}

if (process.argv[1] === import.meta.filename) preparar({ testes: true });
