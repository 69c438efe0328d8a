/*
 * Installs what is missing, builds into `dist-servidor` and starts the server in this same
 * process.
 */
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { construir } from './construir.mjs';
import { preparar } from './preparar.mjs';

preparar();
const destino = await construir({ destino: join(import.meta.dirname, '..', 'dist-servidor') });
await import(pathToFileURL(join(destino, 'servidor.js')).href);
