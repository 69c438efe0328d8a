// One line a figure: our time, the reference's in the same run, and how many times the reference it may take.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Medida } from './bench/medida.js';
import { construir } from './construir.mjs';

await construir();
const pasta = join(import.meta.dirname, 'bench');
/**
 * Names given on the command line, such as `acervo`, narrow the run to those groups; with none,
 * all groups run.
 */
const pedidas = process.argv.slice(2);
const grupos = readdirSync(pasta)
  .filter((arquivo) => arquivo.endsWith('.ts'))
  .map((arquivo) => arquivo.replace(/\.ts$/, ''))
  .filter(
    (grupo) =>
      !['medida', 'sem-tradutor', 'servidor-nu'].includes(grupo) && (!pedidas.length || pedidas.includes(grupo)),
  );

const tempo = (milissegundos: number) => `${milissegundos.toFixed(milissegundos < 10 ? 2 : 0)} ms`;
let acima = 0;
// Groups run one after another, so that their timings do not compete for the same machine.
for (const grupo of grupos) {
  const { medidas } = (await import(`./bench/${grupo}.js`)) as { medidas(): Promise<Medida[]> };
  for (const { nome, nosso, referencia, limite } of await medidas()) {
    // Only a ratio beyond the limit counts: 30 ms against 20 ms is 1.50 and still passes a limit
    // of 1.5.
    const razao = nosso / referencia;
    if (razao > limite) acima++;
    const sinal = razao > limite ? '✗' : '✓';
    console.log(`${sinal} ${nome}: ${tempo(nosso)} / ${tempo(referencia)} = ${razao.toFixed(2)} (limite ${limite})`);
  }
}
// A single figure above its limit fails the whole run.
process.exitCode = acima ? 1 : 0;
