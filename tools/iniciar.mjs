import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { construir } from './construir.mjs';
import { preparar } from './preparar.mjs';

await preparar();
const destino = await construir();
await import(pathToFileURL(join(destino, 'vestorin.js')).href);
