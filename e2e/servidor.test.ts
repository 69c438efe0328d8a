/*
 * Signs a member in to an office kept on a server, then out again, with the server started once
 * before the test and stopped after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
afterAll(() => escritorio.encerrar());

test('a member of an office signs in and finds it', async () => {
  const { pagina } = await escritorio.entrar('ana');
  await pagina.getByText('Olá, Ana').waitFor();
  expect(await pagina.locator('#tituloPagina').textContent()).toBe('Painel geral');
  await pagina.getByRole('button', { name: 'Minha conta' }).click();
  await pagina.getByRole('button', { name: 'Sair da conta' }).click();
  await pagina.getByRole('heading', { name: 'Acesse sua conta' }).waitFor();
  // Asks the application itself, since the sign-in heading alone wouldn't prove that the session
  // has ended.
  expect(await pagina.evaluate(() => vestorin.operacionalStatus())).toMatchObject({ autenticado: false });
});
