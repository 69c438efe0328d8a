// All that must hold: types, style, and the tests, the real application in a real browser among them.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { construir } from './construir.mjs';
import { preparar } from './preparar.mjs';

const raiz = join(import.meta.dirname, '..');
await preparar('testar');
await construir();

const programas = join(raiz, 'node_modules', '.bin');
const verificar = (programa, ...argumentos) =>
  new Promise((cumprir) => {
    const saida = [];
    const filho = spawn(join(programas, programa), argumentos, { cwd: raiz, shell: process.platform === 'win32' });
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
const testes = new Promise((cumprir) => {
  const argumentos = ['run', ...process.argv.slice(2)];
  const opcoes = { cwd: raiz, stdio: 'inherit', shell: process.platform === 'win32' };
  spawn(join(programas, 'vitest'), argumentos, opcoes).on('close', (codigo) => cumprir(codigo === 0));
});
const certos = [...(await verificacoes), await testes];
process.exitCode = certos.every(Boolean) ? 0 : 1;
