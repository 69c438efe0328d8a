/*
 * Drives the panel in a browser page and checks what its user sees: dashboard counts, lists,
 * filters, history, drafts, notices and dates. One office and one page are opened for all the
 * tests, so each test starts from the records, the period and the history that the earlier ones
 * left, and their order matters. Some records are written straight into the computer's data while
 * the page is open, which shows whether a page reads them anew. Console errors gather from the
 * start and are judged near the end.
 */
import { afterAll, expect, test } from 'vitest';
import type { Tarefa } from '../src/shared/store/cadastros.js';
import { salvar } from '../src/store/cadastros/cadastros.js';
import { COLECOES } from '../src/store/colecoes.js';
import { salvarProcesso } from '../src/store/processos/processos.js';
import { abrirEscritorio } from './aplicativo.js';

const { computador, pagina, encerrar } = await abrirEscritorio();
afterAll(encerrar);
// Added to the office's own records, it gets the number 000007. No lawsuit number is given, which
// makes it one of the two that the band reports later, and the markup in the client's name has to
// come out as plain text.
salvarProcesso(computador.dados, { cliente: 'Ótica <i>Íris</i>', area: 'Civil', responsavel: 'Helena Prado' });
/**
 * Filled by the listener below, which is set before the first click so that errors of the first
 * pages count as well.
 */
const queixas: string[] = [];
pagina.on('console', (mensagem) => mensagem.type() === 'error' && queixas.push(mensagem.text()));

/**
 * Clicks and returns without waiting for the new page to be drawn, so whatever reads the page once
 * has to wait for something on it first.
 */
const menu = (nome: string) => pagina.getByRole('navigation').getByRole('button', { name: nome }).click();
const linhas = () => pagina.locator('#conteudo tbody tr');
/**
 * Reads the first cell of each row at that moment, without waiting. Where the page may still be
 * drawing, it is handed to expect.poll, which calls it again until the list fits.
 */
const numeros = () => pagina.locator('#conteudo td:first-child').allTextContents();

test('the dashboard counts what is open and leads there', async () => {
  await menu('Painel geral');
  const indicador = (nome: string) => pagina.getByRole('button', { name: `Consultar ${nome}` });
  await expect.poll(() => indicador('Processos ativos').textContent()).toContain('6');
  const oQueVem = pagina.locator('.card', { has: pagina.getByRole('heading', { name: 'O que vem' }) });
  const prazos = oQueVem.getByRole('listitem');
  // textContent joins the pieces without spaces: 'venceu há 3 dias' runs into the title, and
  // '2024000003' is the year that ends the title followed by lawsuit 000003. Both ends are
  // anchored, so nothing else may stand in the entry.
  expect(await prazos.first().textContent()).toMatch(
    /^\d\d\/\d\d\/\d{4} venceu há 3 diasReunir holerites de 2023 e 2024000003 · Padaria Santa Rita ME · Bianca Rocha · Em andamentoConcluir$/,
  );
  // Late, next and later, tasks and appointments, each once.
  expect(await prazos.locator('b').allTextContents()).toEqual([
    'Reunir holerites de 2023 e 2024',
    'Conferir cálculo do perito',
    'Distribuir a ação',
    'Ligar para a seguradora',
    'Protocolar réplica',
    'Agendar perícia médica',
    'Audiência de conciliação',
  ]);

  await indicador('Documentos pendentes').click();
  // What was clicked is gone, so the keyboard goes on from the new page's title.
  await pagina.getByRole('heading', { name: 'Documentos', exact: true }).and(pagina.locator(':focus')).waitFor();
  await expect.poll(() => pagina.getByLabel('Situação').inputValue()).toBe('Pendente');
  expect(await linhas().count()).toBe(4);
  for (const procurado of ['OLIVEIRA', '0801234-67.2026']) {
    await pagina.getByPlaceholder('Pesquisar documento').fill(procurado);
    expect(await linhas().count()).toBe(2);
  }
  // The number from the loop's last turn is still in the search field. Three rows instead of two
  // mean that one of the documents found by it isn't pending.
  await pagina.getByLabel('Situação').selectOption('Todas as situações');
  expect(await linhas().count()).toBe(3);
  await linhas().first().click();
  await pagina.waitForURL(/documentos-processo/);
  await pagina.goBack();
  // Both filters have to survive the way there and back. Had the search been lost, at least the
  // four pending documents would show; had the status gone back to Pendente, only two.
  await expect.poll(() => linhas().count()).toBe(3);

  await menu('Painel geral');
  await indicador('Processos ativos').waitFor();
  // Drawn twice at once, it must not go on answering for the pages after it: they show what is deleted there.
  await pagina.getByRole('button', { name: 'Todo o período' }).click();
  // The opened choice has a button with the same label as the one that opens it, so the last is
  // meant. Both clicks happen in one script run inside the page, before it can finish anything
  // asynchronous in between; two clicks from the test would leave it time to settle.
  await pagina
    .getByRole('button', { name: 'Todo o período' })
    .last()
    .evaluate((botao: HTMLElement) => {
      botao.click();
      botao.click();
    });
  await indicador('Processos ativos').click();
  await expect.poll(numeros).toEqual(['000002', '000003', '000004', '000005', '000006', '000007']);
  // Only 000001 was missing from the active ones, so taking the filter off makes seven rows.
  await pagina.getByRole('button', { name: 'Ativos ×' }).click();
  await expect.poll(() => linhas().count()).toBe(7);
});

test('lawsuits are found, filtered, opened and deleted', async () => {
  await menu('Processos');
  const faixa = pagina.locator('.faixa');
  await expect.poll(() => faixa.textContent()).toContain('2 processos sem número CNJ válido');
  await faixa.getByRole('button').click();
  expect(await numeros()).toEqual(['000005', '000007']);
  await faixa.getByRole('button', { name: 'Mostrar todos' }).click();
  // Accents and case don't count in the search: 'otica <i>' finds 'Ótica <i>Íris</i>', and the tag
  // is looked for as text.
  await pagina.getByPlaceholder('Pesquisar cliente').fill('otica <i>');
  expect(await numeros()).toEqual(['000007']);
  await pagina.getByPlaceholder('Pesquisar cliente').fill('nada disso');
  expect(await pagina.getByText('Nenhum processo encontrado.').count()).toBe(1);

  await pagina.getByPlaceholder('Pesquisar cliente').fill('');
  const limite = new Date(Date.now() - 100 * 24 * 60 * 60 * 1000).toISOString().slice(0, 10);
  await pagina.getByRole('button', { name: 'Todo o período' }).click();
  await pagina.getByLabel('Data inicial').fill(limite);
  // Four lawsuits fall within the last hundred days, and the band counts the other three, which
  // makes the seven.
  await expect.poll(numeros).toEqual(['000004', '000005', '000006', '000007']);
  await faixa.getByText('3 processos fora do período.').waitFor();
  // Typed key by key, as a person does: the date field moves on to its next part by itself. Day
  // and month are both 12, so the result is 2099-12-12 whichever of them comes first.
  await pagina.getByLabel('Data final').pressSequentially('12122099');
  expect(await pagina.getByLabel('Data final').inputValue()).toBe('2099-12-12');
  expect(await numeros()).toEqual(['000004', '000005', '000006', '000007']);
  // An end before the start is refused with a message, and the field returns to the value it had,
  // so the period in force stays as it was.
  await pagina.getByLabel('Data final').fill('2020-01-01');
  expect(await pagina.getByRole('alert').textContent()).toContain('A data inicial é depois da final.');
  expect(await pagina.getByLabel('Data final').inputValue()).toBe('2099-12-12');

  // What one person takes part in is shown whole, whatever the period.
  await menu('Colaboradores');
  await linhas().filter({ hasText: 'Caio Lemos' }).first().click();
  await pagina.getByRole('button', { name: 'Consultar Processos vinculados' }).click();
  await pagina.getByRole('heading', { name: 'Processos em que Caio Lemos participa' }).waitFor();
  // 000003 was hidden by the period chosen above, so its row shows that the period isn't applied
  // to this list.
  expect(await numeros()).toEqual(['000003', '000005']);
  await pagina.getByRole('button', { name: '← Voltar à ficha do colaborador' }).click();
  await pagina.getByRole('heading', { name: 'Caio Lemos' }).waitFor();

  // Confirms the deletion but doesn't wait for the outcome: what follows each call looks for the
  // refusal or the success.
  const excluir = async (numero: string) => {
    await linhas().filter({ hasText: numero }).getByRole('button', { name: 'Excluir' }).click();
    await pagina.getByRole('alertdialog').getByRole('button', { name: 'Excluir' }).click();
  };
  await menu('Processos');
  await pagina.getByRole('button', { name: / a 12\/12\/2099$/ }).click();
  await pagina.getByRole('button', { name: 'Todo o período' }).click();
  await excluir('000006');
  await expect.poll(() => pagina.getByRole('alert').textContent()).toContain('não pode ser excluído');
  await excluir('000007');
  await pagina.getByText('Processo excluído.').waitFor();
  // 000007 was one of the two without a valid number, so the band falls to one, and its wording to
  // the singular.
  expect(await faixa.textContent()).toContain('1 processo sem número CNJ válido');

  await linhas().filter({ hasText: 'Marta Oliveira' }).getByRole('link').press('Enter');
  await pagina.waitForURL(/detalhes-processo\.html\?id=[0-9a-f-]{36}$/);
  // Written to the data while the lawsuit's page is open. Its row can appear after the step back
  // only if the list is read anew instead of being shown from memory.
  salvarProcesso(computador.dados, { cliente: 'Vidraçaria Sol', area: 'Civil', responsavel: 'Helena Prado' });
  await pagina.goBack();
  await linhas().filter({ hasText: 'Vidraçaria Sol' }).waitFor();

  await linhas().filter({ hasText: 'Marta Oliveira' }).click();
  await pagina.getByRole('link', { name: 'Abrir em Prazos e tarefas' }).click();
  await expect.poll(() => linhas().count()).toBe(1);
  await pagina.getByRole('link', { name: 'Voltar ao processo' }).click();
  await pagina.getByRole('heading', { name: 'Marta Oliveira' }).waitFor();
  // Its lawyer attends, also where the appointment is made in the agenda.
  await pagina.getByRole('link', { name: 'Abrir agenda completa' }).click();
  await pagina.getByRole('button', { name: '+ Novo compromisso' }).click();
  const responsavel = pagina.getByRole('dialog').getByLabel('Responsável').locator('option:checked');
  expect(await responsavel.textContent()).toBe('Helena Prado');
  await pagina.getByRole('dialog').press('Escape');
});

test('Back and Forward walk through the pages, each as it was left', async () => {
  const titulo = (nome: string) => pagina.getByRole('heading', { name: nome, exact: true, level: 1 }).waitFor();
  await menu('Processos');
  // The trail of this test is Processos, Marta Oliveira, Clientes, Construtora Aurora. The text
  // typed here has to be in the field again when the last step back arrives.
  await pagina.getByPlaceholder('Pesquisar cliente').fill('marta');
  await linhas().first().click();
  await titulo('Marta Oliveira');
  await menu('Clientes');
  await linhas().filter({ hasText: 'Construtora Aurora' }).click();
  await titulo('Construtora Aurora Ltda.');
  await pagina.goBack();
  await linhas().filter({ hasText: 'Construtora Aurora' }).locator(':focus').waitFor();
  await pagina.goForward();
  await titulo('Construtora Aurora Ltda.');
  // The way back on the page is the same way.
  await pagina.locator('#voltar').click();
  await titulo('Clientes');
  // Leads to Marta Oliveira because the button before went back in the history. Had it added a
  // step of its own, Back would return to Construtora Aurora.
  await pagina.goBack();
  await titulo('Marta Oliveira');
  await pagina.goBack();
  await titulo('Gestão de processos');
  expect(await pagina.getByPlaceholder('Pesquisar cliente').inputValue()).toBe('marta');

  // What is counted of all times opens so, and leaves the chosen period to the page before.
  await menu('Painel geral');
  await pagina.getByRole('button', { name: 'Todo o período' }).click();
  await pagina.getByLabel('Data inicial').fill('2020-01-01');
  await pagina.getByRole('button', { name: /^Todos os prazos/ }).click();
  await titulo('Prazos e tarefas');
  await pagina.getByRole('button', { name: 'Todo o período' }).waitFor();
  await pagina.goBack();
  // With only a start given, the label ends in that date. The whole period is put back so that the
  // pages after this one aren't narrowed.
  await pagina.getByRole('button', { name: /01\/01\/2020$/ }).click();
  await pagina.getByRole('button', { name: 'Todo o período' }).click();

  // The dashboard asks for more before it is drawn, and is found at its height all the same.
  await pagina.getByRole('heading', { name: 'Cadastrados por último' }).waitFor();
  // Scrolled only after that card has been drawn, since the page must be tall enough to be
  // scrolled by 100. The same holds on the way back, hence the poll.
  await pagina.evaluate(() => scrollTo(0, 100));
  await menu('Clientes');
  await titulo('Clientes');
  await pagina.goBack();
  await expect.poll(() => pagina.evaluate(() => scrollY)).toBe(100);
});

test('a period is what its two fields say, and hides no deadline without a word', async () => {
  const periodo = pagina.locator('#periodFilter > button');
  // Types both dates day first, closes the choice and gives back the button's label: '01092020'
  // and '30092020' become '01/09/2020 a 30/09/2020'.
  const digitar = async (inicio: string, fim: string) => {
    await periodo.click();
    await pagina.getByLabel('Data inicial').pressSequentially(inicio);
    await pagina.getByLabel('Data final').pressSequentially(fim);
    await pagina.keyboard.press('Escape');
    return periodo.textContent();
  };
  await menu('Financeiro');
  expect(await digitar('01092020', '30092020')).toBe('01/09/2020 a 30/09/2020');
  // The new start, 1 October, is typed while the old end, 30 September, is still in force. For a
  // moment the start lies after the end, and this must neither be refused nor leave a complaint
  // behind, or nobody could move on to a later month.
  expect(await digitar('01102020', '31102020')).toBe('01/10/2020 a 31/10/2020');
  expect(await pagina.getByText('A data inicial é depois da final.').count()).toBe(0);

  // The books of a month are closed: what is due is another matter.
  const [modelo, ...outras] = COLECOES.prazos.ler(computador.dados);
  // A copy of an existing task with an id of its own and without the date. The type asks for a
  // date, hence the cast where it is written.
  const { data: _, ...semData } = { ...modelo!, id: 'de-fora', titulo: 'De outro sistema', status: 'Aberto' };
  // The list is written as a whole, so the tasks that were read go back in along with the new one.
  COLECOES.prazos.gravar(computador.dados, [modelo!, ...outras, semData as Tarefa]);
  await menu('Prazos e tarefas');
  // October 2020, chosen in Financeiro, narrows this page too, so the band has to tell of the open
  // tasks outside it.
  const fora = pagina.locator('.faixa').filter({ hasText: 'em aberto fora do período' });
  await fora.getByRole('button', { name: 'Ver todos' }).click();
  await expect.poll(() => linhas().count()).toBeGreaterThan(3);
  // What has no date may be due as well.
  expect(await linhas().first().textContent()).toContain('De outro sistema');
  // Seeing all tasks was a choice for that page alone: here October still holds.
  await menu('Financeiro');
  await expect.poll(() => periodo.textContent()).toBe('01/10/2020 a 31/10/2020');

  // What was just saved is in sight, whatever was looked for.
  await menu('Clientes');
  await pagina.getByPlaceholder('Pesquisar nome').fill('529.982.247-26');
  await pagina.getByRole('button', { name: '+ Novo cliente' }).click();
  await pagina.getByRole('dialog').getByLabel('Nome ou razão social').fill('Zulmira Paz');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await linhas().filter({ hasText: 'Zulmira Paz' }).waitFor();
  await menu('Painel geral');
  await pagina.getByRole('button', { name: '+ Prazo' }).click();
  await pagina.getByRole('dialog').getByLabel('Título').fill('Recurso de janeiro');
  await pagina.getByRole('dialog').getByLabel('Prazo', { exact: true }).fill('2020-01-15');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await pagina.getByText('Tarefa salva, com prazo já vencido: 15/01/2020.').waitFor();
  // The chosen period outlasts the page, so it is put back before the next tests read their lists.
  await periodo.click();
  await pagina.getByRole('button', { name: 'Todo o período' }).click();
});

test('whichever way its user leaves, what was typed goes only after a question', async () => {
  const responder = async (resposta: string) => {
    await pagina.getByRole('alertdialog').getByRole('button', { name: resposta, exact: true }).click();
    // A dialog tells late that it has closed: until then nobody else is asked.
    await pagina.locator('dialog.pergunta').waitFor({ state: 'detached' });
  };
  // As the user's own key does: of a page's script the browser hears no second time. It may lead nowhere.
  const voltar = () => void pagina.goBack().catch(() => undefined);
  // Kinds of the browser's own dialogs, as opposed to the panel's question, which is a part of the
  // page.
  const perguntas: string[] = [];
  // With a listener set, each dialog has to be answered by it, or the page stays blocked.
  // Dismissing a 'beforeunload' dialog means staying, so the typed text is kept.
  pagina.on('dialog', (pergunta) => {
    perguntas.push(pergunta.type());
    pergunta.dismiss();
  });
  await menu('Prazos e tarefas');
  await pagina.getByRole('button', { name: '+ Nova tarefa' }).click();
  const campo = pagina.getByRole('dialog').getByLabel('Título');
  await campo.fill('Réplica');
  // The window's own button, F5 and the way to another document ask alike.
  await pagina.evaluate(() => location.reload());
  await expect.poll(() => perguntas).toEqual(['beforeunload']);
  // Not awaited, because the step back can't be counted on to finish while the question stands,
  // and the answer comes only with the next line.
  voltar();
  await responder('Cancelar');
  expect(await campo.inputValue()).toBe('Réplica');
  voltar();
  await responder('Descartar');
  // The test before ended on the dashboard, so that is the page one step back.
  await pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();
  expect(await pagina.getByRole('dialog').count()).toBe(0);

  // So do the menu, another document and the end of the session, of what stands on the page itself.
  await menu('Notificações internas');
  const assunto = pagina.getByLabel('Assunto do aviso');
  await assunto.fill('Café');
  await menu('Clientes');
  await responder('Cancelar');
  await pagina.evaluate(() => location.assign('novo-processo.html'));
  await responder('Cancelar');
  await pagina.getByRole('button', { name: 'Minha conta' }).click();
  await pagina.getByRole('button', { name: 'Sair da conta' }).click();
  await responder('Cancelar');
  expect(await assunto.inputValue()).toBe('Café');
  // An empty field has nothing to lose, so the menu now leads on without a question.
  await assunto.fill('');
  await menu('Clientes');
  await pagina.getByRole('heading', { name: 'Clientes', exact: true }).waitFor();
  // Still only the entry of the reload: for the other ways out the panel asked by itself.
  expect(perguntas).toEqual(['beforeunload']);
});

test('notices are written to one person, counted in the menu and lead to their task', async () => {
  const contador = () => pagina.locator('#contadorAvisos').textContent();
  await menu('Notificações internas');
  await expect.poll(() => linhas().count()).toBe(2);
  expect(await contador()).toBe('2');

  await pagina.getByLabel('Destinatário').selectOption('Caio Lemos');
  await pagina.getByLabel('Assunto do aviso').fill('   ');
  await pagina.getByRole('button', { name: 'Criar aviso' }).click();
  expect(await pagina.getByRole('alert').textContent()).toContain('Escolha o destinatário e escreva o assunto.');
  // The text has 24 characters and is filled up with dots to 190, near enough to the limit of 200
  // for the page to show how much is used.
  await pagina.getByLabel('Assunto do aviso').fill('Café com <b>a Aurora</b>'.padEnd(190, '.'));
  const ocupado = pagina.getByText('190 de 200 caracteres');
  await ocupado.waitFor();
  await pagina.getByLabel('Assunto do aviso').press('Enter');
  await pagina.getByText('Aviso criado.').waitFor();
  expect(await ocupado.count()).toBe(0);
  expect(await linhas().count()).toBe(2);

  await pagina.getByLabel('Escolha o colaborador').selectOption('Caio Lemos');
  // The menu counts for the person chosen: Caio Lemos has three unread notices, the new one among
  // them. Marking that one as read leaves two, and opening another leaves one.
  await expect.poll(contador).toBe('3');
  const aviso = linhas().filter({ hasText: 'Café com <b>a Aurora</b>' });
  await aviso.getByRole('button', { name: 'Marcar como lido' }).click();
  await expect.poll(contador).toBe('2');
  expect(await aviso.getByRole('button').allTextContents()).toEqual(['Abrir']);

  await linhas().filter({ hasText: 'Distribuir a ação' }).getByRole('button', { name: 'Abrir' }).click();
  await expect.poll(() => pagina.getByRole('dialog').getByLabel('Título').inputValue()).toBe('Distribuir a ação');
  await pagina.keyboard.press('Escape');
  await linhas().filter({ hasText: 'Distribuir a ação' }).locator(':focus').waitFor();
  expect(await contador()).toBe('1');
  await pagina.getByLabel('Escolha o colaborador').selectOption('');
  await pagina.getByText('Escolha um colaborador para ver os avisos dele.').waitFor();
  // Covers all the tests up to here, since the listener has been gathering from the start.
  expect(queixas).toEqual([]);
});

test('a pasted address pushes no column out of the window', async () => {
  // 'documento' eighteen times makes 162 characters without a space at which the line could break.
  const titulo = `Ver https://exemplo.jus.br/${'documento'.repeat(18)}`;
  salvar(computador.dados, 'prazos', { titulo, data: '2027-01-04' });
  await menu('Prazos e tarefas');
  await linhas().filter({ hasText: titulo }).waitFor();
  // How many pixels the document is wider than the window's visible part; 0 means nothing to
  // scroll sideways.
  const sobra = () =>
    pagina.evaluate(() => document.documentElement.scrollWidth - document.documentElement.clientWidth);
  expect(await sobra()).toBe(0);
});

test('a panel that stays open overnight tells the new day, and forgets nothing that was typed', async () => {
  salvar(computador.dados, 'prazos', {
    titulo: 'Contestação',
    data: '2030-02-05',
    status: 'Aberto',
    prioridade: 'Normal',
  });
  // Replaces the page's clock and timers, so that hours can pass at once. It stays installed, so a
  // test added after this one on the same page would live in 2030 too.
  await pagina.clock.install({ time: new Date('2030-02-04T22:30:00') });
  await pagina.goto('https://vestorin.invalid/painel.html?modulo=prazos');
  const prazo = pagina.locator('tbody tr', { hasText: 'Contestação' }).locator('.prazo');
  const dias = pagina.getByLabel('Prazo em dias úteis');
  await dias.fill('8');
  expect(await prazo.textContent()).toBe('05/02/2030 amanhã');
  // Two hours from 22:30 lead to 00:30 on 5 February. runFor fires the timers that fall due on the
  // way, so the page can notice the new day without being loaded again.
  await pagina.clock.runFor('02:00:00');
  expect(await prazo.textContent()).toBe('05/02/2030 hoje');
  expect(await dias.and(pagina.locator(':focus')).inputValue()).toBe('8');

  // Behind a dialog nothing moves.
  await pagina.getByRole('button', { name: '+ Nova tarefa' }).click();
  await pagina.getByLabel('Título').fill('Meia frase');
  // It is now 00:30 on 6 February, yet the row still says 'hoje', because the page waits for the
  // dialog to close.
  await pagina.clock.runFor('24:00:00');
  expect(await prazo.textContent()).toBe('05/02/2030 hoje');
  await pagina.getByRole('button', { name: 'Cancelar' }).click();
  // The half sentence makes Cancelar ask first. Once the dialog is gone the page catches up, and 5
  // February was yesterday.
  await pagina.getByRole('button', { name: 'Descartar' }).click();
  await expect.poll(() => prazo.textContent()).toBe('05/02/2030 venceu ontem');
});
