import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import type { Processo } from '../src/shared/store/processos.js';
import { salvar } from '../src/store/clientes/clientes.js';
import { listarProcessos } from '../src/store/processos/processos.js';
import { criarFontes } from '../testing/fontes.js';
import { abrirEscritorio, substituirPrograma } from './aplicativo.js';

/**
 * The sources come first, because the application receives their options through its environment
 * when it starts; at the end it is closed before them.
 */
const fontes = await criarFontes();
const { computador, escolher, pagina, encerrar } = await abrirEscritorio({ NODE_OPTIONS: fontes.opcoesDoNode });
afterAll(async () => {
  await encerrar();
  fontes.fechar();
});
const aberto = join(computador.casa, 'aberto');
// This takes the place of the system's opener and writes its first argument without a trailing
// line break, so a test can compare the target exactly.
substituirPrograma(computador, 'xdg-open', `printf %s "$1" >"${aberto}"`);
// Markup in the name has to appear as plain text wherever the name is shown. With nothing but a
// name, the record also serves as the client without document, telephone or lawsuits.
salvar(computador.dados, { nome: 'Zélia <b>Prado</b>' });
// The lawsuit is left with a name in capitals and without accent, so it can reach its client only
// by a comparison that ignores both.
esquecerVinculo('José Ramos', 'JOSE RAMOS');

/** Makes a client's lawsuit one of the old ones, which tell a name only. */
function esquecerVinculo(nome: string, anotado: string): void {
  const arquivo = join(computador.dados, 'processos-demo.json');
  const processos: Processo[] = JSON.parse(readFileSync(arquivo, 'utf8'));
  const antigos = processos.map((processo) =>
    processo.cliente === nome ? { ...processo, clienteId: '', cliente: anotado } : processo,
  );
  writeFileSync(arquivo, JSON.stringify(antigos));
}

/** What the system was asked to open since the last time. */
async function oQueAbriu(): Promise<string> {
  // An empty file counts as not yet written, since the shell creates it before `printf` fills it.
  await expect.poll(() => existsSync(aberto) && readFileSync(aberto, 'utf8')).toBeTruthy();
  const alvo = readFileSync(aberto, 'utf8');
  // Removing the file makes the next call wait for a new request instead of returning this one.
  rmSync(aberto);
  return alvo;
}
const irAosClientes = () => pagina.getByRole('navigation').getByRole('button', { name: 'Clientes' }).click();
const linha = (nome: string) => pagina.locator('tbody tr').filter({ hasText: nome });
/**
 * Reads the value beside a label of the sheet. The label matches as a part of the text, so it has
 * to fit one entry; with two, the locator fails.
 */
const dado = (nome: string) => pagina.locator('dl > div', { hasText: nome }).locator('dd').textContent();
const confirmar = (resposta: string) => pagina.getByRole('alertdialog').getByRole('button', { name: resposta }).click();
const arquivos = (secao: Locator | Page = pagina) => secao.locator('li > span');
const documento = (nome: string) => pagina.getByRole('listitem').filter({ hasText: nome });

function arquivoDoUsuario(nome: string, conteudo: string | Buffer): string {
  const caminho = join(computador.casa, nome);
  writeFileSync(caminho, conteudo);
  return caminho;
}

test('clients are found by name, document, telephone and e-mail', async () => {
  await irAosClientes();
  const busca = pagina.getByRole('searchbox');
  // Each search is meant for one client: spaces around the text, case and accents do not matter,
  // part of a number is enough, and a document may be typed with its punctuation.
  for (const [texto, achados] of [
    [' jose ', ['José Ramos']],
    ['11222333', ['Construtora Aurora Ltda.']],
    ['529.982.247-25', ['Marta Oliveira']],
    ['99654', ['Espólio de Antônio Melo']],
    ['LUCIA.FERRAZ@', ['Lúcia Ferraz']],
    ['<b>', ['Zélia <b>Prado</b>']],
  ] as const) {
    await busca.fill(texto);
    // Texts are read once, without waiting, so the list has to be filtered as soon as the field
    // changes.
    expect(await pagina.locator('tbody td:first-child').allTextContents()).toEqual(achados);
  }
  // The last cell reads as one word because the texts of its four buttons are joined without
  // spaces.
  expect(await linha('Zélia').locator('td').allTextContents()).toEqual([
    'Zélia <b>Prado</b>',
    'Não informado',
    '—',
    '0 processos',
    'VisualizarEditarWhatsAppExcluir',
  ]);
  await busca.fill('ninguém');
  await pagina.getByText('Nenhum cliente encontrado.').waitFor();
});

test('the sheet shows a client and the lawsuits linked to them, by keyboard too', async () => {
  await irAosClientes();
  await linha('José Ramos').getByRole('link').press('Enter');
  // The first value is polled until the sheet has loaded; after that the others can be read
  // directly.
  await expect.poll(() => dado('Telefone')).toBe('(13) 99120-3344');
  expect(await dado('E-mail')).toBe('Não informado');
  expect(await dado('Endereço')).toBe('Avenida Conselheiro Nébias, 1204, ap. 52, Santos, SP, 04102-000');
  // This lawsuit carries no client id any more, so its row proves that the name alone still links
  // it.
  await linha('000004').waitFor();
  await pagina.getByRole('link', { name: 'Voltar aos clientes' }).press('Enter');
  await linha('José Ramos').getByText('1 processo').click();
  await expect.poll(() => dado('CPF ou CNPJ')).toBe('111.444.777-35');

  await irAosClientes();
  await linha('Zélia').getByRole('button', { name: 'Visualizar' }).click();
  await pagina.getByText('Nenhum processo deste cliente.').waitFor();
});

test('from a client’s sheet lead ways to what courts know of him', async () => {
  const { numero } = listarProcessos(computador.dados).find(({ area }) => area === 'Previdenciário')!;
  // Monitoring is switched on through the application's own bridge, before the sheet is opened, so
  // that the row can show the state of a lawsuit not yet checked.
  await pagina.evaluate((dele) => vestorin.bancoMonitorar(dele, true), numero);
  await irAosClientes();
  await linha('José Ramos').click();
  await linha(numero).filter({ hasText: 'Aguardando a 1ª conferência' }).waitFor();
  await pagina.getByRole('button', { name: 'Abrir o Jusbrasil' }).click();
  await confirmar('Abrir');
  // The exact comparison also shows that nothing about the client is added to the address.
  expect(await oQueAbriu()).toBe('https://www.jusbrasil.com.br/consulta-processual/');
  await pagina.getByRole('button', { name: 'Pesquisar no Vestorin' }).click();
  await expect.poll(() => pagina.getByLabel('Pesquisar processos por').inputValue()).toBe('111.444.777-35');
  // Going back returns to the same client's sheet, where the next button is pressed.
  await pagina.goBack();
  await pagina.getByRole('button', { name: 'Buscar processos deste cliente no tribunal' }).click();
  await pagina.getByRole('heading', { name: 'Consulta no tribunal' }).waitFor();
  await pagina.goBack();
  await pagina.getByRole('heading', { name: 'José Ramos' }).waitFor();
});

test('a client is registered from the list and corrected from the sheet', async () => {
  const dialogo = pagina.getByRole('dialog');
  await irAosClientes();
  await pagina.getByRole('button', { name: '+ Novo cliente' }).click();
  await dialogo.getByLabel('Nome ou razão social').fill('Otávio Reis');
  await dialogo.getByRole('button', { name: 'Salvar' }).click();
  await linha('Otávio Reis').click();
  await pagina.getByRole('button', { name: 'Editar' }).click();
  await dialogo.getByLabel('Telefone').fill('(11) 4002-1122');
  // Four digits are too few, so the form answers with its own message before any source has been
  // given an address to return.
  await dialogo.getByLabel('CEP').fill('0410');
  await dialogo.getByRole('button', { name: 'Preencher endereço pelo CEP' }).click();
  await dialogo.getByText('O CEP tem 8 dígitos.').waitFor();
  const campo = (nome: string) => dialogo.getByLabel(nome, { exact: true });
  // Sets the answer of the source before asking for it, then waits until the street is in the
  // field. The answer names street, town and state only, so what happens to the number is the
  // form's own decision.
  async function preencher(cep: string, logradouro: string): Promise<void> {
    fontes.responder = () => ({ json: { logradouro, localidade: 'São Paulo', uf: 'SP' } });
    await campo('CEP').fill(cep);
    await dialogo.getByRole('button', { name: 'Preencher endereço pelo CEP' }).click();
    await expect.poll(() => campo('Endereço').inputValue()).toBe(logradouro);
  }
  // Abbreviated, this is the same street as the one that comes back, "Avenida Brigadeiro Faria
  // Lima", so the number 2300 has to survive. The town with its state appended must not make it
  // look like another place.
  await campo('Endereço').fill('Av. Brig. Faria Lima');
  await campo('Número').fill('2300');
  // As lists from elsewhere write a town.
  await campo('Cidade').fill('São Paulo - SP');
  await preencher('01452-000', 'Avenida Brigadeiro Faria Lima');
  expect(await campo('Número').inputValue()).toBe('2300');
  // In another street it would be somebody else's door.
  for (const antes of ['Rua O', 'Av. Pres. Vergueiro', 'Pres. Vergueiro']) {
    await campo('Endereço').fill(antes);
    await campo('Número').fill('2300');
    await preencher('04101-000', 'Rua Vergueiro');
    expect(await campo('Número').inputValue()).toBe('');
  }
  await campo('Bairro').fill('Paraíso');
  await campo('Observações').fill('Paga à vista');
  await dialogo.getByRole('button', { name: 'Salvar' }).click();
  await expect.poll(() => dado('Telefone')).toBe('(11) 4002-1122');
  // No number appears since the last round cleared it, and the town is the one from the source,
  // without the appended state.
  const endereco = 'Rua Vergueiro, Paraíso, São Paulo, SP, 04101-000';
  expect(await dado('Endereço')).toBe(endereco);

  // Registered once more by mistake, he keeps what his record says.
  await irAosClientes();
  await pagina.getByRole('button', { name: '+ Novo cliente' }).click();
  await campo('Nome ou razão social').fill('Otávio Reis');
  await campo('Cidade').fill('São Paulo');
  await campo('Observações').fill('Prefere a manhã');
  await dialogo.getByRole('button', { name: 'Salvar' }).click();
  // The form offers the existing record of that name; choosing it merges the entry instead of
  // adding a second client.
  await pagina.getByRole('button', { name: /^Otávio Reis · / }).click();
  await linha('Otávio Reis').click();
  // Notes of both entries are kept, the older first, while the address stays that of the record.
  await expect.poll(() => dado('Observações')).toBe('Paga à vista\nPrefere a manhã');
  expect(await dado('Endereço')).toBe(endereco);
});

test('a conversation opens with its greeting, for a client with a telephone', async () => {
  await irAosClientes();
  await linha('Marta Oliveira').getByRole('button', { name: 'WhatsApp' }).click();
  const saudacao = 'Olá, Marta! Aqui é do escritório Prado & Lemos Advogados.';
  // The number is reduced to digits with the country code 55 in front. Encoding matters for the
  // "&" in the office's name, which would otherwise end the text parameter.
  expect(await oQueAbriu()).toBe(`https://wa.me/5511977651020?text=${encodeURIComponent(saudacao)}`);
  await linha('Zélia').getByRole('button', { name: 'WhatsApp' }).click();
  await pagina.getByRole('alert').getByText('Confira o telefone: DDD e número').waitFor();
});

test('files of a client are attached, opened, saved and archived', async () => {
  await irAosClientes();
  await linha('Marta Oliveira').click();
  await pagina.getByText('Nenhum arquivo.').waitFor();
  const anexar = pagina.getByRole('button', { name: 'Anexar arquivo' });
  const hoje = new Date().toLocaleDateString('pt-BR');
  // Random bytes would not survive being treated as text, so equality after opening and saving
  // shows that the content passes through unchanged.
  const bytes = randomBytes(300_000);

  await pagina.getByLabel('Categoria do documento').selectOption('Certidão');
  // The dialog's answer has to be set before the button is pressed, as the click asks for it.
  escolher(arquivoDoUsuario('certidão 2025.pdf', 'antiga'));
  await anexar.click();
  await documento('certidão 2025.pdf').waitFor();
  escolher(arquivoDoUsuario('certidão 2027.PDF', bytes));
  await anexar.click();
  await documento('certidão 2027.PDF').waitFor();
  // The second certificate becomes version 2 although its name differs and its ending is in
  // capitals; the newest stands first.
  expect(await arquivos().allTextContents()).toEqual([
    `Certidão: certidão 2027.PDF · versão 2 · ${hoje}`,
    `Certidão: certidão 2025.pdf · versão 1 · ${hoje}`,
  ]);

  await documento('2027.PDF').getByRole('button', { name: 'Abrir' }).click();
  expect(readFileSync(await oQueAbriu())).toEqual(bytes);
  const copia = join(computador.casa, 'cópia.pdf');
  escolher(copia);
  await documento('2027.PDF').getByRole('button', { name: 'Salvar cópia' }).click();
  await expect.poll(() => existsSync(copia) && readFileSync(copia).equals(bytes)).toBe(true);

  await documento('2025.pdf').getByRole('button', { name: 'Arquivar' }).click();
  await confirmar('Arquivar');
  await documento('2025.pdf').getByText('· Arquivado').waitFor();
  expect(await documento('2025.pdf').getByRole('button').allTextContents()).toEqual(['Abrir', 'Salvar cópia']);
  // The pressed button disappears with the archiving, so the focus has to move to one that
  // remains; otherwise a keyboard user would lose their place.
  expect(await documento('2025.pdf').locator(':focus').textContent()).toBe('Abrir');

  escolher(arquivoDoUsuario('planilha.xlsx', 'x'));
  await anexar.click();
  const recusa = 'Escolha PDF, Word, imagem ou texto de até 20 MB';
  await pagina.getByRole('alert').getByText(recusa).waitFor();
  // The refused file leaves the count at 2, which includes the archived one.
  expect(await arquivos().count()).toBe(2);
});

test('models of the office are named, filed under a sector and found again', async () => {
  await irAosClientes();
  await linha('Marta Oliveira').waitFor();
  // Builds the document area directly in the page, once for editing and once for reading only.
  // This order is what `first()` and `last()` rely on below. Inside this function `pagina` is the
  // browser's window, not the test's page.
  await pagina.locator('#conteudo').evaluate((area) => {
    const pagina = area.ownerDocument.defaultView as unknown as {
      VestorinRepositorio: { montar(pai: unknown, opcoes: object): unknown };
    };
    const opcoes = { escopo: 'modelo', entidadeId: 'escritorio', departamentos: ['Civil', 'Trabalhista'] };
    for (const somenteLeitura of [false, true]) pagina.VestorinRepositorio.montar(area, { ...opcoes, somenteLeitura });
  });
  const edicao = pagina.locator('.repositorio').first();
  const nome = edicao.getByLabel('Nome do documento');
  const anexar = edicao.getByRole('button', { name: 'Anexar arquivo' });
  await anexar.click();
  await pagina.getByRole('alert').getByText('Dê um nome ao documento.').waitFor();

  await nome.fill('Procuração geral');
  // Without a path the dialog counts as cancelled: nothing is attached, and the typed name must
  // still be there for another attempt.
  escolher();
  await anexar.click();
  await expect.poll(() => anexar.isEnabled()).toBe(true);
  expect(await nome.inputValue()).toBe('Procuração geral');
  escolher(arquivoDoUsuario('modelo.docx', 'PK'));
  await edicao.getByLabel('Departamento do modelo').selectOption('Civil');
  await anexar.click();
  await arquivos(edicao).getByText('Outros: Procuração geral').waitFor();
  // Success empties the name, in contrast to the cancelled attempt. The chosen file stays set in
  // the dialog, so the next model uses it again under another name.
  expect(await nome.inputValue()).toBe('');
  await nome.fill('Contestação');
  await edicao.getByLabel('Departamento do modelo').selectOption('Trabalhista');
  await anexar.click();
  await arquivos(edicao).getByText('Contestação').waitFor();

  await edicao.getByRole('searchbox').fill('procuracao');
  expect(await arquivos(edicao).count()).toBe(1);
  await edicao.getByRole('searchbox').fill('');
  await edicao.getByLabel('Filtrar modelos por departamento').selectOption('Trabalhista');
  // The search is cleared beforehand, so the sector alone decides what is listed; the sector
  // stands at the end of the entry.
  expect(await arquivos(edicao).allTextContents()).toEqual([expect.stringMatching(/Contestação .* · Trabalhista$/)]);

  expect(await pagina.locator('.repositorio').last().getByRole('button').count()).toBe(0);
});

test('only a client without lawsuits can be deleted', async () => {
  await irAosClientes();
  await linha('José Ramos').getByRole('button', { name: 'Excluir' }).click();
  await confirmar('Excluir');
  // The refusal comes after the confirmation, and it also holds for a lawsuit that tells its
  // client's name only.
  await pagina.getByRole('alert').getByText('Este cliente tem processos').waitFor();
  await linha('Zélia').getByRole('button', { name: 'Excluir' }).click();
  await confirmar('Cancelar');
  // Pressing the button again requires the row to be there still, which proves that cancelling
  // deleted nothing.
  await linha('Zélia').getByRole('button', { name: 'Excluir' }).click();
  await confirmar('Excluir');
  await pagina.getByText('Cliente excluído.').waitFor();
  expect(await linha('Zélia').count()).toBe(0);
  await linha('José Ramos').waitFor();
});
