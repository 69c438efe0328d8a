/*
 * Drives the built application through its sign-in and its life as a process: first account,
 * sign-out, lock, remembered access, second starts and failed starts. The first tests share one
 * computer and one window and depend on their order, since the account made at the beginning is
 * used until the lock and the restart. Tests that need another environment or another state make
 * their own computer and remove its folder at the end. `iniciarNucleo` starts the process alone,
 * for cases where no window is expected, while `abrirAplicativo` also gives the page.
 */
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { apagarPassageira } from '../src/platform/pastas.js';
import { construir } from '../tools/construir.mjs';
import {
  type Aplicativo,
  abrirAplicativo,
  type Computador,
  destrancarCofre,
  entrar,
  iniciarNucleo,
  novoComputador,
  PROPRIETARIO,
  temCofre,
} from './aplicativo.js';

/**
 * Presses the button but doesn't wait for the outcome, because callers expect success, a wrong
 * password or a lock.
 */
const preencher = async (pagina: Page, email: string, senha: string) => {
  await pagina.getByLabel('E-mail').fill(email);
  await pagina.getByLabel('Senha', { exact: true }).fill(senha);
  await pagina.getByRole('button', { name: 'Entrar' }).click();
};
const sair = async (pagina: Page) => {
  await pagina.getByRole('button', { name: 'Minha conta' }).click();
  await pagina.getByRole('button', { name: 'Sair da conta' }).click();
  await pagina.getByRole('heading', { name: 'Acesse sua conta' }).waitFor();
};

let computador: Computador;
let aplicativo: Aplicativo;
let pagina: Page;
beforeAll(async () => {
  computador = novoComputador();
  aplicativo = await abrirAplicativo(computador);
  pagina = aplicativo.pagina;
});
// The optional call matters when `beforeAll` failed before the application existed; without it
// that error would be followed by a second one.
afterAll(async () => {
  await aplicativo?.fechar();
  await apagarPassageira(computador.casa);
});

test('the owner gives an e-mail and a password once and stands in the office', async () => {
  const queixas: string[] = [];
  // Listens before the sign-in, so that errors logged on the way into the office are caught as
  // well.
  pagina.on('console', (mensagem) => mensagem.type() === 'error' && queixas.push(mensagem.text()));
  await entrar(pagina);
  expect(await pagina.getByText(PROPRIETARIO.email).textContent()).toBe(PROPRIETARIO.email);
  expect(queixas).toEqual([]);
  // Reads the account from disk to see that it names scrypt as its algorithm.
  const conta = readFileSync(join(computador.dados, 'acesso-local.json'), 'utf8');
  expect(JSON.parse(conta)).toMatchObject({ email: PROPRIETARIO.email, algoritmo: 'scrypt-N32768' });
});

test('a window shows only pages of the application', async () => {
  const aqui = pagina.url();
  await pagina.evaluate(() => {
    const faixa = document.getElementById('conteudo');
    // Three ways out of the application: another site, a script opened as if it were a page, and a
    // link that asks for a new window.
    for (const [id, endereco] of [
      ['fora', 'https://example.com/'],
      ['script', 'panel/painel-ui.js'],
      ['nova', 'https://example.com/nova'],
    ]) {
      const link = Object.assign(document.createElement('a'), { id, href: endereco, textContent: endereco });
      if (id === 'nova') link.target = '_blank';
      faixa?.append(link);
    }
  });
  for (const id of ['fora', 'script']) {
    // The wait is set up together with the click; started afterwards, it could miss a request that
    // fails at once.
    await Promise.all([pagina.waitForEvent('requestfailed'), pagina.locator(`#${id}`).click()]);
  }
  await pagina.locator('#nova').click();
  // Nothing happens when a new window is refused, so there is no event to wait for, only a short
  // time in which one might have appeared.
  await pagina.waitForTimeout(100);
  // The address is the same as before the clicks, and `window.open` gives null even for a page of
  // the application itself.
  expect(await pagina.evaluate(() => [location.href, window.open('painel.html')])).toEqual([aqui, null]);
  expect(pagina.context().pages()).toHaveLength(1);
  // Frozen, so a script in the page cannot replace the functions of the bridge.
  expect(await pagina.evaluate(() => Object.isFrozen(vestorin))).toBe(true);
  const pedirForaDaPonte = () =>
    fetch('https://vestorin.invalid/estilo.css').then(
      () => 'chegou',
      () => 'recusado',
    );
  expect(await pagina.evaluate(pedirForaDaPonte)).toBe('recusado');
  // No request stands between a page and this address, so the window comes back from it.
  await pagina.evaluate(() => location.assign('about:blank'));
  await pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();
});

test('impatient starts open one window', async () => {
  const apressado = novoComputador();
  const primeiro = abrirAplicativo(apressado);
  // The profile folder appears before the window is ready. Waiting for it makes the other two
  // starts fall in the time when the first is still opening.
  const comecou = () => existsSync(join(apressado.casa, 'config', 'Vestorin Janelas', 'perfil'));
  await expect.poll(comecou).toBe(true);
  const outros = [iniciarNucleo(apressado), iniciarNucleo(apressado)];
  const { pagina, fechar } = await primeiro;
  // The later starts end by themselves with code 0: giving way to the first one isn't a failure.
  for (const { fim } of outros) expect(await fim).toBe(0);
  await pagina.getByLabel('E-mail do responsável').waitFor();
  expect(pagina.context().pages()).toHaveLength(1);
  await fechar();
  await apagarPassageira(apressado.casa);
});

test('a second start brings the window forward and touches nothing', async () => {
  // The first one goes on with its own work meanwhile.
  const arquivos = () => readdirSync(computador.dados).filter((nome) => nome !== 'banco-processos.json');
  const antes = arquivos();
  const segundo = iniciarNucleo(computador);
  expect(await segundo.fim).toBe(0);
  // An empty log and an unchanged list of files show that the second process left before doing any
  // work on the data.
  expect(segundo.registro()).toBe('');
  expect(arquivos()).toEqual(antes);
  expect(await pagina.evaluate(() => vestorin.statusLocal())).toMatchObject({ autenticado: true });
});

test('signing out closes the data, and five wrong passwords lock the account', async () => {
  await sair(pagina);
  // The bridge itself must refuse, not only the page: the call is made directly, without any
  // button.
  await expect(pagina.evaluate(() => vestorin.listarProcessos())).rejects.toThrow('Entre de novo para continuar');
  // The form goes nowhere by itself; if it did, the address, which the browser remembers, would take no password.
  await pagina.getByLabel('Senha', { exact: true }).fill(PROPRIETARIO.senha);
  const recusado = await pagina.evaluate(
    () =>
      new Promise((cumprir) => {
        // `submit()` fires no submit event, so no handler of the page can hold it back and the
        // content policy has to. The listener is added first because the violation is reported
        // only once.
        document.addEventListener('securitypolicyviolation', (recusa) => cumprir(recusa.effectiveDirective));
        const form = document.querySelector('form')!;
        form.method = 'get';
        form.submit();
      }),
  );
  expect(recusado).toBe('form-action');
  expect(pagina.url()).toBe('https://vestorin.invalid/index.html');
  // Enter comes before the page listens, which must not stop it from loading, and again before it can know whose e-mail
  // it is.
  await pagina.addInitScript(({ email }) => {
    function enviar(): void {
      for (const [id, valor] of Object.entries({ email, senha: 'errada número 0' })) {
        // The fields may not exist yet; the empty object takes the value instead, and the script
        // goes on without an error.
        Object.assign(document.getElementById(id) ?? {}, { value: valor });
      }
      (document.getElementById('form') as HTMLFormElement | null)?.requestSubmit();
    }
    // The first change of state comes before DOMContentLoaded, so the form is sent twice: once too
    // early and once when the page's scripts have run.
    document.addEventListener('readystatechange', enviar, { once: true });
    document.addEventListener('DOMContentLoaded', enviar);
  }, PROPRIETARIO);
  await pagina.goto('https://vestorin.invalid/index.html');
  const erro = pagina.getByRole('alert');
  await expect.poll(() => erro.textContent()).toBe('E-mail ou senha incorretos.');
  // The script above already spent attempt number 0, so these four complete the five wrong
  // passwords.
  for (let vez = 1; vez <= 4; vez++) {
    await preencher(pagina, PROPRIETARIO.email, `errada número ${vez}`);
    await expect.poll(() => erro.textContent()).toBe('E-mail ou senha incorretos.');
  }
  // The password is right this time and is still refused, which shows that the lock decides and
  // not the comparison.
  await preencher(pagina, PROPRIETARIO.email, PROPRIETARIO.senha);
  await expect.poll(() => erro.textContent()).toBe('Muitas tentativas. Espere um minuto.');
});

test('without a key store nothing is remembered: the next start asks again', async () => {
  await aplicativo.fechar();
  aplicativo = await abrirAplicativo(computador);
  pagina = aplicativo.pagina;
  // Capital letters in the address must lead to the same account.
  await pagina.getByLabel('E-mail').fill(PROPRIETARIO.email.toUpperCase());
  // Without a key store the box to remember the access stays disabled, instead of offering what
  // cannot be kept.
  await expect.poll(() => pagina.getByLabel('Lembrar meu acesso').isEnabled()).toBe(false);
  await preencher(pagina, PROPRIETARIO.email.toUpperCase(), PROPRIETARIO.senha);
  await pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();
});

// Runs only where the machine has a key store that can be unlocked, and on a computer of its own,
// so that the other tests stay without one.
test.runIf(temCofre)('a remembered sign-in opens the office after a restart', async () => {
  const cofre = novoComputador();
  destrancarCofre(cofre);
  try {
    const primeiro = await abrirAplicativo(cofre);
    await entrar(primeiro.pagina);
    await primeiro.fechar();
    const guardada = readFileSync(join(cofre.dados, 'credenciais-escritorio.v1.json'), 'utf8');
    // The file exists, but the password must not be readable in it.
    expect(guardada).not.toContain(PROPRIETARIO.senha);

    const segundo = await abrirAplicativo(cofre);
    // The office opens without any form being filled in: the stored access was enough.
    await segundo.pagina.getByRole('heading', { name: 'Painel geral' }).waitFor();
    await sair(segundo.pagina);
    // Signing out forgets the stored access as well; otherwise the next start would enter again.
    expect(existsSync(join(cofre.dados, 'credenciais-escritorio.v1.json'))).toBe(false);

    // The box stands as it was left: whoever had the password asked for again is asked each time.
    const marcada = ({ pagina }: typeof segundo) => pagina.getByLabel('Lembrar meu acesso').isChecked();
    expect(await marcada(segundo)).toBe(true);
    await segundo.pagina.getByLabel('Senha', { exact: true }).fill(PROPRIETARIO.senha);
    await segundo.pagina.getByRole('button', { name: 'Entrar' }).click();
    await segundo.pagina.getByRole('button', { name: 'Configurações e backup' }).click();
    await segundo.pagina.getByRole('button', { name: 'Voltar a pedir a senha' }).click();
    await segundo.pagina.getByText('O Vestorin volta a pedir a senha ao abrir.').waitFor();
    await segundo.fechar();
    const terceiro = await abrirAplicativo(cofre);
    await terceiro.pagina.getByLabel('Senha', { exact: true }).waitFor();
    // The box is read only after its group is shown, since its state may not be settled before
    // that.
    await terceiro.pagina.locator('#grupoLembrar:not(.ausente)').waitFor();
    expect(await marcada(terceiro)).toBe(false);
    await terceiro.fechar();
  } finally {
    await apagarPassageira(cofre.casa);
  }
});

test('an owner whose address comes with the installation creates his account', async () => {
  // The owner's address comes from the environment, so the page offers to create the account and
  // never asks for the e-mail.
  const instalado = novoComputador({ VESTORIN_EMAIL_PROPRIETARIO: PROPRIETARIO.email });
  const { pagina: janela, fechar } = await abrirAplicativo(instalado);
  try {
    await janela.getByRole('button', { name: 'Criar minha conta' }).click();
    await janela.getByLabel('Senha', { exact: true }).fill(PROPRIETARIO.senha);
    await janela.getByLabel('Confirme a senha').fill(PROPRIETARIO.senha);
    await janela.getByRole('button', { name: 'Criar conta' }).click();
    await janela.getByRole('heading', { name: 'Painel geral' }).waitFor();
  } finally {
    await fechar();
    await apagarPassageira(instalado.casa);
  }
});

test('a start that must stop says why, though no window exists', async () => {
  // A browser path that doesn't exist makes the start fail before any window, which leaves the log
  // and the exit code 1 as the only signs.
  const semNavegador = novoComputador({ VESTORIN_NAVEGADOR: '/nenhum' });
  const { fim, registro } = iniciarNucleo(semNavegador);
  expect(await fim).toBe(1);
  expect(registro()).toMatch(/O Vestorin não pôde abrir\. .+\n\nPasta de dados: /);
  await apagarPassageira(semNavegador.casa);
});

test('an application that is replaced while it runs goes on working', async () => {
  // Builds a separate copy, because the test deletes part of it and the other tests must keep
  // theirs whole.
  const construido = await construir({ destino: join(tmpdir(), 'aplicativo') });
  const trocado = novoComputador();
  const { pagina: janela, processo, fechar } = await abrirAplicativo(trocado, construido);
  try {
    await entrar(janela);
    // Removes the pages while the application runs. The one opened next hadn't been visited in
    // this window, so it cannot come from an earlier visit.
    rmSync(join(construido, 'pages'), { recursive: true });
    await janela.goto('https://vestorin.invalid/novo-processo.html');
    await janela.getByLabel('Nome do cliente').waitFor();
    // A null exit code means that the process is still running.
    expect(processo.exitCode).toBeNull();
  } finally {
    await fechar();
    await apagarPassageira(trocado.casa);
  }
});
