/*
 * Drives the data-migration page of a running office as a user would, then reads the stored
 * records to see what arrived. A file is written to the home folder, handed to the file chooser
 * and analysed, and the preview is mapped and corrected until the import can go through. The tests
 * share one page and one data folder and run in order. Waiting for a visible text is itself the
 * assertion here, since the wait fails on timeout; counts and input values are read at a single
 * moment and so come after such a wait.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Processo } from '../src/shared/store/processos.js';
import { listar, salvar } from '../src/store/cadastros/cadastros.js';
import { COLECOES } from '../src/store/colecoes.js';
import { exportacaoDeExemplo, pacoteDeExemplo } from '../testing/exportacao.js';
import { abrirEscritorio } from './aplicativo.js';

const { computador, escolher, pagina, encerrar } = await abrirEscritorio();
const pasta = computador.dados;
beforeAll(() => pagina.getByRole('button', { name: 'Migração de dados' }).click());
afterAll(encerrar);

const clicar = (nome: string) => pagina.getByRole('button', { name: nome, exact: true }).click();
const responder = (resposta: string) => pagina.getByRole('alertdialog').getByRole('button', { name: resposta }).click();
const mensagem = (texto: string | RegExp) => pagina.locator('#aviso').getByText(texto).waitFor();
/**
 * The exact match matters: as a mere part of the label, “Cliente linha 1” would also fit “Cliente
 * linha 10”.
 */
const campo = (nome: string, linha: number) => pagina.getByLabel(`${nome} linha ${linha}`, { exact: true });
const linha = (numero: number) => pagina.getByRole('form', { name: `Linha ${numero} — ` });
const emFoco = (alvo: Locator) => alvo.evaluate((elemento) => elemento === elemento.ownerDocument.activeElement);
/**
 * Reads the figures without waiting for them to change. In the expected values the first is the
 * sum of the other three, the second is what would be imported, and the last is what still has to
 * be corrected.
 */
const contagens = () => pagina.locator('[data-metric] strong').allTextContents();
/**
 * Reads the folder afresh at each call. The cast hides that a number nobody has stored gives
 * undefined, which the refusal test relies on.
 */
const doNumero = (numero: string) =>
  COLECOES.processos.ler(pasta).find((processo) => processo.numero === numero) as Processo;

/**
 * The chooser's answer has to be set before the click that asks for it. The function doesn't wait
 * for the analysis to end; its callers wait for a text of the result.
 */
async function analisar(nome: string, conteudo: string | Buffer): Promise<void> {
  const arquivo = join(computador.casa, nome);
  writeFileSync(arquivo, conteudo);
  escolher(arquivo);
  await clicar('Escolher arquivo');
}

/**
 * A new analysis has to be confirmed, so the dialog is part of each round. A wrong choice of
 * columns is told only after that answer.
 */
async function mapear(colunas: Readonly<Record<string, string>>): Promise<void> {
  await pagina.getByText('Escolher as colunas do arquivo').click();
  for (const [nome, coluna] of Object.entries(colunas)) {
    await pagina.getByLabel(`Coluna para ${nome}`).selectOption(coluna);
  }
  await clicar('Analisar com estas colunas');
  await responder('Analisar de novo');
}

test('the export of another system is mapped, corrected line by line and imported', async () => {
  await analisar('processos.csv', exportacaoDeExemplo());
  await pagina.getByRole('heading', { name: 'Arquivo: processos.csv' }).waitFor();
  expect(await contagens()).toEqual(['9', '0', '0', '9']);
  await pagina.getByText('Falta no arquivo: Cliente, Área jurídica.').waitFor();
  await pagina.getByText('Ficam de fora da importação as colunas: pasta, polo_ativo, materia.').waitFor();
  // The same column is chosen twice on purpose. The refusal leaves the choices open, so below only
  // the second one is changed and the analysis asked for again.
  await mapear({ Cliente: 'polo_ativo', 'Área jurídica': 'polo_ativo' });
  await mensagem('Uma coluna foi escolhida duas vezes');
  await pagina.getByLabel('Coluna para Área jurídica').selectOption('materia');
  await clicar('Analisar com estas colunas');
  await responder('Analisar de novo');
  await mensagem('Arquivo analisado com estas colunas.');
  expect(await contagens()).toEqual(['9', '5', '1', '3']);
  await pagina.getByText('Para importar, resolva antes').waitFor();

  // The fourth line has two problems; what is typed elsewhere meanwhile stays as well.
  expect(await campo('Cliente', 4).inputValue()).toBe('Sebastião Luís Guimarães');
  await campo('Número CNJ', 7).fill('1009983-81.2025.8.26.0405');
  // Emptying the name doesn't erase it: the preview row and the stored lawsuit are both expected
  // to carry the name from the file, together with the CPF typed here.
  await campo('Cliente', 4).fill('');
  await campo('CPF ou CNPJ', 4).fill('047.216.380-94');
  await campo('CPF ou CNPJ', 4).press('Enter');
  await linha(4).getByText('Confira a data: 31/02/2025').waitFor();
  expect(await campo('CPF ou CNPJ', 4).inputValue()).toBe('047.216.380-94');
  await campo('Data de abertura', 4).fill('28/02/2025');
  await linha(4).getByRole('button', { name: 'Conferir de novo' }).click();
  await linha(4).waitFor({ state: 'detached' });
  expect(await campo('Número CNJ', 7).inputValue()).toBe('1009983-81.2025.8.26.0405');
  await campo('Número CNJ', 7).press('Enter');
  await linha(7).waitFor({ state: 'detached' });
  // Who looks something up meanwhile finds his work again, also from another document.
  await campo('Observações', 10).fill('Conferir');
  await pagina.getByRole('button', { name: 'Processos', exact: true }).click();
  await pagina.getByRole('link', { name: '+ Novo processo' }).click();
  await pagina.getByLabel('Nome do cliente').waitFor();
  await pagina.getByRole('button', { name: 'Migração de dados' }).click();
  await linha(10).waitFor();
  expect(await linha(7).count()).toBe(0);
  expect(await campo('Observações', 10).inputValue()).toBe('Conferir');
  await campo('Número CNJ', 10).focus();
  expect(await emFoco(campo('Número CNJ', 10))).toBe(true);
  await linha(10).getByRole('button', { name: 'Descartar esta linha' }).click();
  await responder('Descartar');
  await mensagem('Linha descartada.');
  await pagina.getByText('1 linha descartada').waitFor();
  expect(await contagens()).toEqual(['8', '7', '1', '0']);
  await pagina.getByRole('row', { name: 'Sebastião Luís Guimarães 047.216.380-94' }).waitFor();

  await clicar('Importar 7 processos');
  await pagina.getByText('Importar 7 processos?').waitFor();
  await responder('Importar');
  await mensagem('7 processos importados.');
  expect(await pagina.getByRole('heading', { name: 'Arquivo' }).count()).toBe(0);
  // Seven of these were just imported, so the office had six before.
  expect(COLECOES.processos.ler(pasta)).toHaveLength(13);
  const processo = doNumero('5008812-25.2025.4.03.6183');
  expect(processo).toMatchObject({
    cliente: 'Sebastião Luís Guimarães',
    area: 'Previdenciário',
    abertura: '2025-02-28',
    observacoes: 'Benefício negado – recurso em preparo\r\nCliente prefere contato à tarde',
  });
  // The client is found through the lawsuit's link, not by name, and the CPF typed with dots and
  // dash is stored as digits alone.
  expect(COLECOES.clientes.ler(pasta).find(({ id }) => id === processo.clienteId)?.documento).toBe('04721638094');
});

test('a package brings tasks, amounts, papers and history along, or nothing at all', async () => {
  await analisar('pacote.zip', pacoteDeExemplo({ hash: '0'.repeat(64) }));
  await pagina.getByText(/^• anexos, entrada 1: o arquivo .* mudou depois que o pacote foi feito$/).waitFor();
  // The button's name carries the number of lawsuits, so the pattern looks for any digit. One
  // attachment that doesn't match its hash holds back the whole package.
  expect(await pagina.getByRole('button', { name: /^Importar \d/ }).count()).toBe(0);

  await analisar('pacote.zip', pacoteDeExemplo());
  await pagina.getByText('Conferir um por um').click();
  await pagina.getByText('1013356-52.2023.8.26.0224 — Honorários contratuais · R$ 12.500,00').waitFor();
  await clicar('Importar 2 processos');
  await responder('Importar');
  await mensagem('2 processos importados.');

  // The id is given by this office, so finding it on the task, the fee and the request shows that
  // their links were set to the imported lawsuit.
  const { id: processoId } = doNumero('1013356-52.2023.8.26.0224');
  expect(listar(pasta, 'prazos').at(-1)).toMatchObject({ titulo: 'Protocolar réplica', processoId });
  expect(listar(pasta, 'financeiro').slice(-2)).toMatchObject([{ valor: 12500, processoId }, { valor: 318.4 }]);
  const procuracao = COLECOES.solicitacoes.ler(pasta).find((pedido) => pedido.processoId === processoId);
  expect(procuracao).toMatchObject({ nome: 'Procuração assinada', status: 'Recebido' });
  // Without an attachment the path would end at the folder itself, and reading it as a file fails
  // the test.
  const anexo = join(pasta, 'anexos-laboratorio', procuracao?.anexo?.arquivo ?? '');
  expect(readFileSync(anexo, 'utf8')).toBe('%PDF-1.4\n% procuração\n');
  expect(doNumero('5002214-47.2024.4.03.6100').historicoMigrado).toHaveLength(1);
});

test('a refusal leaves the preview as it was', async () => {
  const cabecalho = 'cliente;numero;area;responsavel';
  await analisar('uma.csv', `${cabecalho}\nNair Reis;1000459-92.2026.8.26.0577;Civil;Tiago Nunes`);
  await pagina.getByRole('cell', { name: 'Nair Reis' }).waitFor();
  // A file with only a heading is refused, and the preview of the file before it has to stay,
  // since it is imported further down.
  await analisar('vazia.csv', cabecalho);
  await mensagem('A planilha está vazia');
  escolher();
  await clicar('Escolher arquivo');
  // No path was given this time, so no text tells the end. The button being usable again does, and
  // it has to be polled because isEnabled answers for the moment only.
  await expect.poll(() => pagina.getByRole('button', { name: 'Escolher arquivo' }).isEnabled()).toBe(true);

  // Written straight to the store, behind the page's back, so that the data no longer match what
  // the analysis saw.
  salvar(pasta, 'prazos', { titulo: 'Tarefa de outra janela', data: '2027-02-10' });
  await clicar('Importar 1 processo');
  await responder('Importar');
  await mensagem('Os dados do escritório mudaram depois da análise.');
  await pagina.getByRole('cell', { name: 'Nair Reis' }).waitFor();
  expect(doNumero('1000459-92.2026.8.26.0577')).toBeUndefined();
});

test('of many pending lines the first ones are shown, with what the analysis reads in them', async () => {
  const processos = Array.from({ length: 250 }, (_, indice) => ({
    'Nome Cliente': `Cliente ${indice}`,
    Processo: `${indice}/2026`,
    Área: 'Civil',
    Advogado: 'Tiago Nunes',
  }));
  await analisar('processos.json', JSON.stringify({ processos }));
  await pagina.getByText('Exibindo 200 de 250').waitFor();
  await pagina.getByText('A maioria espera pelo mesmo: Este número CNJ não existe. Acerte isso na planilha').waitFor();
  expect(await contagens()).toEqual(['250', '0', '0', '250']);
  expect(await campo('Cliente', 201).inputValue()).toBe('Cliente 199');
  await pagina.getByRole('button', { name: 'Consultar A corrigir' }).click();
  expect(await emFoco(linha(2))).toBe(true);
});

test('a lawyer who works alone, and hasn’t written his name yet, learns that it takes the place of a column', async () => {
  // Only the name and the link to a colleague are emptied; the rest of the settings is written
  // back. The page is then left and opened again before the next analysis.
  COLECOES.configuracao.gravar(pasta, { ...COLECOES.configuracao.ler(pasta), nomePerfil: '', colaboradorId: '' });
  await clicar('Configurações e backup');
  await clicar('Migração de dados');
  await analisar('sem-advogado.csv', 'cliente;numero;area\nNair Reis x Banco Sul;1000459-92.2026.8.26.0577;Civil');
  await pagina.getByText('escreva o seu nome em Configurações e backup e volte aqui').waitFor();
  // Whatever has to be mended in the file is said at once.
  await pagina.getByText('O cliente vem com a parte contrária, como em “Nair Reis x Banco Sul”').waitFor();
});
