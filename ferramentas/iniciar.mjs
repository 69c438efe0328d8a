/*
 * Installs what is missing, builds the application and starts it.
 */
import { construir } from './construir.mjs';
import { preparar } from './preparar.mjs';

preparar();
const destino = await construir();
await import(`${destino}/vestorin.js`);
