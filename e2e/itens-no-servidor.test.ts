import { afterAll, beforeAll, expect, test } from 'vitest';
import { criar, importarLegado } from '../src/central-servidor/itens/itens.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
afterAll(() => escritorio.encerrar());

test('a manager adds a deadline, finds it and changes what a colleague wrote last', async () => {
  const { db, helena } = escritorio;
  importarLegado(db, helena.token, { prazos: [{ idOrigem: 'p1', titulo: 'Réplica antiga' }] });
  const { pagina } = await escritorio.entrar('helena');
  await pagina.locator('#menu').getByRole('button', { name: 'Prazos e tarefas' }).click();
  const copia = pagina.getByRole('row', { name: 'Réplica antiga' });
  await copia.waitFor();
  expect(await copia.getByRole('button').allTextContents()).toEqual(['Detalhes']);

  await pagina.getByRole('button', { name: '+ Novo prazo' }).click();
  await pagina.keyboard.type('Contestação da Padaria Sol');
  await pagina.getByLabel('Vencimento').fill('12/02/2027');
  await pagina.keyboard.press('Enter');
  const nova = pagina.getByRole('row', { name: 'Contestação da Padaria Sol' });
  await nova.getByText('Vencimento: 12/02/2027').waitFor();
  await nova.locator(':focus').waitFor();

  const { id } = db.prepare("SELECT id FROM itens_modulares WHERE titulo LIKE 'Contestação%'").get() as { id: string };
  db.prepare("UPDATE itens_modulares SET descricao = 'Juntar o contrato' WHERE id = ?").run(id);
  await nova.getByRole('button', { name: 'Editar' }).click();
  expect(await pagina.getByLabel('Descrição').inputValue()).toBe('Juntar o contrato');
  await pagina.getByLabel('Situação').fill('protocolado');
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  await nova.getByText('protocolado').waitFor();
  await nova.getByRole('link').click();
  await pagina.getByText('Juntar o contrato').waitFor();
  expect(await pagina.getByText(/ · Helena Prado$/).count()).toBe(2);
  await pagina.getByRole('link', { name: 'Voltar' }).click();
  await pagina.getByPlaceholder('Pesquisar...').first().fill('antiga');
  expect(await nova.count()).toBe(0);
  await copia.waitFor();
});

test('whoever may only look gets no buttons that change anything', async () => {
  const { db, helena } = escritorio;
  criar(db, helena.token, 'publicacoes', { titulo: 'Intimação de Caio Lemos' });
  const { pagina } = await escritorio.entrar('ana');
  await pagina.locator('#menu').getByRole('button', { name: 'Publicações judiciais' }).click();
  await pagina.getByRole('link', { name: 'Intimação de Caio Lemos' }).waitFor();
  expect(await pagina.locator('#conteudo > .area').getByRole('button').allTextContents()).toEqual(['Detalhes']);
});
