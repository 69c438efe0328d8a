/*
 * Drives the finance, analysis and report pages of one office through a browser and checks the
 * outcome on screen as well as in the stored data. The office is opened once and shared, so the
 * tests run on the same data in the order written, and an entry settled in one stays settled for
 * the next. Before each test the page goes back to finance, and small helpers find buttons, cards
 * and rows by their visible text. What leaves the program, be it a link, a PDF or a workbook,
 * lands in the computer's home folder and is read from there.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { zipEntries } from '../src/formats/zip.js';
import { hoje } from '../src/shared/datas.js';
import { mover } from '../src/shared/store/agenda.js';
import { excluir, salvar } from '../src/store/cadastros/cadastros.js';
import { COLECOES } from '../src/store/colecoes.js';
import { salvarProcesso } from '../src/store/processos/processos.js';
import { abrirEscritorio, substituirPrograma } from './aplicativo.js';

const { computador, escolher, pagina, encerrar } = await abrirEscritorio();
afterAll(encerrar);
const aberto = join(computador.casa, 'aberto');
// The script takes the place of the desktop's opener and writes its first argument to a file. With
// printf '%s' no line break is added, so the file holds the link and nothing else.
substituirPrograma(computador, 'xdg-open', `printf '%s' "$1" > "${aberto}"`);

const abrir = (modulo: string) => pagina.goto(`https://vestorin.invalid/painel.html?modulo=${modulo}`);
beforeEach(() => abrir('financeiro'));

/**
 * A name given as a string matches any part of a button's name, and Playwright refuses to click
 * when several match; first() settles that by taking the earliest in the page.
 */
const clicar = (nome: string | RegExp) => pagina.getByRole('button', { name: nome }).first().click();
const quadro = (titulo: string | RegExp) =>
  pagina.locator('.card').filter({ has: pagina.getByRole('heading', { name: titulo }) });
const linha = (texto: string | RegExp) => pagina.locator('tbody tr').filter({ hasText: texto });
const titulo = () => pagina.locator('#tituloPagina').textContent();
const aviso = () => pagina.locator('#aviso span').textContent();
/**
 * Reads the store anew on each call, so it shows what was written and not what the page displays.
 * Descriptions are compared whole: all instalments of an entry share one, and the (3/3) seen on
 * the page is no part of it.
 */
const guardado = (descricao: string) =>
  COLECOES.financeiro.ler(computador.dados).filter((lancamento) => lancamento.descricao === descricao);

test('an indicator shows what it has counted, and an entry leads to the entries of its lawsuit', async () => {
  await clicar(/^A receber/);
  const filtrados = quadro('Lançamentos — A receber');
  await filtrados.locator('tbody tr', { hasText: 'Consulta e parecer' }).getByRole('link').press('Enter');
  await expect.poll(titulo).toBe('Financeiro · 000002 · Lúcia Ferraz');
  // nth counts from zero, so this is the row's fourth cell.
  expect(await linha('Consulta e parecer').locator('td').nth(3).textContent()).toContain('venceu há 45 dias');

  await clicar('+ Novo lançamento');
  await pagina.getByLabel('Descrição', { exact: true }).fill('Diligência');
  // Nobody has said yet which way the money goes.
  expect(await pagina.getByLabel('Tipo').inputValue()).toBe('');
  await pagina.getByLabel('Tipo').selectOption('Despesa');
  // Whatever the field shows already, a click and an amount make that amount.
  const valor = pagina.getByLabel('Valor total');
  await valor.pressSequentially('250,75');
  await pagina.getByLabel('Descrição', { exact: true }).click();
  // The field already holds 250,75 and has lost the focus. Were the new digits added to the old
  // ones, the instalments checked below would not sum to 100.
  await valor.click();
  await pagina.keyboard.type('100');
  await pagina.getByLabel('Parcelas').selectOption('3');
  await pagina.getByLabel('Primeiro vencimento').fill('2097-01-31');
  await clicar('Salvar');
  await expect.poll(aviso).toBe('Lançamento salvo.');
  const processo = COLECOES.processos.ler(computador.dados).find(({ cliente }) => cliente === 'Lúcia Ferraz');
  const parcelas = guardado('Diligência').map(({ valor, processoId }) => [valor, processoId === processo?.id]);
  // 100 divided by 3 gives 33.33 to the cent, and three of those make 99.99. The last instalment
  // carries the missing cent, so the sum stays exactly 100.00. Each of them also keeps the lawsuit
  // from whose page it was entered.
  expect(parcelas).toEqual([33.33, 33.33, 33.34].map((valor) => [valor, true]));

  await clicar('Consultar A pagar: R$ 100,00');
  expect(await pagina.locator('tbody tr').count()).toBe(3);
  // Both searches must find the same single row: one by the instalment's number, the other by its
  // amount as the page writes it, which no other instalment has.
  for (const procurado of ['Diligência (3/3)', '33,34']) {
    await pagina.getByRole('searchbox').fill(procurado);
    await expect.poll(() => pagina.locator('tbody tr').count()).toBe(1);
  }
  await linha('(3/3)').getByRole('button', { name: 'Comprovantes' }).click();
  await pagina.getByText('Nenhum arquivo.').waitFor();
  expect(await titulo()).toBe('Comprovantes — Diligência (3/3)');
  await pagina.getByRole('link', { name: 'Voltar ao financeiro' }).click();
  // The row's button only asks; the one in the dialog deletes. A single instalment goes, and its
  // two siblings must remain in the store.
  await linha('(3/3)').getByRole('button', { name: 'Excluir' }).click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Excluir' }).click();
  await expect.poll(aviso).toBe('Lançamento excluído.');
  expect(guardado('Diligência').length).toBe(2);
  await pagina.getByRole('link', { name: 'Voltar ao financeiro' }).click();
  await expect.poll(titulo).toBe('Financeiro');
});

test('an overdue charge is prepared for the client it belongs to, and settled on the day when the money came', async () => {
  const cobranca = () => quadro(/^Cobranças vencidas/).locator('tbody tr', { hasText: 'Honorários iniciais (3/6)' });
  await cobranca().getByRole('button', { name: 'Cobrar pelo WhatsApp' }).click();
  // The shell creates the file before printf has filled it, so its existence is not enough: the
  // poll goes on until there is content.
  await expect.poll(() => existsSync(aberto) && readFileSync(aberto, 'utf8')).toBeTruthy();
  const conversa = new URL(readFileSync(aberto, 'utf8'));
  expect(conversa.pathname).toBe('/5511977651020');
  // \s also matches the no-break space that currency formatting in Portuguese puts after R$.
  expect(conversa.searchParams.get('text')).toMatch(/^Olá, Marta! A parcela de R\$\s2\.000,00, com venc/);

  await cobranca().getByRole('button', { name: 'Registrar recebimento' }).click();
  expect(await pagina.getByLabel('Recebido em').inputValue()).toBe(hoje());
  // A date field reports an empty value as soon as one of its parts is missing, so one Backspace
  // is enough.
  await pagina.getByLabel('Recebido em').press('Backspace');
  expect(await pagina.getByLabel('Recebido em').inputValue()).toBe('');
  const ontem = mover(hoje(), -1);
  await pagina.getByLabel('Recebido em').fill(ontem);
  // Part of it came: the rest is asked of nobody unless it is entered.
  await pagina.getByLabel('Valor (R$)').fill('1500');
  // From here on the page's timers follow a clock that the test moves. It must be in place before
  // saving, or the notice could start a timer that runFor does not reach. resume lets time run
  // again afterwards.
  await pagina.clock.install();
  await clicar('Salvar');
  // 2.000,00 were due and 1.500,00 came, which leaves 500,00.
  await expect.poll(aviso).toMatch(/^Lançamento salvo\. Faltam R\$\s500,00: lance-os à parte/);
  // Nothing else tells it: it stays for whoever has looked at the telephone.
  await pagina.clock.runFor(60_000);
  expect(await pagina.locator('#aviso').isVisible()).toBe(true);
  await pagina.clock.resume();
  // Index 2 is the third instalment, (3/6). Yesterday's date proves that the field was stored,
  // since the form had proposed today.
  expect(guardado('Honorários iniciais')[2]).toMatchObject({ situacao: 'Recebido', dataLiquidacao: ontem });
  expect(await cobranca().count()).toBe(0);
});

test('the analyses by keyboard: tabs, a department, and an overdue debt brought up to date', async () => {
  await abrir('carteira');
  await pagina.getByRole('tab', { name: 'Fluxo de caixa' }).press('ArrowLeft');
  expect(await pagina.getByRole('tab', { selected: true }).textContent()).toBe('Atualizar débito');
  // What came with an instalment goes with it.
  for (const index of [1, 0]) await pagina.getByLabel('Usar parcela vencida').selectOption({ index });
  // The loop went from option 1 back to option 0, which stands for no instalment, so the amount
  // that option 1 had filled in must be gone.
  expect(await pagina.getByLabel('Valor original').inputValue()).toBe('');
  await pagina.getByLabel('Usar parcela vencida').selectOption({ index: 1 });
  await clicar('Calcular');
  // Nobody can be asked for the index here: the page says so and keeps what was filled in.
  await pagina.locator('.faixa.mau').waitFor();
  // An answer that comes after a field was changed belongs to other figures.
  const calcular = { name: 'Calcular', exact: true };
  // Click and change happen in one turn of the page's script, so no answer can arrive between
  // them. Two separate calls from the test would leave that to chance.
  await pagina.getByRole('button', calcular).evaluate((botao: HTMLButtonElement) => {
    botao.click();
    botao.form?.querySelector('input')?.dispatchEvent(new Event('input', { bubbles: true }));
  });
  // The button is disabled while a calculation runs. Waiting until it is enabled again means that
  // the late answer has come, so finding no error band shows that it was dropped and is not merely
  // still on its way.
  await pagina.getByRole('button', { ...calcular, disabled: false }).waitFor();
  expect(await pagina.locator('.faixa.mau').count()).toBe(0);
  await pagina.getByLabel('Índice').selectOption('Sem correção');
  // From 10 January to 10 July are six whole months: 6 % of 1.800,00 is 108,00 and the fine of 2 %
  // is 36,00, which gives the 1.944,00 expected below.
  await pagina.getByLabel('Vencimento', { exact: true }).fill('2020-01-10');
  await pagina.getByLabel('Calcular até').fill('2020-07-10');
  await pagina.getByLabel('Multa (%)').fill('2');
  await pagina.getByLabel('Multa (%)').press('Enter');
  await linha('Correção (sem índice, 0 meses)').waitFor();
  // Six months at 1 % and a fine of 2 % on R$ 1.800,00.
  expect((await linha('Total').textContent())?.replace(/\s/g, '')).toBe('TotalR$1.944,00');
  // Changing a field takes the old result away, since it no longer belongs to the figures in the
  // form.
  await pagina.getByLabel('Multa (%)').fill('0');
  expect(await linha('Total').count()).toBe(0);

  await pagina.reload();
  expect(await pagina.getByRole('tab', { selected: true }).textContent()).toBe('Atualizar débito');
  await pagina.getByRole('tab', { name: 'Resultado mensal' }).click();
  await pagina.getByLabel('Departamento').selectOption('Civil');
  await expect.poll(() => linha('Administrativo').count()).toBe(0);
  // A list of exactly one element also proves that no other department's bars are left.
  expect(await pagina.locator('.barras').allTextContents()).toEqual([expect.stringContaining('Civil')]);

  // A department's figure leads to what it has counted, whatever else there is.
  const recebido = await pagina
    .getByRole('button', { name: /^Receita recebida/ })
    .locator('strong')
    .textContent();
  await clicar(/^Receita recebida/);
  // The sum beside the count must be the very text read from the indicator before the click.
  await quadro('Lançamentos — Recebido — Civil').getByText(`3 lançamentos · ${recebido}`).waitFor();
});

test('a report of the whole office leaves as a workbook and as a PDF, down to its last row', async () => {
  // 110 new lawsuits, numbered 0 to 109, make 116 with those already there, more than the 100 rows
  // that the page shows. The names contain < > and &, which must come out as text.
  for (let indice = 0; indice < 110; indice++)
    salvarProcesso(computador.dados, {
      cliente: `<${indice}> & Cia`,
      area: 'Civil',
      responsavel: 'Caio Lemos',
    });
  await abrir('relatorios');
  await pagina.getByText('As primeiras 100 linhas. O arquivo terá 116.').waitFor();
  const arquivo = join(computador.casa, 'relatorio.pdf');
  escolher(arquivo);
  await clicar('Salvar em PDF');
  await expect.poll(aviso).toBe('Relatório salvo.');
  const texto = execFileSync('pdftotext', ['-layout', arquivo, '-'], { encoding: 'utf8' });
  expect(texto).toContain('<109> & Cia');
  rmSync(arquivo);

  await pagina.getByLabel('Tipo de relatório').selectOption('Financeiro e honorários');
  const planilha = join(computador.casa, 'relatorio.xlsx');
  escolher(planilha);
  await clicar('Salvar em Excel');
  // Waits for the file and not for the notice, because the PDF's identical notice may still be
  // showing.
  await expect.poll(() => existsSync(planilha)).toBe(true);
  // An .xlsx file is a zip archive of XML parts. The > and < around the expected words make them
  // the whole text of an element.
  const folha = zipEntries(readFileSync(planilha)).get('xl/worksheets/sheet1.xml')!.toString();
  expect(folha).toContain('>Honorários contratuais<');

  const { id } = salvar(computador.dados, 'colaboradores', { nome: 'Olga Sá' });
  const colaborador = pagina.getByLabel('Colaborador', { exact: true });
  await abrir('agenda');
  await colaborador.selectOption(id);
  await abrir('relatorios');
  await colaborador.selectOption(id);
  await pagina.getByText('Nenhum registro.').waitFor();
  // Both pages have been left with this person chosen. Once the person is deleted, the report must
  // list entries again and the agenda must fall back to everyone, instead of filtering by an id
  // that nobody has.
  excluir(computador.dados, 'colaboradores', id);
  await abrir('relatorios');
  await pagina.getByRole('cell', { name: 'Honorários contratuais' }).first().waitFor();
  await abrir('agenda');
  await expect.poll(() => colaborador.inputValue()).toBe('Todos');
});

test('the projected balance leads to what is to come, also from a period that is over', async () => {
  await clicar('Todo o período');
  await pagina.getByLabel('Data final').fill('2020-12-31');
  await clicar(/^Saldo projetado/);
  await pagina.getByText('De hoje em diante: o período escolhido já passou.').waitFor();
  // The first digit may not be zero, so a list with nothing to come, R$ 0,00, does not pass.
  await pagina.getByText(/^● A receber R\$\s[1-9]/).waitFor();
});
