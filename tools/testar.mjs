// All that must hold: types, style, and the tests, the real application in a real browser among them.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { construir } from './construir.mjs';
import { preparar } from './preparar.mjs';

const raiz = join(import.meta.dirname, '..');
await preparar('testar');
await construir();

const PROGRAMAS = { tsc: 'typescript/bin/tsc', biome: '@biomejs/biome/bin/biome', vitest: 'vitest/vitest.mjs' };
/** Without a shell, which would take a blank in the folder's name for the end of the program's. */
const iniciar = (programa, argumentos, stdio) =>
  spawn(process.execPath, [join(raiz, 'node_modules', PROGRAMAS[programa]), ...argumentos], { cwd: raiz, stdio });

const verificar = (programa, ...argumentos) =>
  new Promise((cumprir) => {
    const saida = [];
    const filho = iniciar(programa, argumentos);
    for (const fluxo of [filho.stdout, filho.stderr]) fluxo.on('data', (texto) => saida.push(texto));
    filho.on('close', (codigo) => {
      if (codigo !== 0) process.stdout.write(Buffer.concat(saida));
      console.log(`${codigo === 0 ? '✓' : '✗'} ${programa} ${argumentos.join(' ')}`);
      cumprir(codigo === 0);
    });
  });

const verificacoes = Promise.all([
  verificar('tsc', '-p', '.'),
  verificar('tsc', '-p', 'src/pages'),
  verificar('tsc', '-p', 'e2e'),
  verificar('biome', 'ci', '--colors=off', '.'),
]);
const noLinux = process.platform === 'linux';
if (!noLinux) console.log('Os testes no navegador precisam do Linux: aqui rodam os demais.');
const argumentos = ['run', ...(noLinux ? [] : ['--project', 'unidades']), ...process.argv.slice(2)];
const testes = new Promise((cumprir) => {
  iniciar('vitest', argumentos, 'inherit').on('close', (codigo) => cumprir(codigo === 0));
});
const certos = [...(await verificacoes), await testes];
process.exitCode = certos.every(Boolean) ? 0 : 1;
