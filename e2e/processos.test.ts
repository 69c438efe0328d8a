/*
 * Walks through the lawsuit pages in a real browser and compares what they show with the records
 * in the office's data folder. One office is opened for the whole file and shared by its tests, so
 * they run in order: clients and lawsuits saved by one are still there for the next. The usual
 * path is to prepare records through the store, fill in and save the form, wait for the page that
 * follows, and read the store again. States the form could not produce are written straight into
 * the lawsuits' file.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { registrar } from '../src/consultation/monitoramento/alertas-djen.js';
import type { Processo } from '../src/shared/store/processos.js';
import { listar } from '../src/store/cadastros/cadastros.js';
import * as clientes from '../src/store/clientes/clientes.js';
import { COLECOES } from '../src/store/colecoes.js';
import { listarProcessos, salvarProcesso } from '../src/store/processos/processos.js';
import { abrirEscritorio } from './aplicativo.js';

const { computador, escolher, pagina, encerrar } = await abrirEscritorio();
afterAll(encerrar);
const pasta = computador.dados;

/**
 * Takes the last match, so that a lawsuit just added wins over an older one of the same client.
 * The `!` only quiets the type checker: for an unknown client the result is undefined, and the
 * test breaks where it is first read.
 */
const processoDe = (cliente: string): Processo => listarProcessos(pasta).findLast((item) => item.cliente === cliente)!;
const ir = (endereco: string) => pagina.goto(`https://vestorin.invalid/${endereco}`);
/**
 * Playwright matches a label in part and without regard to case. A short one such as "Documento"
 * therefore has to be asked for with `exact`, as further down.
 */
const campo = (nome: string) => pagina.getByLabel(nome);
/**
 * The name is matched in part here too, and a click fails when two buttons on the page fit it.
 */
const clicar = (nome: string) => pagina.getByRole('button', { name: nome }).click();
/**
 * Reads the notice once, without waiting for its text. After an action it has to be polled, or the
 * notice of a moment ago may be read.
 */
const aviso = () => pagina.locator('#aviso span').textContent();
/**
 * Saving leads back to the list. Tests wait for its heading before they read the store, otherwise
 * they could look before the save is done.
 */
const chegarAosProcessos = () => pagina.getByRole('heading', { name: 'Gestão de processos' }).waitFor();
const dado = (nome: string) => pagina.locator('dl > div', { hasText: nome }).locator('dd');

/** Changes a stored lawsuit behind the application's back, as an import or an older version may have left it. */
function alterar(cliente: string, mudanca: Partial<Processo>): void {
  // Lawsuits are matched by the exact client name written in the file, and each one of that client
  // is changed. The whole array is written back, so this must not run while the application is
  // saving to the same file.
  const arquivo = join(pasta, 'processos-demo.json');
  const processos: Processo[] = JSON.parse(readFileSync(arquivo, 'utf8'));
  writeFileSync(
    arquivo,
    JSON.stringify(
      processos.map((processo) => (processo.cliente === cliente ? { ...processo, ...mudanca } : processo)),
    ),
  );
}

test('a new lawsuit is linked to its client, its people and its fees', async () => {
  await ir('painel.html?modulo=processos');
  await pagina.getByRole('link', { name: '+ Novo processo' }).click();
  // The office's people and clients come together.
  await campo('Advogado responsável').locator('option', { hasText: 'Renata Dias' }).waitFor({ state: 'attached' });
  // Whoever began to type before that is still there.
  await campo('Nome do cliente').and(pagina.locator(':focus')).waitFor();
  // They are offered to who asks: by itself the list would cover the fields below.
  const oferecidos = () => pagina.getByRole('option').and(pagina.locator('button')).count();
  expect(await oferecidos()).toBe(0);
  // The list opens on the click and is counted by polling, since it may take a moment. Six is what
  // this office offers at the start, so another client among its first records changes the number.
  await campo('Nome do cliente').click();
  await expect.poll(oferecidos).toBe(6);

  // Written in small letters on purpose: the registered client must still be recognised, which
  // shows in the CPF that is filled in by itself below.
  await campo('Nome do cliente').fill('marta oliveira');
  await campo('Valor da causa').pressSequentially('250000');
  await campo('Honorários contratuais').fill('12.5');
  // `fill` leaves the field focused and the pointer now rests on it, which is when a browser may
  // change a number with the wheel. A changed 12.5 would show in the fee checked at the end.
  await campo('Honorários contratuais').hover();
  await pagina.mouse.wheel(0, 100); // scrolls the page and leaves the number alone
  expect(await campo('CPF ou CNPJ').inputValue()).toBe('529.982.247-25');
  // Typed key by key, so that the field can set the punctuation as the digits come: twenty digits
  // become 0000001-39.2024.8.26.0100.
  await campo('Número CNJ').pressSequentially('00000013920248260100');
  expect(await campo('Número CNJ').inputValue()).toBe('0000001-39.2024.8.26.0100');

  // The spelling without an accent has to lead to the area "Civil". The arrow marks the suggestion
  // and Enter takes it; that Enter must not send the form, which is still half empty.
  await campo('Área jurídica').fill('civel');
  await pagina.keyboard.press('ArrowDown');
  await pagina.keyboard.press('Enter');
  expect(await campo('Área jurídica').inputValue()).toBe('Civil');
  await campo('Advogado responsável').selectOption('Renata Dias');
  // Nobody typed the department: it follows from the lawyer chosen the line before.
  expect(await campo('Departamento').inputValue()).toBe('Família e Sucessões');
  const participante = campo('Adicionar advogado participante');
  // Whoever answers for the lawsuit is not offered as a participant as well.
  expect(await participante.locator('option').allTextContents()).not.toContain('Renata Dias');
  await participante.selectOption('Bianca Rocha');
  // Whoever was chosen, and isn't added yet, stays chosen while another field of the team changes.
  await campo('Advogado responsável').selectOption('Renata Dias');
  await clicar('+ Adicionar advogado');
  await clicar('Salvar');
  await chegarAosProcessos();
  await expect.poll(aviso).toBe('Processo salvo.');

  // The form shows names, while the lawsuit keeps ids, so both are looked up in the stored
  // collection before comparing.
  const [bianca, renata] = ['Bianca Rocha', 'Renata Dias'].map(
    (nome) => listar(pasta, 'colaboradores').find((pessoa) => pessoa.nome === nome)?.id,
  );
  const novo = processoDe('Marta Oliveira');
  // The estimate comes from the two figures typed above: 12.5% of 250,000 is 31,250. The client is
  // linked by id to the registered Marta Oliveira, although her name was typed in small letters.
  expect(novo).toMatchObject({
    numeroInterno: 7,
    clienteId: COLECOES.clientes.ler(pasta).find(({ nome }) => nome === 'Marta Oliveira')?.id,
    numero: '0000001-39.2024.8.26.0100',
    estimado: 31_250,
    responsavelId: renata,
    advogadosIds: [bianca],
  });
  // Saving the lawsuit also leaves an entry in the finances, tied to it by `processoId` and with
  // the same 31,250.
  expect(listar(pasta, 'financeiro').find(({ processoId }) => processoId === novo.id)?.valor).toBe(31_250);
});

test('namesakes are told apart by their document, and a wrong number is not sent', async () => {
  // Adds a José Ramos with a document. The warning about several clients of this name, further
  // down, depends on there being another one in the office.
  clientes.salvar(pasta, { nome: 'José Ramos', documento: '123.456.789-09' });
  // Two clients with the same name and no document, told apart by the telephone alone.
  for (const telefone of ['(13) 3222-0001', '(13) 3222-0002']) clientes.salvar(pasta, { nome: 'Bia Luz', telefone });
  await ir('novo-processo.html');
  await campo('Nome do cliente').fill('Bia Luz');
  await campo('Nome do cliente').press('Tab');
  await pagina.getByText('Há 2 clientes com este nome').waitFor();
  // Neither has a number yet: what is typed may be anybody's.
  await campo('CPF ou CNPJ').fill('935.411.347-80');
  await campo('CPF ou CNPJ').press('Tab');
  expect(await pagina.locator('#situacaoCliente').textContent()).toBe('');
  await campo('CPF ou CNPJ').fill('');
  await campo('Advogado responsável').selectOption('Helena Prado');
  await campo('Nome do cliente').fill('José Ramos');
  await campo('Área jurídica').fill('Marcas');
  // The two digits after the hyphen are check digits. For this number they are 39, as in the first
  // test, so 40 is well formed and still wrong.
  await campo('Número CNJ').fill('0000001-40.2024.8.26.0100');
  await pagina.keyboard.press('Enter');
  await pagina.getByText('Número CNJ inválido.').waitFor();
  // An empty number is allowed. With it out of the way, saving gets as far as the next obstacle,
  // the two clients of the same name.
  await campo('Número CNJ').fill('');
  await clicar('Salvar');
  await pagina.getByText('Há mais de um cliente com este nome').waitFor();

  // The document decides between the namesakes. It is typed without punctuation and must still
  // find the client saved as 123.456.789-09; the store keeps the digits alone.
  await campo('CPF ou CNPJ').fill('12345678909');
  await clicar('Salvar');
  await chegarAosProcessos();
  const { clienteId, area } = processoDe('José Ramos');
  // An area typed freely is kept as it was written.
  expect(area).toBe('Marcas');
  expect(COLECOES.clientes.ler(pasta).find(({ id }) => id === clienteId)?.documento).toBe('12345678909');
});

test('editing keeps the client, the supervisor and the department, and lets deleted people go', async () => {
  const { id, clienteId, advogadosIds } = processoDe('Lúcia Ferraz');
  const lucia = COLECOES.clientes.ler(pasta).find((cliente) => cliente.id === clienteId)!;
  // Renames the client's own record and gives it a document. The lawsuit is not touched, so the
  // form must fetch both from the client.
  clientes.salvar(pasta, { ...lucia, nome: 'Lúcia Ferraz Moura', documento: '390.533.447-05' });
  // Makes sure that the id put in by the next line is the only participant, so that an empty list
  // after saving can only mean it was dropped.
  expect(advogadosIds).toEqual([]);
  // The lawsuit's file still has the old name, and `alterar` looks for exactly that. The
  // participant's id belongs to nobody, as when a person was deleted.
  alterar('Lúcia Ferraz', { supervisor: 'Caio Lemos', departamento: 'Consultivo', advogadosIds: ['excluído'] });

  await ir(`novo-processo.html?id=${id}`);
  // The form is filled in after the page has loaded, so its values are polled instead of read
  // once.
  await expect.poll(() => campo('Nome do cliente').inputValue()).toBe('Lúcia Ferraz Moura');
  await expect.poll(() => campo('CPF ou CNPJ').inputValue()).toBe('390.533.447-05');
  await campo('Observações internas').fill('Guarda compartilhada.');
  await clicar('Salvar');
  await chegarAosProcessos();
  // Only the notes were edited. Supervisor and department must come back as stored, and the id
  // that belongs to nobody goes.
  expect(processoDe('Lúcia Ferraz Moura')).toMatchObject({
    id,
    clienteId,
    supervisor: 'Caio Lemos',
    departamento: 'Consultivo',
    advogadosIds: [],
    observacoes: 'Guarda compartilhada.',
  });
  // The old and the new name both begin with "Lúcia", so a second client made by the save would be
  // counted here.
  expect(COLECOES.clientes.ler(pasta).filter(({ nome }) => nome.startsWith('Lúcia'))).toHaveLength(1);
});

test('a namesake is chosen from the list, and a mended name makes no second client', async () => {
  const semDocumento = clientes.salvar(pasta, { nome: 'José Ramos', telefone: '(13) 3222-0000' });
  // As an import leaves it: its lawyer is nobody of this office.
  const dados = { cliente: 'Xisto Luz', area: 'Civil', responsavel: 'Nair Reis', status: 'Arquivo morto' };
  const { id } = salvarProcesso(pasta, dados);
  const doProcesso = () => listarProcessos(pasta).find((processo) => processo.id === id);
  await ir(`novo-processo.html?id=${id}`);
  await expect.poll(() => campo('Nome do cliente').inputValue()).toBe('Xisto Luz');
  // By then everything of the stored lawsuit stands there.
  await pagina.getByText('Cliente cadastrado').waitFor();
  // Leaving the field is what sets off the check of the number, hence the Tab.
  await campo('CPF ou CNPJ').fill('123');
  await campo('CPF ou CNPJ').press('Tab');
  await pagina.getByText('CPF ou CNPJ inválido.').waitFor();
  // Found without the accent. The namesakes look alike by name, so the option is picked by its
  // telephone.
  await campo('Nome do cliente').fill('jose ramos');
  await pagina.getByRole('option', { name: '(13) 3222-0000' }).click();
  await pagina.getByText('Cliente cadastrado · (13) 3222-0000').waitFor();
  await clicar('Salvar');
  await chegarAosProcessos();
  // The client changes, while a lawyer and a status set outside the form are saved back unchanged.
  expect(doProcesso()).toMatchObject({
    cliente: 'José Ramos',
    clienteId: semDocumento.id,
    responsavel: 'Nair Reis',
    status: 'Arquivo morto',
  });

  // Counted before the rename: a corrected name must leave the number of clients as it was.
  const antes = COLECOES.clientes.ler(pasta).length;
  await ir(`novo-processo.html?id=${id}`);
  await expect.poll(() => campo('Nome do cliente').inputValue()).toBe('José Ramos');
  await campo('Nome do cliente').fill('José Ramos Filho');
  await clicar('Salvar');
  // A changed name can mean a typing error or another person, so the form asks. This answer
  // renames the same client, whose id the lawsuit keeps.
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Correção de “José Ramos”' }).click();
  await chegarAosProcessos();
  expect(COLECOES.clientes.ler(pasta)).toHaveLength(antes);
  expect(doProcesso()).toMatchObject({ cliente: 'José Ramos Filho', clienteId: semDocumento.id });

  await ir(`novo-processo.html?id=${id}`);
  await pagina.getByText('Cliente cadastrado · (13) 3222-0000').waitFor();
  // This number is Marta Oliveira's, so the form names its owner instead of taking it for José.
  await campo('CPF ou CNPJ').fill('529.982.247-25');
  await campo('CPF ou CNPJ').press('Tab');
  await pagina.getByText('Este CPF ou CNPJ é de Marta Oliveira. Confira o nome ou o número.').waitFor();
  // Belongs to no client: the second test typed it for Bia Luz but emptied the field before
  // saving. It can therefore go to José's record.
  await campo('CPF ou CNPJ').fill('935.411.347-80');
  await campo('CPF ou CNPJ').press('Tab');
  await pagina.getByText('Este número vai para a ficha de José Ramos Filho · (13) 3222-0000').waitFor();
  // The number was typed: it stays while the name is mended, and the name as it was is no question.
  await campo('Nome do cliente').fill('José Ramos Filhoo');
  await campo('Nome do cliente').fill('José Ramos Filho');
  expect(await campo('CPF ou CNPJ').inputValue()).toBe('935.411.347-80');
  await clicar('Salvar');
  await chegarAosProcessos();
  expect(COLECOES.clientes.ler(pasta)).toContainEqual(
    expect.objectContaining({ id: semDocumento.id, nome: 'José Ramos Filho', documento: '93541134780' }),
  );

  // Another person is somebody else, also one of the family, and for whoever presses Enter twice.
  for (const outro of ['Inês Barreto', 'Ana Barreto']) {
    // Read anew in each round, because the first round changes the client: in the second, `antigo`
    // is the lawsuit of Inês Barreto.
    const antigo = doProcesso()!;
    await ir(`novo-processo.html?id=${id}`);
    await pagina.getByText(/^Cliente cadastrado/).waitFor();
    await campo('Nome do cliente').fill(outro);
    await clicar('Salvar');
    await pagina.getByRole('alertdialog').waitFor();
    // Enter takes the answer that the dialog has ready, which must be the one for another person.
    // Were it the correction, the former client would be renamed, and the last line of the loop
    // would find the wrong name.
    await pagina.keyboard.press('Enter');
    await chegarAosProcessos();
    expect(doProcesso()).toMatchObject({ cliente: outro });
    expect(COLECOES.clientes.ler(pasta).find((um) => um.id === antigo.clienteId)?.nome).toBe(antigo.cliente);
  }
});

test('the list is found as it was left, and nothing half filled in is lost without a question', async () => {
  await ir('painel.html?modulo=processos');
  const busca = pagina.getByPlaceholder('Pesquisar cliente');
  // The search also finds what is not a client's name: this word brings up the bakery's lawsuit.
  await busca.fill('trabalhista');
  // A locator is evaluated again at each use, so the same constant finds the row once more after
  // the list has been left and reopened.
  const linha = pagina.getByRole('row').filter({ hasText: 'Padaria Santa Rita ME' });
  await linha.click();
  await pagina.getByRole('heading', { name: 'Padaria Santa Rita ME' }).waitFor();
  await pagina.getByRole('link', { name: 'Editar' }).click();
  await expect.poll(() => campo('Nome do cliente').inputValue()).toBe('Padaria Santa Rita ME');
  await campo('Juízo').fill('2ª Vara');
  const menu = pagina.getByRole('navigation').getByRole('button', { name: 'Clientes' });
  // Tries to leave with "2ª Vara" typed and not saved. Cancelling the question must keep both the
  // form and the text, which the save then proves.
  await menu.click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Cancelar' }).click();
  await clicar('Salvar');
  // Editing began on the lawsuit's page, so saving returns there and not to the list.
  await expect.poll(() => dado('Juízo').textContent()).toBe('2ª Vara');

  await pagina.getByRole('link', { name: 'Voltar aos processos' }).click();
  // The focus is back within the row that had been opened, and the search still holds its text.
  await linha.locator(':focus').waitFor();
  expect(await busca.inputValue()).toBe('trabalhista');

  // Whoever shares out a colleague's lawsuits goes on among them, and reads what stays with him.
  await busca.fill('caio lemos');
  const entregue = pagina.getByRole('row').filter({ hasText: 'Construtora Aurora' });
  // Editing from the row, unlike from the lawsuit's page, comes back to the list, with the search
  // for the former lawyer still in place.
  await entregue.getByRole('button', { name: 'Editar' }).click();
  await campo('Advogado responsável').selectOption('Renata Dias');
  await clicar('Salvar');
  await pagina.getByText('Processo salvo. 1 prazo ou compromisso continua com Caio Lemos.').waitFor();
  expect(await busca.inputValue()).toBe('caio lemos');
});

test('who wants to edit a lawsuit that is gone reads so in the list', async () => {
  await ir('novo-processo.html?id=excluido');
  await chegarAosProcessos();
  await expect.poll(aviso).toBe('Processo não encontrado.');
});

test('the page of a lawsuit shows what comes and what is known, and takes more of it', async () => {
  // A full date is shown as 09/04/2021, while one with only month and year stays as it was
  // written. The tags in the first entry must appear as text and not turn it bold.
  const historicoMigrado = [
    { data: '2021-04-09', descricao: 'Inicial <b>protocolada</b>' },
    { data: '05/2021', descricao: 'Citação' },
  ];
  // The area is stored in another spelling and must be shown as "Civil". The court link points
  // into a private network, so the button asks for the full address to be copied instead of
  // opening it.
  alterar('Padaria Santa Rita ME', { historicoMigrado, area: 'Cível', linkTribunal: 'http://192.168.0.1/' });
  await ir('painel.html?modulo=processos');
  await pagina.getByRole('row').filter({ hasText: 'Padaria Santa Rita ME' }).click();
  // `textContent` joins neighbouring elements without a space, which is why the name runs into the
  // number.
  await expect.poll(() => pagina.locator('.topo').textContent()).toContain('Padaria Santa Rita ME0000030009876-');
  expect(await pagina.getByRole('link', { name: '+ Novo processo' }).count()).toBe(0);
  expect(await dado('Área').textContent()).toBe('Civil');
  expect(await dado('A receber').count()).toBe(1);
  await pagina.getByText('Ver 2', { exact: true }).click();
  expect(await pagina.locator('.linhas li').allTextContents()).toEqual([
    '09/04/2021 — Inicial <b>protocolada</b>',
    '05/2021 — Citação',
  ]);
  await clicar('Abrir no site do tribunal');
  await expect.poll(aviso).toMatch(/^Copie o endereço inteiro/);

  const oQueVem = pagina.getByRole('list', { name: 'O que vem' }).getByRole('link');
  await expect
    .poll(() => oQueVem.allTextContents())
    .toEqual(['Reunir holerites de 2023 e 2024', 'Conferir cálculo do perito']);
  await clicar('+ Compromisso');
  await campo('Título').fill('Perícia');
  // Only the start is given. The end is stored one hour later, 10:00, and the far year puts the
  // entry last in the list.
  await campo('Início').fill('2099-03-31T09:00');
  await clicar('Salvar');
  await expect.poll(() => oQueVem.last().textContent()).toBe('Perícia');
  const { id, numero, responsavelId } = processoDe('Padaria Santa Rita ME');
  expect(listar(pasta, 'agenda').at(-1)).toMatchObject({ processoId: id, fim: '2099-03-31T10:00' });

  // What was counted becomes a task with that date, for whoever answers for the lawsuit.
  await clicar('Calcular prazo');
  expect(await campo('Prazo em dias úteis').inputValue()).toBe('8');
  // No day is proposed that nobody knows or means; the gazette's of a Friday counts as published on Monday, also in the
  // recess, which only stops the count.
  expect(await campo('Data da publicação').inputValue()).toBe('');
  await clicar('Cancelar');
  // Registers a notice from the gazette for this lawsuit, linked by its number. The date also
  // serves as its key, so two notices must not share a date.
  const publicar = (data: string) => {
    const intimacao = { chave: data, processo: numero, tipo: 'Intimação', orgao: '', data };
    registrar(pasta, { acompanhamentoId: '', origem: '', novidades: [intimacao] });
  };
  // A Friday long past: its deadline is nobody's concern now, so the field stays empty.
  publicar('2021-03-05');
  await clicar('Calcular prazo');
  expect(await campo('Data da publicação').inputValue()).toBe('');
  await clicar('Cancelar');
  // 26 December 2098 is a Friday too, so the publication counts from Monday the 29th.
  publicar('2098-12-26');
  await clicar('Calcular prazo');
  expect(await campo('Data da publicação').inputValue(), 'published in the recess').toBe('2098-12-29');
  // 5 June 2099 is a Friday. The count starts on Monday the 8th, and the fifth business day is
  // Friday the 12th.
  await campo('Data da publicação').fill('2099-06-05');
  await campo('Prazo em dias úteis').fill('5');
  await pagina.getByText('Vence em 12/06/2099').waitFor();
  await clicar('Cadastrar este prazo');
  await campo('Título').fill('Contrarrazões');
  await clicar('Salvar');
  await expect.poll(() => oQueVem.last().textContent()).toBe('Contrarrazões');
  // The task takes over the counted date, the lawsuit and the person who answers for it, none of
  // which was typed in the form.
  expect(listar(pasta, 'prazos').at(-1)).toMatchObject({ processoId: id, responsavelId, data: '2099-06-12' });

  await pagina
    .getByRole('listitem')
    .filter({ hasText: 'Reunir holerites' })
    .getByRole('button', { name: 'Concluir' })
    .click();
  await clicar('Concluir sem comprovante');
  await expect.poll(() => oQueVem.first().textContent()).toBe('Conferir cálculo do perito');
  // The finished task has left the upcoming list and is counted under the earlier ones. Reopening
  // must bring it back to its first place.
  await pagina.getByText('Concluídos e anteriores (1)').click();
  const reabrir = pagina.getByRole('list', { name: 'Anteriores' }).getByRole('button', { name: 'Reabrir' });
  await reabrir.click();
  await expect.poll(() => oQueVem.first().textContent()).toBe('Reunir holerites de 2023 e 2024');

  // Counted in business days, a criminal appeal would be lost.
  alterar('Espólio de Antônio Melo', { area: 'Criminal' });
  await ir(`detalhes-processo.html?id=${processoDe('Espólio de Antônio Melo').id}`);
  await clicar('Calcular prazo');
  await expect.poll(aviso).toContain('correm em dias corridos');
});

test('a document is asked for, received with its file and found again', async () => {
  const arquivo = join(computador.casa, 'contrato social.pdf');
  writeFileSync(arquivo, '%PDF-1.4');
  await ir(`detalhes-processo.html?id=${processoDe('Construtora Aurora Ltda.').id}`);
  // Evaluated at each use and matched without regard to case, so it follows the request through
  // reloads and changes of state.
  const pedido = pagina.getByRole('listitem').filter({ hasText: 'Holerites' });
  const recebidos = () => pagina.getByRole('heading', { name: 'Documentos' }).textContent();
  const acao = async (nome: string) => {
    await pedido.getByRole('button', { name: 'Mais ações' }).click();
    await clicar(nome);
  };

  await clicar('+ Pedir documento');
  // Saved empty on purpose: the field is marked as invalid, and choosing a suggestion must take
  // the mark away.
  await clicar('Salvar');
  await pagina.locator('[aria-invalid]').waitFor();
  await clicar('Holerites');
  expect(await pagina.locator('[aria-invalid]').count()).toBe(0);
  await clicar('Salvar');
  await expect.poll(recebidos).toBe('Documentos 0 de 2 recebidos');
  await clicar('+ Pedir documento');
  // The same document in capitals counts as a duplicate. `exact` is needed because the label is
  // matched in part otherwise.
  await pagina.getByLabel('Documento', { exact: true }).fill('HOLERITES');
  await clicar('Salvar');
  await expect.poll(aviso).toBe('Este documento já foi pedido neste processo.');
  // Something was typed, so closing asks first whether it may be discarded.
  await clicar('Cancelar');
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Descartar' }).click();

  // The path has to be set before the button is pressed, since the file dialog is answered with
  // it.
  escolher(arquivo);
  await pedido.getByRole('button', { name: 'Anexar' }).click();
  await pedido.getByText('contrato social.pdf').waitFor();
  // After a reload only what was stored is left, so the steps below work on the saved attachment.
  await pagina.reload();
  await acao('Voltar a pendente');
  await expect.poll(recebidos).toBe('Documentos 0 de 2 recebidos');
  await acao('Marcar como recebido');
  await expect.poll(recebidos).toBe('Documentos 1 de 2 recebidos');
  const copia = join(computador.casa, 'copia.pdf');
  escolher(copia);
  await acao('Salvar cópia');
  // The copy is written after the click; until the file exists the check gives false and is tried
  // again.
  await expect.poll(() => existsSync(copia) && readFileSync(copia, 'utf8')).toBe('%PDF-1.4');

  await acao('Remover o arquivo');
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Remover' }).click();
  await pedido.getByText('contrato social.pdf').waitFor({ state: 'detached' });
  await acao('Excluir');
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Excluir' }).click();
  // With the request gone one other is left, and the wording turns to the singular.
  await expect.poll(recebidos).toBe('Documentos 0 de 1 recebido');
});
