/*
 * Runs the windows of several members against one real office server and checks that a change by
 * one, or one written straight into the database, reaches the others without costing them their
 * place or their text. `beforeAll` fills the office and signs Helena and Ana in; both pages then
 * stay open through the tests. The order matters: the pages, entries and permissions that one test
 * leaves are where the next begins. `permitir` and the direct writes stand for events elsewhere,
 * and the locators then wait until the windows have caught up.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { abrirBanco } from '../src/central-servidor/banco.js';
import { incluirGerente } from '../src/central-servidor/contas/equipe.js';
import { criar } from '../src/central-servidor/itens/itens.js';
import { atualizarRegistro, criarRegistro } from '../src/central-servidor/registros/registros.js';
import { PADRAO_COLABORADOR } from '../src/shared/server/permissoes.js';
import { novoEscritorio, registros } from '../testing/escritorio-no-servidor.js';
import { dia } from '../testing/exemplo.js';
import { preencherEscritorio } from '../testing/exemplo-no-servidor.js';
import { iniciarEscritorioNoServidor, SENHA } from './no-servidor.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
let helena: Page;
let ana: Page;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
  preencherEscritorio(escritorio.db, escritorio.helena.token);
  // A last copy this old makes the dashboard warn the manager; the first test looks for the same
  // day, 28/12/2020.
  escritorio.db.prepare("INSERT INTO copias_diarias VALUES ('agendada', '2020-12-28T23:00:00.000Z')").run();
  // Each has a computer of her own, so both can sign in at the same time.
  [{ pagina: helena }, { pagina: ana }] = await Promise.all([escritorio.entrar('helena'), escritorio.entrar('ana')]);
});
afterAll(() => escritorio.encerrar());

/** A click in the menu; entries that are locked answer too, though they say that they are not for this user. */
const ir = (pagina: Page, chave: string) => pagina.locator(`#menu [data-page="${chave}"]`).click({ force: true });
/**
 * `hasText` looks for a piece of text anywhere in the row and ignores case, so "Ferraz" finds a
 * longer title.
 */
const linha = (pagina: Page, texto: string) => pagina.locator('tbody tr', { hasText: texto });
/** What Ana may do from now on. */
const permitir = (permissoes: readonly string[]) =>
  escritorio.db
    .prepare('UPDATE vinculos SET permissoes = ? WHERE id = ?')
    .run(JSON.stringify(permissoes), escritorio.ana.vinculoId);

test('the dashboard opens with what the team has to do, and only for whom may see it', async () => {
  const oQueVem = (pagina: Page) => pagina.getByRole('list', { name: 'O que vem' }).getByRole('listitem');
  // A locator is looked up anew at each use: `atrasado` is whatever stands first at that moment,
  // not one fixed entry.
  const atrasado = oQueVem(helena).first();
  await atrasado.getByText('Reunir as notas fiscais do conserto').waitFor();
  expect(await atrasado.textContent()).toContain('venceu há 3 dias');
  // Pressing Enter puts the focus on the button, which then disappears with its entry; a focus
  // left on nothing would fail the next wait.
  await atrasado.getByRole('button', { name: 'Concluir' }).press('Enter');
  // The keyboard goes on at whatever has taken its place.
  await helena.waitForFunction(() => document.activeElement?.textContent === 'Recurso ordinário');
  await helena.locator('.linhas li').first().getByText('Reunir as notas fiscais do conserto').waitFor();
  const semCopia = 'sem cópia de segurança desde 28/12/2020';
  await helena.getByText(semCopia).waitFor();
  expect(await ana.getByText(semCopia).count()).toBe(0);
  const andamento = ana.getByRole('heading', { name: 'Andamento dos processos' });
  await andamento.waitFor();
  // `count()` does not wait. The heading awaited just before shows that Ana's dashboard has been
  // drawn, so zero is not merely a page still loading.
  expect(await oQueVem(ana).count()).toBe(0);
  await helena.mouse.move(5, 5);
  // However full the week is: what has no date may be due.
  for (let n = 0; n < 7; n++)
    criar(escritorio.db, escritorio.helena.token, 'prazos', { titulo: 'Memoriais', dados: { vencimento: dia(1) } });
  // Unlike the seven deadlines before it, this task has no `vencimento`, and it must still find a
  // place in the list.
  criar(escritorio.db, escritorio.helena.token, 'tarefas', { titulo: 'Conferir a intimação' });
  await oQueVem(helena).getByText('Conferir a intimação').waitFor();
  // Changes only the database row. Ana's window has to notice by itself, both when everything is
  // taken from her and when it is given back.
  permitir([]);
  await ana.getByText('Ainda não há nenhuma função liberada para você.').waitFor();
  permitir(PADRAO_COLABORADOR);
  await andamento.waitFor();
});

test('what a colleague enters appears beside what one is doing', async () => {
  await ir(ana, 'processos');
  await linha(ana, 'Inventário').waitFor();
  // The lawsuit is restricted, so Ana's list lacks it. The row awaited above proves that the list
  // had already arrived.
  expect(await linha(ana, 'Ferraz').count()).toBe(0);
  // Ana's search is typed before Helena adds anything. Further down, the field must still hold
  // "melo" and the focus although a row has come in.
  await ana.getByRole('searchbox').fill('melo');
  await ir(helena, 'processos');
  // A search that would hide what is new gives way.
  await helena.getByRole('searchbox').fill('nada disso');
  await helena.getByRole('button', { name: '+ Novo processo' }).click();
  await helena.getByRole('dialog').getByLabel('Título').fill('Despejo da loja Melo');
  await helena.getByRole('button', { name: 'Salvar' }).click();
  await linha(helena, 'Despejo').waitFor();
  await linha(ana, 'Despejo').waitFor();
  // Two rows match "melo": the new lawsuit and one that was there before. The search goes on
  // filtering what arrives.
  expect(await ana.locator('tbody tr').count()).toBe(2);
  expect(await ana.getByRole('searchbox').inputValue()).toBe('melo');
  expect(await ana.evaluate(() => document.activeElement?.getAttribute('type'))).toBe('search');

  // Of two things at once the feed tells her only one; she sees both, also when she has only just opened the page.
  await ana.reload();
  await linha(ana, 'Despejo').waitFor();
  // The lawsuit is written first and the publication right after it, so the newest entry is not
  // the one that concerns Ana's open list.
  criarRegistro(escritorio.db, escritorio.helena.token, 'processos', { titulo: 'Usucapião — Melo' });
  criar(escritorio.db, escritorio.helena.token, 'publicacoes', { titulo: 'Edital' });
  await linha(ana, 'Usucapião').waitFor();
});

test('a manager lets one colleague into a restricted lawsuit, and out of a page', async () => {
  await linha(helena, 'Ferraz').getByRole('button', { name: 'Acessos' }).click();
  // `:checked` inside the list picks the selected option, whose text is the level of access shown.
  const acesso = helena.getByLabel('Acesso de Ana Lemos');
  expect(await acesso.locator(':checked').textContent()).toBe('Não vê');
  // A key that passes over the list gives nothing away.
  await acesso.press('ArrowDown');
  await acesso.press('Escape');
  expect(await acesso.locator(':checked').textContent()).toBe('Não vê');
  const mudar = helena.getByRole('button', { name: 'Mudar acesso' });
  // The arrow only moves the choice. Enter brings up the question, and nothing is granted until
  // "Mudar acesso" is pressed.
  await acesso.press('ArrowDown');
  await acesso.press('Enter');
  await mudar.click();
  await helena.getByRole('link', { name: 'Voltar' }).click();
  await ir(ana, 'processos');
  await linha(ana, 'Ferraz').click();
  await ana.getByRole('paragraph').getByText('A mãe aceita a guarda compartilhada.').waitFor();
  // The manager's record is renamed here because `helena` is already the name of her page.
  const { db, helena: gerente } = escritorio;
  // Takes the id of the first lawsuit with "Ferraz" in its title; the defaults keep the
  // destructuring from throwing when the list is empty.
  const [{ id = '' } = {}] = registros(db, gerente.token, 'processos').filter(({ titulo }) => /Ferraz/.test(titulo));
  atualizarRegistro(db, gerente.token, 'processos', id, { descricao: 'Acordo assinado.' });
  await ana.getByRole('paragraph').getByText('Acordo assinado.').waitFor();
  // What she may do now is offered where she is.
  permitir([...PADRAO_COLABORADOR, 'agenda.editar']);
  await ana.getByRole('button', { name: '+ Prazo' }).waitFor();
  permitir(PADRAO_COLABORADOR);
  // `detached` waits until the button has left the page. The text checked next must survive that
  // change of permissions.
  await ana.getByRole('button', { name: '+ Prazo' }).waitFor({ state: 'detached' });
  await ana.getByRole('paragraph').getByText('Acordo assinado.').waitFor();
  await linha(helena, 'Ferraz').getByRole('button', { name: 'Acessos' }).click();
  // In the open list, nothing that was passed over is chosen: Enter asks at once.
  for (const tecla of ['Space', 'ArrowUp', 'Enter']) await acesso.press(tecla);
  // One step up from the level granted before is "Não vê" again, so this confirmation shuts Ana
  // out while she has the lawsuit open.
  await mudar.click();
  await ana.getByText('O que estava aberto não existe mais, ou você não tem mais acesso.').waitFor();
  expect(await ana.locator('main').textContent()).not.toContain('Ferraz');

  // Ana opens the clients while she still may, and a row is awaited, so that there is something to
  // disappear from her screen.
  await ir(ana, 'clientes');
  await ana.locator('tbody tr').first().waitFor();
  await ir(helena, 'colaboradores');
  await linha(helena, 'Ana Lemos').getByRole('button', { name: 'Editar permissões' }).click();
  await helena.getByLabel('Ver clientes').uncheck();
  await helena.getByRole('button', { name: 'Salvar' }).click();
  // The row shows the new number of permissions once the change is saved; only then is Ana's
  // window examined.
  await linha(helena, 'Ana Lemos').getByText('2 de 12').waitFor();
  // What she was looking at leaves her screen without a click of hers.
  await ana.getByRole('heading', { name: 'Sem acesso' }).waitFor();
  expect(await ana.locator('tbody tr').count()).toBe(0);
  // The entry stays in the menu and is only marked as disabled, which is why `ir` has to force its
  // clicks.
  expect(await ana.locator('#menu [aria-disabled]', { hasText: 'Clientes' }).count()).toBe(1);
});

test('what was typed on a page that is taken away can still be read once it is back', async () => {
  // `permitir` replaces the whole list, so the usual rights are repeated here; with the one new
  // right alone she would lose the others. It also undoes the change of the previous test.
  const comPesquisas = [...PADRAO_COLABORADOR, 'pesquisas.utilizar'];
  permitir(comPesquisas);
  const campo = ana.getByLabel('O que pesquisar');
  // Waits for the entry to be unlocked. `ir` would not do here, because its forced click could
  // land before the new permission has reached the page.
  await ana.locator('#menu [data-page="pesquisas"]:not([aria-disabled])').click();
  await campo.fill('Padaria Santa Rita');
  permitir(PADRAO_COLABORADOR);
  await ana.getByRole('heading', { name: 'Sem acesso' }).waitFor();
  permitir(comPesquisas);
  await campo.waitFor();
  // The typed text is looked for as readable text with the name of its field before it, not as the
  // field's value.
  await ana.getByText('O que pesquisar: Padaria Santa Rita').waitFor();
});

test('on other pages, news waits beside the page until somebody wants to see it', async () => {
  permitir([...PADRAO_COLABORADOR, 'documentos.editar']);
  await ana.locator('#menu [data-page="gerador"]:not([aria-disabled])').click();
  const modelo = ana.getByLabel('Modelo do documento');
  await modelo.fill('Declaro que');
  criar(escritorio.db, escritorio.helena.token, 'publicacoes', { titulo: 'Edital de leilão' });
  // `exact` matters since a name otherwise matches as part of a longer one. Each answer belongs to
  // the question raised by leaving a page with text in it.
  const responder = (resposta: string) =>
    ana.getByRole('alertdialog').getByRole('button', { name: resposta, exact: true }).click();
  await ana.getByRole('button', { name: 'Abra o Painel Geral para conferir.' }).click();
  // Refusing keeps both the page and "Declaro que"; only the second round, with "Descartar", leads
  // to the panel where the publication is listed.
  await responder('Cancelar');
  expect(await modelo.inputValue()).toBe('Declaro que');
  await ana.getByRole('button', { name: 'Abra o Painel Geral para conferir.' }).click();
  await responder('Descartar');
  await ana.locator('li', { hasText: 'Edital de leilão' }).waitFor();
});

test('a member of two offices signs in again to the one whose page is open', async () => {
  const { db, beto } = escritorio;
  const outro = novoEscritorio(db, 'Reis Advocacia');
  // The same e-mail address joins the second office, so one account now belongs to both.
  incluirGerente(db, outro, beto.email);
  const { pagina } = await escritorio.entrar('beto');
  await pagina.evaluate((id) => vestorin.operacionalAlternar(id), outro);
  await pagina.reload();
  await pagina.getByRole('heading', { name: 'O escritório está pronto para começar' }).waitFor();

  // Ends all of Beto's sessions behind the back of his open page.
  db.prepare('DELETE FROM sessoes WHERE usuario_id = ?').run(beto.id);
  // Only focused, not clicked: the session check that follows must leave the focus alone.
  await pagina.getByRole('button', { name: 'Entrar de novo' }).focus();
  // That it has ended is found out again and again, and the keyboard stays where it is.
  await pagina.evaluate("import('/server-mode/conexao.js').then(({ conferirSessao }) => conferirSessao())");
  // Enter goes to whatever has the focus, so the password field appears only if the button kept
  // it.
  await pagina.keyboard.press('Enter');
  await pagina.getByLabel(/^Senha de beto/).fill(SENHA);
  await pagina.getByRole('button', { name: 'Entrar', exact: true }).click();
  await pagina.getByRole('dialog').waitFor({ state: 'detached' });
  // The session is new, yet the office must be the second one, which was open when the old session
  // ended.
  expect(await pagina.evaluate(() => vestorin.operacionalStatus())).toMatchObject({
    escritorio: { nome: 'Reis Advocacia' },
  });
});

test('a server that goes away and a session that ends take nothing that was typed', async () => {
  await ir(helena, 'clientes');
  await linha(helena, 'José Ramos').getByRole('button', { name: 'Editar' }).click();
  const telefone = helena.getByLabel('Telefone');
  await telefone.waitFor();
  // A colleague adds to the same client.
  const { token } = escritorio.helena;
  const ramos = registros(escritorio.db, token, 'clientes').find(({ titulo }) => titulo === 'José Ramos')!;
  // The existing data is spread first, so that this change adds an e-mail address and keeps the
  // client's other fields.
  const dados = { ...ramos.dados, email: 'ramos@correio.com.br' };
  atualizarRegistro(escritorio.db, token, 'clientes', ramos.id, { titulo: ramos.titulo, dados });
  // Helena's form was opened before the e-mail address was added, so she is typing into an older
  // state of the client.
  await telefone.fill('(13) 3232-1010');
  // `semServidor` stops the server, runs this function to its end, and starts a server again on
  // the same port with the same file.
  await escritorio.semServidor(async () => {
    await helena
      .getByText(/^O servidor do escritório não responde desde \d\d:\d\d\. O painel volta sozinho\.$/)
      .waitFor();
    // Ana changes pages while nothing answers. The row awaited after the restart shows that her
    // page completes itself without another click.
    await ir(ana, 'documentos');
    await ana.getByText('O que falta nesta página aparece assim que o servidor voltar.').waitFor();
    // Uses a connection of its own to the file while the server is stopped, and closes it before
    // the server starts again.
    const db = abrirBanco(escritorio.arquivo);
    db.prepare('DELETE FROM sessoes WHERE usuario_id = ?').run(escritorio.helena.id);
    db.close();
  });
  await linha(ana, 'Laudo da oficina').waitFor();
  // This first attempt is refused, since Helena's session was deleted while the server was down.
  // After she signs in, the same form is saved without being filled in again.
  await helena.getByRole('button', { name: 'Salvar' }).click();
  // The refusal itself leads back in.
  await helena.getByRole('alert').getByRole('button', { name: 'Entrar de novo' }).click();
  await helena.getByLabel(/^Senha de helena/).fill(SENHA);
  await helena.getByRole('button', { name: 'Entrar', exact: true }).click();
  await helena.getByRole('button', { name: 'Salvar' }).click();
  // The row is found by the colleague's e-mail address and then shows Helena's telephone number:
  // saving the older form has overwritten neither.
  await linha(helena, 'ramos@correio.com.br').click();
  await helena.getByText('(13) 3232-1010').waitFor();
});
