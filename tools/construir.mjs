// Builds the application folder: the core, and the pages' modules one to one beside their HTML and styles.
import { appendFileSync, cpSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';

const raiz = join(import.meta.dirname, '..');
const fontes = join(raiz, 'node_modules', '@fontsource-variable', 'inter', 'files');
const ALFABETOS = ['latin', 'latin-ext'];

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
const NUCLEO = {
  ...COMUM,
  bundle: true,
  // Native modules can't become part of a file; everything else travels with the application.
  external: ['@napi-rs/keyring', 'better-sqlite3'],
  platform: 'node',
  target: 'node20',
  sourcemap: 'linked',
  // Packages of the older kind ask for Node's own modules in a way that the newer kind of module doesn't know.
  banner: {
    js: "import { createRequire as criarRequire } from 'node:module'; const require = criarRequire(import.meta.url);",
  },
};

/** The office server is one file without pages. A command is built beside a server that runs, so it comes in one step. */
export async function construirServidor() {
  const { build } = await import('esbuild');
  const destino = join(raiz, 'dist-servidor', 'servidor.js');
  const novo = `${destino}.${process.pid}`;
  await build({
    ...NUCLEO,
    entryPoints: [join(raiz, 'src/core/servidor-central.ts')],
    outfile: novo,
    sourcemap: false,
  });
  renameSync(novo, destino);
  return destino;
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
      diretos.map(({ path }) => join(dirname(modulo), path)),
    );
  }
  for (const [modulo, diretos] of importados) {
    const todos = new Set(diretos);
    for (const importado of todos) for (const outro of importados.get(importado) ?? []) todos.add(outro);
    const demais = [...todos].slice(new Set(diretos).size).filter((outro) => outro !== modulo);
    const caminhos = demais.map((outro) => relative(dirname(modulo), outro).split(sep).join('/'));
    const linhas = caminhos.map((caminho) => `import "${caminho.startsWith('.') ? caminho : `./${caminho}`}";\n`);
    appendFileSync(modulo, linhas.join(''));
  }
}

/** `empacotado` marks a build that is installed on users' computers: it updates itself and has the lab off. */
export async function construir({ destino = join(raiz, 'dist'), empacotado = false } = {}) {
  const { build } = await import('esbuild');
  const { version } = JSON.parse(readFileSync(join(raiz, 'package.json'), 'utf8'));
  const preparo = `${destino}.${process.pid}`;
  const paginas = join(preparo, 'pages');
  mkdirSync(join(paginas, 'fontes'), { recursive: true });

  const [, { metafile }] = await Promise.all([
    build({
      ...NUCLEO,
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
  cpSync(join(preparo, 'modulos', 'pages'), paginas, { recursive: true });
  cpSync(join(preparo, 'modulos', 'shared'), join(paginas, 'shared'), { recursive: true });
  rmSync(join(preparo, 'modulos'), { recursive: true });
  cpSync(join(raiz, 'src/pages'), paginas, {
    recursive: true,
    filter: (arquivo) => !/\.[a-z0-9]+$/.test(arquivo) || ePublico(arquivo),
  });
  for (const alfabeto of ALFABETOS) {
    cpSync(join(fontes, `inter-${alfabeto}-wght-normal.woff2`), join(paginas, 'fontes', `inter-${alfabeto}.woff2`));
  }

  rmSync(destino, { recursive: true, force: true });
  renameSync(preparo, destino);
  return destino;
}

if (process.argv[1] === import.meta.filename) {
  await construir({ empacotado: process.argv.includes('--empacotado') });
}
