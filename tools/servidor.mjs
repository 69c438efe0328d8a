/*
 * Builds the server and runs it in this process by importing the resulting file.
 */
import { pathToFileURL } from 'node:url';
import { construirServidor } from './construir.mjs';
import { explicar, preparar } from './preparar.mjs';

process.env.VESTORIN_MODO_HOMOLOGACAO ??= '0';

await preparar('servir');
await import(pathToFileURL(await construirServidor().catch(explicar)).href);
