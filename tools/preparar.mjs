// Sets a fresh machine up, with nothing but Node's own modules: packages, and on Debian as root the system's programs.
import { spawn } from 'node:child_process';
import { closeSync, existsSync, openSync, readdirSync, readFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';

const raiz = join(import.meta.dirname, '..');
const { platform, env, versions } = process;

/** Debian's packages, each with the programs of which one is enough. */
const NAVEGADOR = { chromium: ['chromium', 'google-chrome-stable', 'google-chrome', 'microsoft-edge-stable'] };
/**
 * Debian keeps the browser's languages apart, and without Portuguese its date fields ask for the month first. The package
 * has no program: what it brings is looked for from the folder of programs.
 */
const PORTUGUES = existsSync('/usr/lib/chromium/chromium') && {
  'chromium-l10n': '../lib/chromium/locales/pt-BR.pak',
};
/** Ubuntu's package of that name brings a browser in a Snap, which can't write its profile. */
const UBUNTU = existsSync('/etc/os-release') && /^ID=ubuntu$/m.test(readFileSync('/etc/os-release', 'utf8'));
/** File dialogs and the way to other programs: where nobody sees them they would only bring a hundred more packages. */
const PARA_A_TELA =
  env.DISPLAY || env.WAYLAND_DISPLAY ? { zenity: ['zenity', 'kdialog'], 'xdg-utils': 'xdg-open' } : {};
/** Reads the text of the PDFs that somebody has reviewed. */
const LEITOR_DE_PDF = { 'poppler-utils': 'pdftotext' };
const PARA_TESTAR = {
  'dbus-daemon': 'dbus-run-session',
  'gnome-keyring': 'gnome-keyring-daemon',
  ...LEITOR_DE_PDF,
  procps: 'ps',
  xvfb: 'Xvfb',
  openbox: 'openbox',
};
/** The office server's database compiles itself where no ready-made one can be fetched. */
const PARA_COMPILAR = { python3: 'python3', make: 'make', 'g++': ['g++', 'c++', 'clang++'] };
/** They have no program of their own: Portuguese for the browser, and the signs of the menu. */
const COMPANHEIROS = { chromium: ['chromium-l10n', 'fonts-dejavu-core', 'fonts-noto-color-emoji'] };
const comCompanheiros = (pacotes) => pacotes.flatMap((pacote) => [pacote, ...(COMPANHEIROS[pacote] ?? [])]);

/** Ends with a sentence where a stack trace would help nobody. */
export function desistir(frase) {
  console.error(frase);
  process.exit(1);
}

const { npm_lifecycle_event: evento } = env;
const COMANDO = ['start', 'test'].includes(evento) ? `npm ${evento}` : evento ? `npm run ${evento}` : 'este comando';

const caminho = (env.PATH ?? '').split(delimiter).filter((pasta) => pasta && pasta !== '/snap/bin');
const existe = (programas) =>
  [programas].flat().some((programa) => caminho.some((pasta) => existsSync(join(pasta, programa))));
const ausentes = (programas) => Object.keys(programas).filter((pacote) => !existe(programas[pacote]));

/** Runs a program without a word. What it had to say comes with its failure, and whether it had to be ended. */
const executar = (programa, argumentos, ambiente, timeout) =>
  new Promise((cumprir) => {
    const saida = [];
    const terminar = (codigo) =>
      cumprir({ certo: codigo === 0, calou: codigo === null, saida: Buffer.concat(saida).toString() });
    const filho = spawn(programa, argumentos, { cwd: raiz, env: { ...env, ...ambiente }, windowsHide: true, timeout });
    for (const fluxo of [filho.stdout, filho.stderr]) fluxo.on('data', (parte) => saida.push(parte));
    filho.on('error', terminar).on('close', terminar);
  });
const ultimasLinhas = (saida) => saida.trimEnd().split('\n').slice(-8).join('\n');

/** Most installations of Node.js bring the headers to compile against; without this they are fetched all the same. */
const pastaDoNode = join(dirname(process.execPath), '..');
const CABECALHOS = existsSync(join(pastaDoNode, 'include/node/node.h')) && { npm_config_nodedir: pastaDoNode };

/** The program that Windows calls npm is a script, which takes arguments through a shell alone. */
const NPM = [env.npm_execpath, join(dirname(process.execPath), 'node_modules/npm/bin/npm-cli.js')].find(
  (programa) => programa?.endsWith('npm-cli.js') && existsSync(programa),
);
const npm = (argumentos, timeout) => {
  const ambiente = {
    ...CABECALHOS,
    JOBS: 'max',
    // Where an antivirus opens protected connections, the system trusts it and npm doesn't.
    NODE_USE_SYSTEM_CA: '1',
    // Who has no internet reads so after seconds, not after minutes.
    npm_config_fetch_retry_mintimeout: '1000',
    npm_config_fetch_retry_maxtimeout: '5000',
  };
  const linha = [...(NPM ? [NPM] : []), ...argumentos, '--loglevel=error'];
  return executar(NPM ? process.execPath : 'npm', linha, ambiente, timeout);
};

/**
 * A network that answers nothing at all (a router without its line, a hotel before its sign-in) keeps npm waiting for a
 * quarter of an hour. One small question finds it out.
 */
const semRede = async () => (await npm(['ping'], 20_000)).calou;

const DE_OUTRO = `a pasta ${raiz} pertence a outra conta deste computador. Copie-a para a sua pasta pessoal`;
const VIGIADA =
  'um antivírus ou firewall abre as conexões protegidas deste computador. Instale o Node.js 24 mais novo, que confia nele como o sistema,';
const MOTIVOS = {
  EACCES: DE_OUTRO,
  EPERM: DE_OUTRO,
  EROFS: DE_OUTRO,
  ENOSPC: 'o disco está cheio. Libere espaço',
  SELF_SIGNED_CERT_IN_CHAIN: VIGIADA,
  UNABLE_TO_GET_ISSUER_CERT_LOCALLY: VIGIADA,
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: VIGIADA,
};

/** An old `sudo npm` may have left npm's own folder to another account: copying this one would change nothing. */
function motivoDoNpm(codigo, saida) {
  const [, alvo = raiz] = /^npm (?:error|ERR!) path (.+)$/m.exec(saida) ?? [];
  if (codigo !== 'EACCES' || platform === 'win32' || alvo.startsWith(raiz)) return MOTIVOS[codigo];
  return `o npm não pode gravar em ${alvo}. Devolva a pasta dele à sua conta (sudo chown -R $(id -u) ~/.npm)`;
}

/** For a build that failed: whoever may not write here, or not any more, needs no stack trace. */
export function explicar(erro) {
  const motivo = MOTIVOS[erro.code];
  if (!motivo) throw erro;
  desistir(`Não foi possível preparar o Vestorin: ${motivo} e rode ${COMANDO} outra vez.`);
}

const pacotesDe = (arquivo) => JSON.parse(readFileSync(join(raiz, arquivo), 'utf8')).packages;

/** npm leaves it out where it isn't made for the Node.js that is there, which may be another one the next time. */
const BANCO = 'node_modules/better-sqlite3';

/** Whether all that is needed lies there in the right version, whoever installed it. */
function pacotesProntos(paraDesenvolver, comBanco) {
  try {
    const instalados = pacotesDe('node_modules/.package-lock.json');
    return Object.entries(pacotesDe('package-lock.json')).every(
      ([pasta, { version, dev, optional }]) =>
        !pasta ||
        (optional && !(comBanco && pasta === BANCO)) ||
        (dev && !paraDesenvolver) ||
        instalados[pasta]?.version === version,
    );
  } catch {
    return false;
  }
}

/** Windows deletes no library that a program has loaded, and npm begins by deleting: half of the packages would be gone. */
function exigirFechado() {
  if (platform !== 'win32' || !existsSync(join(raiz, 'node_modules'))) return;
  const arquivos = readdirSync(join(raiz, 'node_modules'), { recursive: true });
  for (const arquivo of arquivos.filter((nome) => nome.endsWith('.node'))) {
    try {
      closeSync(openSync(join(raiz, 'node_modules', arquivo), 'r+'));
    } catch (erro) {
      if (erro.code !== 'EBUSY') continue;
      desistir(
        `Há uma versão nova do Vestorin nesta pasta. Feche o Vestorin, e o servidor do escritório se ele trabalha neste computador, e rode ${COMANDO} outra vez.`,
      );
    }
  }
}

/** Only the database has something to do after its installation, which takes a minute that not everybody needs. */
async function instalarPacotes({ paraDesenvolver = false, comBanco = false } = {}) {
  if (pacotesProntos(paraDesenvolver, comBanco)) return;
  exigirFechado();
  console.log('Baixando os pacotes do Vestorin…');
  const quais = paraDesenvolver ? '--include=dev' : '--omit=dev';
  const doDisco = (await semRede()) ? ['--offline'] : [];
  const { certo, saida } = await npm(['ci', quais, '--ignore-scripts', '--no-audit', '--no-fund', ...doDisco]);
  if (certo) return;
  const [, codigo = 'npm'] = /^npm (?:error|ERR!) code (\S+)/m.exec(saida) ?? [];
  const motivo = motivoDoNpm(codigo, saida) ?? 'confira a internet';
  desistir(`Não foi possível baixar os pacotes: ${motivo} e rode ${COMANDO} outra vez. (${codigo})`);
}

const PODE_INSTALAR = platform === 'linux' && process.getuid() === 0 && existe('apt-get');

/** Installs missing programs where that is allowed, and answers which are missing still, by the names of their packages. */
async function instalarProgramas(programas) {
  const faltam = ausentes(programas);
  if (!PODE_INSTALAR || !faltam.length) return faltam;
  const pacotes = comCompanheiros(faltam);
  console.log(`Instalando ${pacotes.join(', ')}…`);
  const ambiente = { DEBIAN_FRONTEND: 'noninteractive' };
  await executar('apt-get', ['update', '-qq'], ambiente);
  const instalar = ['install', '-y', '-qq', '--no-install-recommends', ...pacotes];
  const { certo, saida } = await executar('apt-get', instalar, ambiente);
  if (!certo) console.warn(ultimasLinhas(saida));
  return ausentes(programas);
}

/** Asked in a process of its own: this one would go on with what it has loaded, also once the packages are new. */
const bancoAbre = async () =>
  (await executar(process.execPath, ['-e', "new (require('better-sqlite3'))(':memory:').close()"])).certo;

const COMPILADOR = {
  linux: existe('apt-get') ? 'rode sudo apt install python3 make g++' : 'instale Python 3, make e um compilador de C++',
  darwin: 'rode xcode-select --install',
  win32: 'instale Python 3 e, do Visual Studio Build Tools, as ferramentas de C++',
};

async function prepararBanco() {
  if (await bancoAbre()) return;
  console.log('Preparando o banco de dados do servidor do escritório (pode levar um minuto)…');
  let { saida } = await npm(['rebuild', 'better-sqlite3']);
  if (!(await bancoAbre()) && ausentes(PARA_COMPILAR).length && !(await instalarProgramas(PARA_COMPILAR)).length) {
    ({ saida } = await npm(['rebuild', 'better-sqlite3']));
  }
  if (await bancoAbre()) return;
  const semCompilador = ausentes(PARA_COMPILAR).length > 0;
  if (!semCompilador) console.error(ultimasLinhas(saida));
  const feitoPara = pacotesDe('package-lock.json')[BANCO].engines.node;
  const conselho = !feitoPara.includes(`${parseInt(versions.node, 10)}.x`)
    ? 'instale a versão mais nova do Node.js 24, que está em https://nodejs.org, e rode'
    : semCompilador
      ? `${COMPILADOR[platform]} e depois`
      : 'confira a internet e rode';
  desistir(
    `O banco de dados do servidor do escritório não pôde ser preparado neste computador: ${conselho} ${COMANDO} outra vez.`,
  );
}

/** Without them the application opens all the same, or says itself what it lacks. */
function avisarProgramas(faltam) {
  if (!faltam.length || !existe('apt-get')) return;
  const pacotes = comCompanheiros(faltam).join(' ');
  console.warn(`Faltam programas neste computador. Instale-os e abra o Vestorin de novo: sudo apt install ${pacotes}`);
}

/** Who can't have them installed here reads at once what to install. */
function exigirProgramas(faltam) {
  if (UBUNTU && faltam.includes('chromium')) {
    desistir(`Para os testes, instale o Google Chrome neste computador e rode ${COMANDO} outra vez.`);
  }
  // The database may need no compiler; whoever installs something anyway has it with the rest.
  if (faltam.every((pacote) => pacote in PARA_COMPILAR)) return;
  const como = existe('apt-get') ? `sudo apt install ${faltam.join(' ')}` : faltam.join(', ');
  desistir(`Faltam programas para os testes: ${como}`);
}

/** What each use of this folder needs. */
const USOS = {
  pacotes: () => instalarPacotes({ paraDesenvolver: true }),
  usar: () =>
    Promise.all([
      instalarProgramas({ ...(!UBUNTU && NAVEGADOR), ...PORTUGUES, ...LEITOR_DE_PDF, ...PARA_A_TELA }).then(
        avisarProgramas,
      ),
      instalarPacotes(),
    ]),
  async servir() {
    await instalarPacotes({ comBanco: true });
    await prepararBanco();
  },
  async testar() {
    // The application itself is tried on Linux alone.
    const programas = platform === 'linux' && {
      ...NAVEGADOR,
      ...PORTUGUES,
      ...PARA_TESTAR,
      ...(!(await bancoAbre()) && PARA_COMPILAR),
    };
    if (!PODE_INSTALAR) exigirProgramas(ausentes(programas));
    await Promise.all([
      instalarProgramas(programas).then(exigirProgramas),
      instalarPacotes({ paraDesenvolver: true, comBanco: true }),
    ]);
    await prepararBanco();
  },
};

export const preparar = (para) => USOS[para]();

if (process.argv[1] === import.meta.filename) await preparar(process.argv[2] ?? 'pacotes');
