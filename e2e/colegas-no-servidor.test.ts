/*
 * Tries in a real browser what colleagues still see after somebody hides a record or leaves the
 * office, and how news and locked pages show themselves. Both tests share one office server,
 * started once. They write through the server's own functions or straight into its database, sign
 * in through `entrar`, and wait for the words that the pages show. What the first test leaves in
 * the database is still there for the second, which sets the rights of its collaborator anew
 * before she signs in.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { criar as conversar, enviar } from '../src/central-servidor/conversas/conversas.js';
import { criar } from '../src/central-servidor/itens/itens.js';
import { abrirCopias } from '../src/central-servidor/registros/acessos.js';
import { importarLegado } from '../src/central-servidor/registros/legado.js';
import { criarRegistro } from '../src/central-servidor/registros/registros.js';
import { hoje } from '../src/shared/datas.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
afterAll(() => escritorio.encerrar());

test('whoever hides a lawsuit or lets somebody go reads what stays behind', async () => {
  const { db, helena, ana, beto } = escritorio;
  const numeroCNJ = '0801234-67.2026.8.26.0100';
  // Rights are a JSON array in one column, so this replaces whatever she had. It comes before her
  // token is used, because she is the one who registers the lawsuit.
  db.prepare('UPDATE vinculos SET permissoes = ? WHERE id = ?').run('["processos.editar"]', ana.vinculoId);
  const divorcio = criarRegistro(db, ana.token, 'processos', {
    titulo: 'Divórcio',
    dados: { numeroCNJ, responsavel: 'Beto Reis' },
  });
  // The imported lawsuit bears the same CNJ number as the one just registered, and that is what
  // makes it a copy of it.
  importarLegado(db, helena.token, { clientes: [], processos: [{ id: 'p1', cliente: 'Marta', numero: numeroCNJ }] });
  const copiaId = db.prepare<[], string>("SELECT id FROM registros WHERE id_origem = 'p1'").pluck().get()!;
  // Hung on the id of the copy, not on that of the new record. It still has to be counted when the
  // new record is hidden, and to show on that record's page.
  criar(db, helena.token, 'prazos', { titulo: 'Da página da cópia', dados: { processoId: copiaId } });
  // This one knows the lawsuit by its number alone, without any id.
  criarRegistro(db, helena.token, 'documentos', { titulo: 'Petição inicial', dados: { processoCNJ: numeroCNJ } });
  const doProcesso = { processoId: divorcio.id, responsavel: 'Beto Reis' };
  criar(db, helena.token, 'agenda', { titulo: 'Audiência do divórcio', dados: { ...doProcesso, inicio: hoje() } });
  // Begun by the colleague who is let go at the end, so that the manager's chat has a conversation
  // with him to open by then.
  const { conversaId } = conversar(db, beto.token, { tipo: 'individual', participantes: [helena.id] });
  enviar(db, beto.token, conversaId, { texto: 'Volto amanhã' });

  const { pagina } = await escritorio.entrar('helena');
  const menu = (chave: string) => pagina.locator(`#menu [data-page="${chave}"]`).click();
  const botao = (nome: string) => pagina.getByRole('button', { name: nome, exact: true });
  // Who may read the copy sees there what its new record hides.
  abrirCopias(db, helena.token, { usuarioId: beto.id, ler: true });
  db.prepare('UPDATE vinculos SET permissoes = ? WHERE id = ?').run('["processos.visualizar"]', beto.vinculoId);
  await menu('processos');
  await botao('Editar').click();
  await pagina.getByLabel('Responsável').fill('Ana Lemos');
  await pagina.getByLabel('Quem vê').selectOption('Só quem for escolhido');
  await botao('Salvar').click();
  // The sentence adds up what was made above: the imported copy, the document with the same
  // number, the hearing on the record's own id and the deadline on the copy's id. The new
  // responsible person is named as one who can still open it. The hearing keeps its old
  // responsible person, since changing the lawsuit doesn't change its appointments: that is the 1
  // at the end.
  await pagina
    .getByText(
      '1 cópia, 1 documento, 1 compromisso e 1 prazo dele continuam à vista da equipe. Continua aberto a Ana Lemos. 1 prazo ou compromisso continua com Beto Reis.',
    )
    .waitFor();
  await pagina.locator('#aviso').getByRole('button', { name: 'Documentos' }).click();
  await pagina.getByText('Petição inicial').waitFor();

  // What is entered for it is read by the team, which doesn't learn its number there.
  const dialogo = pagina.getByRole('dialog');
  // `raw()` gives the row as an array, the number first and the lawsuit's id second. Without a row
  // it gives undefined, which the loop below takes as proof that nothing was saved.
  const guardado = (titulo: string) =>
    db
      .prepare("SELECT dados ->> '$.numeroCNJ', dados ->> '$.processoId' FROM itens_modulares WHERE titulo = ?")
      .raw()
      .get(titulo);
  await menu('processos');
  await pagina.getByRole('link', { name: 'Divórcio' }).click();
  await pagina.getByRole('link', { name: 'Da página da cópia' }).waitFor();
  await botao('+ Prazo').click();
  await dialogo.getByLabel('Título').fill('Embargos');
  await botao('Salvar').click();
  // The link shows that the save has ended; before that the database may not have the row yet.
  await pagina.getByRole('link', { name: 'Embargos' }).waitFor();
  expect(guardado('Embargos'), 'the number of a restricted lawsuit in its deadline').toEqual(['', divorcio.id]);
  await menu('prazos');
  await botao('+ Novo prazo').click();
  await dialogo.getByLabel('Título').fill('Apelação');
  await dialogo.getByLabel('Número CNJ').fill(numeroCNJ);
  const pergunta = pagina.getByRole('alertdialog', { name: 'toda a equipe lê isto, menos o número' });
  // Whoever presses Enter once more, since nothing seems to happen, hasn't said yes.
  for (const responder of [() => pagina.keyboard.press('Enter'), () => botao('Salvar assim').click()]) {
    await botao('Salvar').click();
    await pergunta.waitFor();
    expect(guardado('Apelação')).toBe(undefined);
    await responder();
  }
  await pagina.getByRole('link', { name: 'Apelação' }).waitFor();
  // Just the number was typed here, yet the row holds the id of the lawsuit that bears it.
  expect(guardado('Apelação')).toEqual(['', divorcio.id]);

  // A client's lawsuits go on naming her.
  criarRegistro(db, helena.token, 'clientes', { titulo: 'Marta Oliveira' });
  // Nothing but the name in its title ties this lawsuit to the client, and that makes the 1 in the
  // notice below.
  criarRegistro(db, helena.token, 'processos', { titulo: 'Inventário de Marta Oliveira' });
  await menu('clientes');
  await pagina.getByRole('button', { name: 'Editar' }).first().click();
  await pagina.getByLabel('Quem vê').selectOption('Só quem for escolhido');
  await botao('Salvar').click();
  await pagina.getByText('1 processo com esse nome continua à vista da equipe.').waitFor();

  await menu('colaboradores');
  await pagina.locator('tbody tr', { hasText: 'Beto Reis' }).getByRole('button', { name: 'Desligar' }).click();
  // The 1 is the hearing again, which stayed in his name when the lawsuit went to somebody else.
  await pagina.getByText('Prazos, tarefas e compromissos em aberto no nome de Beto Reis: 1.').waitFor();
  await pagina.getByRole('alertdialog').getByRole('button', { name: 'Desligar' }).click();
  await menu('chat');
  await pagina.locator('.itens button', { hasText: 'Beto Reis' }).click();
  await pagina.getByText('Não faz mais parte do escritório').waitFor();
  // `isVisible` answers at once without waiting, so it is asked repeatedly until the message field
  // is gone.
  await expect.poll(() => pagina.getByLabel(/Mensagem/).isVisible()).toBe(false);
});

test('a collaborator learns of news on any page, and what no trying would open', async () => {
  const { db, helena, ana } = escritorio;
  // The right to see lawsuits is left out on purpose: the finance page asks for it besides its
  // own, and has to name it.
  const permissoes = JSON.stringify(['agenda.visualizar', 'financeiro.visualizar']);
  db.prepare('UPDATE vinculos SET permissoes = ? WHERE id = ?').run(permissoes, ana.vinculoId);
  const { pagina } = await escritorio.entrar('ana');
  const menu = (chave: string) => pagina.locator(`#menu [data-page="${chave}"]`).click();
  await menu('prazos');
  // Made while she already has the deadlines page open, so the count beside the dashboard has to
  // change without her doing anything.
  criar(db, helena.token, 'prazos', { titulo: 'Réplica', dados: { vencimento: hoje(), responsavel: 'Ana Lemos' } });
  await pagina.locator('#menu [data-page="dashboard"] .conta', { hasText: '1' }).waitFor();
  // One colleague's busy hour pushes nobody out for good.
  for (let n = 0; n < 13; n++) criar(db, helena.token, 'prazos', { titulo: `Prazo ${n}` });
  await menu('dashboard');
  await pagina.getByRole('button', { name: 'Ver mais' }).click();
  await pagina.locator('.linhas li', { hasText: 'Réplica' }).getByText('Prazos · criado').waitFor();
  await menu('financeiro');
  await pagina.getByText('Esta página precisa também da permissão “Ver processos”.').waitFor();
  // `count` doesn't wait, so it has a meaning here just because the explanation was awaited first.
  // Trying again can't grant a right, hence no such button.
  expect(await pagina.getByRole('button', { name: 'Tentar de novo' }).count()).toBe(0);
  await pagina.locator('#menu summary').click();
  // Locked, and it answers all the same.
  await pagina.locator('#menu [data-page="notificacoes"]').click({ force: true });
  await pagina.getByText('Só gerentes abrem esta página.').waitFor();
});
