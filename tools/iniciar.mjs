import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { construir } from './construir.mjs';
import { explicar, preparar } from './preparar.mjs';

// The office's server, by its address or by the file that it makes for other computers; npm changes to this folder.
const [servidor] = process.argv.slice(2);
if (servidor) {
  const arquivo = resolve(process.env.INIT_CWD ?? '.', servidor);
  process.env.VESTORIN_CENTRAL_URL = existsSync(arquivo) ? arquivo : servidor;
}
// Whoever starts it this way works with it; `1` asks for what is still on trial.
process.env.VESTORIN_MODO_HOMOLOGACAO ??= '0';

await preparar('usar');
const destino = await construir().catch(explicar);
console.log('Deixe este terminal aberto enquanto usa o Vestorin: fechado, ele fecha o Vestorin também.');
await import(pathToFileURL(join(destino, 'vestorin.js')).href);
