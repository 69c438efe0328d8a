/*
 * Looks up lawsuits in pretend courts from the app's window, with a real headless browser doing
 * the reading. A search usually starts at a client's card, which fills in the search page; its
 * answer can then be followed, kept while the user is elsewhere, or cleared. One window serves
 * every test and each goes on from the page, the chosen fields and the followed lawsuits that the
 * one before left, so their order matters and none can be run alone with certainty. That is why
 * several tests end by opening the client's card again.
 */
import { afterAll, expect, test } from 'vitest';
import { DE_MARTA, responderTribunais } from '../testing/tribunais-de-mentira.js';
import { abrirTribunal, ambienteComNavegador } from '../testing/tribunal.js';
import { abrirEscritorio } from './aplicativo.js';

/**
 * The order of these steps is fixed: the browser needs the arguments of the court that is already
 * open, and the app needs the browser's setting when it starts.
 */
const tribunal = await abrirTribunal(responderTribunais);
/**
 * Port 0 lets the browser take any free port for remote control, so that runs side by side don't
 * collide.
 */
const { VESTORIN_NAVEGADOR } = ambienteComNavegador([
  ...tribunal.argumentos,
  '--remote-debugging-port=0',
  '--headless=new',
]);
const { pagina, encerrar } = await abrirEscritorio({ VESTORIN_NAVEGADOR });
// A court that shows nothing is waited for, and then tried from its search page: on a busy machine for minutes.
pagina.setDefaultTimeout(300_000);
afterAll(async () => {
  await encerrar();
  tribunal.fechar();
});

/**
 * Playwright refuses to act on a locator that matches several elements, and a name given as text
 * also matches longer names. `first` settles both.
 */
const clicar = (nome: string | RegExp) => pagina.getByRole('button', { name: nome }).first().click();
const aparece = (texto: string | RegExp) => pagina.getByText(texto).first().waitFor();
/**
 * The label becomes a regular expression tied to the beginning. A lawsuit's number can serve as
 * label too: its dots then match any character, which does no harm here.
 */
const campo = (rotulo: string) => pagina.getByLabel(new RegExp(`^${rotulo}`));

const irAPagina = (nome: string) => pagina.getByRole('navigation').getByRole('button', { name: nome }).click();

/**
 * Leaves the search page filled in for the client. It returns once her CPF stands in the field as
 * bare digits; whoever typed before that could have his text replaced.
 */
async function abrirCartao(): Promise<void> {
  await irAPagina('Clientes');
  await pagina.getByRole('link', { name: 'Marta Oliveira' }).click();
  await clicar(/Buscar processos deste cliente no tribunal/);
  await expect.poll(() => campo('O que pesquisar').inputValue()).toBe('52998224725');
}

test('a client’s lawsuits are looked up in a court, and those of his are followed', async () => {
  await abrirCartao();
  await campo('Tribunal').selectOption('TRF3');
  await clicar('Buscar no tribunal');
  await aparece('Resultados no TRF3 — CPF ou CNPJ: 529.982.247-25 (2)');
  // Both results come chosen. Taking away the second leaves one, which the message counts and
  // which a later test opens as the followed lawsuit.
  await campo(DE_MARTA[1]!).uncheck();
  await clicar(/Monitorar selecionados/);
  await aparece(/^1 processo monitorado para Marta Oliveira\./);
  const seguidos = await pagina.evaluate('vestorin.bancoListar({})');
  // `toMatchObject` lets objects have further fields but compares the length of arrays, so exactly
  // one lawsuit with exactly one client passes.
  expect(seguidos).toMatchObject([{ numeroFormatado: DE_MARTA[0], clientes: [{ nome: 'Marta Oliveira' }] }]);
});

test('an answer that comes when its user has gone on to other work isn’t lost', async () => {
  // The first way changes the page inside the window; the second loads the window anew and throws
  // away what its scripts held, so the answer has to be kept somewhere that outlives them.
  const sair = [
    () => irAPagina('Painel geral'),
    // As by opening a lawsuit, which has a page of its own.
    () => pagina.reload(),
  ];
  for (const irEmbora of sair) {
    await campo('Tribunal').selectOption('TRF3');
    await clicar('Buscar no tribunal');
    await aparece(/^Buscando no TRF3/);
    await irEmbora();
    await aparece('O TRF3 respondeu à sua busca.');
    await clicar('Ver a resposta');
    // A locator is looked up afresh at each use, so this one can be awaited as hidden, clicked and
    // counted further down.
    const resposta = pagina.getByText('Resultados no TRF3 — CPF ou CNPJ: 529.982.247-25 (2)');
    // Who looks something up before he chooses finds it again, until he has done with it.
    await irAPagina('Clientes');
    await resposta.waitFor({ state: 'hidden' });
    await irAPagina('Pesquisas públicas');
    // On return the answer shows its heading alone, without its buttons, until the heading is
    // clicked.
    expect(await pagina.getByRole('button', { name: 'Limpar' }).isVisible()).toBe(false);
    await resposta.click();
    await clicar('Limpar');
    await irAPagina('Clientes');
    await irAPagina('Pesquisas públicas');
    // The empty search form is awaited first, because `count` doesn't wait and would also give 0
    // on a page not yet drawn.
    await pagina.getByLabel('Pesquisar processos por').waitFor();
    expect(await resposta.count()).toBe(0);
    // Puts the search page back as the next round, and the test after this one, expect it.
    await abrirCartao();
  }
});

test('of what a name finds nothing is chosen beforehand, nor for a client who wasn’t looked for', async () => {
  await campo('Tribunal').selectOption('TJAL');
  await campo('Pesquisar por').selectOption('nome');
  await campo('O que pesquisar').fill('José da Silva');
  await clicar('Buscar no tribunal');
  await aparece(/^Resultados no TJAL — nome: José da Silva/);
  expect(await campo('Cliente').first().inputValue()).toBe('');
  // A search by CPF brings its results already chosen; one by name must bring none.
  expect(await pagina.locator('.processos-do-tribunal').last().locator(':checked').count()).toBe(0);
  await abrirCartao();

  // A lawyer has many clients: what his registration finds is nobody's.
  await campo('Tribunal').selectOption('TJAL');
  await campo('O que pesquisar').fill('123456/SP');
  // Here the kind is changed after the text was typed, the other way round from above. The heading
  // of the results shows that the text was kept.
  await campo('Pesquisar por').selectOption('oab');
  await clicar('Buscar no tribunal');
  await aparece(/^Resultados no TJAL — OAB: 123456\/SP/);
  expect(
    await pagina
      .getByRole('button', { name: /^Monitorar selecionados/ })
      .last()
      .textContent(),
  ).not.toMatch(/Marta/);
  await abrirCartao();
});

test('a lawsuit is read by its number, and where that fails the lawyer goes on by hand', async () => {
  await campo('Pesquisar por').selectOption('numero');
  await campo('O que pesquisar').fill(DE_MARTA[1]!);
  await clicar('Buscar no tribunal');
  await aparece(`Processo ${DE_MARTA[1]} lido no TRF3`);
  await aparece(/20 movimentações/);
  // It may be somebody else's: the client is named by the button that links the two.
  expect(await pagina.evaluate((numero) => vestorin.bancoObter(numero), DE_MARTA[1]!)).toMatchObject({ clientes: [] });
  await pagina.getByRole('button', { name: 'Monitorar este processo para Marta Oliveira' }).waitFor();
  await clicar('Ver detalhes');
  await aparece('Movimento 20');
  await abrirCartao();

  await campo('Pesquisar por').selectOption('numero');
  await campo('O que pesquisar').fill('5000123-73.2026.8.09.0001');
  // The court follows from the number itself: in the CNJ's numbering, 8.09 is the state court of
  // Goiás. `inputValue` is read right after typing, so the field has to follow at once.
  expect(await campo('Tribunal').inputValue()).toBe('TJGO');
  await clicar('Buscar no tribunal');
  await clicar('Conferir no site do tribunal');
  await aparece(/Buscando no TJGO/);
  // A window that is closed after the next search takes nothing of it along.
  await campo('O que pesquisar').fill(DE_MARTA[1]!);
  await clicar('Buscar no tribunal');
  await aparece(`Processo ${DE_MARTA[1]} lido no TRF3`);
  await pagina.evaluate("vestorin.consultaJanelaAuto('cancelar')");
  await aparece('Consulta cancelada.');
  // Awaited a second time because the cancelling came in between: the answer of the later search
  // must still stand.
  await aparece(`Processo ${DE_MARTA[1]} lido no TRF3`);
});

test('the page says when the court’s window waits for the lawyer', async () => {
  // Neither the page nor the kind of search is set here; both are left from the test before. The
  // 8.21 in the number leads to TJRS.
  await campo('O que pesquisar').fill('5000123-08.2026.8.21.0001');
  await clicar('Buscar no tribunal');
  await aparece(/O TJRS espera por você na janela dele/);
  await clicar('Cancelar');
  await aparece('Consulta cancelada.');
});

test('a followed lawsuit is read in its court from its own place', async () => {
  await pagina.getByRole('navigation').getByRole('button', { name: 'Pesquisas públicas' }).click();
  // The lawsuit that the first test left chosen and had followed.
  await pagina.getByRole('link', { name: DE_MARTA[0] }).click();
  await clicar(/^Atualizar pelo tribunal/);
  await aparece(/^Atualizado pelo tribunal: .*20 movimentações lidas/);
  await pagina.getByRole('heading', { name: 'Movimentações (20)' }).waitFor();
});

test('where a followed lawsuit’s court can’t be searched, its page opens for the lawyer', async () => {
  // The same number as 5000123-73.2026.8.09.0001, without its punctuation. It is followed from
  // outside the page's own buttons, hence the reload before its link is looked for.
  await pagina.evaluate("vestorin.bancoMonitorar('50001237320268090001', true)");
  await pagina.reload();
  await pagina.getByRole('link', { name: '5000123-73.2026.8.09.0001' }).click();
  await clicar(/^Atualizar pelo tribunal/);
  await aparece(/Abra o processo na janela do tribunal/);
  // The second argument names a court. TJSP isn't the one of this lawsuit, whose 8.09 leads to
  // TJGO, so the message is awaited after the second call.
  await pagina.evaluate("vestorin.consultaJanelaAuto('cancelar', 'TJSP')");
  await pagina.evaluate("vestorin.consultaJanelaAuto('cancelar', 'TJGO')");
  await aparece('Consulta cancelada.');
});
