import { afterAll, beforeAll, expect, test } from 'vitest';
import { abrirBanco } from '../src/central-servidor/banco.js';
import { enviar } from '../src/central-servidor/conversas.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
afterAll(() => escritorio.encerrar());

test('two colleagues write to each other, also across an absence of the server', async () => {
  const [{ pagina: deAna }, { pagina: deBeto }] = await Promise.all([
    escritorio.entrar('ana'),
    escritorio.entrar('beto'),
  ]);
  await deAna.getByRole('button', { name: 'Chat interno' }).click();
  await deAna.getByRole('button', { name: 'Nova conversa' }).click();
  await deAna.getByLabel('Beto Reis').check();
  await deAna.getByRole('button', { name: 'Iniciar conversa' }).click();
  const campoDeAna = deAna.getByLabel('Mensagem para Beto Reis');
  await campoDeAna.fill('A audiência é às 14h');
  await campoDeAna.press('Enter');
  await deAna.getByText('Enviada · aguardando leitura').waitFor();

  // Beto learns of it wherever he is.
  await deBeto.locator('#chatUnread', { hasText: '1' }).waitFor();
  await deBeto.getByRole('button', { name: 'Chat interno' }).click();
  await deBeto.getByRole('button', { name: /^Ana Lemos/ }).click();
  await deAna.getByText('Lida por Beto Reis').waitFor();
  await deBeto.locator('#chatUnread').waitFor({ state: 'hidden' });

  // What he types stays as it is, whatever arrives.
  const campoDeBeto = deBeto.getByLabel('Mensagem para Ana Lemos');
  const rascunho = () =>
    campoDeBeto.evaluate((campo: HTMLTextAreaElement) => [
      campo.value,
      campo.selectionStart,
      campo === document.activeElement,
    ]);
  await campoDeBeto.fill('Levo os documentos');
  for (let n = 0; n < 10; n++) await campoDeBeto.press('ArrowLeft');
  await campoDeAna.fill('No fórum central');
  await campoDeAna.press('Enter');
  await deBeto.getByText('No fórum central', { exact: true }).last().waitFor();
  expect(await rascunho()).toEqual(['Levo os documentos', 8, true]);

  await campoDeBeto.press('Enter');
  await deAna.getByText('Levo os documentos', { exact: true }).last().waitFor();
  await escritorio.semServidor(async () => {
    await deBeto.getByText('Reconectando mensagens').waitFor();
    for (const texto of ['Chegou, mas a resposta se perdeu', 'Não chegou']) {
      await campoDeBeto.fill(texto);
      await campoDeBeto.press('Enter');
    }
    await deBeto.getByRole('button', { name: 'Enviar de novo' }).nth(1).waitFor();
    await campoDeBeto.fill('Ainda escrevo');
    const [guardada] = await deBeto.evaluate(
      (chave) => JSON.parse(localStorage.getItem(chave) ?? '[]'),
      `vestorin.chat003.a-enviar.${escritorio.beto.id}`,
    );
    const db = abrirBanco(escritorio.arquivo);
    enviar(db, escritorio.beto.token, guardada.conversaId, guardada);
    db.close();
  });
  await deAna.getByText('Não chegou', { exact: true }).last().waitFor();
  await deBeto.getByText('Tempo real conectado').waitFor();
  await deBeto.getByRole('button', { name: 'Enviar de novo' }).first().waitFor({ state: 'detached' });
  expect(await rascunho()).toEqual(['Ainda escrevo', 13, true]);
  const ditas = [
    'A audiência é às 14h',
    'No fórum central',
    'Levo os documentos',
    'Chegou, mas a resposta se perdeu',
    'Não chegou',
  ];
  for (const pagina of [deAna, deBeto]) {
    expect(await pagina.getByRole('log').locator('.texto-livre').allTextContents()).toEqual(ditas);
  }

  // The draft outlives the page.
  await deBeto.reload();
  await deBeto.getByRole('button', { name: /^Ana Lemos/ }).click();
  expect(await campoDeBeto.inputValue()).toBe('Ainda escrevo');
  await deBeto.getByText('Tempo real conectado').waitFor();
});
