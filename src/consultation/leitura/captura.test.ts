import { expect, test } from 'vitest';
import { capturar } from './captura.js';
import { type Continuacao, SCRIPT_EXTRACAO } from './scripts.js';

const tela = { url: 'https://tribunal.jus.br/p', titulo: 'Processo', html: '<p>01/02/2024 Juntada de petição</p>' };
const verificacao: Continuacao = { html: '<p>Digite os caracteres</p>', inteira: true };

test.each<[string, () => Promise<Continuacao | null>]>([
  ['has no more', async () => null],
  ['asks for a verification instead', async () => verificacao],
  ['leaves the page', () => Promise.reject(new Error('contexto perdido'))],
])('the screen stands as it was when the court %s', async (_nome, continuar) => {
  const captura = await capturar(async (script) => (script === SCRIPT_EXTRACAO ? tela : continuar()));
  expect(captura).toMatchObject({ ...tela, texto: '01/02/2024 Juntada de petição' });
});

test('a list without an end is left at some page', async () => {
  const pagina = { html: '<p>mais</p>', inteira: false };
  const { texto } = await capturar(async (script) => (script === SCRIPT_EXTRACAO ? tela : pagina));
  expect(texto.split('\n')).toHaveLength(40);
});
