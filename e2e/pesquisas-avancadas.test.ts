/*
 * Checks the section of advanced searches, with local sources answering in place of the outside
 * services. The answers are picked by the address asked for, and the section is drawn anew before
 * each test, so no form is left over from the test before. What the program itself has stored does
 * remain, as all tests share one office. Each test works through the cards as a user would and
 * waits for the texts that appear.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { criarFontes } from '../testing/fontes.js';
import { comunicacao, naGazeta } from '../testing/gazeta.js';
import { abrirEscritorio } from './aplicativo.js';

const fontes = await criarFontes();
const { pagina, encerrar } = await abrirEscritorio({
  NODE_OPTIONS: fontes.opcoesDoNode,
  VESTORIN_DATAJUD_APIKEY: 'a'.repeat(60),
});
// The program is closed before its sources, so that it doesn't ask one that is already gone.
afterAll(async () => {
  await encerrar();
  fontes.fechar();
});

const NUMERO = '0001234-72.2024.8.19.0001';
/**
 * How many publications the gazette holds. It is read at each request, so a test can raise it
 * while the program runs.
 */
let publicadas = 1;
// Goes by a piece of the address, and the first that fits decides: a bill, a company, or the
// gazette with as many publications as set above. Whatever else is asked gets a 404.
fontes.responder = ({ endereco }) => {
  if (endereco.includes('proposicoes')) {
    return { json: { dados: [{ id: 7, siglaTipo: 'PL', numero: 12, ano: 2026, ementa: 'Altera o Código Civil.' }] } };
  }
  if (endereco.includes('/cnpj/'))
    return { json: { cnpj: '11222333000181', razao_social: 'Construtora Aurora Ltda.' } };
  if (!endereco.includes('comunicacao')) return 404;
  return naGazeta(
    endereco,
    Array.from({ length: publicadas }, (_, ordem) => comunicacao(NUMERO, ordem)),
  );
};

/** The section is opened from another page; the import is the page's own, so it stands in a text. */
beforeEach(() =>
  pagina.evaluate(`(async () => {
    const area = document.createElement('div');
    area.className = 'area';
    document.getElementById('conteudo').replaceChildren(area);
    const { renderPesquisasAvancadas } = await import('/research/avancada/pesquisas-avancadas.js');
    renderPesquisasAvancadas(area, (novidade) => { window.aberta = novidade; });
  })()`),
);
const cartao = (titulo: string) => pagina.locator('.card', { has: pagina.getByRole('heading', { name: titulo }) });
/**
 * A text may stand in several places, and waiting on more than one match would fail, so the first
 * is taken.
 */
const aparece = (texto: string | RegExp) => pagina.getByText(texto).first().waitFor();

test('a search of a chosen kind asks for consent and shows what each source said', async () => {
  const consulta = cartao('Pesquisar por fonte');
  await consulta.getByLabel('Pesquisar por').selectOption('legislacao');
  await consulta.getByLabel('O que pesquisar').fill('responsabilidade civil');
  await pagina.keyboard.press('Enter');
  await aparece('Marque antes que você pode fazer a consulta.');
  await consulta.getByLabel(/^Posso fazer esta consulta/).check();
  await consulta.getByRole('button', { name: 'Pesquisar' }).click();
  await aparece('Resultados (1)');
  // Put together from the answer's siglaTipo, numero and ano: PL, 12 and 2026.
  await aparece('PL 12/2026');
  await aparece('Câmara dos Deputados · www.camara.leg.br · legislacao');
  await aparece(/^Câmara dos Deputados — proposições: consultada\./);

  await consulta.getByLabel('Pesquisar por').selectOption('cpf');
  // Choosing another kind clears the old results, so they can't be taken for an answer to the new
  // search.
  expect(await consulta.getByText('Resultados (').count()).toBe(0);
  await consulta.getByLabel('O que pesquisar').fill('123.456.789-09');
  // check() does nothing where the mark is already set, so this line holds whether or not the
  // change of kind took it away.
  await consulta.getByLabel(/^Posso fazer esta consulta/).check();
  await consulta.getByRole('button', { name: 'Pesquisar' }).click();
  await aparece('Não foi possível pesquisar: Marque um tribunal: só eles pesquisam por CPF.');

  await consulta.getByLabel('Pesquisar por').selectOption('cnpj');
  await consulta.getByLabel('O que pesquisar').fill('11.222.333/0001-81');
  await consulta.getByLabel(/^Posso fazer esta consulta/).check();
  await consulta.getByRole('button', { name: 'Pesquisar' }).click();
  await aparece('Cadastro da empresa — Construtora Aurora Ltda.');
  // The company's record counts as a find, even with no lawsuit beside it.
  expect(await consulta.getByText('Nada encontrado').count()).toBe(0);

  await consulta.getByLabel('Pesquisar por').selectOption('cnj');
  expect(await consulta.getByLabel(/^Posso fazer esta consulta/).isVisible()).toBe(false);
  await aparece('O DataJud também é consultado.');
});

test('a lawsuit is watched in the gazette by hand', async () => {
  await pagina.getByLabel('Número CNJ ou OAB com a UF').fill(NUMERO);
  await pagina.getByRole('button', { name: 'Monitorar' }).click();
  await aparece('Monitorado.');
  // One publication is already there at this first check. It is not announced as news: the message
  // speaks only of what comes from now on.
  await pagina.getByRole('button', { name: 'Conferir agora' }).click();
  await aparece('A partir de agora você será avisado do que for novo.');
  await pagina.getByRole('button', { name: 'Remover' }).click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Remover' }).click();
  await aparece('Nada é monitorado.');
});

test('one query of the gazette is answered and logged, the coverage is told', async () => {
  publicadas = 2;
  const djen = cartao('DJEN por período');
  await djen.getByLabel('ou número da OAB').fill('13032');
  await djen.getByLabel('UF da OAB').fill('sp');
  await djen.getByRole('button', { name: 'Pesquisar no DJEN' }).click();
  await aparece(/Resultados: 2$/);
  await cartao('Consultas feitas neste computador').getByText('13032 / sp').waitFor();
  // The same query once more has to give a second row in the log. The text 'Resultados: 2' is
  // still there from the first answer, so the log itself is polled.
  await djen.getByRole('button', { name: 'Pesquisar no DJEN' }).click();
  await expect.poll(() => cartao('Consultas feitas neste computador').locator('tbody tr').count()).toBe(2);
  expect(await cartao('O que o Vestorin sabe consultar').locator('tbody tr').count()).toBe(9);
  await aparece('O que cada um já faz');
});
