// Saves a picture of every page and dialog of the application, showing a made-up office at work.
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { abrirAplicativo, entrar, novoComputador } from '../e2e/aplicativo.js';
import { construir } from './construir.mjs';
import { criarEscritorioDeExemplo } from './exemplo.js';

/** Each picture by its name, and the way from the signed-in panel to it. */
const TELAS: Readonly<Record<string, (pagina: Page) => Promise<unknown>>> = {
  painel: (pagina) => pagina.getByRole('button', { name: 'Painel geral' }).click(),
};

const TAMANHOS = { larga: { width: 1300, height: 850 }, estreita: { width: 700, height: 900 } };
const raiz = join(import.meta.dirname, '..');
/** `--em=pasta` saves them elsewhere, so that two people can look at once; names after it choose some pictures. */
const { values: opcoes, positionals: pedidas } = parseArgs({
  allowPositionals: true,
  options: { em: { type: 'string' } },
});
const destino = opcoes.em ?? join(raiz, 'telas');

const construido = await construir({ destino: join(raiz, 'node_modules', `.telas-${process.pid}`) });
rmSync(destino, { recursive: true, force: true });
mkdirSync(destino, { recursive: true });
const computador = novoComputador();
const aplicativo = await abrirAplicativo(computador, construido);
const { pagina } = aplicativo;

async function fotografar(nome: string): Promise<void> {
  for (const [tamanho, medidas] of Object.entries(TAMANHOS)) {
    await pagina.setViewportSize(medidas);
    await pagina.waitForTimeout(150);
    await pagina.screenshot({ path: join(destino, `${nome}-${tamanho}.png`) });
  }
  await pagina.setViewportSize(TAMANHOS.larga);
  console.log(nome);
}

await pagina.getByLabel('E-mail do responsável').waitFor();
if (!pedidas.length) await fotografar('primeiro-acesso');
await entrar(pagina, async () => void (pedidas.length || (await fotografar('criar-conta'))));
criarEscritorioDeExemplo(computador.dados);
for (const [nome, irPara] of Object.entries(TELAS)) {
  if (pedidas.length && !pedidas.includes(nome)) continue;
  await pagina.goto('https://vestorin.invalid/painel.html');
  await irPara(pagina);
  await fotografar(nome);
}
await aplicativo.fechar();
rmSync(construido, { recursive: true });
