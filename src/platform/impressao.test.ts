import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { criarDubles } from '../../testing/dubles.js';
import { criarImpressora } from './impressao.js';

/** Answers whatever it is asked, and ends when it should prepare the page. */
const NAVEGADOR = `
const { createReadStream, writeSync } = require('node:fs');
let lido = '';
createReadStream(null, { fd: 3 }).on('data', (parte) => {
  const pedidos = (lido + parte).split('\\0');
  lido = pedidos.pop();
  for (const { id, method } of pedidos.map((pedido) => JSON.parse(pedido))) {
    if (method === 'Page.enable') process.exit();
    writeSync(4, JSON.stringify({ id, result: {} }) + '\\0');
  }
});`;

test('a browser that ends while it prepares a page fails that PDF and nothing else', async () => {
  const { pasta, instalar } = criarDubles();
  writeFileSync(join(pasta, 'navegador.cjs'), NAVEGADOR);
  instalar('navegador', `exec '${process.execPath}' "$0.cjs"`);
  const imprimir = criarImpressora({ ...process.env, VESTORIN_NAVEGADOR: join(pasta, 'navegador') });
  // A failure that nobody waits for would end this run.
  await expect(imprimir({ html: '' })).rejects.toThrow('Não foi possível gerar o PDF.');
});
