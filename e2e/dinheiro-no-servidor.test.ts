/*
 * Drives the money pages in a browser against one server and database, started once for these
 * tests, and checks the outcome on the page or in the tables. Where a colleague acts or data is
 * needed, a test calls the server's functions directly with a user's token. Entries of one test
 * stay for the next, so order counts: the first test expects a single row in the whole ledger
 * table, which holds only before the others book theirs. Tests about lost answers or delayed reads
 * sign in through the port of an intermediary that can hold these back.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { criar as criarAcordo, revisar } from '../src/central-servidor/financeiro/acordos.js';
import { criarLancamento, mudarSituacao } from '../src/central-servidor/financeiro/livro-caixa.js';
import { criarRegistro } from '../src/central-servidor/registros/registros.js';
import { mover } from '../src/shared/store/agenda.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';
import { redeRuim } from './rede-ruim.js';

/**
 * Filled by beforeAll, so tests and hooks may read it only inside their functions; while the file
 * itself is being loaded it is still undefined.
 */
let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
afterAll(() => escritorio.encerrar());

test('an agreement from its first receipt to the last centavo, and a statement that settles the books', async () => {
  const { db, helena } = escritorio;
  criarRegistro(db, helena.token, 'processos', { titulo: 'Marta Oliveira x Banco Sul' });
  // A hundred more lawsuits make the list in the agreement's form long, so that the right one has
  // to be found by searching.
  for (let n = 0; n < 100; n++) criarRegistro(db, helena.token, 'processos', { titulo: `Cobrança ${n}` });
  const { pagina } = await escritorio.entrar('helena');
  const botao = (nome: string) => pagina.getByRole('button', { name: nome, exact: true });
  const campo = (nome: string) => pagina.getByRole('dialog').getByLabel(nome);
  await botao('Financeiro').click();

  await botao('+ Novo acordo').click();
  // Who found nothing has filled in nothing.
  await campo('Pesquisar na lista').fill('nenhum');
  // This closes the form without the question that line-by-line typing elsewhere leads to: no
  // click on “Descartar” follows, and the next step needs the button behind the form.
  await botao('Cancelar').click();
  await botao('+ Novo acordo').click();
  // Nobody scrolls through a hundred lawsuits.
  await campo('Pesquisar na lista').fill('sul marta');
  // The words were typed in another order than in the title, and nobody picked an option: the
  // search itself selects the match. The ending about the number is there because the lawsuit was
  // created with a title alone.
  expect(await campo('Processo').locator(':checked').textContent()).toBe('Marta Oliveira x Banco Sul · sem número CNJ');
  await campo('Valor do acordo').fill('1000,01');
  await campo('Honorários').fill('33,33');
  await botao('Salvar').click();
  await pagina.getByRole('link', { name: 'Acordo judicial' }).click();

  // An entry of an agreement takes two steps: “Salvar” shows the amount for confirmation and
  // “Lançar” books it. The form must be open and filled before this is called.
  const lancar = async () => {
    await botao('Salvar').click();
    await botao('Lançar').click();
  };
  // Opens the form, fills it and books the entry without waiting for the outcome. The caller has
  // to wait for a new balance or a message, because the last click returns before the server has
  // necessarily answered.
  const registrar = async (operacao: string, valor: string) => {
    await botao('+ Novo lançamento').last().click();
    await campo('Operação').selectOption({ label: operacao });
    await campo('Valor').fill(valor);
    await campo('Descrição').fill('Alvará 12/2026');
    await lancar();
  };
  // A locator is looked up anew at each use, so this one constant also reads the balances that are
  // drawn after later entries.
  const saldos = pagina.locator('.kpis').last();
  // Nothing of an agreement can be taken back: its amount is read once more.
  await botao('+ Novo lançamento').last().click();
  await campo('Operação').selectOption({ label: 'Recebimento' });
  await campo('Valor').fill('500,00');
  await campo('Descrição').fill('Alvará');
  await botao('Salvar').click();
  await pagina.getByText('Recebimento: R$ 500,00. Depois de lançado').waitFor();
  // Two dialogs are open, the form and the confirmation above it, and both have a “Cancelar”. The
  // last one belongs to the confirmation; after it the form must still hold the amount, whatever
  // currency sign may precede it.
  await botao('Cancelar').last().click();
  expect(await campo('Valor').inputValue()).toMatch(/500,00$/);
  await botao('Cancelar').click();
  // Typed values make the form ask before it closes. Nothing of the 500,00 may be booked, or the
  // balance expected after the next receipt would not come out.
  await botao('Descartar').click();
  await registrar('Recebimento', '1000,01');
  // The office's share is 33,33% of 1000,01, which is 333,3033 and is cut to 333,30. The client
  // gets the rest, 1000,01 − 333,30 = 666,71, so that both shares add up to the receipt without a
  // centavo lost.
  await saldos.getByText('R$ 666,71').waitFor();
  // One centavo more than is due to the client. The refusal leaves the form open with its other
  // fields filled, which is why correcting the amount is enough before booking again.
  await registrar('Repasse ao cliente', '666,72');
  await pagina.getByText('O valor passa do que há para repassar ao cliente.').waitFor();
  await campo('Valor').fill('666,71');
  await lancar();
  await saldos.getByText('R$ 0,00', { exact: true }).waitFor();
  await botao('Registrar repasse').click();
  await campo('Beneficiário').selectOption('Advogado');
  // What remains after the client's part: 1000,01 − 666,71 = 333,30.
  await campo('Valor').fill('333,30');
  await campo('Nome').fill('Rui Alves');
  await lancar();
  await pagina.getByText('Advogado: Rui Alves').waitFor();
  // Each amount among the balances must now be zero or the full 1.000,01; any other after the
  // currency sign makes the pattern match. It is polled because innerText reads the page once and
  // doesn't wait for the new balances.
  await expect.poll(() => saldos.innerText()).not.toMatch(/R\$\s(?!0,00|1\.000,01)/);

  await pagina.getByRole('link', { name: 'Financeiro' }).click();
  await botao('+ Novo lançamento').click();
  await campo('Natureza').selectOption('Honorários contratuais');
  await campo('Valor').fill('250');
  await campo('Descrição').fill('Honorários iniciais');
  await botao('Salvar').click();
  await botao('Conciliar extrato').click();
  // The first line matches the fee of 250,00 saved just before. The second has no date and an
  // amount that no entry has, so it must be counted as unmatched without stopping the first.
  await campo('Extrato').fill('05/11/2026;250,00;receita\n;9,99;despesa');
  await botao('Procurar lançamentos').click();
  await pagina.getByText('1 lançamento encontrado, 1 linha sem par.').waitFor();
  // Settling takes two clicks on buttons of the same name. Rows of the ledger may carry that name
  // too, so the last one is taken each time, which is the one in the dialog on top.
  await botao('Dar baixa').last().click();
  await botao('Dar baixa').last().click();
  await pagina.getByText('1 lançamento baixado.').waitFor();
  // The whole month, pasted after its first half.
  await botao('Conciliar extrato').click();
  // The same movement with “C” in place of “receita” must be recognised as the one already
  // settled: nothing new is found, and nothing is left unmatched either.
  await campo('Extrato').fill('05/11/2026;250,00;C');
  await botao('Procurar lançamentos').click();
  await pagina.getByText('0 lançamentos encontrados, 1 linha já baixada, 0 linhas sem par.').waitFor();
  await pagina.getByRole('dialog').getByRole('cell', { name: 'Honorários iniciais' }).waitFor();
  await botao('Cancelar').last().click();
  await botao('Descartar').click();
  // The settlement date is that of the statement, 05/11/2026 read as day and month, not the day of
  // the test. One row in the whole table also shows that the second paste added nothing and that
  // movements of agreements aren't kept here.
  expect(db.prepare('SELECT situacao, data_liquidacao FROM finp_lancamentos').all()).toEqual([
    { situacao: 'liquidado', data_liquidacao: '2026-11-05' },
  ]);
  // What was paid for a client is his to pay back.
  await botao('+ Novo lançamento').click();
  await campo('Natureza').selectOption('Despesa reembolsável');
  await campo('Valor').fill('80');
  await campo('Descrição').fill('Custas');
  await campo('Situação').selectOption('Já recebido ou pago');
  await campo('Recebido ou pago em').fill('2026-10-31');
  await botao('Salvar').click();
  // Saving an expense that is reimbursable and already paid opens a second form for charging the
  // client, with a description made from the expense's own.
  await pagina.getByRole('heading', { name: 'Cobrar do cliente o que o escritório pagou' }).waitFor();
  expect(await campo('Descrição').inputValue()).toBe('Reembolso: Custas');
  await botao('Salvar').click();
  const pagoEm = db.prepare("SELECT data_liquidacao FROM finp_lancamentos WHERE descricao = 'Custas'").pluck();
  expect(pagoEm.get(), 'the day on which it was paid').toBe('2026-10-31');
  const aCobrar = db.prepare("SELECT valor FROM finp_lancamentos WHERE tipo = 'receita' AND situacao = 'pendente'");
  // 80 reais are stored as 8000 centavos. The settled fee of 250 isn't pending and so doesn't
  // count. Polling is needed because the click on “Salvar” may return before the row is written.
  await expect.poll(() => aCobrar.all()).toEqual([{ valor: 8_000 }]);
  // Two who settle one expense ask its client for it once.
  const pericia = { natureza: 'despesa_reembolsavel', descricao: 'Perícia contábil', valorCentavos: 190_000 };
  const { lancamento } = criarLancamento(db, helena.token, pericia);
  await pagina.getByRole('row', { name: 'Perícia contábil' }).getByRole('button', { name: 'Dar baixa' }).click();
  // The colleague settles the expense between the opening of this dialog and its confirmation, so
  // the page confirms something that is already done.
  mudarSituacao(db, helena.token, lancamento.id, 'liquidar');
  await pagina.getByRole('dialog').getByRole('button', { name: 'Dar baixa' }).click();
  await pagina.getByText(/já estava baixado.* Confira se a cobrança do cliente já foi lançada\.$/).waitFor();
  // No form for a second charge may have opened. Counting doesn't wait, so it has to come after
  // the message, when the answer has been dealt with.
  expect(await pagina.getByRole('dialog').count()).toBe(0);
  await botao('Minha Carteira').click();
  await pagina.getByText('Recebido por natureza').waitFor();
});

test('a revised agreement keeps what a colleague has changed meanwhile', async () => {
  const { db, helena } = escritorio;
  const { id: processoId } = criarRegistro(db, helena.token, 'processos', { titulo: 'Acordo da oficina' });
  const { acordo } = criarAcordo(db, helena.token, {
    processoId,
    titulo: 'Conserto do carro',
    valorAcordoCentavos: 1_000_000,
    percentualBp: 3_000,
  });
  const { pagina } = await escritorio.entrar('helena');
  const botao = (nome: string) => pagina.getByRole('button', { name: nome, exact: true });
  await botao('Financeiro').click();
  await pagina.getByRole('link', { name: 'Conserto do carro' }).click();
  await botao('Revisar acordo').click();
  const revisao = { percentualBp: 3_000, justificativa: 'Erro de conta' };
  // The form was opened at R$ 10.000,00 and still knows that amount when the colleague raises it
  // to R$ 12.000,00 on the server.
  revisar(db, helena.token, acordo.id, { ...revisao, valorAcordoCentavos: 1_200_000 });
  await pagina.getByLabel('Percentual do escritório').fill('20');
  await pagina.getByLabel('Justificativa').fill('Desconto');
  await botao('Salvar').click();
  // The user changed the percentage alone, so the revision must go from 12.000,00 to 12.000,00.
  // Had the form sent back its old amount, the colleague's change would be undone and the cell
  // would end in 10.000,00.
  await pagina.getByRole('cell', { name: 'R$ 12.000,00 → R$ 12.000,00' }).waitFor();
});

test('money whose answer got lost is booked once, also when its text is corrected first', async () => {
  const { db, porta } = escritorio;
  const rede = await redeRuim(porta);
  const { pagina } = await escritorio.entrar('helena', undefined, rede.porta);
  const botao = (nome: string) => pagina.getByRole('button', { name: nome, exact: true });
  const campo = (nome: string) => pagina.getByRole('dialog').getByLabel(nome);
  // Picks the entries by their amount, 300 reais in centavos, which no other test here uses; a
  // double booking would show as a second description.
  const lancados = () => db.prepare('SELECT descricao FROM finp_lancamentos WHERE valor = 30000').pluck().all();
  await botao('Financeiro').click();
  await botao('+ Novo lançamento').click();
  await campo('Natureza').selectOption('Honorários contratuais');
  await campo('Valor').fill('300');
  await campo('Descrição').fill('Perícia');
  await rede.semRespostas(async () => {
    await botao('Salvar').click();
    await pagina.getByText('a conexão foi interrompida').waitFor();
  });
  // The page reports a broken connection, yet the server has already written the entry: the answer
  // was lost, not the request.
  expect(lancados()).toEqual(['Perícia']);
  await campo('Descrição').fill('Perícia contábil');
  await botao('Salvar').click();
  // The repeated request is recognised although its text has changed. The page names the text that
  // was stored instead of booking a second entry or passing the correction off as saved.
  await pagina.getByText('Já gravado na primeira tentativa, como “Perícia”.').waitFor();
  await campo('Descrição').fill('Perícia');
  await botao('Salvar').click();
  // With the first text restored, the repeat counts as done and the form closes. Waiting for that
  // comes before the table is read, so that a second row would be there to be seen.
  await pagina.getByRole('dialog').waitFor({ state: 'detached' });
  expect(lancados()).toEqual(['Perícia']);

  // A form that stands on its page can't be closed: told once, it takes the next thing.
  criarRegistro(db, escritorio.helena.token, 'processos', { titulo: 'Despejo da loja' });
  await pagina.locator('#menu').getByRole('button', { name: 'Processos' }).click();
  await pagina.getByRole('link', { name: 'Despejo da loja' }).click();
  await botao('Providências').click();
  await pagina.getByLabel('O que fazer').fill('Juntar recibo');
  await rede.semRespostas(async () => {
    await botao('Adicionar').click();
    await pagina.getByText('a conexão foi interrompida').waitFor();
  });
  // The first task is already stored when another text takes its place. The next click settles the
  // lost one and explains it; the click after that sends the new text.
  await pagina.getByLabel('O que fazer').fill('Pagar custas');
  await botao('Adicionar').click();
  await pagina.getByText('Para gravar também o que está escrito agora, envie de novo.').waitFor();
  await botao('Adicionar').click();
  await pagina.getByRole('row', { name: 'Pagar custas' }).waitFor();
  await pagina.getByRole('row', { name: 'Juntar recibo' }).waitFor();
  // One row for each task: neither was doubled by the repeats nor swallowed by them. Both rows are
  // awaited first, since counting doesn't wait.
  expect(await pagina.getByRole('row', { name: /Juntar recibo|Pagar custas/ }).count()).toBe(2);

  // Nor is what was written on lost with its dialog.
  await pagina.locator('#menu').getByRole('button', { name: 'Notificações internas' }).click();
  await botao('+ Novo aviso').click();
  await campo('Título').fill('Recesso');
  await rede.semRespostas(async () => {
    await botao('Salvar').click();
    await pagina.getByText('a conexão foi interrompida').waitFor();
  });
  // The message is added after the title alone was sent, so the first “Salvar” can confirm only
  // what was stored then and the second has to bring the message.
  await pagina.getByRole('textbox', { name: 'Mensagem' }).fill('Voltamos no dia 7');
  await botao('Salvar').click();
  await pagina.getByText('Para gravar também o que está escrito agora, salve de novo.').waitFor();
  await botao('Salvar').click();
  await pagina.getByRole('row', { name: 'Voltamos no dia 7' }).waitFor();
  rede.fechar();
});

test('a long ledger stays at its page when an entry leaves it; another choice begins at the first one', async () => {
  const { db, helena } = escritorio;
  for (let n = 0; n < 70; n++) {
    // Seventy due dates, each a day after the one before, fill more than one page of fifty; number
    // 50 falls on 2090-02-20 and is found on the second page.
    const vencimento = mover('2090-01-01', n);
    criarLancamento(db, helena.token, { descricao: `Parcela ${n}`, valorCentavos: 100, vencimento });
  }
  const { pagina } = await escritorio.entrar('helena');
  const botao = (nome: string) => pagina.getByRole('button', { name: nome, exact: true });
  await botao('Financeiro').click();
  const situacao = pagina.getByRole('combobox', { name: 'Situação' });
  await situacao.selectOption('Em aberto');
  await situacao.selectOption('Todos');
  await pagina.getByText(/^1–50 de /).waitFor();
  // Under this filter a settled entry no longer fits the list, so settling it makes the row leave.
  await situacao.selectOption('Em aberto');
  await botao('Próxima').click();
  const paga = pagina.getByRole('row', { name: 'Parcela 50' });
  await paga.getByRole('button', { name: 'Dar baixa' }).click();
  await pagina.getByRole('dialog').getByRole('button', { name: 'Dar baixa' }).click();
  await paga.waitFor({ state: 'detached' });
  // Read after the row has gone, the range still begins at 51: the reload kept the second page.
  await pagina.getByText(/^51–/).waitFor();
});

test('an entry that was settled leaves the list only once nobody points at the next one', async () => {
  const { db, helena, porta } = escritorio;
  for (const n of [1, 2, 3, 4]) {
    criarLancamento(db, helena.token, { descricao: `Cota ${n}`, valorCentavos: 100, vencimento: `2020-01-0${n}` });
  }
  const rede = await redeRuim(porta);
  const { pagina } = await escritorio.entrar('helena', undefined, rede.porta);
  await pagina.getByRole('button', { name: 'Financeiro', exact: true }).click();
  await pagina.getByRole('combobox', { name: 'Situação' }).selectOption('Em aberto');
  const cota = (n: number) => pagina.getByRole('row', { name: `Cota ${n}` });
  await cota(1).getByRole('button', { name: 'Dar baixa' }).click();
  // The settlement reaches the server while reads are held back, so the pointer is on the third
  // row before the list can be refreshed.
  await rede.semLeituras(async () => {
    await pagina.getByRole('dialog').getByRole('button', { name: 'Dar baixa' }).click();
    await pagina.getByRole('dialog').waitFor({ state: 'detached' });
    await cota(3).getByRole('button', { name: 'Dar baixa' }).hover();
  });
  await pagina.getByText('Há novidades').waitFor();
  // Were the list redrawn at once, the rows would move up and the pointer would rest on the
  // fourth, where a click would settle the wrong entry.
  expect(await pagina.locator('tr:hover').textContent()).toContain('Cota 3');
  // Nor is it there to be settled once more.
  expect(await pagina.locator('tr[inert]').textContent()).toContain('Cota 1');
  // The corner of the window is away from the table, which lets the waiting refresh go ahead.
  await pagina.mouse.move(0, 0);
  await cota(1).waitFor({ state: 'detached' });
  rede.fechar();
});

test('without the right to the money, none of it is seen', async () => {
  const { pagina } = await escritorio.entrar('ana');
  await pagina.evaluate(() => location.replace('painel.html?modulo=financeiro'));
  await pagina.getByRole('heading', { name: 'Sem acesso' }).waitFor();
  expect(await pagina.locator('#conteudo').innerText()).not.toContain('R$');
  const pedidos = ['finResumo', 'finLancamentos', 'operacionalAcordos', 'finSaudePainel'] as const;
  // Hiding the page isn't enough: each request is also made directly from the page's own scripts
  // and has to be refused with the same advice.
  for (const pedido of pedidos) {
    const resposta = pagina.evaluate(async (nome): Promise<unknown> => vestorin[nome](), pedido);
    await expect(resposta).rejects.toThrow('Peça ao gerente do escritório o acesso ao financeiro');
  }
});
