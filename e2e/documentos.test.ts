/*
 * Takes the app through the life of a document: a signature is drawn, put with the letterhead on a
 * PDF and a Word file, a draft gets a new version, and the office's own model is filled in. All
 * tests share one window and one data folder and continue where the one before ended, so they
 * can't be reordered: the export needs the saved signature, and the last test begins on the page
 * that the third leaves open. Results are read from the stored collections and the produced files
 * as well as from the page.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { unzipDocx } from '../src/documents/preenchimento/pacote-docx.js';
import { COLECOES } from '../src/store/colecoes.js';
import { redigirMinutasDeExemplo } from '../testing/exemplo.js';
import { abrirEscritorio } from './aplicativo.js';

/**
 * Awaited while the file loads, so the window is open before the first test starts and the helpers
 * below can use it directly.
 */
const { computador, escolher, pagina, encerrar } = await abrirEscritorio();
afterAll(encerrar);
const { dados, casa } = computador;
const raiz = join(import.meta.dirname, '..');
redigirMinutasDeExemplo(dados);

const menu = (nome: string) => pagina.getByRole('navigation').getByRole('button', { name: nome }).click();
const clicar = (nome: string) => pagina.getByRole('button', { name: nome, exact: true }).click();
/**
 * Works as a check of its own: waiting for a text that never shows up fails the test.
 */
const aparece = (texto: string) => pagina.getByText(texto).waitFor();

test('a signature is drawn by hand and kept', async () => {
  await menu('Imagem da assinatura');
  await aparece('Nenhuma ainda.');
  expect(await pagina.getByLabel('Inscrição na OAB').inputValue()).toBe('123456');
  await pagina.getByLabel('Inscrição na OAB').fill('');
  await clicar('Salvar minha assinatura');
  await aparece('Informe o nome e a inscrição na OAB.');
  // As the card has it.
  await pagina.getByLabel('Inscrição na OAB').fill('70.472-B/SP');
  await clicar('Salvar minha assinatura');
  // With a number in this form the save gets past the check and on to a step that can be
  // cancelled, whereas the missing number was refused with a message.
  await clicar('Cancelar');
  await pagina.getByLabel('Como fazer').selectOption('desenhar');
  await clicar('Salvar minha assinatura');
  await aparece('Desenhe antes de salvar.');

  const folha = pagina.getByLabel('Área para assinatura manuscrita');
  // The mouse takes coordinates of the window, so the points of the stroke are computed from where
  // the drawing area lies on the page.
  const { x, y, width, height } = (await folha.boundingBox())!;
  await pagina.mouse.move(x + width / 4, y + height / 2);
  await pagina.mouse.down();
  // Reads the opacity of one pixel at half height, from 0 for transparent to 255. The position is
  // a fraction of the canvas's own width, because its bitmap may have another size than the area
  // on the screen.
  const opaco = (parte: number) =>
    folha.evaluate(
      (tela: HTMLCanvasElement, onde) =>
        tela.getContext('2d')!.getImageData(tela.width * onde, tela.height / 2, 1, 1).data[3],
      parte,
    );
  // A press is a dot already.
  expect(await opaco(0.25)).toBeGreaterThan(0);
  // The stroke runs from a quarter to half of the width, so 0.4 lies on it and 0.7 doesn't.
  await pagina.mouse.move(x + width / 2, y + height / 2);
  await pagina.mouse.up();
  await pagina.mouse.move(x + width - 9, y + height - 9);
  // [under the stroke, beyond its end]: only the stroke isn't transparent.
  expect([await opaco(0.4), await opaco(0.7)]).toEqual([255, 0]);
  await clicar('Salvar minha assinatura');
  await clicar('Salvar');
  await aparece('Salva em');
  expect(COLECOES.assinaturas.ler(dados)[0]?.imagem).toMatch(/^data:image\/png;base64,/);
});

test('a document leaves under the letterhead that the office chose, signed', async () => {
  await menu('Gerador de documentos');
  // Characters that mean something in HTML have to reach the paper as typed. Taken as markup, the
  // tag would be missing from the text read back out of the PDF.
  await pagina.getByLabel('Nome do escritório no documento').fill('Prado <b>& Lemos');
  await pagina.getByLabel('Texto do rodapé').fill('Sala 12');
  await pagina.getByLabel('Logo do escritório').setInputFiles(join(raiz, 'src/pages/assets/vestorin-icon.png'));
  await pagina.getByAltText('Prévia do logo').waitFor();
  await clicar('Salvar identidade visual');
  await aparece('Logo salvo.');
  // The removal is not saved: leaving the page asks about it, and “Descartar” drops it. The logo
  // saved before must therefore still be on the document.
  await clicar('Remover logo');
  await menu('Imagem da assinatura');
  await clicar('Descartar');
  await menu('Gerador de documentos');

  const procuracao = pagina.getByRole('row', { name: 'Procuração' });
  await pagina.getByLabel('Pôr a imagem da minha assinatura').check();
  const pdf = join(casa, 'procuração.pdf');
  // The path is set before the click, since the export asks for a destination as soon as it
  // starts.
  escolher(pdf);
  await procuracao.getByRole('button', { name: 'PDF' }).click();
  await aparece('Minuta salva em PDF.');
  // Runs a command-line program and returns what it prints; pdftotext and pdfimages must be
  // installed, or the call throws.
  const ler = (programa: string, ...opcoes: string[]) => execFileSync(programa, opcoes, { encoding: 'utf8' });
  const texto = ler('pdftotext', '-layout', pdf, '-');
  const partes = ['Prado <b>& Lemos', 'PODERES ESPECIAIS', 'São Paulo, 5 de março de 2026', 'sem certificado digital'];
  for (const parte of [...partes, 'Sala 12', 'Página 1 de 1']) expect(texto).toContain(parte);
  // Two pictures are expected, the logo and the signature. The pattern takes rows of the type
  // “image” only, so a transparency mask, which the program lists under a type of its own, isn't
  // counted.
  expect(ler('pdfimages', '-list', pdf).match(/^ +\d+ +\d+ image/gm)).toHaveLength(2);

  const docx = join(casa, 'procuração.docx');
  escolher(docx);
  await procuracao.getByRole('button', { name: 'Word (.docx)' }).click();
  await aparece('Minuta salva em Word.');
  // A .docx file is a ZIP archive, so the signature must be found in it as an entry of its own.
  expect([...unzipDocx(readFileSync(docx)).keys()]).toContain('word/media/assinatura.png');
  escolher();
});

test('a document is found from its lawsuit and goes on as a new version', async () => {
  const { id, processoId } = COLECOES.minutas.ler(dados)[1]!;
  await pagina.goto(`https://vestorin.invalid/documentos-processo.html?id=${processoId}`);
  await aparece('Aprovada');
  await clicar('Abrir');
  // Opening the draft from the lawsuit marks its row as the current one, which tells it from other
  // drafts in the table.
  const linha = pagina.locator('tr[aria-current]');
  await linha.getByRole('button', { name: 'Editar' }).click();
  await pagina.getByLabel('Texto da minuta').fill('Texto novo');
  await clicar('Salvar nova versão');
  await aparece('Nova versão salva.');
  // Saving appends a record that points to the one it follows; the opened draft isn't overwritten.
  expect(COLECOES.minutas.ler(dados).at(-1)).toMatchObject({ versaoAnteriorId: id, versao: 3, texto: 'Texto novo' });
  // The keyboard stays with the document.
  await pagina.getByRole('row', { name: 'Procuração' }).locator(':focus').waitFor();
  await pagina.getByRole('row', { name: 'Procuração' }).getByRole('button', { name: 'Histórico' }).click();
  await pagina.getByRole('dialog').getByRole('cell', { name: '1', exact: true }).waitFor();
  // The dialog must be closed, because the next test goes on with the page behind it.
  await pagina.keyboard.press('Escape');
});

test("the office's own model is attached and filled for a lawsuit", async () => {
  const processos = COLECOES.processos.ler(dados);
  // A hundred copies with an id and a client of their own make the list long. They go straight
  // into the store, before the dialog that offers them is opened.
  const outros = Array.from({ length: 100 }, (_, n) => ({ ...processos[0]!, id: `p${n}`, cliente: `Cobrança ${n}` }));
  COLECOES.processos.gravar(dados, [...processos, ...outros]);
  escolher(join(raiz, 'testing/amostras/modelo-escritorio.docx'));
  await pagina.getByLabel('Nome do documento').fill('Procuração da casa');
  await clicar('Anexar arquivo');
  await clicar('Preencher para processo');
  const dialogo = pagina.getByRole('dialog');
  await dialogo.getByText('Campos do modelo: cliente, cpf, numeroCNJ').waitFor();
  const escolhido = dialogo.getByLabel('Processo para preencher').locator(':checked');
  // What is still being typed may turn out to be somebody else's name.
  for (const [procurado, achado] of [
    ['', 'Escolha o processo'],
    ['mart', 'Marta'],
    ['martinho', 'Escolha o processo'],
    ['marta', 'Marta'],
  ] as const) {
    // “mart” has one match and selects it; “martinho” has none, so the selection must fall back to
    // the prompt. Tabbing to the list and back in between must not turn the suggestion into a
    // choice, or the first match would survive the longer word.
    await dialogo.getByLabel('Pesquisar na lista').fill(procurado);
    expect(await escolhido.textContent()).toContain(achado);
    // Whoever only passes the list has chosen nobody.
    await pagina.keyboard.press('Tab');
    await pagina.keyboard.press('Shift+Tab');
  }
  const destino = join(casa, 'preenchida.docx');
  escolher(destino);
  await clicar('Gerar documento');
  await dialogo.getByText('Documento gerado: preenchida.docx').waitFor();
  expect(existsSync(destino)).toBe(true);
});
