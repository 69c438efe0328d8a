/*
 * Drives one application window, against prepared answers from `fontes`, to check when movements
 * and publications stop being new and when they may be marked as new again. The top-level code
 * writes the stored lawsuit, starts the application, signs in and adds the matching lawsuit; the
 * tests then share that folder, page and set of sources. They depend on their order, since one
 * starts with the unread entries and the open page that another has left. Results are read through
 * the window, through `novas`, which asks the application, and through `caixa`, which works on the
 * folder directly.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import * as caixa from '../src/consultation/monitoramento/alertas-djen.js';
import { sha256 } from '../src/consultation/monitoramento/sha256.js';
import { registroVazio } from '../src/research/banco/registro.js';
import { diaDoCarimbo } from '../src/shared/datas.js';
import { ARQUIVO_DO_BANCO } from '../src/shared/research/banco-processos.js';
import { somenteDigitos } from '../src/shared/texto.js';
import { salvarProcesso } from '../src/store/processos/processos.js';
import { numeroJudicial } from '../testing/escritorio.js';
import { estatisticaDeExemplo } from '../testing/estatistica.js';
import { criarFontes } from '../testing/fontes.js';
import { comunicacao, naGazeta } from '../testing/gazeta.js';
import { abrirAplicativo, entrar, irPara, novoComputador } from './aplicativo.js';

/**
 * The sources come first, because their Node options go into the environment that the application
 * is started with.
 */
const fontes = await criarFontes();
const computador = novoComputador({ NODE_OPTIONS: fontes.opcoesDoNode, VESTORIN_DATAJUD_APIKEY: 'a'.repeat(60) });
const { dados } = computador;
mkdirSync(dados, { recursive: true });

/** A lawsuit that somebody has followed for a year. */
const numero = somenteDigitos(numeroJudicial(9));
/**
 * 86,400,000 ms are one day, so this is the same time of day yesterday, in UTC.
 */
const ONTEM = new Date(Date.now() - 86_400_000).toISOString();
const ato = (id: string, data: string, nome: string) => ({ id, data, nome, codigo: '', fonte: 'DataJud' });
/**
 * Gives `x0`, `x1` and `x2`, named "Juntada 0" to "Juntada 2"; the ids in `novas` below refer to
 * them.
 */
const deOntem = Array.from({ length: 3 }, (_, n) => ato(`x${n}`, diaDoCarimbo(ONTEM), `Juntada ${n}`));
/** Entered yesterday, under a day of May. */
const alvara = ato('a', '2026-05-04', 'Mandado de Levantamento Expedido');
/**
 * The later spreads override what `registroVazio` set. `novidades` has to agree with `novas`: four
 * ids, each belonging to one of the four movements.
 */
const registro = {
  ...registroVazio(numero, '2026-01-01T12:00:00.000Z', 'monitorar'),
  ...{ ultimaConsulta: ONTEM, seguidoEm: '2026-01-01T12:00:00.000Z', monitorado: true },
  ...{ movimentos: [...deOntem, alvara], novidades: 4, novas: ['x0', 'x1', 'x2', 'a'] },
};
// The file is written before the application starts, and its `processos` are keyed by the number
// in bare digits, as `numero` holds it.
writeFileSync(join(dados, ARQUIVO_DO_BANCO), JSON.stringify({ versao: 1, processos: { [numero]: registro } }));

const { pagina, fechar } = await abrirAplicativo(computador);
afterAll(async () => {
  await fechar();
  fontes.fechar();
});
await entrar(pagina);
/**
 * Saved from the test straight into the application's folder. The shared `numero` ties this
 * lawsuit to the record above, and the id it gets is used in the addresses below.
 */
const processo = salvarProcesso(dados, { cliente: 'Ótica Íris', area: 'Civil', responsavel: 'Helena Prado', numero });
const novas = () => pagina.evaluate(async (um) => (await vestorin.bancoObter(um))?.novidades, numero);

test('what is new in a lawsuit is named on its page, and stays new until somebody says that he has seen it', async () => {
  await irPara(pagina, `detalhes-processo.html?id=${processo.id}`);
  const marcar = pagina.getByRole('button', { name: /^Marcar como vista/ });
  await pagina.getByText('Juntada 2').waitFor();
  // One of four has no room among the last movements: nobody marks there what he can't see.
  expect(await marcar.count()).toBe(0);
  // Takes three of the four away, which leaves only `a`. After the reload the page has room for
  // it, and names it as new.
  await pagina.evaluate((um) => vestorin.bancoMarcarTodosVistos([{ numero: um, novas: ['x0', 'x1', 'x2'] }]), numero);
  await pagina.reload();
  await pagina
    .getByRole('listitem')
    .filter({ hasText: 'Mandado de Levantamento Expedido' })
    .getByText('nova')
    .waitFor();
  // Leaves the page time to mark something by itself. The movement is in sight with its button,
  // and the count must still be 1.
  await pagina.waitForTimeout(1500);
  expect(await novas()).toBe(1);

  // Whoever opens the list for it has seen it, and still finds it there.
  await pagina.getByRole('link', { name: 'Todas as movimentações' }).click();
  // This button is offered for something already seen, so its appearance shows that opening the
  // list was enough, without a press.
  const devolver = pagina.getByRole('button', { name: 'Marcar como não vista' });
  await devolver.waitFor();
  // `alvara` was last in the stored record and is first here. The pattern ends in "nova": the
  // label is still shown although the count below is already 0.
  expect(await pagina.locator('.linha-do-tempo li').first().textContent()).toMatch(
    /Mandado de Levantamento Expedido nova$/,
  );
  expect(await novas()).toBe(0);
  // Once put back, it waits for a press, however often he comes by.
  await devolver.click();
  // The click returns before the change has to be stored, so the count is asked for repeatedly
  // until it is 1.
  await expect.poll(novas).toBe(1);
  await pagina.reload();
  await marcar.waitFor();
  await pagina.waitForTimeout(1500);
  expect(await novas()).toBe(1);

  // Back on the lawsuit's own page the one new movement can be marked. The count goes from 1 to 0,
  // and "Desfazer" brings it to 1 again.
  await pagina.goBack();
  await marcar.click();
  await expect.poll(novas).toBe(0);
  await pagina.getByRole('button', { name: 'Desfazer' }).click();
  await expect.poll(novas).toBe(1);
});

test('of several publications nobody has read what merely stood on the screen', async () => {
  const publicadas = Array.from({ length: 5 }, (_, ordem) => comunicacao(numero, ordem));
  // The function given to `Promise` runs at once, so `terminar` is set before anybody calls it;
  // the `!` tells that to the type checker.
  let terminar!: (estado: number) => void;
  const outras = new Promise<number>((cumprir) => {
    terminar = cumprir;
  });
  // The gazette answers immediately, while the other requests share one promise that stays open
  // until `terminar` is called. That keeps the search unfinished with its texts already on the
  // screen.
  fontes.responder = ({ endereco }) => (endereco.includes('comunicaapi') ? naGazeta(endereco, publicadas) : outras);
  const novidades = publicadas.map(({ hash }) => ({
    chave: sha256(hash),
    processo: numero,
    tipo: '',
    orgao: '',
    data: '',
  }));
  await irPara(pagina, 'painel.html?modulo=pesquisas');
  await pagina.getByLabel('Pesquisar processos por').fill(numero);
  await pagina.keyboard.press('Enter');
  const textos = pagina.locator('.publicacoes li');
  await textos.first().waitFor();
  // What a search finds for the first time is told at its end, when the texts have long been there.
  caixa.registrar(dados, { acompanhamentoId: '', origem: '', novidades });
  // Only now does the search end. The five entries had to be registered before this, while their
  // texts were already showing.
  terminar(503);
  await textos.first().getByRole('button', { name: 'Marcar como lida' }).scrollIntoViewIfNeeded();
  await pagina.waitForTimeout(1500);
  expect(caixa.contarNaoLidos(dados)).toBe(5);
  await textos.first().getByRole('button', { name: 'Marcar como lida' }).click();
  await expect.poll(() => caixa.contarNaoLidos(dados)).toBe(4);
  await textos.first().getByRole('button', { name: 'Marcar como não lida' }).click();
  await expect.poll(() => caixa.contarNaoLidos(dados)).toBe(5);
});

test('a single text counts as read once it stood still before its reader', async () => {
  // Clears the five entries that the previous test left unread, so that the counts below speak of
  // the single new text alone.
  caixa.marcarTodosLidos(
    dados,
    caixa.ler(dados).map(({ id }) => id),
  );
  const outro = somenteDigitos(numeroJudicial(700));
  const uma = comunicacao(outro, 8);
  fontes.responder = ({ endereco }) => (endereco.includes('comunicaapi') ? naGazeta(endereco, [uma]) : 503);
  const novidade = { chave: sha256(uma.hash), processo: outro, tipo: '', orgao: '', data: '' };
  caixa.registrar(dados, { acompanhamentoId: '', origem: '', novidades: [novidade] });
  // In a window only 400 pixels high the text can be scrolled wholly out of sight.
  await pagina.setViewportSize({ width: 1366, height: 400 });
  // The clock is replaced before the page is opened, so that the timers of that page obey it.
  await pagina.clock.install();
  await irPara(pagina, 'painel.html?modulo=pesquisas');
  await pagina.getByLabel('Pesquisar processos por').fill(outro);
  await pagina.keyboard.press('Enter');
  const texto = pagina.locator('.publicacoes li');
  await texto.getByRole('button', { name: 'Marcar como lida' }).waitFor();
  // From here the page's timers advance only through `runFor`. The moment lies a minute ahead
  // because the clock can be paused only at a time it has not passed.
  await pagina.clock.pauseAt(Date.now() + 60_000);
  await pagina.mouse.move(700, 300);
  // True once the lower edge of the text is above the window, which means that no part of it can
  // be seen.
  const passou = () => texto.evaluate((lido) => lido.getBoundingClientRect().bottom < 0);
  while (!(await passou())) await pagina.mouse.wheel(0, 200);
  await pagina.clock.runFor(900);
  // Nor has who comes past it again a moment later, nor who works in another window.
  await pagina.mouse.wheel(0, -900);
  // This wait is in real time, while the page's clock stands still: the browser gets to scroll
  // before the next 600 ms are counted.
  await pagina.waitForTimeout(300);
  await pagina.clock.runFor(600);
  // Puts a `hasFocus` of its own on `document`, which hides the browser's method. The text is then
  // centred for 1500 ms of page time and must remain unread.
  await pagina.evaluate(() => Object.assign(document, { hasFocus: () => false }));
  await texto.evaluate((lido) => lido.scrollIntoView({ block: 'center' }));
  await pagina.waitForTimeout(300);
  await pagina.clock.runFor(1500);
  await pagina.waitForTimeout(300);
  expect(caixa.contarNaoLidos(dados)).toBe(1);
  // Deleting the property uncovers the browser's `hasFocus` again. With focus back and the clock
  // running, the text becomes read without a press.
  await pagina.evaluate(() => Reflect.deleteProperty(document, 'hasFocus'));
  await pagina.clock.resume();
  const devolver = texto.getByRole('button', { name: 'Marcar como não lida' });
  await devolver.waitFor();
  expect(caixa.contarNaoLidos(dados)).toBe(0);

  // Put back, it waits for a press, also when its reader comes past it again.
  await devolver.click();
  await expect.poll(() => caixa.contarNaoLidos(dados)).toBe(1);
  const menu = pagina.getByRole('navigation');
  // Leaving for another page and coming back brings the text before its reader anew, and the count
  // must still be 1 afterwards.
  await menu.getByRole('button', { name: 'Clientes' }).click();
  await menu.getByRole('button', { name: 'Pesquisas públicas' }).click();
  await texto.getByRole('button', { name: 'Marcar como lida' }).scrollIntoViewIfNeeded();
  await pagina.waitForTimeout(1500);
  expect(caixa.contarNaoLidos(dados)).toBe(1);
});

test('with its new number a lawsuit keeps the way to a summons that nobody has read', async () => {
  const novidade = { chave: 'sob o antigo', processo: numero, tipo: 'Intimação', orgao: '', data: diaDoCarimbo(ONTEM) };
  caixa.registrar(dados, { acompanhamentoId: '', origem: '', novidades: [novidade] });
  // Same id, another number: the lawsuit moves to number 77 while the publication stays registered
  // under number 9.
  const outro = { ...processo, numero: numeroJudicial(77) };
  await pagina.evaluate((mudado) => vestorin.atualizarProcesso(mudado), outro);
  await irPara(pagina, `detalhes-processo.html?id=${processo.id}`);
  const aviso = pagina.locator('p', { hasText: `saiu sob o número anterior, ${numeroJudicial(9)}.` });
  await aviso.getByRole('link', { name: 'Ler' }).click();
  await pagina.getByText(`Número CNJ: ${numeroJudicial(9)}`).waitFor();
  await irPara(pagina, 'painel.html?modulo=publicacoes');
  // The count is 1 because the five earlier publications of number 9 were marked as read, and the
  // other unread one belongs to number 700.
  await pagina.getByText('1 publicação não lida saiu sob o número anterior de um processo.').waitFor();
  // Gives the lawsuit its first number back, since the next test works with `numero` again.
  await pagina.evaluate((mudado) => vestorin.atualizarProcesso(mudado), processo);
});

test('what a court answers while its user is in another window is news', async () => {
  fontes.responder = ({ endereco, corpo }) =>
    endereco.includes('datajud') ? { json: estatisticaDeExemplo(corpo) } : 503;
  // An init script runs in each document loaded afterwards, so it must be added before `irPara`.
  // It also stays in force for later pages, which a test added after this one would feel.
  await pagina.addInitScript(() => Object.assign(document, { hasFocus: () => false }));
  await irPara(pagina, `painel.html?modulo=pesquisas&monitorado=${numero}`);
  await pagina.getByText('Não-Provimento').first().waitFor();
  await pagina.waitForTimeout(300);
  expect(await novas()).toBeGreaterThan(0);
});
