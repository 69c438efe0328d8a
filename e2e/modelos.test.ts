/*
 * Prepares legal documents in the generator page of a running office, from choosing a lawsuit and
 * a model to the preview, the saved draft and the PDF, and compares the page with the stored
 * records. The tests build on one another: the document saved first is edited into a second
 * version, lends its answers to a new one and is then set against a changed client record. They
 * share one page and one data folder, so their order matters. Where a test changes the store
 * directly, it reloads the page before looking.
 */
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { salvar as salvarCliente } from '../src/store/clientes/clientes.js';
import { COLECOES } from '../src/store/colecoes.js';
import { abrirEscritorio } from './aplicativo.js';

const { computador, escolher, pagina, encerrar } = await abrirEscritorio();
afterAll(encerrar);
const { dados } = computador;

const clicar = (nome: string) => pagina.getByRole('button', { name: nome, exact: true }).click();
const aparece = (texto: string) => pagina.getByText(texto).waitFor();
/**
 * Locators are looked up anew at each use, so these constants stay valid through reloads and for
 * each dialog that opens.
 */
const dialogo = pagina.getByRole('dialog');
const previa = dialogo.getByRole('region', { name: 'Prévia do documento' });
const processos = pagina.getByLabel('Processo do documento');

/**
 * An option's text holds more than the client's name, while selectOption wants a whole label or
 * value. The full text is therefore read first; two lawsuits fitting the name would make the
 * lookup fail.
 */
async function escolherProcesso(cliente: string): Promise<void> {
  await processos.selectOption(await processos.locator('option', { hasText: cliente }).textContent());
}

test('a document is prepared from a model and a lawsuit', async () => {
  await pagina.reload();
  await pagina.getByRole('navigation').getByRole('button', { name: 'Gerador de documentos' }).click();
  await clicar('+ Nova minuta');
  await aparece('Escolha o processo.');
  await escolherProcesso('Marta Oliveira');
  // A search that finds no model leaves none chosen, and the button then asks for one although the
  // lawsuit is set.
  await pagina.getByPlaceholder(/^Pesquisar entre/).fill('nada assim');
  await clicar('+ Nova minuta');
  await aparece('Escolha o modelo.');
  // The model found doesn't have the searched word at the start of its name. The next search shows
  // that capitals and missing accents don't matter either.
  await pagina.getByPlaceholder(/^Pesquisar entre/).fill('réplica');
  expect(await pagina.getByLabel('Modelo do documento').textContent()).toMatch(/^Impugnação à contestação/);
  await pagina.getByPlaceholder(/^Pesquisar entre/).fill('PROCURACAO');
  await clicar('+ Nova minuta');

  await dialogo.getByText('Os dados vieram do cadastro do cliente.').waitFor();
  await dialogo.getByText('2. Dados jurídicos do documento').click();
  await dialogo.getByLabel('Poderes conferidos').fill('Foro em geral');
  await clicar('Visualizar prévia');
  await previa.getByText('OUTORGANTE Marta Oliveira, CPF nº 529.982.247-25').waitFor();
  await dialogo.getByLabel('Profissão').fill('médica');
  await previa.getByText('Os dados mudaram').waitFor();
  // The preview is out of date at this point and isn't renewed. The saved text must hold “médica”
  // all the same, so it has to come from the form and not from what the preview shows.
  await clicar('Salvar');
  await aparece('Minuta salva.');
  expect(COLECOES.minutas.ler(dados).at(-1)).toMatchObject({
    tipo: 'procuracao',
    status: 'Pronto para exportar',
    texto: expect.stringMatching(/, médica, [\s\S]*\nPODERES\nForo em geral\.\n/),
    formulario: { profissao: 'médica', poderes: 'Foro em geral' },
  });
});

test('by keyboard alone it goes on as a new version, kept even when half done', async () => {
  // The keyboard stands at the document that was saved last.
  await pagina.getByRole('row', { name: 'Procuração' }).locator(':focus').waitFor();
  await pagina.getByRole('row', { name: 'Procuração' }).getByRole('button', { name: 'Editar' }).focus();
  await pagina.keyboard.press('Enter');
  const documento = dialogo.getByLabel('CPF ou CNPJ do constituinte');
  expect(await dialogo.getByLabel('Profissão').inputValue()).toBe('médica');
  // The hint belongs to a form filled from the client's record. A saved document opens with its
  // own answers, so it must be absent here.
  expect(await dialogo.getByText('Os dados vieram do cadastro').count()).toBe(0);

  await dialogo.getByLabel('Natureza do constituinte').focus();
  // The End key goes to the last option of the list, which turns the constituent into a company: a
  // representative is asked for and the profession is hidden.
  await pagina.keyboard.press('End');
  await dialogo.getByLabel('Representante legal').waitFor();
  expect(await dialogo.getByLabel('Profissão').isVisible()).toBe(false);
  await clicar('Visualizar prévia');
  await dialogo.getByText('Falta preencher: CNPJ com 14 dígitos').waitFor();
  // A company's number says what its owner is.
  const natureza = dialogo.getByLabel('Natureza do constituinte');
  await natureza.selectOption('Pessoa física');
  await documento.fill('11.222.333/0001-81');
  // The nature is compared only after Tab has left the field, when the number is complete.
  await documento.press('Tab');
  expect(await natureza.inputValue()).toBe('Pessoa jurídica');
  // It was the wrong number.
  await documento.fill('529.982.247-25');
  await documento.press('Tab');
  expect(await natureza.inputValue()).toBe('Pessoa física');

  await documento.focus();
  await pagina.keyboard.press('ControlOrMeta+A');
  await pagina.keyboard.press('Delete');
  await pagina.keyboard.press('Enter');
  await clicar('Visualizar prévia');
  await dialogo.getByText('Preencha 1 campo obrigatório.').waitFor();
  // Being told what is missing isn't enough for somebody without a mouse: the focus has to stand
  // in the field to be filled.
  expect(await documento.evaluate((campo) => campo === document.activeElement)).toBe(true);
  await dialogo.getByRole('button', { name: 'Salvar' }).focus();
  await pagina.keyboard.press('Enter');
  await aparece('Rascunho salvo. Complete-o quando quiser, em Editar.');
  // Editing adds a record and leaves the older one in place, so the last two are the version
  // before and the new one.
  const [antes, depois] = COLECOES.minutas.ler(dados).slice(-2);
  // The profession was hidden while the constituent was a company, and its answer still has to be
  // there after the change back.
  expect(depois).toMatchObject({
    versao: 2,
    versaoAnteriorId: antes!.id,
    status: 'Rascunho em preenchimento',
    formulario: { documento: '', profissao: 'médica' },
  });
});

test('what was typed once stands in the next document, and a record that says otherwise is told', async () => {
  // The lawsuit and the model chosen in the first test are still selected, as the page hasn't been
  // reloaded since.
  await clicar('+ Nova minuta');
  await dialogo.getByText('Os dados vieram do cadastro e do último documento do cliente.').waitFor();
  expect(await dialogo.getByLabel('Profissão').inputValue()).toBe('médica');
  await pagina.keyboard.press('Escape');
  const marta = COLECOES.clientes.ler(dados).find(({ nome }) => nome === 'Marta Oliveira')!;
  salvarCliente(dados, { ...marta, profissao: 'juíza' });
  await pagina.reload();
  // Two versions are stored, but the click works only if a single row answers to this name: the
  // list has to show the document once.
  await pagina.getByRole('row', { name: 'Procuração' }).getByRole('button', { name: 'Editar' }).click();
  await dialogo.getByText(/^O cadastro diz outra coisa: .*profissão/).waitFor();
  expect(await dialogo.getByLabel('Profissão').inputValue()).toBe('médica');
  await pagina.keyboard.press('Escape');
  await pagina.getByRole('row', { name: 'Procuração' }).getByRole('button', { name: 'Histórico' }).click();
  // The path for the PDF is set before the button is pressed, as the dialog asks for it at once.
  escolher(join(computador.casa, 'procuração.pdf'));
  await dialogo.getByRole('button', { name: 'PDF' }).click();
  await pagina.getByText(/^Minuta salva em PDF\. O cadastro diz outra coisa: .*profissão/).waitFor();
  await pagina.keyboard.press('Escape');
});

test("no namesake's papers are filled in", async () => {
  const processo = COLECOES.processos.ler(dados).find(({ cliente }) => cliente === 'Marta Oliveira')!;
  salvarCliente(dados, { nome: 'Marta Oliveira', profissao: 'juíza' });
  // The link to the client is taken off the lawsuit, which leaves only the name, and that now fits
  // two records. With the link in place there would be no doubt to test.
  COLECOES.processos.gravar(
    dados,
    COLECOES.processos.ler(dados).map((um) => (um.id === processo.id ? { ...um, clienteId: '' } : um)),
  );
  await pagina.reload();
  await pagina.getByRole('navigation').getByRole('button', { name: 'Gerador de documentos' }).click();
  await escolherProcesso('Marta Oliveira');
  await clicar('+ Nova minuta');
  await dialogo.getByText('Há mais de um cliente com este nome').waitFor();
  expect(await dialogo.getByLabel('CPF ou CNPJ do constituinte').inputValue()).toBe('');
  await pagina.keyboard.press('Escape');
});

test('what can be done with a document is in sight in the smallest window, too', async () => {
  const aurora = COLECOES.clientes.ler(dados).find(({ nome }) => nome.includes('Aurora'))!;
  // The longer name puts the row's width to the test. It is also how the lawsuit is found below,
  // so the new name has to reach the list of lawsuits.
  salvarCliente(dados, { ...aurora, nome: 'Empreendimentos Aurora Ltda.' });
  await pagina.setViewportSize({ width: 940, height: 600 });
  await pagina.reload();
  await escolherProcesso('Empreendimentos Aurora');
  await clicar('+ Nova minuta');
  await clicar('Salvar');
  await pagina.getByRole('row', { name: 'Empreendimentos' }).getByRole('button', { name: 'PDF' }).waitFor();
  // A visible button may still lie beyond the window's edge. A difference of zero means that the
  // page can't be scrolled sideways, so nothing sticks out.
  expect(await pagina.evaluate('document.documentElement.scrollWidth - document.documentElement.clientWidth')).toBe(0);
});
