import { pathToFileURL } from 'node:url';
import { construirServidor } from './construir.mjs';
import { preparar } from './preparar.mjs';

process.env.VESTORIN_MODO_HOMOLOGACAO ??= '0';

if (await preparar('servir')) {
  await import(pathToFileURL(await construirServidor()).href);
} else {
  console.error(
    'O servidor do escritório precisa do banco de dados better-sqlite3, que não pôde ser preparado neste computador: o ' +
      'motivo está acima. Confira a internet, instale Python 3, make e um compilador de C++ e rode este comando outra vez.',
  );
  process.exitCode = 1;
}
