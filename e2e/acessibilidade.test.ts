/*
 * Runs the axe checker over the application's pages and dialogs and expects no finding on any of
 * them. The tests share one window of a prepared office and run in order: the administrator's
 * account is made midway, and the sign-out comes after the tests that need the session. Each test
 * brings the page to a state, waits for something that shows it is ready, and calls `conferir`.
 * The last test starts an office on a server and uses windows of its own.
 */
import axe, { type AxeResults } from 'axe-core';
import { afterAll, expect, test } from 'vitest';
import { PAGINAS, type Pagina } from '../src/pages/panel/paginas.js';
import { PAGINAS_DO_SERVIDOR, type PaginaDoServidor } from '../src/pages/server-mode/paginas.js';
import { listarProcessos } from '../src/store/processos/processos.js';
import { preencherEscritorio } from '../testing/exemplo-no-servidor.js';
import { administrar, criarProprietario } from './administrador.js';
import { abrirEscritorio, irPara } from './aplicativo.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

const { computador, pagina, encerrar } = await abrirEscritorio();
afterAll(encerrar);
/**
 * One lawsuit from the prepared data is enough: its id opens the pages that show a single lawsuit.
 */
const [processo] = listarProcessos(computador.dados);

/** What an accessibility checker has to say of the page as it stands, each finding with its elements. */
async function conferir(onde = pagina): Promise<string[]> {
  // A navigation discards whatever was injected, so the checker is put in again when the current
  // document lacks it, and only then.
  if (!(await onde.evaluate('"axe" in globalThis'))) await onde.evaluate(axe.source);
  const { violations } = await onde.evaluate<AxeResults>('axe.run()');
  // One violation may concern several elements, and each gets a line of its own. The markup is cut
  // to 160 characters to keep a failure readable.
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, target }) => `${id}: ${target} ${html.slice(0, 160)}`),
  );
}
const abrir = (endereco: string) => irPara(pagina, endereco);
/**
 * Matches the start of the button's name, so an entry is still found when more text follows its
 * label.
 */
const menu = (nome: string) =>
  pagina
    .locator('#menu')
    .getByRole('button', { name: new RegExp(`^${nome}`) })
    .click();

const paginas = Object.entries<Pagina>(PAGINAS);
/**
 * Pages marked `semAdministracao` are left out here and are opened by address in the
 * administration test, once somebody has signed in there.
 */
const doMenu = paginas.filter(([, { semAdministracao }]) => !semAdministracao);
test.each(doMenu)('the page %s can be used by everybody', async (chave, { rotulo, titulo }) => {
  await menu(rotulo);
  await pagina.getByRole('heading', { name: titulo, exact: true, level: 1 }).waitFor();
  // The heading alone doesn't show that the content has arrived; a check made before the first
  // card could pass on a half-empty page.
  await pagina.locator('#conteudo .card').first().waitFor();
  expect(await conferir(), chave).toEqual([]);
});

test.each([
  ['detalhes-processo.html', 'Sobre o processo'],
  ['documentos-processo.html', 'Documentos'],
  ['novo-processo.html', 'Informações do processo'],
])('the page %s can be used by everybody', async (endereco, titulo) => {
  await abrir(`${endereco}?id=${processo!.id}`);
  await pagina.getByRole('heading', { name: titulo }).waitFor();
  expect(await conferir()).toEqual([]);
});

// Each row names a list in the menu, a record in it and the button to press on that record's line.
test.each([
  ['Clientes', 'Marta Oliveira', 'Editar'],
  ['Colaboradores', 'Caio Lemos', 'Editar'],
  ['Departamentos', 'Trabalhista', 'Editar'],
  ['Prazos e tarefas', 'Protocolar réplica', 'Editar'],
  ['Prazos e tarefas', 'Protocolar réplica', 'Comprovante'],
  ['Clientes', 'Marta Oliveira', 'Excluir'],
  ['Clientes', 'Marta Oliveira', 'Visualizar'],
  ['Colaboradores', 'Caio Lemos', 'Visualizar'],
])('%s: what "%s" opens by "%s" can be used by everybody', async (lista, registro, acao) => {
  // Loading the panel again gets rid of the dialog or detail view that the row before left open.
  await abrir('painel.html');
  await menu(lista);
  await pagina.locator('tbody tr', { hasText: registro }).first().getByRole('button', { name: acao }).click();
  // Some actions open a dialog and others a view with a visible back button; either one means
  // there is something to check.
  await pagina.locator('dialog, #voltar:not([hidden])').first().waitFor();
  expect(await conferir()).toEqual([]);
});

test('the administration and the way there can be used by everybody', async () => {
  // Called before and after the owner is created, because the same shortcut meets a different
  // state each time. Loading the panel again at the end closes the dialog.
  const abrirDialogo = async () => {
    await pagina.keyboard.press('Control+Alt+Shift+KeyA');
    await pagina.locator('dialog').waitFor();
    expect(await conferir()).toEqual([]);
    await abrir('painel.html');
  };
  await abrir('painel.html');
  await abrirDialogo();
  const segredo = await criarProprietario(pagina);
  await abrirDialogo();
  await administrar(pagina, segredo);
  for (const [chave, { titulo, semAdministracao }] of paginas) {
    // The pages without this mark were already checked from the menu.
    if (!semAdministracao) continue;
    await abrir(`painel.html?modulo=${chave}`);
    await pagina.getByRole('heading', { name: titulo, exact: true, level: 1 }).waitFor();
    await pagina.locator('#conteudo .card').first().waitFor();
    expect(await conferir(), chave).toEqual([]);
  }
  await abrir('painel.html?modulo=admin_global');
  await pagina.getByRole('button', { name: 'Gerentes' }).click();
  await pagina.locator('dialog').waitFor();
  expect(await conferir()).toEqual([]);
});

test('the analyses of the portfolio and the entries of a lawsuit can be used by everybody', async () => {
  await abrir('painel.html');
  await menu('Minha Carteira');
  // The tabs are listed once, after the page opens, and every one is checked while it is the
  // selected one.
  for (const aba of await pagina.getByRole('tab').all()) {
    await aba.click();
    expect(await conferir(), String(await aba.textContent())).toEqual([]);
  }
  await menu('Financeiro');
  await pagina.getByRole('button', { name: 'Abrir', exact: true }).first().click();
  await pagina.getByRole('heading', { name: 'Lançamentos e parcelas' }).waitFor();
  expect(await conferir()).toEqual([]);
});

test('the pages before the office can be used by everybody', async () => {
  // Ends the session of the shared window, so a test that needs this office signed in must come
  // before this one.
  await pagina.evaluate(() => vestorin.sairLocal());
  for (const endereco of ['index.html', 'primeiro-acesso.html']) {
    await abrir(endereco);
    await pagina.getByLabel(/^E-mail/).waitFor();
    expect(await conferir(), endereco).toEqual([]);
  }
});

test('every page of an office on a server can be used by everybody', async () => {
  const escritorio = await iniciarEscritorioNoServidor();
  preencherEscritorio(escritorio.db, escritorio.helena.token);
  const { pagina: deHelena } = await escritorio.entrar('helena');
  for (const [chave, { carregar, titulo }] of Object.entries<PaginaDoServidor>(PAGINAS_DO_SERVIDOR)) {
    // Entries without `carregar` are skipped: the loop only visits those that have something to
    // load.
    if (!carregar) continue;
    await deHelena.locator(`#menu [data-page="${chave}"]`).click();
    await deHelena.getByRole('heading', { name: titulo, exact: true, level: 1 }).waitFor();
    await deHelena.locator('#conteudo .card').first().waitFor();
    // A soft expectation lets the loop go on, so one run reports the findings of every page
    // instead of stopping at the first.
    expect.soft(await conferir(deHelena), chave).toEqual([]);
  }
  await deHelena.locator('#menu [data-page="chat"]').click();
  await deHelena.getByRole('button', { name: /^Audiência/ }).click();
  // Waits for a message inside the log, so the conversation is checked with its content and not
  // while still empty.
  await deHelena.getByRole('log').getByText('Levo os cartões').waitFor();
  expect(await conferir(deHelena)).toEqual([]);
  const { pagina: deAna } = await escritorio.entrar('ana');
  // The collapsed part of the menu is opened first, so that its entries are checked as well.
  await deAna.locator('#menu summary').click();
  expect(await conferir(deAna)).toEqual([]);
  await escritorio.encerrar();
});
