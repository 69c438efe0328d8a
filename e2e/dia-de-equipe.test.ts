/*
 * Plays one working day through three app windows against a server that runs as a process of its
 * own, with a database file that outlives it. `beforeAll` starts the server, creates the office
 * and signs up three people at once, each at a separate computer. The tests then build on each
 * other: the manager lets the others in, opens a lawsuit, survives the server's death, and goes on
 * with the same lawsuit and client. They have to run in this order, and `ligado` stands for
 * whichever server process runs at the time.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import { numeroJudicial } from '../testing/escritorio.js';
import { criarFontes } from '../testing/fontes.js';
import { gazetaDeExemplo } from '../testing/gazeta.js';
import { novaPasta } from '../testing/pasta-de-testes.js';
import { type Aplicativo, abrirAplicativo, novoComputador, responderDialogos } from './aplicativo.js';
import { type Ligado, prepararServidor } from './programa-do-servidor.js';

/**
 * A new office's day at three computers and one server, which is killed in the middle of it. What each page does is
 * tried elsewhere; here they work together.
 */

const SENHA = 'cartório 2027';
const pasta = novaPasta();
const arquivo = join(pasta, 'central.db');

let fontes: Awaited<ReturnType<typeof criarFontes>>;
let servidor: Awaited<ReturnType<typeof prepararServidor>>;
let ligado: Ligado;
/**
 * Windows and home folders are collected here as they come, so that `afterAll` can close and
 * delete them.
 */
const mesas: Aplicativo[] = [];
const casas: string[] = [];
let helena: Page;
let ana: Page;
let beto: Page;
/** What each of them chooses in the system's file dialogs. */
const escolhas = new Map<Page, (arquivo: string) => void>();

/**
 * Sits one person down at a new computer and creates the account, up to the point where the office
 * is still missing. The server must be running already, since its port goes into the computer's
 * settings.
 */
async function sentar(nome: string): Promise<Page> {
  const computador = novoComputador({ VESTORIN_CENTRAL_URL: `http://127.0.0.1:${ligado.porta}` });
  // Noted before the app is opened, so that the folder is deleted even if opening fails.
  casas.push(computador.casa);
  const escolher = responderDialogos(computador);
  const aberto = await abrirAplicativo(computador);
  const { pagina } = aberto;
  mesas.push(aberto);
  escolhas.set(pagina, escolher);
  await pagina.getByRole('button', { name: 'Criar minha conta' }).click();
  await pagina.getByLabel('Nome completo').fill(nome);
  // The first name in lower case. `vincular` below builds the address by the same rule and would
  // find no account if the two differed.
  await pagina.getByLabel('E-mail').fill(`${nome.split(' ')[0]!.toLowerCase()}@pradolemos.adv.br`);
  // Without `exact` the label would also match the field that confirms the password.
  await pagina.getByLabel('Senha', { exact: true }).fill(SENHA);
  await pagina.getByLabel('Confirme a senha').fill(SENHA);
  await pagina.keyboard.press('Enter');
  await pagina.getByText('Falta o vínculo com o escritório').waitFor();
  return pagina;
}

beforeAll(async () => {
  fontes = await criarFontes();
  // The gazette's address gets example notices, any other source a 404.
  fontes.responder = async ({ endereco }) => (endereco.includes('comunica') ? gazetaDeExemplo(endereco) : 404);
  // The server is another process, so the pretend sources reach it through Node's options. What
  // follows the spread wins over the same names in this machine's environment.
  servidor = await prepararServidor({
    ...process.env,
    NODE_OPTIONS: fontes.opcoesDoNode,
    VESTORIN_CENTRAL_DB: arquivo,
    VESTORIN_MONITOR006_ATIVO: '0',
  });
  ligado = await servidor.ligar();
  await servidor.terminal('criar-escritorio', 'Prado & Lemos');
  // They sign up side by side, but `Promise.all` keeps the order of the names, so each page lands
  // in its own variable whoever is done first.
  [helena, ana, beto] = (await Promise.all(['Helena Prado', 'Ana Lemos', 'Beto Reis'].map(sentar))) as [
    Page,
    Page,
    Page,
  ];
});
// The windows close before the server they talk to stops, and the folders go last, when no app
// uses them any more.
afterAll(async () => {
  await Promise.all(mesas.map(({ fechar }) => fechar()));
  await servidor.desligar(ligado.processo, 'SIGTERM');
  for (const casa of casas) await apagarPassageira(casa);
  fontes.fechar();
});

const ir = (pagina: Page, chave: string) => pagina.locator(`#menu [data-page="${chave}"]`).click();
const botao = (pagina: Page, nome: string) => pagina.getByRole('button', { name: nome, exact: true });
const campo = (pagina: Page, nome: string) => pagina.getByRole('dialog').getByLabel(nome);
const linha = (pagina: Page, texto: string) => pagina.locator('tbody tr', { hasText: texto });
const painel = (pagina: Page) => pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();

test('the manager lets two colleagues in, whose windows open by themselves', async () => {
  // Nobody belongs to the office yet, so no window could let the first person in; the server's
  // terminal does it. Her waiting window then opens the dashboard by itself.
  await servidor.terminal('incluir-gerente', 'helena@pradolemos.adv.br');
  await painel(helena);
  await botao(helena, 'Incluir colegas').click();
  // Whoever is let in gets his rights in the same breath.
  async function vincular(nome: string): Promise<void> {
    // Pressed with Enter and followed by typing without a click: the dialog has to put the focus
    // into its field.
    await botao(helena, '+ Novo colaborador').press('Enter');
    await helena.getByRole('dialog').waitFor();
    await helena.keyboard.type(`${nome.split(' ')[0]!.toLowerCase()}@pradolemos.adv.br`);
    await helena.keyboard.press('Enter');
    await helena
      .getByRole('dialog', { name: `Incluir ${nome}` })
      .getByText('Conta criada em')
      .waitFor();
    await botao(helena, 'Incluir no escritório').click();
    await helena.getByRole('dialog', { name: `Permissões de ${nome}` }).waitFor();
  }
  await vincular('Ana Lemos');
  await campo(helena, 'Ver agenda').check();
  await botao(helena, 'Salvar').click();
  // A new collaborator starts with three rights, to see lawsuits, clients and documents. The
  // agenda makes it 4.
  await linha(helena, 'Ana').getByText('4 de 12').waitFor();
  await vincular('Beto Reis');
  // Takes away the three that everybody starts with: 3 − 3 = 0. The last but one test relies on
  // his having none.
  for (const direito of ['Ver processos', 'Ver clientes', 'Ver documentos']) await campo(helena, direito).uncheck();
  await botao(helena, 'Salvar').click();
  await linha(helena, 'Beto').getByText('0 de 12').waitFor();
  await linha(helena, 'Helena Prado').getByText('Gerente').waitFor();
  // Nothing was done in these two windows since signing up; they learn from the server that they
  // were let in.
  await Promise.all([painel(ana), painel(beto)]);
});

test('a restricted lawsuit reaches the one colleague whom it was opened to, its files included', async () => {
  const procuracao = join(pasta, 'procuração.pdf');
  writeFileSync(procuracao, '%PDF-1.4\nOutorgo poderes a Helena Prado.\n%%EOF');
  // Her list is open before the lawsuit exists, so that what appears in it later comes without her
  // reloading it.
  await ir(ana, 'processos');
  await ir(helena, 'processos');
  await botao(helena, '+ Novo processo').click();
  await campo(helena, 'Título').fill('Guarda de Sofia');
  await campo(helena, 'Quem vê').selectOption('restrito');
  // One wrong digit, and nobody would ever hear of the lawsuit.
  await campo(helena, 'Número CNJ').fill('0000001-45.2024.8.26.0100');
  await helena.keyboard.press('Enter');
  await helena.getByText('Confira os 20 dígitos e o dígito verificador.').waitFor();
  // The lawsuit is saved without a number, which is why the next test finds it as "sem número
  // CNJ".
  await campo(helena, 'Número CNJ').fill('');
  await botao(helena, 'Salvar').click();
  await linha(helena, 'Sofia').click();
  // The answer to the file dialog is set before the button is pressed, since the dialog is
  // answered as soon as it opens.
  escolhas.get(helena)!(procuracao);
  await botao(helena, '+ Adicionar arquivo').click();
  // The system's dialog leaves the pointer anywhere.
  await helena.getByRole('heading', { name: /^O que vem/ }).hover();
  await helena.getByText('procuração.pdf').waitFor();
  await botao(helena, 'Acessos').click();
  // Looked at before access is given. Together with the row awaited below, this shows that the
  // access and nothing else brought the lawsuit to her.
  expect(await linha(ana, 'Sofia').count()).toBe(0);
  await helena.getByLabel('Acesso de Ana Lemos').selectOption('Vê');
  await botao(helena, 'Mudar acesso').click();
  // Her list takes it in while she looks at it.
  await linha(ana, 'Sofia').getByRole('button', { name: 'Arquivos' }).click();
  const copia = join(pasta, 'cópia.pdf');
  escolhas.get(ana)!(copia);
  await botao(ana, 'Salvar cópia').click();
  await ana.getByText('Cópia salva').waitFor();
  // Compares the bytes of both files. The message was awaited first, because the copy may be
  // unfinished until then.
  expect(readFileSync(copia)).toEqual(readFileSync(procuracao));
});

test('the server is killed while all of them write: they hear of it, and everything is there once', async () => {
  await ir(helena, 'financeiro');
  await botao(helena, '+ Novo acordo').click();
  await campo(helena, 'Processo').selectOption({ label: 'Guarda de Sofia · sem número CNJ' });
  await campo(helena, 'Valor do acordo').fill('1000');
  await campo(helena, 'Honorários').fill('30');
  await botao(helena, 'Salvar').click();
  await helena.getByText('Acordo salvo.').waitFor();
  // After saving, the focus returns to the button that opened the form, so that a keyboard user
  // goes on from there.
  expect(await helena.evaluate(() => document.activeElement?.textContent)).toBe('+ Novo acordo');
  await botao(helena, '+ Novo lançamento').click();
  await campo(helena, 'Natureza').selectOption('Honorários contratuais');
  await campo(helena, 'Valor').fill('250');
  await campo(helena, 'Descrição').fill('Honorários iniciais');

  await Promise.all([ir(ana, 'chat'), ir(beto, 'chat')]);
  await botao(ana, 'Nova conversa').click();
  await ana.getByLabel('Beto Reis').check();
  await botao(ana, 'Iniciar conversa').click();
  const deAna = ana.getByLabel('Mensagem para Beto Reis');
  await deAna.fill('A audiência é às 14h');
  await deAna.press('Enter');
  await beto.getByRole('button', { name: /^Ana Lemos/ }).click();
  const deBeto = beto.getByLabel('Mensagem para Ana Lemos');
  // `pressSequentially` adds keys to what is there, whereas `fill` replaces it. Half of the
  // sentence is typed before the server dies and half after, and the draft has to hold both.
  await deBeto.pressSequentially('Levo os ');

  // SIGKILL leaves the server no time to finish, and the entry is saved at the same moment. It may
  // or may not have been written; either way there has to be one in the end.
  await Promise.all([servidor.desligar(ligado.processo, 'SIGKILL'), botao(helena, 'Salvar').click()]);
  await deAna.fill('No fórum central');
  await deAna.press('Enter');
  await deBeto.pressSequentially('documentos');
  for (const pagina of [helena, ana, beto]) await pagina.getByText('O servidor do escritório não responde').waitFor();
  await helena.getByText('Sem contato com o servidor do escritório').waitFor();

  // On the same port, because the apps were started with the server's address and look for it
  // there.
  ligado = await servidor.ligar(ligado.porta);
  for (const pagina of [helena, ana, beto]) {
    await pagina.getByText('O servidor do escritório não responde').waitFor({ state: 'detached' });
  }
  // The three recover differently: the manager saves her form again, the message sent during the
  // outage goes out by itself, and the half-typed one waits for its writer.
  await botao(helena, 'Salvar').click();
  await linha(helena, 'Honorários iniciais').waitFor();
  // Awaited before the last message is sent, which fixes the order that the database is asked for
  // below.
  await beto.getByRole('log').getByText('No fórum central').waitFor();
  await deBeto.press('Enter');
  await ana.getByRole('log').getByText('Levo os documentos').waitFor();
  const db = new Sqlite(arquivo, { readonly: true });
  const todos = (consulta: string) => db.prepare(consulta).pluck().all();
  // One row proves both that nothing was lost and that the second save didn't double what the
  // first may have written.
  expect(todos('SELECT descricao FROM finp_lancamentos')).toEqual(['Honorários iniciais']);
  expect(todos('SELECT texto FROM chat003_mensagens ORDER BY rowid')).toEqual([
    'A audiência é às 14h',
    'No fórum central',
    'Levo os documentos',
  ]);
  db.close();
});

test('a lead, a task and a search go on from there; who has no rights sees none of it', async () => {
  await ir(helena, 'captacao');
  await botao(helena, '+ Novo possível cliente').click();
  await campo(helena, 'Nome').fill('Padaria Sol');
  await botao(helena, 'Salvar').click();
  await botao(helena, 'Cadastrar como cliente').click();
  await ir(ana, 'clientes');
  await linha(ana, 'Padaria Sol').waitFor();

  await ir(helena, 'processos');
  await linha(helena, 'Sofia').click();
  await botao(helena, 'Providências').click();
  await helena.getByLabel('O que fazer').fill('Ouvir a avó');
  await helena.keyboard.press('Enter');
  await ir(ana, 'prazos');
  await ana.getByRole('link', { name: 'Ouvir a avó' }).click();
  await ana.getByRole('cell', { name: 'Ouvir a avó' }).waitFor();
  await ana.getByRole('link', { name: 'Voltar' }).click();
  // Going back puts the focus on the link she had left by. That happens once the list is there
  // again, so it is waited for.
  await ana.waitForFunction(() => document.activeElement?.textContent === 'Ouvir a avó');

  await ir(helena, 'pesquisas');
  await helena.getByLabel('O que pesquisar').fill(numeroJudicial(1));
  await helena.keyboard.press('Enter');
  // The gazette is the one source that answers; the others give 404, and the search has to end all
  // the same.
  await helena.getByText('Pesquisa concluída').waitFor();

  await ir(beto, 'dashboard');
  await beto.getByText('Ainda não há nenhuma função liberada para você.').waitFor();
  await beto.getByText('Nada que você possa ver.').waitFor();
  // Read after the two sentences above, when the page is drawn. The words are from records made
  // earlier in the day.
  expect(await beto.locator('#conteudo').innerText()).not.toMatch(/Sofia|Padaria|Honorários/);
});

test('two who change one record at once keep each other’s words', async () => {
  await ir(helena, 'colaboradores');
  await linha(helena, 'Ana').getByRole('button', { name: 'Editar permissões' }).click();
  // The fifth right lets her register new clients, but not change this one, which the manager
  // registered: that takes access to the record itself, given further down.
  await campo(helena, 'Alterar clientes').check();
  await botao(helena, 'Salvar').click();
  await linha(helena, 'Ana').getByText('5 de 12').waitFor();
  await ir(ana, 'clientes');
  await botao(ana, '+ Novo cliente').waitFor();
  // Nobody is offered a form that the server would refuse at its end.
  expect(await linha(ana, 'Padaria Sol').getByRole('button', { name: 'Editar' }).count()).toBe(0);
  await ir(helena, 'clientes');
  await linha(helena, 'Padaria Sol').click();
  await botao(helena, 'Acessos').click();
  await helena.getByLabel(/^Acesso de Ana/).selectOption('Vê e altera');
  await botao(helena, 'Mudar acesso').click();
  await ir(helena, 'clientes');
  // Both forms are opened before either is saved, so both start from the same state of the client;
  // otherwise nothing would collide.
  for (const pagina of [helena, ana])
    await linha(pagina, 'Padaria Sol').getByRole('button', { name: 'Editar' }).click();

  await campo(ana, 'Telefone').fill('(13) 3232-1010');
  await campo(ana, 'Descrição').fill('Prefere ligações à tarde');
  await botao(ana, 'Salvar').click();
  await ana.getByText('Cliente salvo.').waitFor();
  // She changes the e-mail, which her colleague left alone, and the description, which both
  // changed. The description alone is a conflict.
  await campo(helena, 'E-mail').fill('sol@padaria.example');
  await campo(helena, 'Descrição').fill('Cliente desde 2027');
  await botao(helena, 'Salvar').click();
  // The save is held back and the colleague's words are shown beside the form, which stays open
  // for her to join the two texts and save again.
  await helena.getByText('um colega gravou: Descrição “Prefere ligações à tarde”').waitFor();
  await campo(helena, 'Descrição').fill('Cliente desde 2027. Prefere ligações à tarde');
  await botao(helena, 'Salvar').click();
  await linha(helena, 'Padaria Sol').click();
  // The telephone is the proof: it was saved by the colleague while the manager's form was open
  // without it, and her later save must not wipe it out.
  for (const texto of ['(13) 3232-1010', 'sol@padaria.example', 'Cliente desde 2027. Prefere ligações à tarde']) {
    await helena.locator('#conteudo').getByText(texto).last().waitFor();
  }

  // The page that is open follows whoever changes its client.
  await linha(ana, 'Padaria Sol').getByRole('button', { name: 'Editar' }).click();
  await campo(ana, 'Telefone').fill('(13) 3232-2020');
  await botao(ana, 'Salvar').click();
  await helena.locator('#conteudo').getByText('(13) 3232-2020').last().waitFor();
});
