/*
 * Prepares an office in the data folder before the application opens, then signs in through the
 * window as a colleague who isn't its owner. From there it walks through the menu to see that the
 * local service leaves no page marked as unavailable.
 */
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { registrarDado } from '../src/admin-servidor/escritorio/registros.js';
import * as contaLocal from '../src/core/acesso/conta-local.js';
import { hashSenha, secretTotp } from '../src/http/seguranca.js';
import { apagarPassageira } from '../src/platform/pastas.js';
import { escritorioLocal } from '../testing/servico-local.js';
import { abrirAplicativo, novoComputador, PROPRIETARIO } from './aplicativo.js';

const computador = novoComputador();
afterAll(() => apagarPassageira(computador.casa));

test('a colleague signs in to the office that this computer keeps itself', async () => {
  const { local, helena } = escritorioLocal(join(computador.dados, 'admin-integrado-laboratorio'));
  const senha = await hashSenha('senha da Helena');
  // Gives Helena's account a password that the test knows in plain text; the owner added below
  // gets the same hash.
  Object.assign(local.conta(helena.token), senha);
  const criadoEm = new Date().toISOString();
  const dono = { id: helena.id, email: 'dono@pradolemos.adv.br', nome: 'Dono', permissoes: [], criadoEm, ...senha };
  local.estado.accounts.push({
    ...dono,
    papel: 'proprietario',
    ativo: true,
    versaoPermissoes: 1,
    totpSecret: secretTotp(),
  });
  registrarDado(local.estado, local.conta(helena.token), 'clientes', { titulo: 'Padaria Sol' });
  // The changes above are made to the state in memory. They have to be written out before the
  // application starts, as it runs in a process of its own.
  local.salvar();
  contaLocal.criar(computador.dados, PROPRIETARIO.senha, PROPRIETARIO.email);

  const { pagina, fechar, registro } = await abrirAplicativo(computador);
  await pagina.getByLabel('E-mail').fill(helena.email);
  await pagina.getByLabel('Senha', { exact: true }).fill('senha da Helena');
  await pagina.getByRole('button', { name: 'Entrar' }).click();
  // It's enough that the name is in the document; it need not be visible.
  await pagina.getByText('Prado & Lemos').first().waitFor({ state: 'attached' });
  // What only a central server keeps isn't offered.
  for (const entrada of await pagina.locator('#menu [data-page]').all()) {
    await entrada.click();
    // Waits for a card before reading the text, so that a page still empty can't pass.
    await pagina.locator('#conteudo .card').first().waitFor();
    expect(await pagina.textContent('main'), String(await entrada.textContent())).not.toContain('indisponível');
  }
  // Nor is a choice that this service doesn't heed.
  await pagina.locator('#menu [data-page="clientes"]').click();
  await pagina.getByRole('button', { name: 'Acessos' }).click();
  await pagina.getByText('quem tem a permissão de alterar também altera').waitFor();
  await fechar();
  // Read after closing, so that what is logged on the way out counts too.
  expect(registro()).not.toMatch(/Administração|Encerramento|Admin API/);
});
