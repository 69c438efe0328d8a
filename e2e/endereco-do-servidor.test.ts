/*
 * Connects the app to a real server program over HTTPS, with the address coming from a file as an
 * office would hand it out. The preparation creates the office, has the server write that file and
 * corrects its port; the first test then signs up, returns a day later and is given a misleading
 * file. Both tests use the same simulated computer, whose data folder carries over from one start
 * of the app to the next, while its environment is changed between the starts.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import { novaPasta } from '../testing/pasta-de-testes.js';
import { abrirAplicativo, novoComputador } from './aplicativo.js';
import { type Ligado, prepararServidor } from './programa-do-servidor.js';

const pasta = novaPasta();
const trazido = join(pasta, 'servidor-nuvem.json');
let servidor: Awaited<ReturnType<typeof prepararServidor>>;
let ligado: Ligado;
/**
 * Only the path is handed over here; the file doesn't exist yet and must be there by the time the
 * app is started.
 */
const computador = novoComputador({ VESTORIN_CENTRAL_URL: trazido });
beforeAll(async () => {
  servidor = await prepararServidor({
    ...process.env,
    VESTORIN_CENTRAL_DB: join(pasta, 'central.db'),
    INIT_CWD: pasta,
  });
  await servidor.terminal('criar-escritorio', 'Prado & Lemos');
  expect(await servidor.terminal('atender-rede', 'localhost')).toContain('https://localhost:4680');
  ligado = await servidor.ligar();
  // The file names the usual port 4680, but the server of this test may listen on another one,
  // known only once it runs.
  writeFileSync(trazido, readFileSync(trazido, 'utf8').replace('4680', String(ligado.porta)));
});
afterAll(async () => {
  // The server is stopped before the computer's folder is removed.
  await servidor.desligar(ligado.processo, 'SIGTERM');
  await apagarPassageira(computador.casa);
});

test('a computer that was brought the server’s file finds it over HTTPS, also on the next day', async () => {
  const primeiro = await abrirAplicativo(computador);
  const { pagina } = primeiro;
  await pagina.getByRole('button', { name: 'Criar minha conta' }).click();
  await pagina.getByLabel('Nome completo').fill('Helena Prado');
  await pagina.getByLabel('E-mail').fill('helena@pradolemos.adv.br');
  await pagina.getByLabel('Senha', { exact: true }).fill('cartório 2027');
  await pagina.getByLabel('Confirme a senha').fill('cartório 2027');
  await pagina.keyboard.press('Enter');
  await pagina.getByText('Falta o vínculo com o escritório').waitFor();
  // The account exists but belongs to no office. The command on the server makes it a manager, and
  // the open page moves on to the panel without a new sign-in.
  expect(await servidor.terminal('incluir-gerente', 'helena@pradolemos.adv.br')).toContain('agora gerencia');
  await pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();
  await primeiro.fechar();

  // The variable no longer leads to the brought file, so the address has to come from what the
  // first start kept.
  computador.ambiente.VESTORIN_CENTRAL_URL = '';
  // She had an office of her own here before, under the same e-mail.
  for (const arquivo of ['acesso-local.json', 'email-proprietario.json']) {
    writeFileSync(join(computador.dados, arquivo), JSON.stringify({ email: 'helena@pradolemos.adv.br' }));
  }
  const seguinte = await abrirAplicativo(computador);
  await seguinte.pagina.getByLabel('E-mail').fill('helena@pradolemos.adv.br');
  await seguinte.pagina.getByLabel('Senha', { exact: true }).fill('a de antes');
  await seguinte.pagina.getByRole('button', { name: 'Entrar' }).click();
  // The password of the earlier local office fails here, and the message tells where that data
  // still is, so that nobody takes it for lost.
  await seguinte.pagina.getByText('continuam guardados: “npm start local” os abre.').waitFor();
  await seguinte.pagina.getByLabel('Senha', { exact: true }).fill('cartório 2027');
  await seguinte.pagina.getByRole('button', { name: 'Entrar' }).click();
  await seguinte.pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();
  await seguinte.fechar();

  // Another file, as it may come by e-mail, leads to another server, which would get the password.
  const outro = join(pasta, 'outro.json');
  // A copy that differs in the host name alone, as a file from elsewhere would.
  writeFileSync(outro, readFileSync(trazido, 'utf8').replace('localhost', 'outro'));
  computador.ambiente.VESTORIN_CENTRAL_URL = outro;
  const enganado = await abrirAplicativo(computador);
  await enganado.pagina.getByText(`Servidor: outro:${ligado.porta}`).waitFor();
  // Both servers are named before a password has been typed; the test ends there without signing
  // in.
  await enganado.pagina.getByText(`trabalhava com outro servidor: localhost:${ligado.porta}.`).waitFor();
  await enganado.fechar();
  computador.ambiente.VESTORIN_CENTRAL_URL = '';
});

test('an address that can’t be used is told, and nobody gets an office of his own in its place', async () => {
  mkdirSync(computador.dados, { recursive: true });
  // Replaces the kept address with a word that isn't a URL.
  writeFileSync(join(computador.dados, 'servidor-nuvem.json'), '{"url":"servidor"}');
  const { pagina, fechar } = await abrirAplicativo(computador);
  await pagina.getByText('“servidor” não é o endereço de um servidor').waitFor();
  // The page offers no way on, neither a sign-in nor a new office. Counting doesn't wait, so it
  // comes after the message.
  expect(await pagina.getByRole('button').count()).toBe(0);
  expect(pagina.url()).not.toContain('primeiro-acesso');
  await fechar();
});
