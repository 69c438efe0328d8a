/*
 * Runs capturar against a fake page that answers the extraction script with a fixed screen and any
 * other script with the continuation under test.
 */
import { expect, test } from 'vitest';
import { capturar } from './captura.js';
import { type Continuacao, SCRIPT_EXTRACAO } from './scripts.js';

const tela = { url: 'https://tribunal.jus.br/p', titulo: 'Processo', html: '<p>01/02/2024 Juntada de petição</p>' };
const verificacao: Continuacao = { html: '<p>Digite os caracteres</p>', de: 'inteiro' };

// The verification's text has 20 characters against the screen's 29, so the longer one is kept. A
// rejected promise counts as no continuation.
test.each<[string, () => Promise<Continuacao | null>]>([
  ['has no more', async () => null],
  ['asks for a verification instead', async () => verificacao],
  ['leaves the page', () => Promise.reject(new Error('contexto perdido'))],
])('the screen stands as it was when the court %s', async (_nome, continuar) => {
  const captura = await capturar(async (script) => (script === SCRIPT_EXTRACAO ? tela : continuar()));
  expect(captura).toMatchObject({ ...tela, texto: '01/02/2024 Juntada de petição' });
});

// Each page adds one line, and the first screen counts as a page: 1 + 39 continuations make 40
// lines.
test.each([
  ['movimentos', 40],
  ['processos', 8],
] as const)('a list of %s without an end is left at page %i', async (de, paginas) => {
  const pagina: Continuacao = { html: '<p>mais</p>', de };
  const { texto } = await capturar(async (script) => (script === SCRIPT_EXTRACAO ? tela : pagina));
  expect(texto.split('\n')).toHaveLength(paginas);
});
