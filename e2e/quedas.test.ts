import { existsSync, readFileSync, readlinkSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { abrirAplicativo, entrar, novoComputador, responderDialogos, substituirPrograma } from './aplicativo.js';

test('a killed core takes its dialogs along, and the next start opens though the old browser hangs', async () => {
  const computador = novoComputador();
  responderDialogos(computador);
  const dialogo = join(computador.casa, 'dialogo');
  substituirPrograma(computador, 'zenity', `echo $$ > "${dialogo}"; exec sleep 600`);
  const { pagina, processo } = await abrirAplicativo(computador);
  await entrar(pagina);
  pagina.evaluate(() => vestorin.exportarBackup('frase longa do escritório')).catch(() => undefined);
  await expect.poll(() => existsSync(dialogo) && readFileSync(dialogo, 'utf8')).toMatch(/\d\n/);

  // The core needs a moment after a dialog's start to have it watched.
  await esperar(1000);
  const perfil = join(computador.casa, 'config', 'Vestorin Janelas', 'perfil');
  const [navegador] = /\d+$/.exec(readlinkSync(join(perfil, 'SingletonLock'))) ?? [];
  process.kill(Number(navegador), 'SIGSTOP');
  processo.kill('SIGKILL');
  const aberto = () => existsSync(`/proc/${readFileSync(dialogo, 'utf8').trim()}`);
  await expect.poll(aberto, { timeout: 20_000 }).toBe(false);

  const seguinte = await abrirAplicativo(computador);
  await seguinte.pagina.getByRole('heading', { name: 'Acesse sua conta' }).waitFor();
  await seguinte.fechar();
  rmSync(computador.casa, { recursive: true, force: true });
});
