/*
 * Drives the pages of an office in a browser against a server whose database the test can also
 * reach directly, to plant records, provoke failures and act as a colleague would. The tests share
 * one office and one page and build on each other: the lawsuit planted at the start, the leads and
 * the clients made on the way turn up again in later tests, so they need their order and don't
 * stand alone. The last test swaps the shared page for that of a user with fewer rights, and the
 * helpers follow because they look the page up at each call.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { criarRegistro } from '../src/central-servidor/registros/registros.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
let pagina: Page;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
  const { db, helena } = escritorio;
  const dados = { numeroCNJ: '08012346720268260100', tribunal: 'TJSP', area: 'Civil', cliente: 'Marta Souza' };
  criarRegistro(db, helena.token, 'processos', { titulo: 'Souza × Banco Sul', dados });
  // One target is made for each record there is, which at this point is just the lawsuit
  // registered above. The text in falta is what its page is expected to show later.
  db.exec(`INSERT INTO monitor006_alvos (escritorio_id, registro_id, fonte, numero, ultima_consulta, falta)
    SELECT escritorio_id, id, 'tribunal', '${dados.numeroCNJ}', criado_em, 'Só o 1º grau foi lido.' FROM registros`);
  ({ pagina } = await escritorio.entrar('helena'));
});
afterAll(() => escritorio.encerrar());

/**
 * The exact name matters: “Salvar” would otherwise also match “Salvar como modelo”, and Playwright
 * refuses to click when several elements match.
 */
const clicar = (name: string) => pagina.getByRole('button', { name, exact: true }).click();
const irPara = async (rotulo: string, titulo: string) => {
  await pagina.locator('#menu').getByRole('button', { name: rotulo }).click();
  // Waiting for the heading keeps the next step from acting on the page that is being left.
  await pagina.getByRole('heading', { name: titulo, exact: true }).first().waitFor();
};

/** Opens one of the tools of the lawsuit on show. */
async function abrir(ferramenta: string): Promise<void> {
  await clicar(ferramenta);
  await pagina.locator('#subtitulo', { hasText: ferramenta }).waitFor();
}
/** What was pressed in a list is drawn anew once the pointer has left it. */
const sair = () => pagina.mouse.move(5, 5);
const voltar = () => pagina.getByRole('link', { name: '← Voltar' }).click();
/**
 * The texts are read at once, without waiting for the list to be redrawn, so callers poll this
 * until the expected order appears.
 */
const oQueVem = () => pagina.getByRole('list', { name: 'O que vem' }).getByRole('link').allTextContents();
const linhas = () => pagina.locator('tbody tr:visible').allInnerTexts();

test('a lawsuit gets its phase, what is to be done and the deadline of an intimation', async () => {
  await irPara('Processos', 'Processos');
  await pagina.getByRole('link', { name: 'Souza × Banco Sul' }).click();
  await pagina.getByText('Só o 1º grau foi lido.').waitFor();
  await abrir('Mudar fase');
  // Filled up to 380 characters, close enough to the limit of 400 for the counter to show. It must
  // be gone after saving, when the note has been emptied.
  await pagina.getByLabel('Observação (opcional)').fill('Petição protocolada'.padEnd(380, '.'));
  const ocupado = pagina.getByText('380 de 400 caracteres');
  await ocupado.waitFor();
  await clicar('Mudar de fase');
  await pagina.getByText('Fase atual: Inicial').waitFor();
  expect(await ocupado.count()).toBe(0);
  // With the lawsuit now in “Inicial”, the form already proposes the phase that follows.
  expect(await pagina.getByLabel('Nova fase').inputValue()).toBe('Instrução');
  await pagina.getByLabel('ou digite outra fase').fill('Inicial');
  await clicar('Mudar de fase');
  await pagina.getByText('O processo já está nesta fase.').waitFor();
  // What was refused stays to be mended.
  expect(await pagina.getByLabel('ou digite outra fase').inputValue()).toBe('Inicial');
  await voltar();
  // The refused phase is still in the form, so going back asks first.
  await clicar('Descartar');
  await pagina.locator('dl > div', { hasText: 'Fase' }).getByText('Inicial').waitFor();

  await abrir('Providências');
  for (const titulo of ['Juntar procuração', 'Pedir certidão']) {
    await pagina.getByLabel('O que fazer').fill(titulo);
    await pagina.keyboard.press('Enter');
    await pagina.getByRole('cell', { name: titulo }).waitFor();
  }
  // Focus and Enter instead of a click, because the point is where the keyboard ends up once the
  // list has been redrawn.
  await pagina.getByRole('row', { name: 'Juntar procuração' }).getByRole('button', { name: 'Começar' }).focus();
  await pagina.keyboard.press('Enter');
  await pagina.getByRole('button', { name: 'Concluir' }).waitFor();
  // The keyboard is still at the same item, but not at what another Enter would do.
  await pagina.keyboard.press('Enter');
  await pagina.keyboard.press('Tab');
  await pagina.keyboard.press('Enter');
  await pagina.getByRole('button', { name: 'Reabrir' }).waitFor();
  // The text of a row has a tab between its cells, so the first part is the title. The finished
  // item has moved below the open one, though it was entered first.
  expect((await linhas()).map((linha) => linha.split('\t').at(0))).toEqual(['Pedir certidão', 'Juntar procuração']);
  // The window's Back leads through the same places, and Forward to them again.
  await irPara('Clientes', 'Clientes');
  // The first step back leads from the clients to the tool that was open, the second to the
  // lawsuit itself, and the one forward to the tool again.
  await pagina.goBack();
  await pagina.getByRole('cell', { name: 'Pedir certidão' }).waitFor();
  await pagina.goBack();
  await pagina.getByRole('heading', { name: 'Sobre o processo' }).waitFor();
  await pagina.goForward();
  await pagina.getByRole('cell', { name: 'Pedir certidão' }).waitFor();
  await irPara('Processos', 'Processos');
  await pagina.goBack();
  await pagina.getByRole('cell', { name: 'Pedir certidão' }).waitFor();
  await voltar();
  await expect.poll(oQueVem).toEqual(['Pedir certidão']);

  await clicar('+ Prazo');
  await pagina.getByRole('dialog').getByLabel('Título').fill('Réplica');
  // The dialog takes the number over from the lawsuit and shows it with punctuation, although it
  // was stored as 20 bare digits.
  expect(await pagina.getByRole('dialog').getByLabel('Número CNJ').inputValue()).toBe('0801234-67.2026.8.26.0100');
  await pagina.getByLabel('Prazo', { exact: true }).fill('2099-02-01');
  await clicar('Salvar');
  await expect.poll(oQueVem).toEqual(['Pedir certidão', 'Réplica']);
  await pagina.getByRole('listitem').filter({ hasText: 'Réplica' }).getByRole('button', { name: 'Concluir' }).click();
  await sair();
  await expect.poll(oQueVem).toEqual(['Pedir certidão']);

  await abrir('Calcular prazo');
  // A summons doesn't come through the gazette.
  const marco = pagina.getByLabel('Contar a partir de');
  await pagina.getByLabel('Para que é o prazo').selectOption('Contestação');
  expect(await marco.inputValue()).toBe('marco_confirmado');
  await pagina.getByText('Conta da audiência').waitFor();
  await pagina.getByLabel('Para que é o prazo').selectOption('Embargos de declaração');
  expect(await marco.inputValue()).toBe('disponibilizacao_dje');
  expect(await pagina.getByLabel('Dias úteis').inputValue()).toBe('5');
  await pagina.getByLabel('Data da disponibilização').fill('2094-02-01');
  await pagina.getByLabel('Comarca').fill('Capital');
  await clicar('Calcular');
  // 1 February 2094 is a Monday. Made available that day, the notice counts as published on
  // Tuesday the 2nd, and the count starts on Wednesday: 3, 4, 5, 8 and 9 February are the five
  // working days.
  await pagina.getByText('Vence em 09/02/2094').waitFor();
  await clicar('Cadastrar este prazo');
  await pagina.getByText('Prazo cadastrado.').waitFor();

  await irPara('Prazos e tarefas', 'Prazos e tarefas');
  await pagina.getByRole('button', { name: 'Quadro' }).click();
  const aFazer = pagina.getByRole('list', { name: 'Aberto' });
  await aFazer.getByText('Embargos de declaração').waitFor();
  // Of the four items made in this test two are finished, which leaves “Pedir certidão” and the
  // deadline just registered.
  expect(await aFazer.getByRole('listitem').count()).toBe(2);
});

test('a lead becomes a client, and says so when it did not', async () => {
  const { db } = escritorio;
  await irPara('Captação', 'Captação');
  const cartao = (nome: string) => pagina.getByRole('listitem').filter({ hasText: nome });
  for (const nome of ['Padaria Sol', 'Rui Prado']) {
    await clicar('+ Novo possível cliente');
    await pagina.getByLabel('Nome', { exact: true }).fill(nome);
    // Typed key by key, as the field formats amounts. The digits are whole reais: 1500 becomes R$
    // 1.500,00 and not R$ 15,00.
    await pagina.getByLabel('Valor estimado (R$)').pressSequentially('1500');
    await clicar('Salvar');
    await cartao(nome).getByText('R$ 1.500,00').waitFor();
  }
  await cartao('Padaria Sol').getByRole('combobox').selectOption('Proposta enviada');
  await pagina.getByRole('list', { name: 'Proposta enviada' }).getByText('Padaria Sol').waitFor();
  await cartao('Padaria Sol').getByRole('button', { name: 'Cadastrar como cliente' }).click();
  await sair();
  await pagina.getByRole('list', { name: 'Virou cliente' }).getByText('Padaria Sol').waitFor();

  // Keeps the error that is provoked next out of the test output.
  const registro = vi.spyOn(console, 'error').mockReturnValue();
  // Makes inserts into registros fail while the table of leads can still be written, so the
  // conversion breaks at the creation of the client. The trigger has to be dropped before anything
  // else is registered.
  db.exec("CREATE TRIGGER cheio BEFORE INSERT ON registros BEGIN SELECT RAISE(FAIL, 'disco cheio'); END");
  await cartao('Rui Prado').getByRole('button', { name: 'Cadastrar como cliente' }).click();
  await pagina.getByText('O cadastro do cliente não foi criado').waitFor();
  await sair();
  db.exec('DROP TRIGGER cheio');
  registro.mockRestore();
  // After the failure the lead is still an ordinary one: it can be moved, and converted at the
  // second attempt.
  await cartao('Rui Prado').getByRole('combobox').selectOption('Em contato');
  await pagina.getByRole('list', { name: 'Em contato' }).getByText('Rui Prado').waitFor();
  await cartao('Rui Prado').getByRole('button', { name: 'Cadastrar como cliente' }).click();
  await irPara('Clientes', 'Clientes');
  await pagina.getByRole('row', { name: 'Rui Prado' }).waitFor();
  // One client for each lead; the failed attempt has left no third.
  expect(await linhas()).toHaveLength(2);

  // A colleague deletes a lead, which no news tells.
  await irPara('Captação', 'Captação');
  await pagina.reload();
  await cartao('Rui Prado').waitFor();
  // Deleted behind the server's back, so the open page still shows the card. Only the change tried
  // on it next brings out that the lead is gone, and the card must then disappear.
  db.exec("DELETE FROM crm_leads WHERE nome = 'Rui Prado'");
  await cartao('Rui Prado').getByRole('combobox').selectOption('Perdido');
  await pagina.getByText('Esta pessoa não está mais na captação').waitFor();
  await cartao('Rui Prado').waitFor({ state: 'detached' });
});

test('a thesis is found again, and a model is filled with the data of a lawsuit', async () => {
  await irPara('Biblioteca', 'Biblioteca');
  const textos = [
    ['Inexigibilidade após fraude', 'O banco responde pela fraude bancária.'],
    ['Habilitação', '{{cliente_nome}}, autos {{numero_cnj}}, em {{cidade}}, CPF {{cliente_cpfcnpj}}.'],
  ] as const;
  for (const [titulo, texto] of textos) {
    await clicar('+ Novo texto');
    await pagina.getByLabel('Título').fill(titulo);
    await pagina.getByLabel('Texto da peça').fill(texto);
    await clicar('Salvar');
    await pagina.getByRole('row', { name: titulo }).waitFor();
  }
  // The words differ from the text in case, accent and order, and must find it all the same. The
  // other text has neither of them and drops out of the list.
  await pagina.getByPlaceholder('Ex.: horas extras').fill('BANCARIA banco');
  await pagina.keyboard.press('Enter');
  await pagina.getByRole('row', { name: 'Habilitação' }).waitFor({ state: 'detached' });
  // Both clicks happen in one go inside the page, so the second comes before any answer to the
  // first can have arrived.
  await pagina.getByRole('link', { name: 'Inexigibilidade após fraude' }).evaluate((um: HTMLElement) => {
    um.click();
    um.click();
  });
  const texto = pagina.getByText('O banco responde pela fraude bancária.', { exact: true });
  await texto.last().waitFor();
  await pagina.getByRole('row', { name: 'Inexigibilidade' }).getByRole('button', { name: 'Excluir' }).click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Excluir' }).click();
  // No copy of the text may stay on the page, neither in the list nor where it was opened.
  await expect.poll(() => texto.count()).toBe(0);

  await irPara('Gerador de documentos', 'Gerador de documentos');
  // Chosen for no lawsuit yet, or for another one.
  await pagina.getByRole('combobox', { name: 'Cliente' }).selectOption('Rui Prado');
  await pagina
    .getByRole('combobox', { name: 'Processo' })
    .selectOption('Souza × Banco Sul · 0801234-67.2026.8.26.0100');
  await pagina.getByRole('combobox', { name: 'Modelo' }).selectOption('Habilitação');
  await pagina.getByLabel('Cidade (opcional)').fill('Santos');
  // The text of the template arrives after it has been chosen; generating before that would work
  // on an empty field.
  await pagina.waitForFunction(() => document.querySelector('textarea')?.value);
  await clicar('Gerar documento');
  // The lawsuit has no CPF or CNPJ for its client. The gap is named in a message and its
  // placeholder stays in the text, where it can be seen, while the other three are filled.
  await pagina.getByText('Falta preencher: CPF ou CNPJ do cliente.').waitFor();
  await pagina
    .getByText('Marta Souza, autos 0801234-67.2026.8.26.0100, em Santos, CPF {{cliente_cpfcnpj}}.', { exact: true })
    .waitFor();

  // The library is the team's: a template made of another lawsuit's petition may still name that one.
  const { db, helena } = escritorio;
  const numeroCNJ = '0000001-45.2024.8.26.0100';
  criarRegistro(db, helena.token, 'processos', { titulo: 'Divórcio', visibilidade: 'restrito', dados: { numeroCNJ } });
  // The number typed here is that of the restricted lawsuit, while the one chosen in the form is
  // still “Souza × Banco Sul”. The warning therefore has to come from the text itself.
  await pagina.getByLabel('Modelo do documento').fill(`Nos autos ${numeroCNJ}, {{cliente_nome}} requer`);
  await clicar('Gerar documento');
  await pagina.getByText('Marta Souza requer').waitFor();
  await clicar('Salvar como modelo');
  await pagina.getByRole('alertdialog', { name: 'O processo “Divórcio” é restrito' }).waitFor();
  await clicar('Salvar assim');
  await pagina.getByText('✓ salvo na biblioteca').waitFor();
});

test('what a colleague has registered isn’t registered a second time', async () => {
  await irPara('Processos', 'Processos');
  await clicar('+ Novo processo');
  // The locator is looked up anew at each use, so it also serves for the client dialogs further
  // down.
  const dialogo = pagina.getByRole('dialog');
  await dialogo.getByLabel('Título').fill('Marta Souza');
  // Written with punctuation, while the existing record holds bare digits; the two must still be
  // recognised as the same number.
  await dialogo.getByLabel('Número CNJ').fill('0801234-67.2026.8.26.0100');
  await clicar('Salvar');
  await dialogo.getByText('Este número já está cadastrado: Souza × Banco Sul.').waitFor();
  await dialogo.getByLabel('Número CNJ').fill('5004321-30.2025.4.03.6100');
  await clicar('Salvar');
  await pagina.getByText('Processo salvo.').waitFor();

  await irPara('Clientes', 'Clientes');
  // The names differ but the CPF is the same, so the first is saved and the second refused with
  // the name of the client who already has it.
  for (const nome of ['Marta Oliveira', 'Marta de Oliveira']) {
    await clicar('+ Novo cliente');
    await dialogo.getByLabel('Título').fill(nome);
    await dialogo.getByLabel('CPF ou CNPJ').fill('529.982.247-25');
    await clicar('Salvar');
    await pagina
      .getByText(nome === 'Marta Oliveira' ? 'Cliente salvo.' : 'já está cadastrado: Marta Oliveira.')
      .waitFor();
  }
});

test('a paper for an agency bears the agency’s number', async () => {
  // The test before ends with a refused dialog still open, and reloading gets rid of it.
  await pagina.reload();
  await irPara('Minutas', 'Minutas');
  await clicar('+ Nova minuta');
  const dialogo = pagina.getByRole('dialog');
  await dialogo.getByLabel('Título').fill('Recurso à Junta de Recursos');
  // A court's number that lacks a digit is a slip all the same.
  await dialogo.getByLabel('Número do processo').fill('0801234-67.2026.8.26.010');
  await clicar('Salvar');
  await dialogo.getByText('Número CNJ inválido.').waitFor();
  await dialogo.getByLabel('Número do processo').fill('44234.123456/2026-11');
  await clicar('Salvar');
  await pagina.getByRole('row', { name: '44234.123456/2026-11' }).waitFor();

  // A court's own number from before there were common ones is no mistake either.
  const antigo = { titulo: 'Inventário de 2005', dados: { numeroCNJ: '583.00.2005.123456-7' } };
  criarRegistro(escritorio.db, escritorio.helena.token, 'processos', antigo);
  await irPara('Processos', 'Processos');
  await pagina.getByRole('link', { name: antigo.titulo }).click();
  await pagina.getByText('O Vestorin só monitora processos pelo número CNJ, que tem 20 dígitos.').waitFor();
});

test('whoever may only look changes nothing', async () => {
  ({ pagina } = await escritorio.entrar('ana'));
  await irPara('Captação', 'Captação');
  // Counting doesn't wait, and a page that is still empty has no buttons either. Seeing the lead
  // first makes the zero below mean something.
  await pagina.getByText('Padaria Sol').waitFor();
  // Only the content area is counted, as the menu has buttons for everybody.
  expect(await pagina.locator('#conteudo > .area').getByRole('button').count()).toBe(0);
  await irPara('Processos', 'Processos');
  await pagina.getByRole('link', { name: 'Souza × Banco Sul' }).click();
  // Opening a tool is still allowed; what must be missing are the buttons that would change its
  // items.
  await abrir('Providências');
  await pagina.getByRole('cell', { name: 'Pedir certidão' }).waitFor();
  expect(await pagina.locator('#conteudo > .area').getByRole('button').count()).toBe(0);
});
