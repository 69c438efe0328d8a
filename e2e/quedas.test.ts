/*
 * Kills parts of the running application with signals and checks what is left and what comes back.
 * Each test starts its own application in a folder of its own. Processes are found by their
 * command line in `ps`, where that folder tells them from others, and `janelaAtual` connects to
 * the window that replaces a dead one. It relies on `/proc` and `ps`, hence on Linux.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, readlinkSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import {
  abrirAplicativo,
  type Computador,
  entrar,
  novoComputador,
  PARA_LIGAR,
  responderDialogos,
  substituirPrograma,
} from './aplicativo.js';

test('a killed core takes its dialogs along, and the next start opens though the old browser hangs', async () => {
  const computador = novoComputador();
  responderDialogos(computador);
  const dialogo = join(computador.casa, 'dialogo');
  // `$$` is the shell's process number and `exec` keeps it, so the number in the file is that of
  // the waiting dialog itself.
  substituirPrograma(computador, 'zenity', `echo $$ > "${dialogo}"; exec sleep 600`);
  const { pagina, processo } = await abrirAplicativo(computador);
  await entrar(pagina);
  // Not awaited, because it stays pending as long as the dialog is open. The browser's end rejects
  // it, and `catch` keeps that from failing the run.
  pagina.evaluate(() => vestorin.exportarBackup('frase longa do escritório')).catch(() => undefined);
  await expect.poll(() => existsSync(dialogo) && readFileSync(dialogo, 'utf8')).toMatch(/\d\n/);
  // The core has the dialog watched a moment after its start.
  const vigia = `kill "$0" ${readFileSync(dialogo, 'utf8').trim()}`;
  await expect.poll(() => processos().some((linha) => linha.includes(vigia))).toBe(true);

  const perfil = join(computador.casa, 'config', 'Vestorin Janelas', 'perfil');
  // Chromium's lock is a symbolic link whose target ends in the process number of the browser,
  // after a hyphen.
  const [navegador] = /\d+$/.exec(readlinkSync(join(perfil, 'SingletonLock'))) ?? [];
  // A stopped browser keeps its lock but answers nobody. The core is then killed with a signal it
  // cannot catch, so it has no chance to tidy up.
  process.kill(Number(navegador), 'SIGSTOP');
  processo.kill('SIGKILL');
  const aberto = () => existsSync(`/proc/${readFileSync(dialogo, 'utf8').trim()}`);
  await expect.poll(aberto).toBe(false);

  const seguinte = await abrirAplicativo(computador);
  await seguinte.pagina.getByRole('heading', { name: 'Acesse sua conta' }).waitFor();
  await seguinte.fechar();
  await apagarPassageira(computador.casa);
});

/** The window as it stands now, for whoever saw the one before it end. */
async function janelaAtual(computador: Computador): Promise<Page> {
  const porta = join(computador.casa, 'config', 'Vestorin Janelas', 'perfil', 'DevToolsActivePort');
  // The first line is the port and the second the path. Waiting for a character after the line
  // break avoids reading a half-written file.
  await expect.poll(() => existsSync(porta) && readFileSync(porta, 'utf8')).toMatch(/\n./);
  const [numero, caminho] = readFileSync(porta, 'utf8').split('\n');
  let janela: Page | undefined;
  // Whoever looks while a page lies dead never sees it come back, and has to look again.
  async function olhar(): Promise<boolean> {
    const navegador = await chromium.connectOverCDP(`ws://127.0.0.1:${numero}${caminho}`, { timeout: PARA_LIGAR });
    [janela] = navegador.contexts().flatMap((contexto) => contexto.pages());
    if (!janela) await navegador.close();
    return Boolean(janela);
  }
  await expect.poll(olhar).toBe(true);
  return janela!;
}

const processos = () => execFileSync('ps', ['-eo', 'pid,args'], { encoding: 'utf8' }).split('\n');

/** Ends processes of the browser whose command line has this text. */
function matar(computador: Computador, texto: string): void {
  // Both texts must be in the line: the folder keeps other browsers on the machine alive.
  const dele = processos().filter((linha) => linha.includes(computador.casa) && linha.includes(texto));
  // `parseInt` skips the leading spaces and stops after the process number.
  for (const linha of dele) process.kill(Number.parseInt(linha, 10), 'SIGKILL');
}

test('a page whose process dies is opened again, and says so', async () => {
  const computador = novoComputador();
  const { pagina, fechar } = await abrirAplicativo(computador);
  await entrar(pagina);
  matar(computador, '--type=renderer');
  const reaberta = await janelaAtual(computador);
  await reaberta.getByText('Esta página parou e foi aberta de novo.').waitFor();
  await reaberta.getByRole('heading', { name: 'Painel geral' }).waitFor();
  await reaberta.close();
  await fechar();
  await apagarPassageira(computador.casa);
});

test('a browser that dies ends the application, which offers to open again', async () => {
  const computador = novoComputador();
  responderDialogos(computador);
  const mensagem = join(computador.casa, 'mensagem');
  substituirPrograma(computador, 'zenity', `cat > "${mensagem}"`);
  const { processo } = await abrirAplicativo(computador);
  // Listens before the kill; afterwards the event could already have passed.
  const fim = once(processo, 'exit');
  // Without this, `janelaAtual` could read the dead browser's port instead of waiting for the new
  // one.
  rmSync(join(computador.casa, 'config', 'Vestorin Janelas', 'perfil', 'DevToolsActivePort'));
  matar(computador, '--remote-debugging-pipe');
  // The application ended by itself with code 1; a signal would stand in the second place.
  expect(await fim).toEqual([1, null]);
  const reaberta = await janelaAtual(computador);
  // The replaced `zenity` saves the text and ends with 0, which counts as agreement, so a window
  // opens again.
  expect(readFileSync(mensagem, 'utf8')).toContain('O navegador parou de repente.');
  await reaberta.getByLabel('E-mail do responsável').waitFor();
  await reaberta.close();
  await expect
    .poll(() => existsSync(join(computador.casa, 'config', 'Vestorin Janelas', 'perfil', 'Default', 'Sessions')))
    .toBe(false);
});
