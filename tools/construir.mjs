// Builds the application folder: the core, and the pages' modules one to one beside their HTML and styles.
import { createHash } from 'node:crypto';
import {
  accessSync,
  appendFileSync,
  constants,
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs';
import { basename, dirname, join, posix, relative } from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';

const raiz = join(import.meta.dirname, '..');
const fontes = join(raiz, 'node_modules', '@fontsource-variable', 'inter', 'files');
const ALFABETOS = ['latin', 'latin-ext'];
/** What changes without the application: addresses and keys of public services. */
const DA_DISTRIBUICAO = 'configuracao-distribuicao.json';

const arquivosDe = (pasta) =>
  readdirSync(join(raiz, pasta), { recursive: true, withFileTypes: true })
    .filter((entrada) => entrada.isFile())
    .map((entrada) => join(entrada.parentPath, entrada.name));

const eModulo = (arquivo) => /\.ts$/.test(arquivo) && !/\.(test|d)\.ts$/.test(arquivo);
const ePublico = (arquivo) => /\.(html|css|png|svg)$/.test(arquivo);

/** The pages' own modules are served one to one; what they use of a package travels inside the module that uses it. */
const modulosUmAUm = {
  name: 'modulos-um-a-um',
  setup: ({ onResolve }) =>
    onResolve({ filter: /^\./ }, ({ importer, path }) =>
      importer.startsWith(join(raiz, 'src')) ? { path, external: true } : undefined,
    ),
};

const COMUM = { logLevel: 'error', format: 'esm', charset: 'utf8' };
// Packages of the older kind ask for Node's own modules in a way that the newer kind of module doesn't know.
const REQUIRE =
  "import { createRequire as criarRequire } from 'node:module'; const require = criarRequire(import.meta.url);";
const NUCLEO = {
  ...COMUM,
  bundle: true,
  // Native modules can't become part of a file; everything else travels with the application.
  external: ['@napi-rs/keyring', 'better-sqlite3'],
  platform: 'node',
  target: 'node20',
  sourcemap: 'linked',
};

/** The first line of what is built: it changes with every file that goes into it. */
function marcaDe(empacotado = false) {
  const arquivos = [
    ...arquivosDe('src'),
    ...['package.json', 'package-lock.json', DA_DISTRIBUICAO].map((nome) => join(raiz, nome)),
  ];
  const marca = createHash('sha1').update(String(empacotado));
  for (const arquivo of [...arquivos, import.meta.filename].sort()) {
    const { size, mtimeMs } = statSync(arquivo);
    marca.update(`${relative(raiz, arquivo)} ${size} ${mtimeMs}\n`);
  }
  return `// ${marca.digest('hex')}`;
}
const emDia = (programa, marca) => existsSync(programa) && readFileSync(programa, 'utf8').startsWith(marca);

function vive(processo) {
  try {
    return process.kill(processo, 0);
  } catch (erro) {
    return erro.code === 'EPERM';
  }
}

/** A build has a name of its own until it is whole. Clears away what interrupted ones have left. */
function nomeProvisorio(destino) {
  const pasta = dirname(destino);
  mkdirSync(pasta, { recursive: true });
  for (const nome of readdirSync(pasta)) {
    const [, processo] = nome.startsWith(basename(destino)) ? (/\.(\d+)$/.exec(nome) ?? []) : [];
    if (processo && !vive(Number(processo))) rmSync(join(pasta, nome), { recursive: true, force: true });
  }
  accessSync(pasta, constants.W_OK);
  return `${destino}.${process.pid}`;
}

/** Windows refuses while a virus scanner looks at what is new, and another start may be as far at the same moment. */
async function porNoLugar(novo, destino) {
  for (let vez = 1; ; vez++) {
    try {
      if (statSync(novo).isDirectory()) rmSync(destino, { recursive: true, force: true });
      renameSync(novo, destino);
      return destino;
    } catch (erro) {
      if (vez === 20 || !['EPERM', 'EACCES', 'EBUSY', 'ENOTEMPTY', 'EEXIST'].includes(erro.code)) throw erro;
      await esperar(100);
    }
  }
}

/**
 * Without a filter, Node.js copies folders by a way of its own, which on Windows ends the process without a word where a
 * name has an accent, as in C:\Users\João.
 */
const copiarPasta = (origem, destino, filter = () => true) => cpSync(origem, destino, { recursive: true, filter });

/** The office server is one file without pages. A command is built beside a server that runs, so it comes in one step. */
export async function construirServidor() {
  const destino = join(raiz, 'dist-servidor', 'servidor.js');
  const marca = marcaDe();
  if (emDia(destino, marca)) return destino;
  const novo = nomeProvisorio(destino);
  const { build } = await import('esbuild');
  await build({
    ...NUCLEO,
    banner: { js: `${marca}\n${REQUIRE}` },
    entryPoints: [join(raiz, 'src/core/servidor-central.ts')],
    outfile: novo,
    sourcemap: false,
  });
  copyFileSync(join(raiz, DA_DISTRIBUICAO), join(dirname(destino), DA_DISTRIBUICAO));
  return porNoLugar(novo, destino);
}

/**
 * A module names at its end what its imports import in their turn: the browser asks for all of it at once, where it would
 * find it one level after the other. Nothing runs in another order.
 */
function juntarPedidos({ outputs }) {
  const importados = new Map();
  for (const [modulo, { imports }] of Object.entries(outputs)) {
    const diretos = imports.filter(({ kind, path }) => kind === 'import-statement' && path.startsWith('.'));
    importados.set(
      modulo,
      diretos.map(({ path }) => posix.join(posix.dirname(modulo), path)),
    );
  }
  for (const [modulo, diretos] of importados) {
    const todos = new Set(diretos);
    for (const importado of todos) for (const outro of importados.get(importado) ?? []) todos.add(outro);
    const demais = [...todos].slice(new Set(diretos).size).filter((outro) => outro !== modulo);
    const caminhos = demais.map((outro) => posix.relative(posix.dirname(modulo), outro));
    const linhas = caminhos.map((caminho) => `import "${caminho.startsWith('.') ? caminho : `./${caminho}`}";\n`);
    appendFileSync(modulo, linhas.join(''));
  }
}

/**
 * What is there already and has everything is used as it is. `empacotado` marks a build that is installed on users'
 * computers: it updates itself and has the lab off.
 */
export async function construir({ destino = join(raiz, 'dist'), empacotado = false } = {}) {
  const marca = marcaDe(empacotado);
  if (emDia(join(destino, 'vestorin.js'), marca)) return destino;
  const preparo = nomeProvisorio(destino);
  const { build } = await import('esbuild');
  const { version } = JSON.parse(readFileSync(join(raiz, 'package.json'), 'utf8'));
  const paginas = join(preparo, 'pages');
  mkdirSync(join(paginas, 'fontes'), { recursive: true });

  const [, { metafile }] = await Promise.all([
    build({
      ...NUCLEO,
      banner: { js: `${marca}\n${REQUIRE}` },
      entryPoints: { vestorin: join(raiz, 'src/core/principal.ts') },
      outdir: preparo,
      // What is imported only when it is needed becomes a file of its own.
      splitting: true,
      define: { EMPACOTADO: String(empacotado), VERSAO: JSON.stringify(version) },
    }),
    build({
      ...COMUM,
      entryPoints: [...arquivosDe('src/pages'), ...arquivosDe('src/shared')].filter(eModulo),
      outbase: join(raiz, 'src'),
      outdir: join(preparo, 'modulos'),
      bundle: true,
      plugins: [modulosUmAUm],
      target: 'chrome120',
      metafile: true,
    }),
  ]);
  juntarPedidos(metafile);
  copiarPasta(join(preparo, 'modulos', 'pages'), paginas);
  copiarPasta(join(preparo, 'modulos', 'shared'), join(paginas, 'shared'));
  rmSync(join(preparo, 'modulos'), { recursive: true });
  copiarPasta(join(raiz, 'src/pages'), paginas, (arquivo) => !/\.[a-z0-9]+$/.test(arquivo) || ePublico(arquivo));
  for (const alfabeto of ALFABETOS) {
    copyFileSync(
      join(fontes, `inter-${alfabeto}-wght-normal.woff2`),
      join(paginas, 'fontes', `inter-${alfabeto}.woff2`),
    );
  }

  copyFileSync(join(raiz, DA_DISTRIBUICAO), join(preparo, DA_DISTRIBUICAO));
  return porNoLugar(preparo, destino);
}

if (process.argv[1] === import.meta.filename) {
  await construir({ empacotado: process.argv.includes('--empacotado') });
}
