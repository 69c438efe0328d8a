/*
 * Drives a packaged build of the application through its real window and compares what the page
 * says with what lies in the data folder. The tests share one computer, one window and the helpers
 * below, and they build on each other: the first saves the good backup at `copia`, and the next
 * two restore from it, so they must run in the order written. The update test stands last because
 * the application quits in it.
 */
import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import { lerIndice, nomeNoRepositorio, PASTA_REPOSITORIO } from '../src/store/arquivos/repositorio.js';
import { COLECOES, DO_COMPUTADOR } from '../src/store/colecoes.js';
import { anexarDocumentosDeExemplo, criarEscritorioDeExemplo } from '../testing/exemplo.js';
import { criarPublicacao } from '../testing/publicacao.js';
import { construir } from '../tools/construir.mjs';
import {
  type Aplicativo,
  abrirAplicativo,
  entrar,
  novoComputador,
  PROPRIETARIO,
  responderDialogos,
} from './aplicativo.js';

const SENHA = 'arquivo morto 2027';

/** Only an installed build updates itself, so this office works with one. */
const construido = join(import.meta.dirname, '..', 'node_modules', `.instalado-${process.pid}`);
const computador = novoComputador();
/**
 * A path handed to `escolher` goes on answering the file dialogs until the next call; the tests
 * choose once, then save, check and restore.
 */
const escolher = responderDialogos(computador);
const copia = join(computador.casa, 'copia.vestorinbackup');
let publicacao: Awaited<ReturnType<typeof criarPublicacao>>;
let aplicativo: Aplicativo;
let pagina: Page;

/**
 * Assigns the shared variables anew, so the helpers below, which read `pagina` when called, follow
 * the window that opens after a restart.
 */
async function abrir(): Promise<void> {
  aplicativo = await abrirAplicativo(computador, construido);
  pagina = aplicativo.pagina;
  await entrar(pagina);
}

beforeAll(async () => {
  publicacao = await criarPublicacao();
  // Has to be set before `abrir`, since the application gets its environment when it starts.
  computador.ambiente.VESTORIN_CONTA_URL = publicacao.origem;
  await construir({ destino: construido, empacotado: true });
  await abrir();
  criarEscritorioDeExemplo(computador.dados);
  await anexarDocumentosDeExemplo(computador.dados, 'Marta Oliveira');
});
afterAll(async () => {
  // The question marks matter when `beforeAll` fails half way: the variables are then still
  // undefined, although their types don't say so, and the folders must go all the same.
  await aplicativo?.fechar();
  publicacao?.fechar();
  rmSync(construido, { recursive: true, force: true });
  await apagarPassageira(computador.casa);
});

const irPara = (nome: string) => pagina.getByRole('navigation').getByRole('button', { name: nome }).click();
/**
 * Without `exact`, part of a name would match regardless of case: 'Ligar' would also find
 * 'Desligar cópias automáticas', and Playwright refuses to click when several elements match.
 */
const clicar = (nome: string) => pagina.getByRole('button', { name: nome, exact: true }).click();
const mensagem = (texto: string | RegExp) => pagina.locator('#aviso').getByText(texto).waitFor();
const campoDaSenha = () => pagina.getByLabel('Senha do arquivo de backup');

async function comSenha(senha: string, botao: string): Promise<void> {
  await campoDaSenha().fill(senha);
  await clicar(botao);
}

/** A password for new files is typed twice. */
async function comSenhaNova(senha: string, botao: string, repetida = senha): Promise<void> {
  await comSenha(senha, botao);
  const dialogo = pagina.getByRole('dialog', { name: /^Repita a senha/ });
  await dialogo.getByRole('textbox').fill(repetida);
  await dialogo.getByRole('button', { name: 'Continuar' }).click();
}

async function restaurar(): Promise<void> {
  await comSenha(SENHA, 'Restaurar backup');
  // Looks for the button within the alert dialog, as 'Restaurar' is also part of 'Restaurar
  // backup' on the page behind it.
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Restaurar' }).click();
  await mensagem('Backup restaurado.');
}

/** Every file of the data folder by its path: the records of the collections, the bytes of all others. */
function conteudo(): Record<string, unknown> {
  // The recursive listing has folders in it too. Names without an extension are dropped, since
  // reading a folder as a file would throw.
  const arquivos = readdirSync(computador.dados, { recursive: true, encoding: 'utf8' }).filter((nome) =>
    /\.\w+$/.test(nome),
  );
  return Object.fromEntries(
    arquivos.map((nome) => {
      const bytes = readFileSync(join(computador.dados, nome));
      // Parsed records compare by value, so neither spacing nor the order of keys counts. Base64
      // makes the other files plain strings for `toEqual`.
      return [nome, nome.endsWith('.json') ? JSON.parse(bytes.toString()) : bytes.toString('base64')];
    }),
  );
}

test('a backup brings everything back after the data folder is gone', async () => {
  await irPara('Configurações');
  // 'onze letras' has 11 characters, one fewer than the rule asks.
  await comSenha('onze letras', 'Salvar backup');
  await mensagem('A senha tem 12 caracteres ou mais.');
  await campoDaSenha().fill('');
  await pagina.getByLabel('Aceitar backup antigo').check();
  await clicar('Restaurar backup');
  await mensagem('Crie uma senha de 12 caracteres ou mais');
  await pagina.getByLabel('Aceitar backup antigo').uncheck();
  escolher(copia);
  await comSenhaNova(SENHA, 'Salvar backup', `${SENHA}.`);
  await mensagem('As senhas digitadas não são iguais. Nada foi feito.');
  expect(existsSync(copia)).toBe(false);
  await comSenhaNova(SENHA, 'Salvar backup');
  await mensagem('Backup salvo. Guarde bem a senha.');
  expect(await campoDaSenha().inputValue()).toBe('');
  // Long enough for the length rule, so the refusal comes from trying it on the backup.
  await comSenha('outra senha qualquer', 'Conferir um backup');
  await mensagem('A senha não confere, ou o backup está danificado');
  await comSenha(SENHA, 'Conferir um backup');
  await mensagem('Este backup está inteiro e tem 6 processos.');

  const numero = '00000013920248260100';
  // The function runs inside the page and sees no variables of the test, so the number is passed
  // along. Saving again over `copia` then gets the monitored number into the backup.
  await pagina.evaluate((numero) => vestorin.bancoMonitorar(numero, true), numero);
  await comSenhaNova(SENHA, 'Salvar backup');
  await mensagem('Backup salvo. Guarde bem a senha.');
  const {
    'acesso-local.json': _conta,
    'banco-processos.json': _banco,
    'backup-salvo.json': _salvo,
    ...guardado
  } = conteudo();
  // Without this, the comparison at the end could pass with nothing to compare.
  expect(Object.keys(guardado).length).toBeGreaterThan(10);
  // Backup, integrity check and healing know no other files than these.
  const linhas = Object.values({ ...COLECOES, ...DO_COMPUTADOR }).map(({ arquivo }) => arquivo);
  // Names with a slash lie in subfolders and are exempt. `arrayContaining` asks in one direction:
  // a collection may lack a file, but a file here may not lack a collection.
  expect(linhas).toEqual(expect.arrayContaining(Object.keys(guardado).filter((nome) => !nome.includes('/'))));
  await aplicativo.fechar();
  rmSync(computador.dados, { recursive: true });
  await abrir();
  await irPara('Configurações');
  await restaurar();
  await pagina.getByText(/^O que havia antes da última restauração está guardado.*pre-restauracao-/).waitFor();
  const restaurado = conteudo();
  // Goes by the names from before, so files that have been added since don't disturb it.
  for (const [nome, valor] of Object.entries(guardado)) expect(restaurado[nome], nome).toEqual(valor);
  const monitorados = await pagina.evaluate(() => vestorin.bancoListar({}));
  expect(monitorados.map((processo) => processo.numero)).toEqual([numero]);
});

/** Takes a document's file away; answers where it was. */
function perderDocumento(): string {
  const documento = lerIndice(computador.dados).find(({ ativo }) => ativo)!;
  const perdido = join(computador.dados, PASTA_REPOSITORIO, nomeNoRepositorio(documento));
  // Renamed instead of deleted, so that a test can put it back under its old name.
  renameSync(perdido, `${perdido}.quarentena`);
  return perdido;
}

test('a lost document ends no backup, and a restore brings it back', async () => {
  const perdido = perderDocumento();
  await irPara('Configurações');
  // Another target than `copia`: the incomplete backup must not overwrite the whole one, which
  // this test and the next restore from.
  escolher(join(computador.casa, 'incompleta.vestorinbackup'));
  await comSenhaNova(SENHA, 'Salvar backup');
  await pagina.getByText(/^O backup foi salvo sem “.+” \(Marta Oliveira\): o arquivo/).waitFor();
  await comSenha(SENHA, 'Conferir um backup');
  await mensagem(/mas foi salvo sem “.+” \(Marta Oliveira\)\.$/);
  escolher(copia);
  await restaurar();
  expect(existsSync(perdido)).toBe(true);
});

test('damaged data are found by the integrity check and healed by a restore', async () => {
  const danificar = (nome: string) => writeFileSync(join(computador.dados, nome), '[{"id":"');
  // Whoever only looks something up there goes on without it, and loses nothing by it.
  danificar('cadastro-colaboradores.json');
  danificar('cadastro-financeiro.json');
  danificar('cadastro-agenda.json');
  await irPara('Painel geral');
  await pagina.getByText('Faltam aqui os colaboradores. O arquivo cadastro-colaboradores.json está').waitFor();
  // The figure is a dash when its file can't be read, since a zero would look like a real balance.
  expect(await pagina.getByRole('button', { name: 'Consultar Saldo realizado' }).textContent()).toContain('—');
  // The deadlines file is intact, so this reading is the yardstick: after the refused save the
  // first task must still equal it.
  const [tarefa] = COLECOES.prazos.ler(computador.dados);
  await irPara('Prazos e tarefas');
  await pagina.getByRole('row', { name: tarefa!.titulo }).getByRole('button', { name: 'Editar' }).click();
  await clicar('Salvar');
  await mensagem('O arquivo cadastro-colaboradores.json está danificado. Restaure um backup.');
  expect(COLECOES.prazos.ler(computador.dados)[0]).toEqual(tarefa);
  await clicar('Cancelar');
  for (const nome of ['Colaboradores', 'Financeiro', 'Agenda e calendário']) {
    await irPara(nome);
    await pagina.getByText('Não foi possível abrir esta página').waitFor();
  }

  danificar('cadastro-clientes.json');
  danificar('escritorio-config.json');
  await irPara('Clientes');
  await pagina.getByText('Não foi possível abrir esta página').waitFor();
  await irPara('Configurações');
  await pagina.getByText('As configurações do escritório não podem ser lidas.').waitFor();
  await clicar('Verificar integridade dos dados');
  await pagina.getByText(/^\d+ problemas encontrados/).waitFor();
  await pagina.getByText('clientes: Arquivo danificado').waitFor();

  // The settings can't be read at this point, yet restoring from the same page has to work. The
  // file is still `copia`, chosen in the test before.
  await restaurar();
  await clicar('Verificar integridade dos dados');
  await pagina.getByText(/^Nenhum problema encontrado em \d+ processos/).waitFor();
  expect(await pagina.getByLabel('Nome do escritório').inputValue()).toBe('Prado & Lemos Advogados');
  await irPara('Clientes');
  await pagina.getByText('Marta Oliveira').first().waitFor();
});

test('the office, the profile and the password are changed in their places', async () => {
  await irPara('Configurações');
  await pagina.getByLabel('Nome do escritório').fill('');
  await clicar('Salvar escritório');
  await mensagem('Informe o nome do escritório');
  await pagina.getByLabel('Nome do escritório').fill('Prado Advocacia');
  await clicar('Salvar escritório');
  await mensagem('Escritório salvo.');
  // Typed but not saved on purpose: saving the profile below must leave it standing in the field.
  await pagina.getByLabel('Nome do escritório').fill('Prado & Dias Advocacia');
  await pagina.getByLabel('Nome completo').fill('Marina Prado');
  await clicar('Salvar perfil');
  await pagina.getByText('Helena Prado, da equipe, passa a se chamar Marina Prado?').waitFor();
  await clicar('Sim, mudar o nome');
  await mensagem('Perfil salvo.');
  expect(COLECOES.colaboradores.ler(computador.dados).map(({ nome }) => nome)).toContain('Marina Prado');
  await pagina.getByText('Olá, Marina').waitFor();
  // What is typed in the other card still waits for its own button.
  expect(await pagina.getByLabel('Nome do escritório').inputValue()).toBe('Prado & Dias Advocacia');
  await clicar('Salvar escritório');
  await mensagem('Escritório salvo.');

  // The order counts: the first two rows are refused, 'sete777' having 7 characters where 8 are
  // needed, so the current password still holds for the third row, which changes it.
  for (const [nova, confirmacao, resposta] of [
    ['sete777', 'sete777', 'Use pelo menos 8 caracteres.'],
    ['cartório 2028', 'cartório 2029', 'As novas senhas não são iguais.'],
    ['cartório 2028', 'cartório 2028', 'Senha alterada.'],
  ] as const) {
    await pagina.getByLabel('Senha atual').fill(PROPRIETARIO.senha);
    // The open parenthesis keeps this field apart from 'Repita a nova senha', which also contains
    // 'nova senha'.
    await pagina.getByLabel('Nova senha (').fill(nova);
    await pagina.getByLabel('Repita a nova senha').fill(confirmacao);
    await clicar('Alterar senha');
    await mensagem(resposta);
  }
});

test('automatic copies run until they are switched off', async () => {
  await irPara('Configurações');
  await pagina.getByText('Desligadas. Ainda não há nenhuma cópia.').waitFor();
  const senha = pagina.getByRole('dialog').getByLabel('Senha das cópias');
  const repetida = pagina.getByRole('dialog').getByLabel('Repita a senha');
  await clicar('Ligar cópias automáticas');
  await senha.fill(SENHA);
  await repetida.fill(`${SENHA}.`);
  await clicar('Ligar');
  await pagina.getByText('As senhas não são iguais.').waitFor();
  await repetida.fill(SENHA);
  await clicar('Ligar');
  await mensagem('Cópias automáticas ligadas até o Vestorin fechar.');
  // Switching on makes the first copy at once, without waiting for a schedule.
  expect(readdirSync(join(computador.dados, 'backups-automaticos'))).toHaveLength(1);
  await pagina.getByText(/^Ligadas\. Última cópia: \d\d\//).waitFor();
  await clicar('Desligar cópias automáticas');
  await mensagem('Cópias automáticas desligadas.');

  // The password that opens the copies is typed once; another one could be a slip of the hand.
  await clicar('Ligar cópias automáticas');
  await senha.fill(`${SENHA}.`);
  await clicar('Ligar');
  await pagina.getByText('Não é a senha das últimas cópias.').waitFor();
  await senha.fill(SENHA);
  await clicar('Ligar');
  await pagina.getByText(/^Ligadas\./).waitFor();

  // After a day none is left of the copies that have it.
  const perdido = perderDocumento();
  // Calls the application directly, without the dialog. The same password is accepted and another
  // copy made, this time without the lost document, which is what the notice reports.
  await pagina.evaluate((mesma) => vestorin.ativarBackupAutomatico(mesma), SENHA);
  await irPara('Painel geral');
  await pagina.getByText(/^O backup foi salvo sem “/).waitFor();
  renameSync(`${perdido}.quarentena`, perdido);
});

test('a new version is found, checked and started', async () => {
  const verificar = () => pagina.evaluate(() => vestorin.atualizacaoVerificar());
  const barra = pagina.getByRole('status').filter({ hasText: 'Nova versão do Vestorin pronta' });
  publicacao.publicar('7.0.0', { sha256: '0'.repeat(64) });
  expect((await verificar()).erro).toMatch(/chegou danificada/);
  expect(await barra.count()).toBe(0);

  // This download passes the check, but its first line names an interpreter that doesn't exist, so
  // starting it fails and the application has to stay open.
  publicacao.publicar('7.0.1', {}, '#!/programa/que/falta\n');
  await verificar();
  await barra.getByRole('button', { name: 'Atualizar agora' }).click();
  await barra.getByText('Não foi possível atualizar agora: O sistema não deixou a instalação começar.').waitFor();

  const arquivo = publicacao.publicar('7.0.2', { notas: 'Backup mais rápido.' });
  await verificar();
  await barra.getByText('(7.0.2)').waitFor();
  // The reload wipes the page's own state, so the bar can come back only if the finished download
  // is known outside the page.
  await pagina.reload();
  await barra.getByText('Backup mais rápido.').waitFor();
  // Listens before the click, because an exit that came before the listener would be missed and
  // the wait would not end.
  const fim = once(aplicativo.processo, 'exit');
  await barra.getByRole('button', { name: 'Atualizar agora' }).click();
  expect((await fim)[0]).toBe(0);
  const iniciado = join(computador.dados, 'atualizacoes', `${arquivo}.iniciado`);
  expect(readFileSync(iniciado, 'utf8')).toBe('/S --force-run --updated\n');
});
