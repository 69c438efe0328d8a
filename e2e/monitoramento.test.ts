/*
 * Follows lawsuits and lawyers' registrations through the pages that show court news, with the
 * gazette and the court statistics answered by the test itself. News reaches the application in
 * two ways: through those answers when a source is asked, or written straight into the alert
 * store. The tests share one office, one page and one page clock, and build on what earlier ones
 * left. Several therefore mark everything as read or put an answer or a file back before they end,
 * since later tests count unread news exactly.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import * as caixa from '../src/consultation/monitoramento/alertas-djen.js';
import { guardado } from '../src/consultation/monitoramento/arquivo.js';
import { importarEventos } from '../src/consultation/monitoramento/central/eventos.js';
import { sha256 } from '../src/consultation/monitoramento/sha256.js';
import type { Processo } from '../src/shared/store/processos.js';
import { COLECOES } from '../src/store/colecoes.js';
import { salvarProcesso } from '../src/store/processos/processos.js';
import { numeroJudicial } from '../testing/escritorio.js';
import { estatisticaDeExemplo } from '../testing/estatistica.js';
import { criarFontes } from '../testing/fontes.js';
import { comunicacao, naGazeta } from '../testing/gazeta.js';
import { abrirEscritorio, irPara } from './aplicativo.js';

/**
 * The sources come first because the office is started with the Node options they provide; that is
 * how its requests end up at the answers below.
 */
const fontes = await criarFontes();
const { computador, pagina, encerrar } = await abrirEscritorio({
  NODE_OPTIONS: fontes.opcoesDoNode,
  VESTORIN_DATAJUD_APIKEY: 'a'.repeat(60),
});
// The office is closed before its sources, so that it doesn't ask somebody who is already gone.
afterAll(async () => {
  await encerrar();
  fontes.fechar();
});
const { dados } = computador;
/**
 * Taken once, before any test runs. The numbers and ids are used throughout, while later changes
 * to the records don't show in these three.
 */
const [espolio, lucia, padaria] = [...COLECOES.processos.ler(dados)] as [Processo, Processo, Processo];

/** The statistics know the lawsuit; the gazette has one communication for everybody who asks. */
fontes.responder = ({ endereco, corpo }) => {
  if (endereco.includes('comunicaapi')) {
    // A search by registration carries no lawsuit number. It is answered with one of the espólio,
    // so a followed OAB finds a publication as well.
    const numero = new URL(endereco).searchParams.get('numeroProcesso') ?? espolio.numero!;
    return naGazeta(endereco, [{ ...comunicacao(numero, 0), data_disponibilizacao: '2026-12-01' }]);
  }
  // The statistics are made from the request's own body. Any other address gets a plain 503, as
  // from a service that is down.
  return endereco.includes('datajud') ? { json: estatisticaDeExemplo(corpo) } : 503;
};

const menu = (nome: string) => pagina.getByRole('navigation').getByRole('button', { name: nome }).click();
/**
 * The same text may stand in several places, and a locator that fits more than one element would
 * fail, hence the first.
 */
const naPagina = (texto: string | RegExp) => pagina.getByText(texto).first().waitFor();
const linhas = () => pagina.locator('#conteudo tbody tr');
const doEspolio = () => linhas().filter({ hasText: espolio.numero });
/**
 * Puts alerts into the store without asking any source. Each key also goes into the type, so the
 * alert “um” is found on the page as “Intimação um”.
 */
const avisar = (processo: string, ...chaves: readonly string[]) =>
  caixa.registrar(dados, {
    acompanhamentoId: 'x',
    origem: 'OAB 123456/SP',
    novidades: chaves.map((chave) => ({ chave, processo, tipo: `Intimação ${chave}`, orgao: '', data: '2026-12-01' })),
  });

test('a lawsuit and a registration are followed from one field', async () => {
  await menu('Pesquisas públicas');
  const campo = pagina.getByLabel('Número do processo ou OAB para monitorar');
  await campo.fill('123');
  await campo.press('Enter');
  await naPagina('Use o número CNJ completo (20 dígitos) ou a OAB no formato 123456/UF.');
  // A slip of the hand stays in the field.
  await campo.fill('0000001-40.2024.8.26.0100');
  await campo.press('Enter');
  await naPagina('Número CNJ inválido. Confira os 20 dígitos.');
  expect(await campo.inputValue()).toBe('0000001-40.2024.8.26.0100');
  await campo.fill(espolio.numero);
  await campo.press('Enter');
  await doEspolio().filter({ hasText: 'Publicação no DJEN' }).waitFor();
  expect(await doEspolio().textContent()).toContain('Espólio de Antônio Melo');
  // The office's own lawsuits need nobody to type their numbers again.
  await linhas().filter({ hasText: lucia.numero }).getByText('Aguardando a 1ª conferência').waitFor();
  // Lawsuits without a number vanish here: flatMap drops the empty list that stands in for them,
  // so numbers “A”, “” and “B” give “A” and “B”.
  const numeros = COLECOES.processos.ler(dados).flatMap(({ numero }) => numero || []);
  // The function runs in the page, which can't see the test's variables, so the numbers are handed
  // over as an argument. Waiting for all of them means each has had its first check before the
  // later tests.
  await pagina.evaluate((todos) => Promise.all(todos.map((numero) => vestorin.bancoAtualizarUm(numero))), numeros);
  // Typed in small letters, shown in capitals.
  await campo.fill('123456/sp');
  await campo.press('Enter');
  await naPagina('OAB 123456/SP');
});

test('news that comes while somebody reads moves nothing, and is one click away', async () => {
  // The clock is installed before the reload, so that the page sets up its timers on it and the
  // test can let a minute pass at once.
  await pagina.clock.install();
  await pagina.reload();
  await menu('Pesquisas públicas');
  const lugar = () => doEspolio().boundingBox();
  await doEspolio().waitFor();
  const antes = await lugar();
  avisar(espolio.numero, 'um', 'dois');
  // One second more than a minute, enough for something that is due each minute to have its turn.
  await pagina.clock.runFor(61_000);
  await naPagina('2 novidades chegaram agora.');
  // The row's position and size are compared as a whole. A notice that pushed the list down would
  // change y and fail here.
  expect(await lugar()).toEqual(antes);
  await pagina.getByRole('button', { name: 'Mostrar', exact: true }).click();
  await pagina.getByRole('heading', { name: '2 novidades não lidas' }).waitFor();
  // From here on time runs by itself again, which later tests need for their ordinary waits.
  await pagina.clock.resume();

  await pagina.getByRole('button', { name: 'Ver processo' }).first().click();
  await pagina.getByRole('heading', { name: /^Espólio de Antônio Melo · 0001122/ }).waitFor();
  await pagina.getByRole('heading', { name: 'Publicações e novidades (2)' }).waitFor();
  await pagina.getByRole('button', { name: '← Voltar à lista' }).click();
  // Used twice, before and after the undo. The store is read only once the page shows the group of
  // read news, when the change has been written.
  const marcarTodas = async () => {
    await pagina.getByRole('button', { name: 'Marcar todas como lidas' }).click();
    await pagina.getByRole('alertdialog').getByRole('button', { name: 'Marcar' }).click();
    await pagina.getByText('Novidades lidas (2)').waitFor();
    expect(caixa.contarNaoLidos(dados)).toBe(0);
  };
  await marcarTodas();
  await pagina.getByRole('button', { name: 'Desfazer' }).click();
  await pagina.getByRole('heading', { name: '2 novidades não lidas' }).waitFor();
  // Done again so that no alert stays unread: the keyboard test further down expects its own two
  // and no more.
  await marcarTodas();
});

test('the news of a lawsuit stand on its page, however much else has come since', async () => {
  avisar(lucia.numero, 'antes');
  // Two hundred newer alerts for another lawsuit come after the one that is looked for. A page
  // that took only the latest alerts of all and then picked its own would miss it.
  avisar(numeroJudicial(500), ...Array.from({ length: 200 }, (_, n) => `depois ${n}`));
  await menu('Pesquisas públicas');
  await linhas().filter({ hasText: lucia.numero }).getByRole('link').click();
  await pagina.locator('.alertas li', { hasText: 'Intimação antes' }).waitFor();
  caixa.marcarTodosLidos(
    dados,
    caixa.ler(dados).map(({ id }) => id),
  );
  // The next test starts with a row of this list and doesn't open the page itself.
  await menu('Pesquisas públicas');
});

test('by keyboard, a lawsuit opens and the list is where it was', async () => {
  await doEspolio().getByRole('link').press('Enter');
  // Both conditions must hold for the same element, so this waits until the back button has the
  // focus. After Enter the link of the row that was opened has to have it.
  await pagina.getByRole('button', { name: '← Voltar à lista' }).and(pagina.locator(':focus')).press('Enter');
  await doEspolio().getByRole('link').and(pagina.locator(':focus')).waitFor();
});

test('news is marked as read one after another by keyboard', async () => {
  avisar(espolio.numero, 'primeira', 'segunda');
  await menu('Pesquisas públicas');
  await pagina.getByRole('button', { name: 'Marcar como lida' }).first().press('Enter');
  await pagina.getByRole('heading', { name: '1 novidade não lida' }).waitFor();
  // A second Enter would have marked another one: the keyboard stands before its buttons.
  for (const tecla of ['Enter', 'Tab', 'Tab', 'Enter']) await pagina.keyboard.press(tecla);
  // An exact name is needed, as “Novidades” would also fit the heading that counts unread ones.
  // The bare heading shows that the second alert was marked too.
  await pagina.getByRole('heading', { name: 'Novidades', exact: true }).waitFor();
});

test('nothing on the page moves while it loads', async () => {
  avisar(espolio.numero, 'salto');
  await menu('Clientes');
  // The handle keeps the list alive in the page while the observer goes on adding to it. It is
  // read at the end, and would be lost if the menu loaded a whole new page.
  const saltos = await pagina.evaluateHandle(() => {
    const vistos: number[] = [];
    const anotar = (lista: PerformanceObserverEntryList) =>
      vistos.push(...lista.getEntries().map((um) => um.startTime));
    // The browser reports here each time something visible changes its place by itself.
    // Observation starts before the menu is used, so the whole drawing of the page is covered.
    new PerformanceObserver(anotar).observe({ type: 'layout-shift' });
    return vistos;
  });
  await menu('Pesquisas públicas');
  await pagina.getByRole('heading', { name: '1 novidade não lida' }).waitFor();
  await doEspolio().waitFor();
  // Late shifts, and the observer's report of them, need a moment after the last row is there.
  await pagina.waitForTimeout(200);
  expect(await saltos.jsonValue()).toEqual([]);
  await pagina.getByRole('button', { name: 'Marcar como lida' }).click();
});

test('a lawsuit that is left while it loads draws nothing on the next page', async () => {
  await doEspolio().getByRole('link').click();
  await menu('Clientes');
  await pagina.getByRole('heading', { name: 'Clientes', level: 1 }).waitFor();
  // There is no event to wait for when something must not happen. The pause gives the abandoned
  // loading time to finish and to draw, if it were going to.
  await pagina.waitForTimeout(300);
  expect(await pagina.getByRole('button', { name: '← Voltar à lista' }).count()).toBe(0);
});

test('the dashboard says what moved, and that alerts could not be read', async () => {
  avisar(espolio.numero, 'três');
  await menu('Painel geral');
  await naPagina('1 novidade não lida');
  const arquivo = join(dados, 'alertas-djen.json');
  // Cut off in the middle, so it can't be parsed as JSON. An unreadable file has to be told apart
  // from an empty one.
  writeFileSync(arquivo, '[{');
  await menu('Painel geral');
  await naPagina(/As novidades não puderam ser lidas: O arquivo .* está danificado/);
  expect(await pagina.getByText('✓ Sem novidades').count()).toBe(0);
  // The file is removed, not restored, and its alert goes with it. The lawsuit still shows its
  // publication, as that isn't kept among the alerts.
  rmSync(arquivo);
  await menu('Painel geral');
  await pagina.locator('.item', { hasText: espolio.numero }).getByText('Publicação no DJEN').click();
  await pagina.getByRole('heading', { name: /^Espólio de Antônio Melo/ }).waitFor();
});

test('a silent gazette is named on every page, and nothing says that there is no news', async () => {
  const responder = fontes.responder;
  // Only the gazette falls silent; the other requests go on to the answer kept above, which is put
  // back later in this test.
  fontes.responder = (pedido) => (pedido.endereco.includes('comunicaapi') ? 503 : responder(pedido));
  await menu('Pesquisas públicas');
  const campo = pagina.getByLabel('Número do processo ou OAB para monitorar');
  await campo.fill('OAB/SP 777');
  await campo.press('Enter');
  await naPagina('OAB 777/SP · ainda não conferida');
  // The check runs in the background, so the number of failed registrations is asked for until it
  // is one. The messages on the three pages depend on it.
  await expect.poll(async () => (await pagina.evaluate(() => vestorin.conferencia())).oabs.falharam).toBe(1);
  for (const nome of ['Pesquisas públicas', 'Publicações judiciais', 'Painel geral']) {
    await menu(nome);
    await naPagina(/DJEN ainda sem resposta \(1 OAB/);
  }
  expect(await pagina.getByText('Sem novidades').count()).toBe(0);
  // One that nobody has asked for a moment ago.
  const { numero } = salvarProcesso(dados, {
    cliente: 'Ótica Íris',
    area: 'Civil',
    responsavel: 'Helena Prado',
    numero: numeroJudicial(9),
  });
  await menu('Publicações judiciais');
  // The row is looked up when the button is used, so the same constant serves again after the page
  // was left and reopened.
  const buscar = linhas().filter({ hasText: numero }).getByRole('button', { name: 'Buscar atualizações' });
  await buscar.click();
  await naPagina(/o DJEN não respondeu/);

  // A follow-up file that can't be read watches nobody.
  const arquivo = join(dados, 'acompanhamentos-djen-local.json');
  // Kept as bytes to be put back unchanged: the registration followed since the first test is in
  // this file and is needed below.
  const antes = readFileSync(arquivo);
  writeFileSync(arquivo, '[{');
  for (const nome of ['Publicações judiciais', 'Painel geral']) {
    await menu(nome);
    await naPagina(/O que é monitorado não pôde ser lido: O arquivo .* está danificado/);
  }
  writeFileSync(arquivo, antes);
  fontes.responder = responder;
  await menu('Pesquisas públicas');
  // Without this registration, which the gazette hasn't answered for, the one from the first test
  // is the only one left for the dashboard to report on.
  await pagina.getByRole('button', { name: 'Remover OAB 777/SP' }).click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Parar' }).click();
  await pagina.getByText('Remover OAB 777/SP').waitFor({ state: 'detached' });
  await menu('Publicações judiciais');
  await buscar.click();
  // What is there at the first answer isn't new, nor is it nothing.
  await naPagina(/^1 publicação no DJEN, a última em 01\/12\/2026, mas o tribunal não foi lido/);
  // Nor is what the gazette had when a registration was entered, for a week.
  await menu('Painel geral');
  await naPagina(/^OAB 123456\/SP no DJEN .*: 1 publicação/);
  expect(await pagina.getByText('Sem novidades').count()).toBe(0);
  const seguidas = join(dados, 'acompanhamentos-djen-local.json');
  // Thirty days back is well beyond the week in which a newly entered registration still counts
  // its earlier publications.
  const haUmMes = new Date(Date.now() - 30 * 86_400_000).toISOString();
  // The first group keeps the key and the opening quote, and only the date after it is exchanged.
  // The replacement reads “$12…” because the date begins with 2; with a single group JavaScript
  // takes this as group 1 followed by a 2.
  writeFileSync(seguidas, readFileSync(seguidas, 'utf8').replace(/("criadoEm": ?")[^"]*/g, `$1${haUmMes}`));
  await menu('Painel geral');
  await naPagina(/Sem novidades no DJEN e no DataJud até/);
});

test('publications are treated with a reason, and taken back with one', async () => {
  const escritorio = { processos: COLECOES.processos.ler(dados), datajudHabilitado: false };
  // The title contains tags, and the test later looks for them as written: they have to appear as
  // text and not turn into italics.
  const eventos = [{ titulo: 'Audiência <i>designada</i>', data: '2026-12-05' }];
  importarEventos(guardado(dados, COLECOES.central), { processoId: lucia.id, eventos }, escritorio);
  await menu('Publicações judiciais');
  await linhas().filter({ hasText: '1 não tratada' }).getByRole('link').click();
  // Without an argument the dialog is cancelled; with a text, even an empty one, it is filled in
  // and confirmed. The pattern covers both confirming buttons, for discarding and for reopening.
  const responder = async (texto?: string) => {
    if (texto !== undefined) await pagina.getByRole('dialog').getByRole('textbox').fill(texto);
    await pagina
      .getByRole('dialog')
      .getByRole('button', { name: texto === undefined ? 'Cancelar' : /^(Desc|Reab)/ })
      .click();
  };
  const evento = pagina.locator('.alertas li', { hasText: 'Audiência <i>designada</i>' });
  // Cancelling and confirming without a reason must both leave the publication as it was, still
  // pending.
  for (const resposta of [undefined, '']) {
    await evento.getByRole('button', { name: 'Descartar' }).click();
    await responder(resposta);
  }
  expect(await evento.textContent()).toContain('Pendente');
  await evento.getByRole('button', { name: 'Descartar' }).click();
  await responder('Repetida');
  await evento.getByText('Descartada').waitFor();
  await evento.getByRole('button', { name: 'Reabrir' }).click();
  await responder('Engano');
  await evento.getByText('Pendente').waitFor();
  await pagina.getByRole('button', { name: '← Voltar à tabela' }).click();
  // Reopened, it counts as untreated again. It stays so, and a later test relies on this lawsuit
  // remaining in the filtered list.
  await linhas().filter({ hasText: '1 não tratada' }).waitFor();
});

test('a page that stays open shows a summons as soon as it is there, as does the menu', async () => {
  await menu('Publicações judiciais');
  await linhas().first().waitFor();
  const contador = pagina.locator('#contadorPublicacoes');
  // The difference is what matters, as other publications may already be waiting in the menu's
  // counter.
  const antes = Number(await contador.textContent());
  avisar(padaria.numero, 'deixada aberta');
  // This is still the clock installed earlier, so the open page gets past its minute without being
  // touched.
  await pagina.clock.runFor(61_000);
  await linhas().filter({ hasText: 'Intimação deixada aberta no DJEN' }).waitFor();
  expect(Number(await contador.textContent())).toBe(antes + 1);
  caixa.marcarTodosLidos(
    dados,
    caixa.ler(dados).map(({ id }) => id),
  );
});

test('what the gazette announced waits among the publications until somebody has read it', async () => {
  const lida = { chave: 'lida', processo: espolio.numero, tipo: 'Sentença', orgao: '', data: '2026-12-20' };
  caixa.registrar(dados, { acompanhamentoId: 'x', origem: '', novidades: [lida] });
  // Marked before the other three arrive, so that only this one, which has the latest date, is
  // already read.
  caixa.marcarTodosLidos(
    dados,
    caixa.ler(dados).map(({ id }) => id),
  );
  avisar(espolio.numero, 'quatro');
  avisar(numeroJudicial(500), 'cinco');
  avisar('', 'seis');
  await menu('Publicações judiciais');
  // These two are “cinco”, whose number no lawsuit of the office has, and “seis”, which has no
  // number at all.
  await naPagina('2 publicações não lidas são de processos não cadastrados.');
  await pagina.getByLabel('Publicações', { exact: true }).selectOption('Com publicação não tratada');
  expect(await linhas().filter({ hasText: 'Sem número CNJ' }).count()).toBe(0);
  const dele = linhas().filter({ hasText: espolio.numero }).filter({ hasText: '1 não tratada' });
  // The newest is told, whether or not somebody has read it.
  await dele.filter({ hasText: '20/12/2026' }).getByRole('link').click();
  const ultima = pagina.getByText('Última publicação no DJEN em 20/12/2026.');
  await ultima.getByRole('button', { name: 'Ler o teor' }).waitFor();
  await pagina.locator('.alertas li', { hasText: 'Intimação quatro' }).getByText('Marcar como lida').click();
  await expect.poll(() => pagina.getByText('Marcar como lida').count()).toBe(0);
  await pagina.getByRole('button', { name: '← Voltar à tabela' }).click();
  // This lawsuit still has its reopened hearing. Waiting for its row proves that the filtered list
  // is drawn, so the zero that follows means the other one really left it.
  await linhas().filter({ hasText: lucia.numero }).waitFor();
  expect(await linhas().filter({ hasText: espolio.numero }).count()).toBe(0);

  // A lawsuit that nobody follows is searched: there stands what the gazette wrote.
  await pagina.getByRole('button', { name: 'Ver novidades' }).click();
  await pagina.getByRole('button', { name: 'Ver processo' }).first().click();
  await naPagina(`Número CNJ: ${numeroJudicial(500)}`);
});

test('the page of a new lawsuit shows what happened at court as soon as its sources were asked', async () => {
  const novo = { cliente: 'Ótica Íris', area: 'Civil', responsavel: 'Helena Prado', numero: numeroJudicial(10) };
  // Saved through the page's own bridge this time. Inside the function “dados” is the lawsuit
  // handed over, not the data folder.
  const { id } = await pagina.evaluate((dados) => vestorin.salvarProcesso(dados), novo);
  await irPara(pagina, `detalhes-processo.html?id=${id}`);
  await naPagina('Aguardando a 1ª conferência.');
  // The gazette is mostly the slowest: what another source has told is not yet all.
  const responder = fontes.responder;
  fontes.responder = (pedido) => (pedido.endereco.includes('comunicaapi') ? 503 : responder(pedido));
  const busca = { tipo: 'auto', valor: novo.numero, dias: 365, forcar: true, tribunais: [] } as const;
  await pagina.evaluate((pedido) => vestorin.iniciarConsultaJudicial(pedido), busca);
  // The five entries come from the statistics while the gazette still answers 503, so the page
  // doesn't hold back what it has until the last source replies.
  await naPagina('Todas as movimentações (5)');
  fontes.responder = responder;
  await pagina.evaluate((numero) => vestorin.bancoAtualizarUm(numero), novo.numero);
  await naPagina('Ler as publicações');

  // Whoever comes back to the page finds what was read meanwhile.
  const cartao = pagina.locator('.card', { hasText: 'Todas as movimentações (5)' });
  // The class marks this very element. When it is gone, the card was drawn anew, which its
  // unchanged text alone couldn't show.
  await cartao.evaluate((antigo) => antigo.classList.add('antigo'));
  await pagina.evaluate((numero) => vestorin.bancoAtualizarUm(numero), novo.numero);
  // The event says that the window is in use again; the page isn't reloaded, so the new card has
  // to come from its own reaction to it.
  await pagina.evaluate(() => window.dispatchEvent(new Event('focus')));
  await pagina.locator('.antigo').waitFor({ state: 'detached' });
  await cartao.waitFor();
  await irPara(pagina, 'painel.html');
});

test('the central hands news to a colleague as a task', async () => {
  // Handed over as a string, so that the import is resolved in the page from the application's
  // address and not by the test runner. The central is drawn into an empty area in place of the
  // current content.
  await pagina.evaluate(
    `import('/research/central/central-monitoramento.js').then(({ renderCentralMonitoramento }) => {
      const area = document.createElement('div');
      document.getElementById('conteudo').replaceChildren(area);
      return renderCentralMonitoramento(area, new AbortController().signal);
    })`,
  );
  await pagina.getByLabel('Processo', { exact: true }).selectOption({ index: 1 });
  await pagina.getByLabel('Título').fill('Ligação da secretaria');
  await pagina.getByRole('button', { name: 'Salvar', exact: true }).click();
  const pendente = pagina.locator('#secao-novidades li', { hasText: 'Ligação da secretaria' });
  await pendente.waitFor();
  // Begun before the task is created and not saved: drawing the list again mustn't take away what
  // somebody is typing in the form above.
  await pagina.getByLabel('Título').fill('Ainda escrevo');
  await pendente.getByLabel('Responsável').selectOption({ label: 'Caio Lemos' });
  await pendente.getByRole('button', { name: 'Criar tarefa' }).click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Criar tarefa' }).click();
  await naPagina('Tarefa criada.');
  await pendente.waitFor({ state: 'detached' });
  expect(await pagina.getByLabel('Título').inputValue()).toBe('Ainda escrevo');
  expect(COLECOES.prazos.ler(dados).at(-1)).toMatchObject({ titulo: 'Conferir novidade: Ligação da secretaria' });
  await pagina.getByText('Consultas por fonte e diagnóstico').click();
  await pagina.getByRole('heading', { name: 'Monitorados no DJEN' }).waitFor();
  await menu('Publicações judiciais');
  // The title is still unsaved, so leaving asks first. Without this answer the dialog would stand
  // in the way of the next test.
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Descartar' }).click();
});

test('a long list stays at its page and row while one of its lawsuits is looked up', async () => {
  const novo = { cliente: 'Ótica Íris', area: 'Civil', responsavel: 'Helena Prado' };
  // Sixty lawsuits, numbered 100 to 159, make the list longer than one page; the last of them is
  // looked for on the second.
  for (let n = 100; n < 160; n++) salvarProcesso(dados, { ...novo, numero: numeroJudicial(n) });
  await menu('Publicações judiciais');
  await pagina.getByRole('button', { name: 'Próxima' }).click();
  const buscar = linhas()
    .filter({ hasText: numeroJudicial(159) })
    .getByRole('button', { name: 'Buscar atualizações' });
  // What is found goes first at the next reading, not under the pointer.
  avisar(numeroJudicial(159), 'na busca');
  await buscar.click();
  await pagina.locator('#aviso', { hasText: 'a última em' }).waitFor();
  // The same button must still be there and have the focus. Had the list been sorted anew or gone
  // back to its first page, the row would have left its place.
  await buscar.and(pagina.locator(':focus')).waitFor();
});

test('a summons counts as read once its text was on the screen', async () => {
  const responder = fontes.responder;
  const intimacao = comunicacao(numeroJudicial(700), 5);
  fontes.responder = (pedido) =>
    pedido.endereco.includes('comunicaapi') ? naGazeta(pedido.endereco, [intimacao]) : responder(pedido);
  // The alert's key is the SHA-256 of the communication's hash. This ties the alert to the text
  // the gazette returns, so that showing the one can mark the other.
  avisar(numeroJudicial(700), sha256(intimacao.hash));
  // Counted after the alert is in, as earlier ones may be unread too. Opening the lawsuit must
  // lower the number by exactly one, without a button being pressed.
  const naoLidos = caixa.contarNaoLidos(dados);
  await menu('Pesquisas públicas');
  await pagina.getByRole('button', { name: 'Ver processo' }).first().click();
  await expect.poll(() => caixa.contarNaoLidos(dados)).toBe(naoLidos - 1);
  await naPagina(/^Fica a parte autora intimada/);
  fontes.responder = responder;

  // The page of a lawsuit leads to the texts as well.
  await irPara(pagina, `detalhes-processo.html?id=${espolio.id}`);
  await pagina.getByRole('link', { name: 'Ler as publicações' }).click();
  await pagina.getByText(/^Fica a parte autora intimada/).waitFor();
  await pagina.getByText(`Número CNJ: ${espolio.numero}`).waitFor();
  // Once the texts are shown, the address no longer carries the parameter that asked for them.
  expect(pagina.url()).not.toContain('ler=');
});
