/*
 * Follows a manager through the team and record pages of an office on a server: a colleague is
 * found, let in, given permissions and dismissed, then an imported lawsuit is opened and its
 * access changed. Sixty extra people make the lists long enough to need searching and paging.
 * Changes written directly to the database stand for what another manager does while a form is
 * open.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { importarLegado } from '../src/central-servidor/registros/legado.js';
import { novaPessoa } from '../testing/escritorio-no-servidor.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
afterAll(() => escritorio.encerrar());

test('a manager finds one of many colleagues, lets another in and reads a copied record', async () => {
  const { db, escritorioId, helena } = escritorio;
  for (let n = 0; n < 60; n++) novaPessoa(db, escritorioId, `Colega ${n}`);
  const davi = novaPessoa(db, escritorioId, 'Davi Rocha');
  // The account stays and its tie to the office goes, so this person has to be looked up and let
  // in.
  db.prepare('DELETE FROM vinculos WHERE usuario_id = ?').run(davi.id);
  const historicoMigrado = [{ data: '2024-01-05', descricao: 'Distribuído', processoId: 'p1' }];
  importarLegado(db, helena.token, {
    clientes: [],
    processos: [{ id: 'p1', cliente: 'Marta Oliveira', estimado: 20_000, advogadosIds: ['a1'], historicoMigrado }],
  });
  const { pagina } = await escritorio.entrar('helena');
  const menu = (nome: string) =>
    pagina.getByRole('navigation').getByRole('button', { name: nome, exact: true }).click();

  await menu('Colaboradores');
  await pagina.getByRole('button', { name: '+ Novo colaborador' }).click();
  await pagina.getByRole('dialog').waitFor();
  // Typed without clicking a field: the dialog must have put the focus on the right one by itself.
  await pagina.keyboard.type(davi.email);
  await pagina.keyboard.press('Enter');
  await pagina.getByText('Conta criada em').waitFor();
  await pagina.getByRole('button', { name: 'Incluir no escritório' }).click();
  await pagina.getByRole('heading', { name: 'Permissões de Davi Rocha' }).waitFor();
  // Whoever may change it sees it.
  await pagina.getByLabel('Alterar agenda').check();
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  // Behind an open form, the page takes no words.
  await pagina.getByRole('dialog').waitFor({ state: 'detached' });
  await pagina.getByRole('searchbox').fill('davi');
  expect(await pagina.locator('tbody td:first-child b').allTextContents()).toEqual(['Davi Rocha']);
  await pagina.getByText('5 de 12').waitFor();
  // What another manager takes away meanwhile doesn't come back.
  await pagina.getByRole('button', { name: 'Editar permissões' }).click();
  await pagina.getByLabel('Usar a IA').check();
  const permissoes = JSON.stringify(['processos.visualizar']);
  // Takes the permissions back to a single one while the form still shows the five it was opened
  // with.
  db.prepare('UPDATE vinculos SET permissoes = ? WHERE usuario_id = ?').run(permissoes, davi.id);
  await pagina.getByRole('button', { name: 'Salvar' }).click();
  // The one that was left and the one just ticked make 2. Had the form sent its whole list, the
  // removed ones would return and the count would be 6.
  await pagina.getByText('2 de 12').waitFor();
  await pagina.getByRole('button', { name: 'Desligar' }).click();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Desligar' }).click();
  await pagina.getByRole('cell', { name: 'Desligado' }).waitFor();

  await menu('Processos');
  // Counts the back button only while the browser shows its focus ring, which depends on keyboard
  // use: none is expected after a mouse click, one after Enter.
  const comAnel = () => pagina.locator('#voltar:focus-visible').count();
  await pagina.getByRole('cell', { name: 'Restrito' }).click();
  await pagina.getByText('Outros dados da cópia').click();
  expect(await comAnel()).toBe(0);
  // The copied 20_000 is shown as whole reais, unlike the ledger's centavos, with the no-break
  // space of the currency format. The list of lawyers' ids isn't shown, nor is the lawsuit's id in
  // the history below.
  expect(await pagina.locator('details dl > *').allTextContents()).toEqual(['Honorários estimadosR$\u00a020.000,00']);
  expect(await pagina.locator('details li').allTextContents()).toEqual(['Data: 05/01/2024 · Descrição: Distribuído']);
  await pagina.locator('#voltar').click();
  await pagina.getByRole('link', { name: 'Marta Oliveira' }).press('Enter');
  await expect.poll(comAnel).toBe(1);

  // What was chosen stays, also for who has turned the page.
  await pagina.getByRole('button', { name: 'Acessos' }).click();
  const acesso = pagina.getByLabel('Acesso de Ana Lemos');
  await acesso.selectOption('Vê');
  await pagina.getByRole('button', { name: 'Mudar acesso' }).click();
  // Ends on the page where it began, so polling can repeat it until the new access has been saved
  // and is read back.
  const virarEVoltar = async () => {
    for (const para of ['Próxima', 'Anterior']) await pagina.getByRole('button', { name: para }).click();
    return acesso.locator(':checked').textContent();
  };
  await expect.poll(virarEVoltar).toBe('Vê');
});
