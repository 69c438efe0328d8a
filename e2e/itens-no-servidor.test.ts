/*
 * Follows deadlines, appointments, publications and drafts of an office that runs on a server, as
 * signed-in people see them in the browser. A test usually puts its records into the database with
 * a person's token, signs in and then works on the page; some also change the database midway, as
 * a colleague would. One office is started before the first test and shared by all, so what one
 * test leaves behind is still there for the next. Rows are therefore looked for by titles that
 * belong to their test.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { atualizar, criar, detalhe, importarLegado } from '../src/central-servidor/itens/itens.js';
import { importarLegado as importarRegistros } from '../src/central-servidor/registros/legado.js';
import { criarRegistro } from '../src/central-servidor/registros/registros.js';
import { hoje } from '../src/shared/datas.js';
import { ENCERRADOS_NA_LISTA } from '../src/shared/server/itens-modulares.js';
import { moverMes } from '../src/shared/store/agenda.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

/**
 * Filled in by beforeAll, so it may be read inside tests and hooks but not while the file is being
 * loaded.
 */
let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
// The arrow function matters: it reads the variable at the end, whereas at this moment no office
// exists yet.
afterAll(() => escritorio.encerrar());

/** A row of a list by date. */
const linha = (pagina: Page, titulo: string) => pagina.getByRole('listitem').filter({ hasText: titulo });

test('deadlines stand by their date, from their entry to their end', async () => {
  const { db, helena } = escritorio;
  // Only x1 is imported as a lawsuit. The first deadline below can be tied to it, while the second
  // names x2, which does not exist, and has just the lawsuit's name to show.
  importarRegistros(db, helena.token, { clientes: [], processos: [{ id: 'x1', cliente: 'Bar da Lua' }] });
  const descricao = 'Importação para conferência';
  importarLegado(db, helena.token, {
    prazos: [
      {
        idOrigem: 'p1',
        titulo: 'Réplica antiga',
        descricao,
        dados: { processoId: 'x1', hora: '17:00', prioridade: 'Alta' },
      },
      { idOrigem: 'p2', titulo: 'Ouvir a avó', descricao, dados: { processoId: 'x2', processo: 'Guarda de Sofia' } },
    ],
  });
  // As people wrote dates before there were fields for them.
  criar(db, helena.token, 'prazos', { titulo: 'Recurso ordinário', dados: { vencimento: '30/12/2020' } });
  const { pagina } = await escritorio.entrar('helena');
  await linha(pagina, 'Recurso ordinário').getByText('venceu há').waitFor();
  await pagina.locator('#menu').getByRole('button', { name: 'Prazos e tarefas' }).click();
  // The two imported deadlines carry no date and so cannot be late; the one from 2020 is the only
  // one counted.
  await pagina.getByRole('heading', { name: '1 atrasado' }).waitFor();

  await pagina.getByRole('button', { name: '+ Novo prazo' }).click();
  await pagina.getByRole('dialog').waitFor();
  // Typed without clicking a field first, so the text arrives only if the dialog has put the focus
  // on its title.
  await pagina.keyboard.type('Contestação da Padaria Sol');
  // In a form's last line the names open upwards, where nothing cuts them off.
  await pagina.getByRole('dialog').getByLabel('Responsável').click();
  // Runs in the page and compares lower edges: a list that ends below the form's body would be cut
  // off there.
  const cortados = (caixa: Element) =>
    caixa.getBoundingClientRect().bottom > caixa.closest('.corpo')!.getBoundingClientRect().bottom;
  expect(await pagina.getByRole('listbox', { name: 'Sugestões' }).evaluate(cortados)).toBe(false);
  await pagina.getByLabel('Prazo', { exact: true }).fill('2090-02-12');
  await pagina.keyboard.press('Enter');
  const nova = linha(pagina, 'Contestação da Padaria Sol');
  await nova.getByText('12/02/2090').waitFor();

  const { id } = db.prepare("SELECT id FROM itens_modulares WHERE titulo LIKE 'Contestação%'").get() as { id: string };
  // Written straight into the table after the form was saved, so the details can show this text
  // only if they are read from the database again.
  db.prepare("UPDATE itens_modulares SET descricao = 'Juntar o contrato' WHERE id = ?").run(id);
  await nova.getByRole('link').click();
  await pagina.getByRole('definition').filter({ hasText: 'Juntar o contrato' }).waitFor();
  expect(await pagina.getByText(/ · Helena Prado$/).count()).toBe(2);
  await pagina.getByRole('button', { name: 'Editar' }).click();
  expect(await pagina.getByLabel('Descrição').inputValue()).toBe('Juntar o contrato');
  await pagina.getByLabel('Situação').click();
  await pagina.getByRole('option', { name: 'Em andamento' }).click();
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await pagina.locator('dd').getByText('Em andamento').waitFor();
  await pagina.getByRole('link', { name: 'Voltar' }).click();
  await pagina.getByRole('button', { name: 'Quadro' }).click();
  // Each column of the board is a list named after its situation, so finding the title inside this
  // one shows that the card has moved there.
  await pagina.getByRole('list', { name: 'Em andamento' }).getByText('Contestação da Padaria Sol').waitFor();
  // The steps that follow look for rows and their buttons, so the view is changed back from the
  // board.
  await pagina.getByRole('button', { name: 'Lista' }).click();

  await linha(pagina, 'Ouvir a avó').getByText('Guarda de Sofia').waitFor();
  // A copy becomes an item of the office, and is in nobody's way any more.
  await linha(pagina, 'Réplica antiga').getByRole('button', { name: 'Cadastrar' }).click();
  // The form has no field for the hour that came with the copy. It is kept as text in the
  // description, while the priority goes into its own field.
  expect(await pagina.getByLabel('Descrição').inputValue()).toBe('Hora: 17:00');
  expect(await pagina.getByLabel('Prioridade').inputValue()).toBe('Alta');
  await pagina.getByLabel('Prazo', { exact: true }).fill('2090-01-05');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  // The client's name was not typed in the form: it shows that the new item took over the copy's
  // tie to lawsuit x1.
  await linha(pagina, 'Réplica antiga')
    .filter({ hasText: 'Bar da Lua' })
    .getByRole('button', { name: 'Concluir' })
    .click();
  // Under the pointer nothing moves.
  await pagina.mouse.move(5, 5);
  await linha(pagina, 'Réplica antiga').waitFor({ state: 'detached' });
  await pagina.getByText('Concluídos (1)').click();
  await linha(pagina, 'Réplica antiga').getByRole('button', { name: 'Reabrir' }).waitFor();
  await pagina.getByPlaceholder('Pesquisar…').fill('padaria');
  await nova.waitFor();
  expect(await pagina.getByRole('listitem').count()).toBe(1);

  await pagina.locator('#menu').getByRole('button', { name: 'Agenda e calendário' }).click();
  await pagina.getByRole('button', { name: '+ Novo compromisso' }).click();
  await pagina.getByRole('dialog').waitFor();
  await pagina.keyboard.type('Audiência de conciliação');
  await pagina.getByLabel('Início').fill('2090-02-13T14:00');
  // An end at 13:00 for a start at 14:00 is refused. The dialog stays open with everything else
  // filled in, so correcting the end is enough.
  await pagina.getByLabel('Término').fill('2090-02-13T13:00');
  await pagina.keyboard.press('Enter');
  await pagina.getByText('O término vem depois do início.').first().waitFor();
  await pagina.getByLabel('Término').fill('2090-02-13T15:00');
  await pagina.keyboard.press('Enter');
  await linha(pagina, 'Audiência de conciliação')
    .getByText(/, 14:00$/)
    .waitFor();

  // The office leaves its computers on: a new day is told in the head and found in the calendar.
  await pagina.clock.install({ time: new Date('2090-02-12T23:30:00') });
  await pagina.goto('https://vestorin.invalid/painel.html');
  await pagina.getByText('Domingo, 12 de fevereiro de 2090').waitFor();
  // 23:30 plus one hour is 00:30 on the 13th. The timers on the way are fired, and the heading
  // must change without the page being loaded again.
  await pagina.clock.runFor('01:00:00');
  await pagina.getByText('Segunda-feira, 13 de fevereiro de 2090').waitFor();
  await pagina.locator('#menu').getByRole('button', { name: 'Agenda e calendário' }).click();
  await pagina.getByRole('button', { name: 'Mês', exact: true }).click();
  await pagina.getByRole('heading', { name: '13/02/2090' }).waitFor();
  // Another 24 hours lead to 00:30 on the 14th. This time the calendar itself is open and must
  // move on to the new day.
  await pagina.clock.runFor('24:00:00');
  await pagina.getByRole('heading', { name: '14/02/2090' }).waitFor();
});

test('a deadline goes where its number leads, and says so when it is late from the start', async () => {
  const { db, helena } = escritorio;
  for (const [titulo, numeroCNJ] of [
    ['Prado × Banco', '0801234-67.2026.8.26.0100'],
    ['Reis × Banco', '0009876-27.2024.5.02.0011'],
  ] as const)
    criarRegistro(db, helena.token, 'processos', { titulo, dados: { numeroCNJ, responsavel: 'Helena Prado' } });
  // This third lawsuit has neither number nor responsible person; the end of the test needs it
  // that way.
  criarRegistro(db, helena.token, 'processos', { titulo: 'Sol × Banco' });
  const { pagina } = await escritorio.entrar('helena');
  const dialogo = pagina.getByRole('dialog');
  await pagina.locator('#menu').getByRole('button', { name: 'Prazos e tarefas' }).click();
  // The search is left standing although it does not match the deadline about to be entered. The
  // row is clicked further down without clearing it, so saving has to bring the new item into view
  // all the same.
  await pagina.getByPlaceholder('Pesquisar…').fill('outra coisa');
  await pagina.getByRole('button', { name: '+ Novo prazo' }).click();
  await dialogo.getByLabel('Título').fill('Apelação de janeiro');
  await dialogo.getByLabel('Prazo', { exact: true }).fill('2020-01-20');
  // Two neighbouring digits are swapped, 1243 for 1234, so the check digits 67 no longer fit the
  // rest. The form stays open and only the number has to be entered again.
  await dialogo.getByLabel('Número CNJ').fill('0801243-67.2026.8.26.0100');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await dialogo.getByText('Número CNJ inválido.').waitFor();
  await dialogo.getByLabel('Número CNJ').fill('0801234-67.2026.8.26.0100');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  // Nobody was entered as responsible: the name comes from the lawsuit that the number led to.
  await pagina.getByText('Salvo, com prazo já vencido: 20/01/2020. Responsável: Helena Prado.').waitFor();

  await linha(pagina, 'Apelação de janeiro').getByRole('link').click();
  await pagina.getByRole('button', { name: 'Editar' }).click();
  // A new number moves the deadline to another lawsuit. Both are visited below: the first must
  // have nothing left, the second must show it, so it was moved and not copied.
  await dialogo.getByLabel('Número CNJ').fill('0009876-27.2024.5.02.0011');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await pagina.locator('dd').getByText('0009876-27.2024.5.02.0011').waitFor();
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  await pagina.getByRole('link', { name: 'Prado × Banco' }).click();
  await pagina.getByText('Nada marcado neste processo.').waitFor();
  await pagina.goBack();
  await pagina.getByRole('link', { name: 'Reis × Banco' }).click();
  await linha(pagina, 'Apelação de janeiro').waitFor();
  await pagina.getByRole('button', { name: 'Editar', exact: true }).click();
  // Handing over the lawsuit does not hand over its deadlines. The notice counts the one that
  // stays with the former person, so that it is not overlooked.
  await dialogo.getByLabel('Responsável').fill('Beto Reis');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await pagina.getByText('Processo salvo. 1 prazo ou compromisso continua com Helena Prado.').waitFor();
  // In front of the page it would seem to be said of something else.
  await pagina.getByRole('button', { name: 'Acessos' }).click();
  await pagina.getByRole('link', { name: 'Voltar ao processo' }).waitFor();
  expect(await pagina.locator('#aviso').isVisible()).toBe(false);
  await pagina.goBack();
  await pagina.getByRole('button', { name: 'Acessos' }).waitFor();

  // A lawsuit without a number keeps what was entered on its page, also with the number that the court gave it.
  await pagina.goBack();
  await pagina.getByRole('link', { name: 'Sol × Banco' }).click();
  await pagina.getByRole('button', { name: '+ Prazo' }).click();
  await dialogo.getByLabel('Título').fill('Contestação sem número');
  // Unlike the swapped digits above, this number is well formed and merely belongs to no lawsuit
  // that the user can see. It is therefore saved, with a notice, and not refused.
  await dialogo.getByLabel('Número CNJ').fill('5004321-30.2025.4.03.6100');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await pagina.getByText('Nenhum processo que você vê tem o número 5004321-30.2025.4.03.6100.').waitFor();
  // Nor is it lost when that number, which led nowhere, is taken away again.
  await linha(pagina, 'Contestação sem número').getByRole('link').click();
  await pagina.getByRole('button', { name: 'Editar' }).click();
  // The tie to the lawsuit does not hang on the number, so emptying the field must leave the
  // deadline on the page where it was entered.
  await dialogo.getByLabel('Número CNJ').fill('');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  // The closed dialog is the sign that saving is done; leaving the page earlier could cut it
  // short.
  await dialogo.waitFor({ state: 'detached' });
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  await pagina.getByRole('link', { name: 'Sol × Banco' }).click();
  await linha(pagina, 'Contestação sem número').waitFor();

  // A desktop's agenda had deadlines, too: nobody has said what became of this one.
  const dados = { tipo: 'Prazo', inicio: '2020-01-20T09:00', fim: '2020-01-20T10:00' };
  const prazo = { idOrigem: 'a1', titulo: 'Embargos', situacao: 'Agendado', dados };
  // Both copies begin on 20 January 2020 and differ in their end. The first is long over; this one
  // still runs, so it is listed under 31/01/2090 and not under its first day.
  const correndo = { ...prazo, idOrigem: 'a2', titulo: 'Memoriais', dados: { ...dados, fim: '2090-01-31T18:00' } };
  importarLegado(db, helena.token, { agenda: [prazo, correndo] });
  await pagina.locator('#menu').getByRole('button', { name: 'Agenda e calendário' }).click();
  await pagina.getByRole('button', { name: 'Lista', exact: true }).click();
  await linha(pagina, 'Embargos').getByRole('button', { name: 'Cadastrar' }).waitFor();
  // One with the days that it runs is due on the last of them.
  await linha(pagina, 'Memoriais').getByText('31/01/2090').waitFor();
});

test('whoever may only look gets no buttons that change anything', async () => {
  const { db, helena } = escritorio;
  // The number is stored as twenty bare digits. The page must write it with its punctuation:
  // 08012346720268260100 becomes 0801234-67.2026.8.26.0100.
  criar(db, helena.token, 'publicacoes', {
    titulo: 'Intimação de Caio Lemos',
    dados: { dataPublicacao: '2027-01-05', numeroCNJ: '08012346720268260100' },
  });
  const { pagina } = await escritorio.entrar('ana');
  await pagina.locator('#menu').getByRole('button', { name: 'Publicações judiciais' }).click();
  await pagina.getByText('Número CNJ: 0801234-67.2026.8.26.0100').waitFor();
  // The whole list of button labels is compared, so a single extra button for editing or deleting
  // would fail the test.
  expect(await pagina.locator('#conteudo > .area').getByRole('button').allTextContents()).toEqual(['Detalhes']);
  // The search accepts the date as people read it, although it is stored as 2027-01-05.
  await pagina.getByPlaceholder('Pesquisar…').fill('05/01/2027');
  await pagina.getByRole('link', { name: 'Intimação de Caio Lemos' }).waitFor();
});

test('whoever looks back in the calendar finds what was finished long ago', async () => {
  const { db, helena } = escritorio;
  const inicio = `${moverMes(hoje(), -1)}T10:00`;
  const realizar = (titulo: string) =>
    criar(db, helena.token, 'agenda', { titulo, situacao: 'concluído', dados: { inicio } });
  realizar('Perícia no galpão');
  // As many finished items again as a list will hold, so together with the first there is one too
  // many. The month view has to find that first one regardless of this limit.
  for (let vez = 0; vez < ENCERRADOS_NA_LISTA; vez++) realizar('Atendimento');
  const { pagina } = await escritorio.entrar('helena');
  await pagina.locator('#menu').getByRole('button', { name: 'Agenda e calendário' }).click();
  await pagina.getByRole('button', { name: 'Mês', exact: true }).click();
  await pagina.getByRole('button', { name: 'Mês anterior' }).click();
  await linha(pagina, 'Perícia no galpão').waitFor();
});

test('of two who write one draft at once, neither loses the text', async () => {
  const { db, helena, ana } = escritorio;
  const texto = 'Preliminarmente, a ré não é parte. '.repeat(100);
  const { id } = criar(db, helena.token, 'minutas', { titulo: 'Contestação', dados: { texto: 'Rascunho' } });
  const { pagina } = await escritorio.entrar('helena');
  await pagina.locator('#menu').getByRole('button', { name: 'Minutas' }).click();
  await pagina.getByRole('row', { name: 'Contestação' }).getByRole('button', { name: 'Editar' }).click();
  const campo = pagina.getByLabel('Texto da minuta');
  await campo.fill('No mérito, nada deve.');
  // Ana could only look until now. Without a higher profile her token would not let her change the
  // draft.
  db.prepare("UPDATE vinculos SET perfil = 'gerente' WHERE id = ?").run(ana.vinculoId);
  // Saves as Ana through the server's own function, which does without a second browser. Helena's
  // form is already open by then and knows nothing of it.
  const gravar = (dela: string) =>
    atualizar(db, ana.token, 'minutas', id, { titulo: 'Contestação', dados: { texto: dela } });
  gravar('Ainda sem fim. '.repeat(100));
  const pergunta = pagina.getByRole('alertdialog', { name: /gravou: Texto da minuta \(.*Ana Lemos\)\. O que fazer/ });
  // It is asked until it is answered, and again about what the colleague saves meanwhile.
  for (const resposta of ['Cancelar', 'Pôr no lugar do texto do colega']) {
    // In both rounds Ana saves while the question is open. Cancelling keeps Helena's text in the
    // form, so the second round can save again. Replacing is then not carried out, because it
    // would overwrite a version that Helena has not been asked about; the question returns and is
    // answered after the loop.
    await pagina.getByRole('button', { name: 'Salvar', exact: true }).click();
    await pergunta.waitFor();
    gravar(texto);
    await pergunta.getByRole('button', { name: resposta }).click();
  }
  await pergunta.getByRole('button', { name: 'Salvar como nova minuta' }).click();
  await pagina.getByRole('row', { name: 'Contestação (texto de Helena Prado)' }).waitFor();
  // The original keeps Ana's last text, and Helena's stands in a new draft with her name in its
  // title.
  expect(detalhe(db, helena.token, 'minutas', id).dados.texto).toBe(texto);
  const { dados } = db.prepare("SELECT dados FROM itens_modulares WHERE titulo LIKE '%texto de Helena%'").get() as {
    dados: string;
  };
  // The column holds the item's data as JSON text, so it is parsed before comparing.
  expect(JSON.parse(dados).texto).toBe('No mérito, nada deve.');
});
