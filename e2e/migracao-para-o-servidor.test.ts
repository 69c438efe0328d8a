/*
 * Runs a manager's migration from files on her computer to the office server, through the real
 * page. guardarCadastros fills the folder before the page is used, then clients and lawsuits are
 * checked, confirmed and copied, and after them the remaining data. Each stage has its own
 * confirmation by typed name and ticked authorization. What the page reports is compared with the
 * server's database, and the copies are opened to a colleague in between.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { criarRegistro } from '../src/central-servidor/registros/registros.js';
import { gravarJson } from '../src/disk/json.js';
import { registros } from '../testing/escritorio-no-servidor.js';
import { iniciarEscritorioNoServidor } from './no-servidor.js';

let escritorio: Awaited<ReturnType<typeof iniciarEscritorioNoServidor>>;
beforeAll(async () => {
  escritorio = await iniciarEscritorioNoServidor();
});
afterAll(() => escritorio.encerrar());

/** More than fits into one package, and a client that no server takes. */
function guardarCadastros(pasta: string): void {
  const clientes = Array.from({ length: 400 }, (_, i) => ({ id: `c${i}`, nome: `Cliente ${i}` }));
  // 60,000 characters of notes go beyond the 50 KB that one record may have. Of the 401 clients in
  // the file, 400 can be copied.
  const enorme = { id: 'enorme', nome: 'Herdeiros de Caio Lemos', observacoes: 'x'.repeat(60_000) };
  gravarJson(join(pasta, 'cadastro-clientes.json'), [...clientes, enorme]);
  gravarJson(join(pasta, 'cadastro-financeiro.json'), [
    {
      id: 'f1',
      descricao: 'Honorários',
      processo: 'Cliente 1',
      tipo: 'Receita',
      valor: 1500.5,
      vencimento: '2026-11-10',
    },
  ]);
  gravarJson(join(pasta, 'cadastro-agenda.json'), [
    { id: 'a1', titulo: 'Audiência antiga', inicio: '2090-01-12T10:00' },
  ]);
  gravarJson(join(pasta, 'cadastro-departamentos.json'), [{ id: 'd1', nome: 'Família', descricao: 'Guarda e pensão' }]);
}

test('a manager copies what his computer holds up to the server, once the right name is typed', async () => {
  const { pagina } = await escritorio.entrar('helena', guardarCadastros);
  // Looked up at each use, so the same two locators also serve the form of the second stage.
  const nome = pagina.getByLabel('Digite o nome do escritório');
  const autorizo = pagina.getByLabel('Tenho autorização');
  await pagina.getByRole('button', { name: 'Migração de dados' }).click();
  await pagina.getByRole('button', { name: 'Conferir clientes e processos' }).click();
  await pagina.getByText('Prado & Lemos: 400 clientes e 0 processos.').waitFor();
  await pagina.getByText('1 registro não pode ser copiado').click();
  await pagina.getByText('Herdeiros de Caio Lemos (clientes): Registro individual excede 50 KB').waitFor();
  await nome.fill('PRADO & LEMOS');
  await pagina.keyboard.press('Enter');
  // The name is wrong as well, but the missing authorization is reported first. The name's turn
  // comes once the box is ticked.
  await pagina.getByText('Marque a autorização.').waitFor();
  await autorizo.check();
  await nome.press('Enter');
  await pagina.getByText('Digite o nome como aparece acima.').waitFor();
  const copiados = () => escritorio.db.prepare('SELECT count(*) FROM registros').pluck().get();
  // Neither refused attempt has written anything.
  expect(copiados()).toBe(0);
  // Spaces around the name are forgiven, capital letters aren't.
  await nome.fill(' Prado & Lemos ');
  await nome.press('Enter');
  await pagina.getByText('Copiados: 400 clientes e 0 processos.').waitFor();
  expect(copiados()).toBe(400);
  const ana = pagina.getByRole('row', { name: 'Ana Lemos' });
  // The copies arrive closed to her; the manager has to open them.
  await ana.getByText('0 de 400 cópias').waitFor();
  await ana.getByRole('button', { name: 'Abrir todas' }).click();
  await ana.getByText('Todas as 400 cópias').waitFor();
  expect(registros(escritorio.db, escritorio.ana.token, 'clientes')).toHaveLength(400);
  // What the office hides by now isn't opened with the rest unasked.
  const oculto = { titulo: 'Cliente 7', visibilidade: 'restrito' };
  criarRegistro(escritorio.db, escritorio.helena.token, 'clientes', oculto);
  await ana.getByRole('button', { name: 'Fechar todas' }).click();
  await ana.getByRole('button', { name: 'Abrir todas' }).click();
  await pagina.getByText('1 cópia é de cliente ou processo restrito: Cliente 7.').waitFor();
  await pagina.getByRole('button', { name: 'Abrir só as outras' }).click();
  // 400 copies less the one whose name is restricted.
  await ana.getByText('399 de 400 cópias').waitFor();

  await pagina.getByRole('button', { name: 'Conferir os demais dados' }).click();
  // The confirmation of the first stage doesn't carry over.
  await nome.fill('Prado & Lemos');
  await autorizo.check();
  await pagina.getByRole('button', { name: 'Copiar os demais dados' }).click();
  await pagina.getByText('Copiados: 1 compromisso, 1 lançamento financeiro e 1 departamento.').waitFor();
  const lancamento = pagina.getByRole('row', { name: 'Honorários' });
  // The file's 1500.5 is written out with two decimals in the Brazilian manner, and 2026-11-10
  // below as 10/11/2026.
  await lancamento.getByText('Valor: R$ 1.500,50').waitFor();
  await lancamento.getByText('10/11/2026').waitFor();
  // Details are all that the copied entry offers here: no other button stands in its row.
  expect(await lancamento.getByRole('button').allTextContents()).toEqual(['Detalhes']);
  await pagina.locator('#menu').getByRole('button', { name: 'Agenda e calendário' }).click();
  // The copied appointment has to show up on the agenda's own page too, not just in the report.
  await pagina.getByRole('listitem').filter({ hasText: 'Audiência antiga' }).getByText('12/01/2090').waitFor();
  await pagina.locator('#menu').getByRole('button', { name: 'Departamentos' }).click();
  await pagina.getByText('Família', { exact: true }).waitFor();
});
