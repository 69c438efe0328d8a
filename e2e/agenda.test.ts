/*
 * Drives one real browser window over a sample office and checks the agenda with what hangs on it:
 * the dashboard, estimated deadlines, a message to a client, reminders and the stopwatch.
 * Appointments are often put straight into the store under `dados`, and results are read back
 * there or from the screen. The window is opened once, before the first test, and all tests share
 * it, so they run in their order and find what earlier ones left behind. The last test kills that
 * window with its core, goes on in a second one and puts another clean-up in `fechar`.
 */
import { randomUUID } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, readlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import { salvar } from '../src/store/cadastros/cadastros.js';
import { COLECOES } from '../src/store/colecoes.js';
import { abrirAplicativo, abrirEscritorio, PROPRIETARIO, substituirPrograma } from './aplicativo.js';

const { computador, pagina, processo: nucleo, encerrar } = await abrirEscritorio();
let fechar = encerrar;
// The arrow looks `fechar` up only when the tests are over. Handing over the function itself would
// keep the first clean-up, whose window is dead by then.
afterAll(() => fechar());
const { dados, casa } = computador;
/**
 * Read once, before any test: a snapshot that later changes to the store don't reach. The tests
 * take only its ids from it.
 */
const marta = COLECOES.processos.ler(dados).find(({ cliente }) => cliente === 'Marta Oliveira')!;
const padaria = COLECOES.processos.ler(dados).find(({ cliente }) => cliente.startsWith('Padaria'))!;

const menu = (nome: string) => pagina.getByRole('navigation').getByRole('button', { name: nome }).click();
/**
 * A locator is looked up anew at each use, and the pattern fixes only the end of the name, so this
 * serves for a new appointment as for an existing one.
 */
const dialogo = () => pagina.getByRole('dialog', { name: /compromisso$/ });
/**
 * Writes past the screens, without their questions about clashing hours. `mais` is spread last, so
 * it can replace the kind and the situation given here.
 */
const criar = (titulo: string, inicio: string, fim: string, mais = {}) =>
  salvar(dados, 'agenda', { titulo, tipo: 'Reunião', inicio, fim, situacao: 'Agendado', ...mais });

test('an appointment is made, moved, held and deleted by keyboard and by mouse', async () => {
  const helena = COLECOES.colaboradores.ler(dados)[0]!;
  // A deadline keeps nobody from a hearing; one to which she only goes along does.
  criar('Embargos', '2090-06-01T09:00', '2090-06-12T10:30', { tipo: 'Prazo', responsavelId: helena.id });
  // Shares the half hour from 10:00 to 10:30 with the appointment made below, and has Helena only
  // as a participant.
  criar('Oitiva', '2090-06-12T09:30', '2090-06-12T10:30', { participantesIds: [helena.id] });
  await menu('Agenda e calendário');
  await pagina.getByRole('button', { name: 'Hoje' }).waitFor();
  await pagina.evaluate(() => vestorin.listarRegistros('agenda'));
  await pagina.goto(`https://vestorin.invalid/painel.html?modulo=agenda&novoEvento=1&processoId=${marta.id}`);
  const escolhido = await dialogo().getByLabel('Processo').locator('option:checked').textContent();
  expect(escolhido).toMatch(/Marta Oliveira.*0801234-\d\d\.2026\.8\.26\.0100$/);

  // The tags belong to the test: the link is later looked for by this very text, which it has only
  // if the title is shown as text and not as markup.
  await dialogo().getByLabel('Título').fill('Sessão <b>una</b>');
  await dialogo().getByLabel('Início').fill('2090-06-12T10:00');
  // Nobody has filled in the end: the form sets it an hour after the start, 10:00 giving 11:00. It
  // is read once, without a retry, so it has to be there as soon as the start is.
  expect(await dialogo().getByLabel('Término').inputValue()).toBe('2090-06-12T11:00');
  expect(await dialogo().getByLabel('Tipo').inputValue()).toBe('Compromisso');
  // An arrow leads through the list, and the space bar chooses: nobody is lost on the way to the next one.
  const participantes = dialogo().getByLabel('Participantes');
  await participantes.focus();
  // Two presses of the space bar make the two names expected below. The pair of arrows between
  // them passes over one person, and the last arrow shows that moving on drops no choice, as it
  // would in a plain list of this kind.
  for (const tecla of ['ArrowDown', 'Space', 'ArrowDown', 'ArrowDown', 'Space', 'ArrowDown']) {
    await pagina.keyboard.press(tecla);
  }
  const escolhidos = () => participantes.locator(':checked').allTextContents();
  await expect.poll(escolhidos).toEqual(['Helena Prado', 'Renata Dias']);
  // Whoever answers for the lawsuit.
  expect(await dialogo().getByLabel('Responsável').inputValue()).toBe(helena.id);
  // An appointment that took place needs its result, so the first attempt is refused. The dialog
  // keeps its entries, and going back to “Agendado” lets the same button get as far as the
  // question about the clash.
  await dialogo().getByLabel('Situação').selectOption('Realizado');
  await dialogo().getByRole('button', { name: 'Salvar' }).click();
  await dialogo().getByText('Escreva o resultado do compromisso').waitFor();
  await dialogo().getByLabel('Situação').selectOption('Agendado');
  await dialogo().getByRole('button', { name: 'Salvar' }).click();
  const pergunta = pagina.getByRole('alertdialog', { name: 'já tem “Oitiva” neste horário' });
  await pergunta.waitFor();
  // Nothing of it is on its way yet: whoever closes the window is asked.
  const aoFechar = pagina.waitForEvent('dialog');
  // With `runBeforeUnload` the page is asked and may refuse, which arrives as a dialog event; the
  // wait for it begins beforehand so that it can't be missed. Dismissing it keeps the window,
  // which all the following tests need.
  await pagina.close({ runBeforeUnload: true });
  await (await aoFechar).dismiss();
  // Escape closes the question alone. The form beneath it stays filled in, or the second “Salvar”
  // would have nothing to save.
  await pergunta.press('Escape');
  expect(COLECOES.agenda.ler(dados).some(({ titulo }) => titulo.startsWith('Sessão'))).toBe(false);
  await dialogo().getByRole('button', { name: 'Salvar' }).click();
  await pagina.getByRole('button', { name: 'Salvar mesmo assim' }).click();
  await pagina.getByText('Compromisso salvo.').waitFor();

  // The calendar turned to the day of the new appointment; from there the arrows lead on.
  await pagina.getByRole('heading', { name: 'junho de 2090' }).waitFor();
  const dia = (data: string) => pagina.getByRole('button', { name: `${data}: ` });
  await dia('12/06/2090').focus();
  await pagina.keyboard.press('ArrowRight');
  await pagina.keyboard.press('Enter');
  await pagina.getByRole('heading', { name: '13/06/2090' }).waitFor();
  // Choosing a day draws the calendar again, and the focus must still be on that day. Otherwise
  // the next arrow would have nowhere to start from, and the way back to the 12th would fail.
  await dia('13/06/2090').and(pagina.locator(':focus')).waitFor();
  await pagina.keyboard.press('ArrowLeft');
  await pagina.keyboard.press('Enter');

  // The printed week says whose it is.
  await pagina.getByLabel('Visualização').selectOption('semana');
  await pagina.emulateMedia({ media: 'print' });
  const naFolha = pagina.locator('.entrada', { hasText: 'Sessão' }).first();
  // The client's name is generated by the print styles and isn't in the document's text, so no
  // text locator finds it; only the computed style of `::after` tells.
  expect(await naFolha.evaluate((um) => getComputedStyle(um, '::after').content)).toContain('Marta Oliveira');
  await pagina.emulateMedia({ media: null });
  await pagina.getByLabel('Visualização').selectOption('mes');

  await pagina.locator('tbody').getByRole('link', { name: 'Sessão <b>una</b>' }).click();
  await dialogo().getByText('Compromisso criado · Agendado').waitFor();
  // Whoever opens it to add a note leaves it where it was.
  expect(await dialogo().getByLabel('Início').inputValue()).toBe('2090-06-12T10:00');
  expect(await dialogo().getByLabel('Término').inputValue()).toBe('2090-06-12T11:00');
  await dialogo().getByRole('button', { name: 'Excluir compromisso' }).click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Excluir' }).click();
  await pagina.getByText('Compromisso excluído.').waitFor();
  // The texts of a link run together without spaces: hours, title, kind. “Embargos” began on 1
  // June and ends on this day, so it shows only “até 10:30”.
  expect(await pagina.locator('tbody').getByRole('link').allTextContents()).toEqual([
    'até 10:30EmbargosPrazo',
    '09:30–10:30OitivaReunião',
  ]);

  await pagina.goto('https://vestorin.invalid/painel.html?modulo=agenda&novoEvento=1&processoId=outro');
  await pagina.getByText('Processo não encontrado ou não disponível nesta conta.').waitFor();
  expect(await dialogo().count()).toBe(0);
});

test('the dashboard tells what is past, and its calendar what is on a day and leads into the agenda', async () => {
  // The day mustn't turn meanwhile, and what ended at midnight is past a minute later.
  await expect.poll(() => new Date().toTimeString(), { timeout: 130_000 }).not.toMatch(/^(23:59|00:00)/);
  const agora = new Date();
  // Put together from local parts, because `toISOString` gives the day in UTC: at 22:00 in São
  // Paulo that is already tomorrow. Months count from zero, hence the one added.
  const hoje = `${agora.getFullYear()}-${String(agora.getMonth() + 1).padStart(2, '0')}-${String(agora.getDate()).padStart(2, '0')}`;
  // Begun on five days of 2020 and ended at today's midnight, these are over and yet stand on
  // today's page of the calendar. With “Reunião antiga” they make the six without a record.
  for (const hora of ['01', '02', '03', '04', '05'])
    criar(`Reunião das ${hora}`, `2020-01-0${hora[1]}T09:00`, `${hoje}T00:00`);
  criar('Reunião antiga', '2020-01-06T09:00', '2020-01-06T10:00');
  criar('Apelação', `${hoje}T00:00`, `${hoje}T00:01`, { tipo: 'Prazo' });
  // Still to come today, since the wait above rules out the last minute of the day. Only its being
  // cancelled keeps it off the dashboard.
  criar('Sustentação', `${hoje}T23:58`, `${hoje}T23:59`, { situacao: 'Cancelado' });
  await menu('Painel geral');
  await pagina.getByRole('link', { name: 'Apelação' }).waitFor();
  // Counting doesn't wait. It proves something only because “Apelação” is already on the screen;
  // on a page not yet drawn it would be zero as well.
  expect(await pagina.getByRole('link', { name: 'Sustentação' }).count()).toBe(0);
  // Six tasks, and the deadlines that stand in the agenda alone: never more are late than open.
  const abertos = 6 + COLECOES.agenda.ler(dados).filter(({ tipo }) => tipo === 'Prazo').length;
  await pagina.getByRole('button', { name: `Todos os prazos (${abertos})` }).waitFor();
  await pagina.getByRole('button', { name: `Consultar Prazos em aberto: ${abertos}` }).waitFor();
  // What is over waits for somebody to say how it went.
  await pagina.getByRole('button', { name: '6 compromissos sem registro' }).click();
  const semRegistro = pagina.locator('.card', {
    has: pagina.getByRole('heading', { name: 'Compromissos sem registro' }),
  });
  await semRegistro.locator('tr', { hasText: 'Reunião antiga' }).getByRole('button', { name: 'Excluir' }).click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Excluir' }).click();
  await expect.poll(() => semRegistro.locator('tbody tr').count()).toBe(5);
  // Whoever clears the list goes on in it, not in the programme of the day.
  await semRegistro.locator(':focus').waitFor();
  // Where a kind leaves no tasks, the next items aren't looked for among these.
  await pagina.getByLabel('Tipo').selectOption('Reunião');
  await pagina.getByRole('button', { name: /^Consultar Próximos compromissos/ }).click();
  await pagina.getByRole('heading', { name: 'Próximos compromissos e tarefas' }).waitFor();
  // “Apelação” is a “Prazo”, and the filter for meetings would hide it.
  await pagina.getByLabel('Tipo').selectOption('Todos');
  // It can be filed until midnight.
  const proximos = pagina.locator('.card', { has: pagina.getByRole('heading', { name: /^Próximos compromissos/ }) });
  await proximos.getByRole('link', { name: 'Apelação' }).waitFor();
  await menu('Painel geral');
  // The calendar begins with today again, whatever was looked at before.
  const calendario = pagina.getByRole('group', { name: 'Calendário mensal' });
  await calendario.locator('[aria-current="date"]').click();
  await pagina.locator('.programa').getByRole('button', { name: 'Reunião das 04' }).click();
  await dialogo().press('Escape');
  await pagina.getByRole('button', { name: /^Mais \d na agenda/ }).click();
  await expect.poll(() => pagina.getByLabel('Visualização').inputValue()).toBe('dia');
  await pagina.locator('tbody').getByRole('link', { name: 'Reunião das 05' }).first().waitFor();
  // Deadlines that stand here alone are told above the tasks.
  await menu('Prazos e tarefas');
  await pagina.getByText(/^\d prazos em aberto estão só na agenda\.$/).waitFor();
  await pagina.getByRole('button', { name: 'Ver na agenda' }).click();
  await pagina.locator('tbody :focus', { hasText: 'Apelação' }).waitFor();
});

test('whoever saves a lawsuit may go on to an appointment of it; deadlines are estimated beside the tasks', async () => {
  await pagina.goto(`https://vestorin.invalid/novo-processo.html?id=${marta.id}`);
  await pagina.getByLabel('Depois de salvar').check();
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  const processo = dialogo().getByLabel('Processo').locator('option:checked');
  await expect.poll(() => processo.textContent()).toContain('Marta Oliveira');
  await dialogo().press('Escape');

  await menu('Prazos e tarefas');
  await pagina.locator('.estimativa').getByLabel('Data da publicação ou intimação').fill('2025-06-06');
  // The number of days isn't filled in, so the 15 that the field begins with counts. 6 June 2025
  // is a Friday; fifteen weekdays from Monday the 9th end on Friday the 27th.
  await pagina.getByLabel('Prazo em dias úteis').press('Enter');
  await pagina.getByText('Vence em 27/06/2025').waitFor();
  await pagina.getByLabel('Prazo em dias úteis').fill('731');
  await pagina.getByRole('button', { name: 'Calcular' }).click();
  // Just after midnight a reminder stands here, too, and is an alert as well.
  await pagina.getByRole('alert').getByText('Informe de 1 a 730 dias').waitFor();
  // 731 is one more than allowed. The refusal leaves the earlier result standing, once.
  expect(await pagina.getByText('Vence em 27/06/2025, 15 dias úteis depois de 06/06/2025').count()).toBe(1);
});

test('a client’s news leave by the lawyer’s own hand', async () => {
  const aberto = join(casa, 'aberto');
  substituirPrograma(computador, 'xdg-open', `printf %s "$1" >"${aberto}"`);
  const semTelefone = COLECOES.clientes.ler(dados).map((cliente) => ({ ...cliente, telefone: '' }));
  COLECOES.clientes.gravar(dados, semTelefone);
  await pagina.goto(`https://vestorin.invalid/detalhes-processo.html?id=${marta.id}`);
  await pagina.getByText('Sem telefone').waitFor();
  await pagina.getByRole('button', { name: 'Escrever ao cliente' }).click();
  const mensagem = pagina.getByLabel('Mensagem');
  // A line break, `&` and `<` would cut short or change an address if they weren't encoded.
  // Parsing the address below must give back exactly this text.
  const escrita = `${await mensagem.inputValue()}\nAté já & obrigada <3`;
  await mensagem.fill('a'.repeat(1501));
  await pagina.getByText('1.501 de 1.500 caracteres').waitFor();
  await mensagem.fill(escrita);
  await pagina.getByLabel('Telefone do cliente').fill('123');
  await pagina.getByRole('button', { name: 'Abrir no WhatsApp' }).click();
  await pagina.getByText('Confira o telefone: DDD e número').waitFor();
  await pagina.getByLabel('Telefone do cliente').fill('(11) 97765-1020');
  await pagina.getByRole('button', { name: 'Abrir no WhatsApp' }).click();
  await pagina.getByText('WhatsApp aberto com a conversa').waitFor();
  // The shell creates the file before `printf` fills it, so an empty one counts as not there yet.
  await expect.poll(() => existsSync(aberto) && readFileSync(aberto, 'utf8')).toBeTruthy();
  const endereco = new URL(readFileSync(aberto, 'utf8'));
  // The digits of (11) 97765-1020 are 11977651020, and the country's 55 goes before them.
  expect(endereco.pathname).toBe('/5511977651020');
  expect(endereco.searchParams.get('text')).toBe(escrita);
  // The next message needs it too.
  await pagina.getByText('O telefone ficou no cadastro do cliente.').waitFor();
  await pagina.getByText('(11) 97765-1020', { exact: true }).waitFor();
  const { clienteId } = marta;
  const comTelefone = semTelefone.map((um) => (um.id === clienteId ? { ...um, telefone: '(11) 97765-1020' } : um));
  // The whole collection is compared, so a save that touched another client or another field would
  // fail here. Only the time of the change is left open.
  expect(COLECOES.clientes.ler(dados)).toEqual(comTelefone.map((um) => ({ ...um, atualizadoEm: expect.any(String) })));
});

/** Signs in on a window that has just opened. */
async function reentrar(janela: Page): Promise<void> {
  await janela.getByRole('heading', { name: 'Acesse sua conta' }).waitFor();
  // The function runs inside the page and sees nothing of this module, so the credentials are
  // passed as its argument.
  await janela.evaluate(({ email, senha }) => vestorin.entrarLocal(email, senha), PROPRIETARIO);
}

test('reminders and stopwatches outlive an application that is killed', async () => {
  const naHora = (hora: string, mais = {}) => criar(`Às ${hora}`, `2090-03-04T${hora}`, '2090-03-04T23:00', mais);
  naHora('10:00', { processoId: padaria.id });
  naHora('10:10');
  naHora('15:00');
  // Only the page's clock is set, and it runs on by itself from here. That is why the times
  // expected of the stopwatch leave some minutes of room.
  await pagina.clock.install({ time: new Date('2090-03-04T09:40:00') });
  // Nothing is late yet: the years until this day have only been skipped. Once the clock was a year ahead.
  await pagina.evaluate(() => {
    localStorage.clear();
    // 3e10 milliseconds are some 347 days. A mark so far ahead claims that everything until then
    // has been seen, and the reminders must come all the same.
    localStorage.setItem('vestorin-lembretes-vistos', JSON.stringify({ ate: Date.now() + 3e10, fechados: [] }));
  });
  await pagina.goto(`https://vestorin.invalid/detalhes-processo.html?id=${padaria.id}`);
  const relogio = (janela: Page) => janela.locator('.cronometro strong').textContent();
  await pagina.getByRole('button', { name: 'Iniciar' }).click();
  await pagina.clock.runFor('03:00');
  expect(await pagina.locator('.lembretes-da-agenda').count()).toBe(0);
  // The clock stood at 09:43, 17 minutes before the first appointment, and nothing had appeared.
  // Now it is past 09:56: those of 10:00 and 10:10 are announced, that of 15:00 isn't.
  await pagina.clock.runFor('13:10');
  const lembretes = pagina.getByRole('alert').filter({ hasText: 'Lembrete' });
  await expect
    .poll(() => lembretes.locator('b').allTextContents())
    .toEqual(['Lembrete da agenda: Às 10:00 · 000003 · Padaria Santa Rita ME', 'Lembrete da agenda: Às 10:10']);
  await lembretes.getByRole('button', { name: 'Fechar' }).click();
  expect(await relogio(pagina)).toMatch(/^00:1[6-9]:/);

  // The browser stores what a page has written once a minute, and in its order. The stopwatch goes on meanwhile.
  const ultimo = randomUUID();
  // Written after everything else and unlike anything stored before: once these bytes are found on
  // the disk, the state of stopwatch and reminders is there too.
  await pagina.evaluate((valor) => localStorage.setItem('ultimo', valor), ultimo);
  const perfil = join(casa, 'config', 'Vestorin Janelas', 'perfil');
  const guardado = join(perfil, 'Default', 'Local Storage', 'leveldb');
  const noDisco = () => readdirSync(guardado).some((nome) => readFileSync(join(guardado, nome)).includes(ultimo));
  await expect.poll(noDisco, { timeout: 180_000 }).toBe(true);
  // Chromium's lock is a symbolic link that leads to no file; its target is the machine's name and
  // the browser's process id, so the digits at its end are the process to kill.
  const [navegador] = /\d+$/.exec(readlinkSync(join(perfil, 'SingletonLock'))) ?? [];
  // SIGKILL can't be caught, so neither process gets to save anything on its way out. The browser
  // is killed by its own id, so its end doesn't depend on the core's.
  nucleo.kill('SIGKILL');
  process.kill(Number(navegador), 'SIGKILL');

  const { pagina: nova, fechar: fecharNova } = await abrirAplicativo(computador);
  // Replaced only once the new window is there. The home folder is the same and goes last, when
  // the application that uses it has ended.
  fechar = async () => {
    await fecharNova();
    await apagarPassageira(casa);
  };
  await reentrar(nova);
  await nova.clock.install({ time: new Date('2090-03-04T18:00:00') });
  await nova.goto(`https://vestorin.invalid/detalhes-processo.html?id=${padaria.id}`);
  await nova.getByText('O tempo até o encerramento foi mantido.').waitFor();
  // The hours between the kill and 18:00 aren't counted. The lower limit is a minute less than
  // before, which leaves room for what wasn't stored any more.
  expect(await relogio(nova)).toMatch(/^00:1[5-9]:/);
  await nova.clock.runFor('00:06');
  await nova.getByText('Lembrete da agenda: Às 15:00').waitFor();
  // The list is compared whole: the two reminders closed before the kill must not come back.
  expect(await nova.locator('.lembretes-da-agenda li').allTextContents()).toEqual([
    'Lembrete da agenda: Às 15:00Atrasado: era em 04/03/2090 às 15:00',
  ]);

  const clicar = (nome: string) => nova.getByRole('button', { name: nome, exact: true }).click();
  await clicar('Registrar');
  await nova.getByRole('dialog', { name: /^Registrar 00:1[5-9]:/ }).waitFor();
  await clicar('Salvar');
  await nova.getByText(/^00:1[5-9]:\d\d$/).waitFor();
  await clicar('Registrar à mão');
  await nova.getByLabel('O que foi feito').fill('Estudo dos autos');
  await nova.getByLabel('Minutos').fill('90');
  await nova.getByLabel('Valor por hora').pressSequentially('200');
  await clicar('Salvar');
  // 90 minutes at 200 an hour are 300, and the measured time adds no money. 01:30 and the 15 to 19
  // minutes make 01:45 to 01:49. `\s` also matches the non-breaking space that currency formats
  // use.
  await nova.getByText(/^01:4[5-9]:\d\d · R\$\s300,00$/).waitFor();
  await clicar('Ver 2 registros');
  await nova.getByText('Atividade acompanhada pelo cronômetro').waitFor();
  await nova.keyboard.press('Escape');

  await clicar('Iniciar');
  await nova.clock.runFor('01:00');
  // The lid is closed for a night: timers stand still, and the clock goes on.
  await nova.clock.fastForward('08:00:00');
  await nova.getByText(/^Pausado às \d\d:\d\d, quando o computador entrou em repouso/).waitFor();
  await clicar('Descartar');
  // The name shows the minute or so before the lid was closed; with the night included it would
  // begin with 08.
  await nova
    .getByRole('alertdialog', { name: /^Descartar 00:0\d:\d\d sem registrar/ })
    .getByRole('button', { name: 'Descartar' })
    .click();
  await nova.locator('.cronometro').waitFor({ state: 'hidden' });
  // The measured time and the one entered by hand: what was discarded has left no record.
  expect(COLECOES.horas.ler(dados)).toHaveLength(2);

  // A reminder stays, on whatever page, until somebody closes it.
  await nova.goto('https://vestorin.invalid/painel.html');
  await nova.clock.runFor('00:02');
  await nova.locator('.lembretes-da-agenda').getByText('Lembrete da agenda: Às 15:00').waitFor();
  await nova.locator('.lembretes-da-agenda').getByRole('button', { name: 'Fechar' }).click();
  expect(await nova.locator('.lembretes-da-agenda').count()).toBe(0);
});
