/*
 * Drives one browser page of an office while the tests write into its database from beside, as a
 * colleague would. The usual course is to aim at a button with apontar, enter something that would
 * shift the list, wait for the line that tells of news, press blindly and then ask the database
 * what was ended. The page reaches the server through a network that can be slowed down. Page,
 * database and network are shared by all tests, so each test has to undo what it changes in the
 * page's clock or handlers.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { criar as criarLead } from '../src/central-servidor/captacao/captacao.js';
import { criar } from '../src/central-servidor/itens/itens.js';
import { definir } from '../src/central-servidor/processos/fases.js';
import { criar as criarProvidencia } from '../src/central-servidor/processos/providencias.js';
import { atualizarRegistro, criarRegistro } from '../src/central-servidor/registros/registros.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';
import { redeRuim } from './rede-ruim.js';

/** A press does what was meant, whatever a colleague does beside and however long the server takes. */

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
let rede: Awaited<ReturnType<typeof redeRuim>>;
let pagina: Page;
// The order matters: the network needs the office's port, and the page needs the network's.
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
  rede = await redeRuim(escritorio.porta);
  ({ pagina } = await escritorio.entrar('helena', undefined, rede.porta));
});
afterAll(async () => {
  await escritorio.encerrar();
  rede.fechar();
});
beforeEach(() => {
  // Empties this one table. Lawsuits and clients that a test enters stay for the later ones, so
  // each test gives them names of their own.
  escritorio.db.exec('DELETE FROM itens_modulares');
  rede.atrasar(0);
});

/** What colleagues enter, each on a day of its own. */
const prazo = (titulo: string, vencimento: string, processoId = '') =>
  criar(escritorio.db, escritorio.helena.token, 'prazos', { titulo, dados: { vencimento, processoId } });
/**
 * Asks the database, not the page. Sorted by title, not by time: 'APELAÇÃO' comes before 'Juntar
 * recibo' even if it was ended later.
 */
const concluidos = () =>
  escritorio.db
    .prepare("SELECT titulo FROM itens_modulares WHERE situacao = 'concluído' ORDER BY titulo")
    .pluck()
    .all();
/**
 * hasText matches any part of the row's text and ignores case, so no title in a test should
 * contain another. The locator searches anew at each use and follows the row through redraws.
 */
const linha = (titulo: string) => pagina.locator('#conteudo li[data-id]', { hasText: titulo });
const concluir = (titulo: string) => linha(titulo).getByRole('button', { name: 'Concluir' });
const novidades = () => pagina.getByText('Há novidades');
const abrir = async (nome: string) => {
  await pagina.locator('#menu').getByRole('button', { name: nome }).click();
  // Whoever calls abrir must have entered 'Juntar recibo' before, or this waits until it times
  // out.
  await linha('Juntar recibo').waitFor();
};
/** Where a row takes no press yet, a test would scroll the page to reach it. */
const apontar = async (onde: Locator) => {
  // A row that is still sliding would leave the pointer behind on another one.
  await pagina.waitForFunction(() => !document.getAnimations().length);
  await onde.hover();
};
const sair = () => pagina.mouse.move(5, 5);
/** Stops the page's clock so much later. */
const pararRelogio = (ms: number) =>
  pagina.evaluate((depois) => {
    // Counted from what the clock shows now, even if it is stopped already: 300 s and then 60 s
    // leave it at 360 s. Date and timers run on.
    const agora = performance.now() + depois;
    Object.assign(performance, { now: () => agora });
  }, ms);
/**
 * The stopped clock is a property of the object itself. With that gone, the built-in method of the
 * prototype shows again.
 */
const seguirRelogio = () => pagina.evaluate(() => void Reflect.deleteProperty(performance, 'now'));

/** Presses where the pointer is, without looking. */
async function pressionar(): Promise<void> {
  // Unlike click, this neither looks for a button nor waits or scrolls. It hits whatever lies
  // under the pointer at this moment, which is what the tests are about.
  await pagina.mouse.down();
  await pagina.mouse.up();
}
/** The same with a finger, at the middle of a button. */
async function criarToque(botao: Locator): Promise<() => Promise<void>> {
  // Measured once. Later touches land on the same spot, whatever row has moved there since.
  const { x, y, width, height } = (await botao.boundingBox())!;
  const janela = await pagina.context().newCDPSession(pagina);
  const tocar = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    janela.send('Input.dispatchTouchEvent', { type, touchPoints });
  return async () => {
    await tocar('touchStart', { x: x + width / 2, y: y + height / 2 });
    // The end of a touch is sent without points, as the finger is no longer there.
    await tocar('touchEnd');
  };
}

test.each(['Prazos e tarefas', 'Painel geral'])('%s: nothing moves under the pointer', async (nome) => {
  prazo('Juntar recibo', '2090-03-10');
  await abrir(nome);
  await apontar(concluir('Juntar recibo'));
  // Due on 1 March against 10 March, so it belongs above the row aimed at and would push it away.
  prazo('APELAÇÃO', '2090-03-01');
  await novidades().waitFor();
  await pressionar();
  // The press has to travel to the server first, so the database is asked until it agrees.
  await expect.poll(concluidos).toEqual(['Juntar recibo']);
  // Known to the page, but held back while the pointer is at the button. Leaving the list lets it
  // in.
  expect(await linha('APELAÇÃO').count()).toBe(0);
  await sair();
  await linha('APELAÇÃO').waitFor();
  await linha('Juntar recibo').waitFor({ state: 'detached' });
  await novidades().waitFor({ state: 'detached' });
  // One press ended it, another brings it back.
  await pagina.getByText('Concluído: Juntar recibo').waitFor();
  await pagina.getByRole('button', { name: 'Desfazer' }).click();
  await linha('Juntar recibo').waitFor();
  // The row is open again in the database as well, not just drawn.
  expect(concluidos()).toEqual([]);
});

test('a pointer that lies still hides no hearing, unless a press of its button would end another deadline', async () => {
  prazo('Juntar recibo', '2090-03-10');
  await abrir('Painel geral');
  // The word 'Prazo' lies in the row but outside its button, so a press there would end nothing.
  await apontar(linha('Juntar recibo').getByText('Prazo'));
  prazo('AUDIÊNCIA', '2090-03-01');
  await novidades().waitFor();
  // After 150 s of rest, news is drawn under a pointer that isn't at a button.
  await pararRelogio(150_000);
  await linha('AUDIÊNCIA').waitFor();
  await apontar(concluir('Juntar recibo'));
  prazo('APELAÇÃO', '2090-03-02');
  await novidades().waitFor();
  expect(await linha('APELAÇÃO').count()).toBe(0);
  // The clock isn't touched between the last check and the next: moving off the button is enough
  // to let the news in.
  await apontar(linha('Juntar recibo').getByText('Prazo'));
  await linha('APELAÇÃO').waitFor();
  // Nobody aims for so long, not even at a button.
  await apontar(concluir('Juntar recibo'));
  prazo('Réplica', '2090-03-03');
  await novidades().waitFor();
  // 300 s are enough even at a button.
  await pararRelogio(300_000);
  await linha('Réplica').waitFor();
  await seguirRelogio();
  await sair();
});

test('who goes back with his mouse over the list finds there what he has changed', async () => {
  prazo('Juntar recibo', '2090-03-10');
  await abrir('Prazos e tarefas');
  await linha('Juntar recibo').getByRole('link').click();
  await pagina.getByRole('button', { name: 'Editar' }).click();
  await pagina.getByRole('dialog').getByLabel('Prazo', { exact: true }).fill('2090-01-04');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await pagina.getByRole('dialog').waitFor({ state: 'detached' });
  await pagina.evaluate(() => {
    // Stops the clock at the moment of going back. The event's time stamp and performance.now
    // count from the same origin, so what a slow machine spends afterwards doesn't age the page.
    window.onpopstate = ({ timeStamp }) => Object.assign(performance, { now: () => timeStamp });
  });
  await rede.semLeituras(async () => {
    await pagina.goBack();
    await apontar(linha('Juntar recibo').getByText('Prazo'));
  });
  // A hand that moves may be on its way to a button. On a busy machine, the change alone is there before it.
  prazo('APELAÇÃO', '2090-03-01');
  await novidades().waitFor();
  // The page now believes that it came back 4.9 s ago, however long the steps in between really
  // took.
  await pararRelogio(4900);
  await linha('Juntar recibo').getByText('04/01/2090').waitFor();
  await pagina.evaluate(() => {
    // The document lives on through the next tests, and a handler left here would stop their clock
    // at each step back.
    window.onpopstate = null;
  });
  await seguirRelogio();
  await sair();
});

test('nor does the line that tells of news come between a pointer and its row', async () => {
  // Twenty deadlines, from 10 to 29 March. The one after them is there because abrir waits for it.
  for (let dia = 10; dia < 30; dia++) prazo(`Prazo ${dia}`, `2090-03-${dia}`);
  prazo('Juntar recibo', '2090-03-10');
  await abrir('Prazos e tarefas');
  // Leaves the button 4 pixels below the upper edge of the window: one that stands at 700 is
  // scrolled by 696. A line put in at the top could come to lie over it or push it down.
  await concluir('Prazo 20').evaluate((botao) => scrollBy(0, botao.getBoundingClientRect().top - 4));
  await apontar(concluir('Prazo 20'));
  prazo('APELAÇÃO', '2090-03-01');
  // A fixed wait, because the test doesn't depend on the line showing up; it gives it time to do
  // harm.
  await pagina.waitForTimeout(1500);
  await pressionar();
  await expect.poll(concluidos).toEqual(['Prazo 20']);
});

test('the dashboard comes whole, also to whoever points at a list meanwhile', async () => {
  prazo('Juntar recibo', '2090-03-10');
  await abrir('Painel geral');
  await apontar(linha('Juntar recibo'));
  // Slows the answers so that the pointer is on the list before the rest of the dashboard has
  // arrived.
  rede.atrasar(300);
  await pagina.reload();
  await apontar(linha('Juntar recibo'));
  await pagina.getByText('As consultas automáticas estão desligadas').waitFor();
});

test.each(['pointer', 'finger'])('a second press of a %s, for a slow server, ends nothing else', async (com) => {
  prazo('Juntar recibo', '2090-03-10');
  prazo('APELAÇÃO', '2090-03-11');
  await abrir('Prazos e tarefas');
  // The answer is held up for longer than the 700 ms between two presses, so the second comes
  // before the first is answered and later ones come after it.
  rede.atrasar(800);
  await apontar(concluir('Juntar recibo'));
  // The finger's spot is fixed before the first press and isn't looked up again.
  const denovo = com === 'finger' ? await criarToque(concluir('Juntar recibo')) : pressionar;
  // However late the next touch comes, for the page the last one was 0.7 s ago.
  await pagina.evaluate(() => {
    // The clock stands still at this value until the next press sets it anew.
    window.onpointerdown = ({ timeStamp }) => Object.assign(performance, { now: () => timeStamp + 700 });
  });
  for (let vez = 0; vez < 5; vez++) {
    await denovo();
    await pagina.waitForTimeout(700);
  }
  await pagina.evaluate(() => {
    window.onpointerdown = null;
    Reflect.deleteProperty(performance, 'now');
  });
  // Five presses on one spot ended one deadline, although 'APELAÇÃO' is next in the list.
  expect(concluidos()).toEqual(['Juntar recibo']);
  await sair();
  await linha('Juntar recibo').waitFor({ state: 'detached' });
  // The rest is for that spot alone: once the pointer has left, the other row can be ended as
  // usual.
  await concluir('APELAÇÃO').click();
  await expect.poll(concluidos).toEqual(['APELAÇÃO', 'Juntar recibo']);
});

test('the keyboard ends the deadline at which it stands, and goes on at the title of the next', async () => {
  const { db, helena } = escritorio;
  const processo = criarRegistro(db, helena.token, 'processos', { titulo: 'Guarda de Sofia' });
  prazo('APELAÇÃO', '2090-03-01', processo.id);
  prazo('Réplica', '2090-03-05', processo.id);
  prazo('Juntar recibo', '2090-03-10', processo.id);
  prazo('Memoriais', '2090-03-12', processo.id);
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  await pagina.getByRole('link', { name: 'Guarda de Sofia' }).click();
  // Last by date, so the whole list is there when it shows.
  await linha('Memoriais').waitFor();
  // Takes the mouse out of play; from here on the focus alone holds the news back.
  await sair();
  await linha('Juntar recibo').getByRole('link').focus();
  // Leads from the title's link to the button of the same row, where Enter will press it.
  await pagina.keyboard.press('Tab');
  atualizarRegistro(db, helena.token, 'processos', processo.id, { titulo: 'Guarda de Sofia Prado' });
  await novidades().waitFor();
  await pagina.keyboard.press('Enter');
  await linha('Juntar recibo').waitFor({ state: 'detached' });
  expect(concluidos()).toEqual(['Juntar recibo']);
  await pagina.getByRole('heading', { name: 'Guarda de Sofia Prado' }).waitFor();
  // The deadline after 10 March is that of 12 March. The whole text of the focused element must be
  // the title, so a focused row or button wouldn't do.
  await pagina.waitForFunction(() => document.activeElement?.textContent === 'Memoriais');
});

test('what its user asks for comes at once; a focus that the mouse left behind holds nothing back', async () => {
  prazo('Juntar recibo', '2090-03-10');
  await abrir('Prazos e tarefas');
  // Focus stays on the button while the mouse enters the row and leaves it. From then on this
  // focus no longer counts as someone aiming.
  await concluir('Juntar recibo').focus();
  await apontar(linha('Juntar recibo'));
  await sair();
  prazo('APELAÇÃO', '2090-03-01');
  await linha('APELAÇÃO').waitFor();

  await pagina.getByRole('button', { name: '+ Novo prazo' }).click();
  await pagina.getByRole('dialog').getByLabel('Título').fill('Memoriais');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await apontar(linha('Memoriais'));
  // What changes nothing here is no news, nor is what one has entered oneself.
  criarRegistro(escritorio.db, escritorio.helena.token, 'processos', { titulo: 'Inventário' });
  // That nothing appears can't be waited for, so this gives the page time to make the mistake.
  await pagina.waitForTimeout(1500);
  expect(await novidades().count()).toBe(0);
  prazo('Réplica', '2090-03-02');
  await novidades().waitFor();
  // Asking for the news draws it even though the pointer still lies on the list.
  await pagina.getByRole('button', { name: 'Mostrar', exact: true }).click();
  await linha('Réplica').waitFor();

  await pagina.getByPlaceholder('Pesquisar…').focus();
  await apontar(linha('Juntar recibo'));
  // A search is the user's own wish too: it removes the row under his pointer at once.
  await pagina.keyboard.type('apel');
  await linha('Juntar recibo').waitFor({ state: 'detached' });
  // The next tests use the same page and would find their rows filtered out.
  await pagina.getByPlaceholder('Pesquisar…').fill('');
});

test('a colleague’s deadline comes although its first reading failed', async () => {
  const { db } = escritorio;
  prazo('Juntar recibo', '2090-03-10');
  await abrir('Prazos e tarefas');
  await sair();
  prazo('CONTESTAÇÃO', '2090-03-01');
  // The failing readings are expected to complain, and their messages would clutter the output.
  const queixa = vi.spyOn(console, 'error').mockReturnValue();
  // Statements on the table fail while it bears another name. No await stands between the entry
  // and this line, so nothing else in this process gets to read the entry first.
  db.exec('ALTER TABLE itens_modulares RENAME TO fora');
  await pagina.waitForTimeout(1500);
  // Nothing new is entered after this. The row can come only if the page reads again of its own
  // accord.
  db.exec('ALTER TABLE fora RENAME TO itens_modulares');
  queixa.mockRestore();
  await linha('CONTESTAÇÃO').waitFor();
});

test('a lawsuit’s steps: one spot pressed twice begins one of them, and colleagues’ news comes after that', async () => {
  const { db, helena } = escritorio;
  const processo = criarRegistro(db, helena.token, 'processos', { titulo: 'Despejo' });
  criarProvidencia(db, helena.token, processo.id, { titulo: 'Ouvir testemunha', prazo: '2090-03-10' });
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  await pagina.getByRole('link', { name: 'Despejo' }).click();
  await pagina.getByRole('button', { name: 'Providências' }).click();
  const etapa = (titulo: string) => pagina.getByRole('row', { name: titulo }).locator('.selo').textContent();
  await apontar(pagina.getByRole('button', { name: 'Começar' }));
  await pressionar();
  // Due earlier than the step just begun, so its row and its 'Começar' would take the place under
  // the pointer.
  criarProvidencia(db, helena.token, processo.id, { titulo: 'Recolher custas', prazo: '2090-03-01' });
  await novidades().waitFor();
  // Answered, but not yet drawn anew: it still rests.
  expect(await pagina.locator('tr[inert]').count()).toBe(1);
  // Falls on the inert row and does nothing. Otherwise it could begin the second step.
  await pressionar();
  await sair();
  await pagina.getByRole('row', { name: 'Recolher custas' }).waitFor();
  expect(await etapa('Ouvir testemunha')).toBe('Em andamento');
  expect(await etapa('Recolher custas')).toBe('Aberto');

  // What was entered by mistake goes, also under a pointer.
  const excluir = (titulo: string) =>
    pagina.getByRole('row', { name: titulo }).getByRole('button', { name: 'Excluir' });
  // The row's button and the one that confirms have the same name; the dialog tells them apart.
  const sim = pagina.getByRole('alertdialog').getByRole('button', { name: 'Excluir' });
  await pagina.getByLabel('O que fazer').fill('Engano');
  await pagina.getByRole('button', { name: 'Adicionar' }).click();
  await excluir('Engano').waitFor();
  rede.atrasar(700);
  await excluir('Engano').click();
  await sim.click();
  await excluir('Recolher custas').hover();
  // Leaves time for the slowed deletion to be answered while the pointer rests on another row's
  // button.
  await pagina.waitForTimeout(2500);
  await sair();
  await excluir('Engano').waitFor({ state: 'detached' });
  rede.atrasar(0);

  // Whoever deletes by keyboard goes on at the next row.
  await excluir('Recolher custas').press('Enter');
  await sim.press('Enter');
  await excluir('Recolher custas').waitFor({ state: 'detached' });
  // The focused element may hold more than the title, so the beginning of its text is compared.
  await pagina.waitForFunction(() => document.activeElement?.textContent?.startsWith('Ouvir testemunha'));

  // Back, pressed while another page still loads, leads here.
  rede.atrasar(300);
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  // The answers for 'Processos' are still under way. When they come, they mustn't be drawn over
  // the lawsuit.
  await pagina.goBack();
  await pagina.getByRole('row', { name: 'Ouvir testemunha' }).waitFor();
  await pagina.getByRole('heading', { name: 'Despejo' }).waitFor();
});

test('the person who becomes a client is the one whose button was pressed', async () => {
  const { db, helena } = escritorio;
  criarLead(db, helena.token, { nome: 'Carla Dias' });
  await pagina.locator('#menu').getByRole('button', { name: 'Captação' }).click();
  await apontar(linha('Carla Dias').getByRole('button', { name: 'Cadastrar como cliente' }));
  criarLead(db, helena.token, { nome: 'Caio Lemos' });
  await novidades().waitFor();
  await pressionar();
  await sair();
  await pagina.getByRole('list', { name: 'Virou cliente' }).getByText('Carla Dias').waitFor();
  // A second button of this kind has come into the list, but the press didn't reach it.
  expect(await linha('Caio Lemos').getByRole('button', { name: 'Cadastrar como cliente' }).count()).toBe(1);
  // A list of choices that was only looked at holds nothing back.
  await linha('Caio Lemos').getByRole('combobox').click();
  await pagina.keyboard.press('Escape');
  await sair();
  criarLead(db, helena.token, { nome: 'Davi Rocha' });
  await linha('Davi Rocha').waitFor();
  // A stage alone makes nobody a client.
  await linha('Davi Rocha').getByRole('combobox').selectOption('Virou cliente');
  // The choice moved him into the stage, yet the button is still offered; it goes away once it has
  // been pressed.
  await linha('Davi Rocha').getByText('Cadastrar cliente').click();
  await sair();
  await linha('Davi Rocha').getByText('Cadastrar cliente').waitFor({ state: 'detached' });

  // Whom one enters oneself comes at once, also under the pointer: a press that was on its way to another hits nobody,
  // and whoever then presses what he sees is heard.
  await pagina.getByRole('button', { name: '+ Novo possível cliente' }).click();
  await pagina.getByRole('dialog').getByLabel('Nome').fill('Beatriz Prado');
  await rede.semLeituras(async () => {
    await pagina.getByRole('button', { name: 'Salvar' }).click();
    await pagina.getByRole('dialog').waitFor({ state: 'detached' });
    await apontar(linha('Caio Lemos').getByRole('button', { name: 'Cadastrar como cliente' }));
    await pagina.evaluate(() => {
      // Covers the built-in method for list rows and pauses each animation as it starts. The new
      // row thus stays on its way for as long as the test needs, whatever the machine's speed.
      HTMLLIElement.prototype.animate = function (...como) {
        const animacao = Element.prototype.animate.apply(this, como);
        animacao.pause();
        return animacao;
      };
    });
  });
  await linha('Beatriz Prado').waitFor();
  // Pressed while the rows are held in mid-movement. No row may rest as a result, since that would
  // mean that the press was taken for someone.
  await pressionar();
  expect(await pagina.locator('li[inert]').count()).toBe(0);
  await pagina.evaluate(() => {
    // Without the cover, rows find Element's own animate again. Those already paused would never
    // end by themselves and have to be finished.
    Reflect.deleteProperty(HTMLLIElement.prototype, 'animate');
    for (const animacao of document.getAnimations()) animacao.finish();
  });
  // She now lies where the button of 'Caio Lemos' was aimed at, so the next press is hers.
  await pagina.locator('li:hover', { hasText: 'Beatriz Prado' }).waitFor();
  await pressionar();
  await sair();
  await pagina.getByRole('list', { name: 'Virou cliente' }).getByText('Beatriz Prado').waitFor();
});

test('the way back leads the keyboard to the row that it came from', async () => {
  const { db, helena } = escritorio;
  criarRegistro(db, helena.token, 'clientes', { titulo: 'Marta Oliveira' });
  await pagina.locator('#menu').getByRole('button', { name: 'Clientes' }).click();
  await pagina.getByRole('row', { name: 'Marta Oliveira' }).getByRole('button', { name: 'Arquivos' }).press('Enter');
  await pagina.getByText('Nenhum arquivo.').waitFor();
  criarRegistro(db, helena.token, 'clientes', { titulo: 'Rita Souza' });
  // Asks that the name be in the document, not that it be visible, as another page is in front.
  await pagina.getByText('Rita Souza').waitFor({ state: 'attached' });
  await pagina.goBack();
  // Focus has to be somewhere in the row that was left, although another client has been added
  // meanwhile.
  await pagina.waitForFunction(() => document.activeElement?.closest('tr')?.textContent?.includes('Marta'));
});

test('what a page was still reading is no news to whoever points at its list', async () => {
  const { db, helena } = escritorio;
  const processo = criarRegistro(db, helena.token, 'processos', { titulo: 'Inventário de Antônio Melo' });
  definir(db, helena.token, processo.id, { fase: 'Instrução' });
  await pagina.locator('#menu').getByRole('button', { name: 'Clientes' }).click();
  await pagina.getByRole('heading', { name: 'Clientes do escritório' }).waitFor();
  rede.atrasar(800);
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  // The row is there before the count by phase, which comes from a slower answer and is waited for
  // next.
  await apontar(pagina.getByRole('row', { name: 'Inventário de Antônio Melo' }));
  await pagina.getByText('Instrução: 1').waitFor();
  expect(await novidades().count()).toBe(0);
  await sair();
});

test('a form that comes late doesn’t open over another page', async () => {
  prazo('Juntar recibo', '2090-03-10');
  await abrir('Prazos e tarefas');
  await rede.semLeituras(async () => {
    await pagina.getByRole('button', { name: '+ Novo prazo' }).click();
    // Leaves for another page while the form is still waiting for what it reads.
    await pagina.locator('#menu').getByRole('button', { name: 'Configurações' }).click();
  });
  await pagina.waitForTimeout(1000);
  expect(await pagina.getByRole('dialog').count()).toBe(0);
});

test('whoever is back from a long call and presses at once ends no deadline that he hasn’t seen', async () => {
  prazo('Juntar recibo', '2090-03-10');
  await abrir('Prazos e tarefas');
  await apontar(concluir('Juntar recibo'));
  prazo('APELAÇÃO', '2090-03-02');
  await novidades().waitFor();
  await pararRelogio(300_000);
  await linha('APELAÇÃO').waitFor();
  // Adds to the clock that is already stopped, so a minute has passed since the list was redrawn.
  await pararRelogio(60_000);
  await pressionar();
  // The first press ended nothing. The row that it would have hit is now under the pointer and
  // seen, so the second press counts.
  await pagina.locator('li:hover', { hasText: 'APELAÇÃO' }).waitFor();
  expect(concluidos()).toEqual([]);
  await pressionar();
  await expect.poll(concluidos).toEqual(['APELAÇÃO']);

  // Nobody leaves a finger there: its first touch counts.
  await seguirRelogio();
  // A touch on the heading changes nothing, but makes a finger the last thing that the page felt.
  await (await criarToque(pagina.locator('#tituloPagina')))();
  await pararRelogio(300_000);
  prazo('Réplica', '2090-03-01');
  await linha('Réplica').waitFor();
  // criarToque measures the button right away and would keep a place that the row is only passing
  // through.
  await pagina.waitForFunction(() => !document.getAnimations().length);
  await (await criarToque(concluir('Réplica')))();
  await expect.poll(concluidos).toEqual(['APELAÇÃO', 'Réplica']);
  await seguirRelogio();
});

test('a new day is drawn without the server, and under a pointer', async () => {
  prazo('Juntar recibo', '2090-02-13');
  // Has to come before the page is loaded, so that it sets its timers by this clock. The clock
  // stays in the page, which is why a test added after this one would run in 2090.
  await pagina.clock.install({ time: new Date('2090-02-12T23:30:00') });
  await pagina.goto('https://vestorin.invalid/painel.html?modulo=prazos');
  await linha('Juntar recibo').getByText('amanhã').waitFor();
  await apontar(linha('Juntar recibo'));
  await escritorio.semServidor(async () => {
    // From 23:30 to 00:30, firing the timers that fall due on the way. The deadline of the 13th
    // turns from tomorrow into today.
    await pagina.clock.runFor('01:00:00');
    await linha('Juntar recibo').getByText('hoje').waitFor();
    await pagina.getByRole('heading', { name: '1 para hoje' }).waitFor();
  });
});
