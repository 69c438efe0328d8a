/*
 * Drives the office panel in a browser as its users do, by pointer and keyboard, and checks the
 * outcome both on the page and in the store. The application is opened once for the whole file, so
 * the tests share a data folder and run in order: records saved, finished or deleted by one are
 * there, or gone, for the next. Before each test the panel is loaded again, which resets the page
 * but not the data. Saves made through the page are answered later, hence the polling on the
 * notice or on the store; records written straight to the store show up once a list is opened
 * anew.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { hoje } from '../src/shared/datas.js';
import type { Cadastros, Categoria } from '../src/shared/store/cadastros.js';
import { ORIGEM_DA_PREVISAO } from '../src/shared/store/lancamentos.js';
import { excluir, listar, salvar } from '../src/store/cadastros/cadastros.js';
import { COLECOES } from '../src/store/colecoes.js';
import { salvarProcesso } from '../src/store/processos/processos.js';
import { abrirEscritorio, irPara as abrirPagina } from './aplicativo.js';

const { computador, escolher, pagina, processo, encerrar } = await abrirEscritorio();
afterAll(encerrar);
beforeEach(() => abrirPagina(pagina, 'painel.html'));

const irPara = (nome: string) => pagina.locator('#menu').getByRole('button', { name: nome }).click();
/**
 * The exact match matters: "Salvar" would otherwise also find "Salvar gestor" or "Salvar cópia"
 * when those are on the page.
 */
const clicar = (nome: string) => pagina.getByRole('button', { name: nome, exact: true }).click();
/**
 * The text is matched as a part of the row and regardless of case, so a short one may find several
 * rows, and a click on more than one fails.
 */
const linha = (texto: string) => pagina.locator('tbody tr').filter({ hasText: texto });
const celulas = (texto: string) => linha(texto).locator('td').allTextContents();
const dialogo = () => pagina.getByRole('dialog');
const aviso = () => pagina.locator('#aviso span');
/**
 * Questions that want a decision have the role alertdialog, which keeps their buttons apart from
 * equally named ones in the form or row behind, as with "Concluir", "Excluir" and "Remover".
 */
const responder = (resposta: string) =>
  pagina.getByRole('alertdialog').getByRole('button', { name: resposta, exact: true }).click();

/** What is stored of the record with this name, title or description. */
const guardado = <C extends Categoria>(categoria: C, nome: string): Cadastros[C] =>
  listar(computador.dados, categoria).find((registro) => Object.values(registro).includes(nome))!;

test('a department is named from suggestions and gets its manager on the spot, all by keyboard', async () => {
  await irPara('Departamentos');
  await clicar('+ Novo departamento');
  // The options of an ordinary select have the role option too; asking for a button as well leaves
  // only the suggestions.
  const sugestoes = pagina.getByRole('option').and(pagina.locator('button'));
  expect(await sugestoes.count()).toBe(0);
  await pagina.keyboard.press('ArrowDown');
  expect(await sugestoes.count()).toBe(19);
  await pagina.keyboard.type('CIV');
  expect(await sugestoes.allTextContents()).toEqual(['Civil']);
  // "tri" opens the list again without its accent or capital mattering. Escape then closes the
  // suggestions but not the form, and the arrow brings them back so that Enter can take the first.
  await pagina.getByLabel('Nome do departamento').fill('tri');
  await pagina.keyboard.press('Escape');
  expect(await sugestoes.first().isVisible()).toBe(false);
  await pagina.keyboard.press('ArrowDown');
  await pagina.keyboard.press('Enter');
  expect(await pagina.getByLabel('Nome do departamento').inputValue()).toBe('Tributário');

  await pagina.getByRole('button', { name: '+ Novo gestor' }).press('Enter');
  // Enter goes in with the name still empty, which has to end in a notice and leave the field
  // ready for the typing that follows.
  await pagina.keyboard.press('Enter');
  expect(await aviso().textContent()).toBe('Informe o nome do gestor.');
  await pagina.keyboard.type('Sílvia Moura');
  await pagina.keyboard.press('Enter');
  await expect.poll(() => aviso().textContent()).toContain('Gestor salvo e escolhido');
  expect(await pagina.getByLabel('Gestor', { exact: true }).locator(':checked').textContent()).toBe('Sílvia Moura');
  // From the description two steps with Tab have to reach the button that saves; another control
  // in between would break this path.
  await pagina.getByLabel('Descrição', { exact: true }).press('Tab');
  await pagina.keyboard.press('Tab');
  await pagina.keyboard.press('Enter');

  await expect.poll(() => aviso().textContent()).toBe('Departamento salvo.');
  // The empty object accepts any text in the fourth cell. The one collaborator counted is the
  // manager just created, who joined the department when it was saved.
  expect(await celulas('Tributário')).toMatchObject(['Tributário', 'Sílvia Moura', '1 colaborador', {}]);
  await irPara('Colaboradores');
  // Typed without its accent, the department's name still finds its people.
  await pagina.getByRole('searchbox').fill('tributario');
  expect(await pagina.locator('tbody td:first-child').allTextContents()).toEqual(['Sílvia Moura']);
});

test('managers come and go as the form says, and a refusal leaves it as it was', async () => {
  await irPara('Departamentos');
  await linha('Família').getByRole('button', { name: 'Editar' }).click();
  await pagina.getByLabel('Gestor', { exact: true }).selectOption('');
  await clicar('Salvar');
  // Without its manager the department shows a dash, but its two collaborators still count.
  await expect.poll(() => celulas('Família')).toMatchObject(['Família e Sucessões', '—', '2 colaboradores', {}]);

  const editar = () => linha('Trabalhista').getByRole('button', { name: 'Editar' }).click();
  await editar();
  await clicar('+ Novo gestor');
  await pagina.getByPlaceholder('Nome do novo gestor').fill('Otávio Reis');
  await clicar('Salvar gestor');
  await expect.poll(() => aviso().textContent()).toContain('Gestor salvo e escolhido');
  // The new manager is stored at once by "Salvar gestor", so discarding the department's form
  // doesn't take him back: on reopening he is among the other managers.
  await clicar('Cancelar');
  await responder('Descartar');
  await editar();
  expect(await pagina.getByLabel('Outros gestores').locator(':checked').allTextContents()).toEqual(['Otávio Reis']);
  await clicar('Cancelar');

  await clicar('+ Novo departamento');
  // Names are compared regardless of case, so "trabalhista" collides with the existing
  // "Trabalhista". The refusal must leave the typed text in the form.
  await pagina.getByLabel('Nome do departamento').fill('trabalhista');
  await clicar('Salvar');
  await dialogo().getByText('Já existe um departamento com este nome.').waitFor();
  expect(await pagina.getByLabel('Nome do departamento').inputValue()).toBe('trabalhista');

  await clicar('Cancelar');
  await responder('Descartar');
  await irPara('Colaboradores');
  await linha('Estagiária').getByRole('button', { name: 'Editar' }).click();
  await pagina.getByLabel('Departamento').selectOption('');
  // Any case and a longer title still make a manager: "GESTORA de RH" needs a department, while
  // "Gestão" names no person in charge and is saved without one.
  await pagina.getByLabel('Cargo').fill('GESTORA de RH');
  await clicar('Salvar');
  await dialogo().getByText('Escolha o departamento do gestor.').waitFor();
  await pagina.getByLabel('Cargo').fill('Gestão');
  await clicar('Salvar');
  await expect.poll(() => guardado('colaboradores', 'Bianca Rocha').departamento).toBe('');
});

test('an imported task keeps its state and its person, whoever that is', async () => {
  // The task is stored directly, with a status and a spelling of the name as an import may bring
  // them, and with markup in its title that has to appear as plain text. Saving an unrelated field
  // must keep "Pendente", yet link TIAGO NUNES to the collaborator Tiago Nunes and his id.
  salvar(computador.dados, 'prazos', {
    titulo: 'Tarefa <i>importada</i>',
    data: '2026-02-03',
    status: 'Pendente',
    responsavel: 'TIAGO NUNES',
  });
  await irPara('Prazos e tarefas');
  const busca = pagina.getByPlaceholder('Pesquisar tarefa');
  await busca.fill('importada');
  await pagina.getByLabel('Situação').selectOption('Abertos');
  await linha('importada').getByRole('button', { name: 'Editar' }).click();
  await pagina.getByLabel('Observações').fill('Conferir com o cliente');
  await clicar('Salvar');
  await expect.poll(() => aviso().textContent()).toBe('Tarefa salva.');
  expect(await busca.inputValue()).toBe('importada');
  expect(guardado('prazos', 'Tarefa <i>importada</i>')).toMatchObject({
    status: 'Pendente',
    responsavel: 'Tiago Nunes',
    responsavelId: guardado('colaboradores', 'Tiago Nunes').id,
    descricao: 'Conferir com o cliente',
  });

  const equipe = COLECOES.colaboradores.ler(computador.dados);
  // A hundred more people make the list of names long enough to get its own search field. They are
  // copies of the first collaborator with ids and names of their own.
  const outros = Array.from({ length: 100 }, (_, n) => ({ ...equipe[0]!, id: `c${n}`, nome: `Estagiário ${n}` }));
  COLECOES.colaboradores.gravar(computador.dados, [...equipe, ...outros]);
  // The team is put back even when the test fails, since the tests after this one read the same
  // folder.
  onTestFinished(() => COLECOES.colaboradores.gravar(computador.dados, equipe));
  const deFora = { responsavel: 'Dra. Ivone Sá', responsavelId: '' };
  salvar(computador.dados, 'prazos', { ...guardado('prazos', 'Tarefa <i>importada</i>'), ...deFora });
  await irPara('Prazos e tarefas');
  await linha('importada').getByRole('button', { name: 'Editar' }).click();
  // A search that finds nobody must not disturb the choice already made, here a person outside the
  // team with an empty id. The save below would otherwise lose the name.
  await dialogo().getByLabel('Pesquisar na lista').fill('não está');
  await pagina.getByLabel('Observações').fill('Ligar antes');
  await clicar('Salvar');
  await expect.poll(() => guardado('prazos', 'Tarefa <i>importada</i>').descricao).toBe('Ligar antes');
  expect(guardado('prazos', 'Tarefa <i>importada</i>')).toMatchObject(deFora);
});

test('a task is done from the list once its receipt is there', async () => {
  const comprovante = join(computador.casa, 'protocolo.pdf');
  writeFileSync(comprovante, '%PDF-1.4 protocolo');
  await irPara('Prazos e tarefas');
  const tarefa = linha('Protocolar réplica');
  // With no receipt attached, this opens the dialog that asks for one instead of finishing the
  // task, and closing it leaves the task open.
  await tarefa.getByRole('button', { name: 'Concluir' }).click();
  await dialogo().getByText('Anexe o comprovante, se houver.').waitFor();
  await clicar('Fechar');

  await tarefa.getByRole('button', { name: 'Comprovante' }).click();
  expect(await pagina.getByRole('button', { name: 'Salvar cópia' }).count()).toBe(0);
  // The path is set before the button that asks for a file is pressed. The same helper names an
  // existing file to attach and, further down, the place for a copy to be saved.
  escolher(comprovante);
  await clicar('Anexar comprovante');
  await expect.poll(() => aviso().textContent()).toBe('Comprovante anexado. A tarefa continua em aberto.');
  await tarefa.getByRole('button', { name: 'Comprovante' }).click();
  expect(await dialogo().textContent()).toContain('Anexo atual: protocolo.pdf');
  escolher(join(computador.casa, 'copia.pdf'));
  await clicar('Salvar cópia');
  await expect.poll(() => aviso().textContent()).toBe('Cópia salva.');
  expect(readFileSync(join(computador.casa, 'copia.pdf'), 'utf8')).toBe('%PDF-1.4 protocolo');
  await clicar('Fechar');

  // Now that the receipt is there, a plain confirmation is enough and the dialog for attaching is
  // skipped.
  await tarefa.getByRole('button', { name: 'Concluir' }).click();
  await responder('Concluir');
  await expect.poll(() => aviso().textContent()).toBe('Tarefa concluída.');
  expect(guardado('prazos', 'Protocolar réplica')).toMatchObject({
    status: 'Concluído',
    comprovante: { nome: 'protocolo.pdf' },
  });

  // As a restore may leave it.
  const { id } = salvar(computador.dados, 'prazos', { titulo: 'Sem prazo', data: '2027-01-02', status: 'Aberto' });
  // The empty date is written straight into the collection, past salvar, to get a record that the
  // form would ask to complete. Finishing such a task first asks for the missing date, and saving
  // that form then finishes it.
  const semData = COLECOES.prazos.ler(computador.dados).map((um) => (um.id === id ? { ...um, data: '' } : um));
  COLECOES.prazos.gravar(computador.dados, semData);
  await irPara('Prazos e tarefas');
  await linha('Sem prazo').getByRole('button', { name: 'Concluir' }).click();
  await clicar('Concluir sem comprovante');
  await pagina.getByLabel('Prazo', { exact: true }).fill('2027-01-04');
  await clicar('Salvar');
  await expect.poll(() => guardado('prazos', 'Sem prazo').status).toBe('Concluído');
  excluir(computador.dados, 'prazos', id);
});

test('a wrong receipt comes off its task, and a lawsuit entered twice goes with its hours', async () => {
  const { dados: pasta } = computador;
  const errado = join(computador.casa, 'de outro.pdf');
  writeFileSync(errado, '%PDF-1.4');
  const processo = salvarProcesso(pasta, { cliente: 'Marta Oliveira', area: 'Civil', responsavel: 'Ana' });
  const { id } = processo;
  await irPara('Processos');
  // These two records are saved from inside the page through the panel's own interface, which ties
  // both to the lawsuit by its id.
  await pagina.evaluate(async (processoId) => {
    await vestorin.salvarTempo({ processoId, minutos: 90, descricao: 'Análise' });
    await vestorin.salvarRegistro('prazos', { processoId, titulo: 'Repetida', data: '2027-03-01' });
  }, id);
  await irPara('Prazos e tarefas');
  await linha('Repetida').getByRole('button', { name: 'Comprovante' }).click();
  escolher(errado);
  await clicar('Anexar comprovante');
  await expect.poll(() => aviso().textContent()).toBe('Comprovante anexado. A tarefa continua em aberto.');
  // A task with a receipt refuses to be deleted and names the file. The receipt has to be removed
  // first, with a confirmation of its own, before the same deletion succeeds.
  await linha('Repetida').getByRole('button', { name: 'Excluir' }).click();
  await responder('Excluir');
  await expect.poll(() => aviso().textContent()).toContain('tem um comprovante (de outro.pdf)');
  await linha('Repetida').getByRole('button', { name: 'Comprovante' }).click();
  await clicar('Remover');
  await responder('Remover');
  await expect.poll(() => aviso().textContent()).toBe('Comprovante removido.');
  await linha('Repetida').getByRole('button', { name: 'Excluir' }).click();
  await responder('Excluir');
  await expect.poll(() => aviso().textContent()).toBe('Tarefa excluída.');

  await irPara('Processos');
  // The list shows the internal number with six digits, so 12 would stand there as 000012, and the
  // row is looked up in that form.
  await linha(String(processo.numeroInterno).padStart(6, '0')).getByRole('button', { name: 'Excluir' }).click();
  const pergunta = pagina.getByRole('alertdialog');
  // The question tells what would be lost with the lawsuit: the 90 minutes saved above, read as 1
  // hour and 30 minutes. After the answer those hours must be gone from the store as well.
  await pergunta.getByText('o que é só dele: 1 hora e 30 minutos de trabalho.').waitFor();
  await responder('Excluir');
  await expect.poll(() => aviso().textContent()).toBe('Processo excluído.');
  expect(COLECOES.horas.ler(pasta).filter(({ processoId }) => processoId === id)).toEqual([]);
});

test('a card moves on the board by pointer and by keyboard', async () => {
  const coluna = (titulo: string) => pagina.getByRole('region', { name: `mudar a situação para ${titulo}` });
  const cartao = (titulo: string) => pagina.getByRole('article', { name: titulo });
  const situacao = () => guardado('prazos', 'Agendar perícia médica').status;
  await irPara('Prazos e tarefas');

  await clicar('Ver em quadro');
  await clicar('Todo o período');
  // The start date is left set on purpose: a move redraws the board, and the check below makes
  // sure that the period survives it.
  await pagina.getByLabel('Data inicial').fill('2020-01-01');
  await cartao('Agendar perícia médica').dragTo(coluna('Em andamento'));
  await expect.poll(() => aviso().textContent()).toBe('Situação da tarefa alterada.');
  expect(situacao()).toBe('Em andamento');

  // The keyboard goes on with the card that was moved, and the page with its period.
  await cartao('Agendar perícia médica').and(pagina.locator(':focus')).press('ArrowRight');
  expect(await pagina.locator('#periodFilter input').first().inputValue()).toBe('2020-01-01');
  // The arrow pushes the card one column to the right, into "Concluído", which takes effect only
  // after this confirmation.
  await responder('Concluir');
  await coluna('Concluído').getByRole('article', { name: 'Agendar perícia médica' }).waitFor();
  expect(situacao()).toBe('Concluído');

  // Leaving "Concluído" asks as well, and "Cancelar" must leave the card and its status where they
  // were. The count of three below includes tasks finished by then, so it depends on what earlier
  // tests left.
  await cartao('Agendar perícia médica').dragTo(coluna('Aberto'));
  await responder('Cancelar');
  expect(situacao()).toBe('Concluído');
  expect(await coluna('Concluído').getByRole('article').count()).toBe(3);
  await pagina.getByRole('searchbox').fill('perícia');
  expect(await coluna('Concluído').getByRole('article').count()).toBe(1);
  await pagina.locator('#periodFilter button').first().click();
  await clicar('Todo o período');

  // As another system calls what is still to be begun.
  salvar(computador.dados, 'prazos', { titulo: 'Recolher custas', data: '2026-02-03', status: 'Pendente' });
  await irPara('Prazos e tarefas');
  await coluna('Aberto').getByRole('article', { name: 'Recolher custas' }).waitFor();

  // Whoever works far down in a column stays there.
  for (let n = 10; n < 80; n++) salvar(computador.dados, 'prazos', { titulo: `Item ${n}`, data: '2097-03-01' });
  // The numbers start at 10 so that no title is the beginning of another: a card is found by part
  // of its name, and "Item 7" would match "Item 70" too.
  await irPara('Prazos e tarefas');
  await coluna('Aberto').getByRole('button', { name: 'Mostrar mais' }).click();
  await cartao('Item 70').getByRole('button', { name: 'Iniciar' }).click();
  await coluna('Em andamento').getByRole('article', { name: 'Item 70' }).waitFor();
  // The neighbour from the part opened with "Mostrar mais" must still be there, for a redraw that
  // folded the column again would throw the user back to the top.
  await cartao('Item 71').getByRole('button', { name: 'Iniciar' }).waitFor();
  expect(await pagina.evaluate(() => scrollY)).toBeGreaterThan(1000);
  await cartao('Item 72').getByRole('button', { name: 'Concluir' }).click();
  await clicar('Concluir sem comprovante');
  await expect.poll(() => aviso().textContent()).toBe('Tarefa concluída.');
  expect(await pagina.evaluate(() => scrollY)).toBeGreaterThan(1000);
  // So does the keyboard where the card goes to the end of a long column.
  for (let n = 10; n < 70; n++) {
    // Dated a month before the cards called Item, these sixty fill the column that Item 20 is
    // about to enter. The focus must then go to Item 21, its neighbour, and not follow the card
    // down.
    salvar(computador.dados, 'prazos', { titulo: `Feito ${n}`, data: '2097-02-01', status: 'Em andamento' });
  }
  await irPara('Prazos e tarefas');
  await cartao('Item 20').press('ArrowRight');
  await cartao('Item 21').and(pagina.locator(':focus')).waitFor();
  // The tests that follow look for table rows, so the board is switched off again.
  await clicar('Ver em lista');
});

test('the sheet of a collaborator leads to the tasks behind each figure, and back', async () => {
  // An overdue deadline that exists only as an appointment, with no task behind it. It makes the
  // figure for Paulo Vidal 1 while his list of tasks stays empty, which the end of this test
  // relies on.
  const naAgenda = { titulo: 'Réplica', tipo: 'Prazo', inicio: '2020-01-07T09:00', fim: '2020-01-07T10:00' };
  const { id: responsavelId } = guardado('colaboradores', 'Paulo Vidal');
  salvar(computador.dados, 'agenda', { ...naAgenda, situacao: 'Agendado', responsavelId });
  await irPara('Colaboradores');
  await linha('Bianca Rocha').getByRole('link').press('Enter');
  await pagina.getByRole('button', { name: 'Consultar Prazos vencidos: 1' }).click();
  await pagina.getByRole('heading', { name: 'Prazos vencidos — Bianca Rocha' }).waitFor();
  expect(await pagina.locator('tbody td:first-child').allTextContents()).toEqual(['Reunir holerites de 2023 e 2024']);

  // What is done leaves this list, which no period narrows down: the chosen one stays.
  await clicar('Todo o período');
  // This end date would shut the task out of an ordinary list; here it must remain and can still
  // be finished. The button that reads "Até 01/01/2020" afterwards shows that the choice itself
  // was kept.
  await pagina.getByLabel('Data final').fill('2020-01-01');
  await linha('Reunir holerites').getByRole('button', { name: 'Concluir' }).press('Enter');
  await clicar('Concluir sem comprovante');
  await expect.poll(() => aviso().textContent()).toBe('Tarefa concluída.');
  await clicar('Até 01/01/2020');
  await clicar('Todo o período');
  const feita = guardado('prazos', 'Reunir holerites de 2023 e 2024');
  // Takes the completion back in the store, so that later tests meet the task unfinished.
  salvar(computador.dados, 'prazos', { ...feita, status: 'Em andamento' });

  await clicar('← Voltar à ficha do colaborador');
  await pagina.getByRole('heading', { name: 'Bianca Rocha' }).waitFor();
  await pagina.getByRole('link', { name: 'Voltar aos colaboradores' }).click();
  await pagina.getByRole('heading', { name: 'Equipe do escritório' }).waitFor();

  // Who has none isn't told that the office has none.
  await linha('Paulo Vidal').getByRole('link').press('Enter');
  await pagina.getByRole('button', { name: 'Consultar Prazos vencidos: 1' }).click();
  await pagina.getByText('1 prazo em aberto está só na agenda.').waitFor();
  await pagina.getByText('Nenhuma tarefa encontrada.').waitFor();
});

test('an amount is typed as it reads, split as the preview says, and edited without losing its plan', async () => {
  // The form is opened directly by importing the panel's modules inside the page, without going
  // through a list. With no record, the text "undefined" ends up in the call and the form starts
  // empty.
  const abrir = (registro?: unknown) =>
    pagina.evaluate(
      `Promise.all([import('/panel/dialogo-registro.js'), import('/panel/cadastros/tipo-lancamento.js')])
        .then(([{ abrirModal }, { LANCAMENTO }]) => abrirModal(LANCAMENTO, ${JSON.stringify(registro)}))`,
    );
  await abrir();
  await pagina.getByLabel('Descrição', { exact: true }).fill('Honorários');
  await pagina.getByLabel('Tipo', { exact: true }).selectOption('Receita');
  const valor = pagina.getByLabel('Valor total');
  // Keys are sent one by one because the amount is reformatted while it is typed; filling the
  // field in one go would skip that.
  await valor.pressSequentially('1234,5');
  expect(await valor.inputValue()).toBe('R$ 1.234,50');
  // A point stands before cents or between thousands.
  for (const [digitado, lido] of [
    ['1234.56', 'R$ 1.234,56'],
    ['1.234.567,89', 'R$ 1.234.567,89'],
  ] as const) {
    await valor.fill('');
    await valor.pressSequentially(digitado);
    expect(await valor.inputValue()).toBe(lido);
  }
  await valor.fill('1234');
  // A dispatched event types nothing by itself, so the separator can only come from the form's own
  // handling of the numeric keypad. The 7 after it then counts as 70 cents.
  await valor.dispatchEvent('keydown', { key: '.', code: 'NumpadDecimal' });
  await valor.pressSequentially('7');
  expect(await valor.inputValue()).toBe('R$ 1.234,70');
  for (let vez = 0; vez < 9; vez++) await valor.press('Backspace');
  await valor.blur();
  await pagina.getByLabel('Primeiro vencimento').fill('2027-01-31');
  await clicar('Salvar');
  await dialogo().getByText('Informe um valor maior que zero.').waitFor();

  await valor.fill('100');
  await pagina.getByLabel('Parcelas').selectOption('3');
  expect(await pagina.getByLabel('Situação').isDisabled()).toBe(true);
  // Currency formatting may put a non-breaking space after R$, so all white space is made plain
  // before comparing.
  const previa = (await pagina.locator('.previa li').allTextContents()).map((texto) => texto.replace(/\s/g, ' '));
  // 100 in three parts gives 33.33 twice, and the last takes the remaining cent as 33.34. The
  // dates are counted from the first one: February is cut to the 28th, but March returns to the
  // 31st.
  expect(previa).toEqual(['1/3 — R$ 33,33 — 31/01/2027', '2/3 — R$ 33,33 — 28/02/2027', '3/3 — R$ 33,34 — 31/03/2027']);
  await clicar('Salvar');
  await expect.poll(() => aviso().textContent()).toMatch(/^Lançamento salvo/);
  const parcelas = () => listar(computador.dados, 'financeiro').filter(({ descricao }) => descricao === 'Honorários');
  expect(parcelas().map(({ valor, vencimento, situacao }) => [valor, vencimento, situacao])).toEqual([
    [33.33, '2027-01-31', 'Pendente'],
    [33.33, '2027-02-28', 'Pendente'],
    [33.34, '2027-03-31', 'Pendente'],
  ]);

  const terceira = parcelas()[2]!;
  await abrir(terceira);
  await pagina.getByLabel('Situação').selectOption('Recebido');
  await clicar('Salvar');
  // The time of the last change is left out, as saving renews it. All the other fields must come
  // through the edit unchanged, except the status and the settlement date, which becomes today
  // without being typed.
  const { atualizadoEm: _, ...plano } = terceira;
  await expect.poll(() => parcelas()[2]).toMatchObject({ ...plano, situacao: 'Recebido', dataLiquidacao: hoje() });
  // The store may change before the form has closed, and opening the next one too early would
  // leave two dialogs.
  await dialogo().waitFor({ state: 'detached' });
  // A success fee, which was never due, by a cheque that was dated ahead before that was refused: both take a note still.
  const cheque = { vencimento: '', origem: ORIGEM_DA_PREVISAO, dataLiquidacao: '2099-01-05' };
  salvar(computador.dados, 'financeiro', { ...parcelas()[2], ...cheque });
  await abrirPagina(pagina, 'painel.html');
  await abrir(parcelas()[2]);
  // A future date is refused when it is new, but the stored 2099-01-05 passes again once it is put
  // back, so an old record can still be edited.
  await pagina.getByLabel('Recebido em').fill('2099-01-06');
  await clicar('Salvar');
  await dialogo().getByText('Esta data ainda não chegou.').waitFor();
  await pagina.getByLabel('Recebido em').fill('2099-01-05');
  await pagina.getByLabel('Observações').fill('Cheque');
  await clicar('Salvar');
  await expect.poll(() => parcelas()[2]).toMatchObject({ observacoes: 'Cheque', dataLiquidacao: '2099-01-05' });
  await dialogo().waitFor({ state: 'detached' });
  await abrir(parcelas()[2]);
  // A year of two digits, in a field that then isn't asked for any more.
  await pagina.getByLabel('Recebido em').fill('0026-12-30');
  // "Recebido" has no place in an expense, so the status falls back to "Pendente". The date of
  // receipt is then no longer asked for, and its odd year must not block the save.
  await pagina.getByLabel('Tipo').selectOption('Despesa');
  expect(await pagina.getByLabel('Situação').inputValue()).toBe('Pendente');
  await clicar('Salvar');
  await expect.poll(() => parcelas()[2]).toMatchObject({ tipo: 'Despesa', situacao: 'Pendente' });
});

test('a long list goes on where its user was', async () => {
  const { dados: pasta } = computador;
  const [modelo] = listar(pasta, 'prazos');
  // The copies keep the lawsuit of the first task, which "Abrir processo" needs further down, but
  // drop any receipt so that finishing them goes through "Concluir sem comprovante".
  const novas = Array.from({ length: 60 }, (_, indice) => ({
    ...modelo!,
    comprovante: null,
    status: 'Aberto',
    id: `n${indice}`,
    titulo: `Tarefa ${indice}`,
  }));
  COLECOES.prazos.gravar(pasta, [...COLECOES.prazos.ler(pasta), ...novas]);
  // Reads the title in whichever row holds the keyboard focus. It should stay on the same row
  // after an edit, and pass to the next when the row is deleted or finished.
  const emFoco = pagina.locator('tr:has(:focus) td').first();
  await irPara('Prazos e tarefas');
  await clicar('Próxima');
  await linha('Tarefa 55').getByRole('button', { name: 'Editar' }).click();
  await clicar('Salvar');
  await expect.poll(() => emFoco.textContent()).toBe('Tarefa 55');
  await linha('Tarefa 55').getByRole('button', { name: 'Excluir' }).click();
  await responder('Excluir');
  await expect.poll(() => emFoco.textContent()).toBe('Tarefa 56');
  // What is done goes far down; whoever works through the list doesn't.
  await linha('Tarefa 56').getByRole('button', { name: 'Concluir' }).click();
  await clicar('Concluir sem comprovante');
  await expect.poll(() => emFoco.textContent()).toBe('Tarefa 57');
  await linha('Tarefa 57').getByRole('button', { name: 'Abrir processo' }).click();
  await pagina.waitForURL(/detalhes-processo/);
  await pagina.goBack();
  await linha('Tarefa 57').waitFor();
  // Neither title found contains this word, so the search covers more than the title. It also has
  // to show its results although the list stood on a later page.
  await pagina.getByRole('searchbox').fill('padaria');
  expect(await pagina.locator('tbody td:first-child').allTextContents()).toEqual([
    'Reunir holerites de 2023 e 2024',
    'Conferir cálculo do perito',
  ]);
});

test('a form stays until it is saved, and calls nobody back from the page that they went on to', async () => {
  // Clients are visited first so that going back in the history from the departments leads there.
  await irPara('Clientes');
  await irPara('Departamentos');
  await clicar('+ Novo departamento');
  await pagina.keyboard.type('Setor novo');
  // Stopping the application's process leaves the save without an answer for as long as the test
  // needs. It must be resumed even when a check fails, or closing the application could hang.
  processo.kill('SIGSTOP');
  onTestFinished(() => void processo.kill('SIGCONT'));
  await pagina.keyboard.press('Enter');
  // While the save is pending, Escape must not close the form, pressed once or twice, and its
  // cancel button is disabled. Only leaving the page takes the form away.
  await pagina.keyboard.press('Escape');
  await pagina.keyboard.press('Escape');
  expect(await dialogo().getByRole('button', { name: 'Cancelar' }).isDisabled()).toBe(true);
  await pagina.evaluate(() => history.back());
  await dialogo().waitFor({ state: 'detached' });
  processo.kill('SIGCONT');
  await expect.poll(() => aviso().textContent()).toBe('Departamento salvo.');
  // The late answer still brings its notice, but the user stays with the clients and isn't pulled
  // back to the departments.
  await pagina.getByRole('heading', { name: 'Cadastro de clientes' }).waitFor();
});

test('a document that another client has is told beside its field', async () => {
  await irPara('Clientes');
  await clicar('+ Novo cliente');
  await pagina.getByLabel('Nome ou razão social').fill('Marta O. Silva');
  await pagina.getByLabel('CPF ou CNPJ').fill('529.982.247-25');
  await clicar('Salvar');
  await dialogo().getByText('Já existe um cliente com este CPF ou CNPJ.').waitFor();
  expect(await pagina.locator('#aviso').isVisible()).toBe(false);
  // Nothing is clicked before typing, so the focus must already be in the field at fault. The
  // first change there has to clear the message.
  await pagina.keyboard.type('x');
  expect(await dialogo().getByText('Já existe um cliente').count()).toBe(0);
});
