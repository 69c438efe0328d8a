import { execFile } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import { abrirAplicativo, novoComputador, PROPRIETARIO } from '../../e2e/aplicativo.js';
import type { Sessao } from '../../src/platform/conexao.js';
import { localizarNavegador } from '../../src/platform/localizar-navegador.js';
import { iniciarNavegador, type Navegador } from '../../src/platform/navegador.js';
import { apagarPassageira } from '../../src/platform/pastas.js';
import { doMeio, type Medida } from './medida.js';

const VEZES = 15;
const IDAS = 300;
const agora = () => performance.timeOrigin + performance.now();

/** A browser as the application starts it, with nothing but a page of ours that never asks for anything. */
async function comNavegadorNu<T>(usar: (sessao: Sessao) => Promise<T>): Promise<T> {
  const perfil = mkdtempSync(join(tmpdir(), 'vestorin-nu-'));
  const navegador: Navegador = iniciarNavegador({
    programa: localizarNavegador(),
    perfil,
    ambiente: process.env,
    invisivel: true,
    largura: 1300,
    altura: 850,
  });
  const { conexao } = navegador;
  const sessao = new Promise<Sessao>((cumprir) =>
    conexao.ouvir('Target.attachedToTarget', ({ sessionId }) => cumprir(conexao.sessao(sessionId))),
  );
  await conexao.enviar('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });
  try {
    return await usar(await sessao);
  } finally {
    await navegador.encerrar();
    await apagarPassageira(perfil);
  }
}

/** From the start of a Node.js that does nothing, then of the browser, until a static page with a field takes a key. */
async function abrirPaginaEstatica(): Promise<number> {
  const inicio = agora();
  await promisify(execFile)(process.execPath, ['-e', '']);
  return comNavegadorNu(async (sessao) => {
    await sessao.enviar('Page.enable');
    const carregada = new Promise<void>((cumprir) => sessao.ouvir('Page.loadEventFired', () => cumprir()));
    await sessao.enviar('Page.navigate', { url: 'data:text/html,<title>Vestorin</title><input autofocus>' });
    await carregada;
    await sessao.enviar('Input.dispatchKeyEvent', { type: 'char', text: 'a' });
    return agora() - inicio;
  });
}

/** From the start of the core until the login page answers, by the page's own clock; then a key is really pressed. */
async function abrirLogin(): Promise<number> {
  const computador = novoComputador({ VESTORIN_EMAIL_PROPRIETARIO: PROPRIETARIO.email });
  const inicio = agora();
  const { pagina, fechar } = await abrirAplicativo(computador);
  const pronta = await pagina
    .waitForFunction(() => {
      const [marca] = performance.getEntriesByName('pronta');
      return marca && performance.timeOrigin + marca.startTime;
    })
    .then((valor) => valor.jsonValue());
  // The address is there already, and the password is asked for.
  await pagina.keyboard.press('a');
  const digitado = await pagina.getByLabel('Senha', { exact: true }).inputValue();
  if (digitado !== 'a') throw new Error('A página de entrada não respondeu');
  await fechar();
  await apagarPassageira(computador.casa);
  return (pronta as number) - inicio;
}

/** One small question after the other, in the page's own time for each. */
const perguntar = (pagina: Page): Promise<number> =>
  pagina.evaluate(async (idas) => {
    const inicio = performance.now();
    for (let ida = 0; ida < idas; ida++) await vestorin.operacionalStatus();
    return (performance.now() - inicio) / idas;
  }, IDAS);

/** The least that the protocol needs to carry a text from the page to the core and one back. */
const ecoar = (): Promise<number> =>
  comNavegadorNu(async (sessao) => {
    await sessao.enviar('Runtime.enable');
    await sessao.enviar('Runtime.addBinding', { name: 'ida' });
    sessao.ouvir('Runtime.bindingCalled', () => void sessao.enviar('Runtime.evaluate', { expression: 'volta()' }));
    const expression = `(async () => {
      const inicio = performance.now();
      for (let i = 0; i < ${IDAS}; i++) await new Promise((cumprir) => { globalThis.volta = cumprir; ida('?'); });
      return (performance.now() - inicio) / ${IDAS};
    })()`;
    const tempos: number[] = [];
    for (let vez = 0; vez < VEZES; vez++) {
      const { result } = await sessao.enviar('Runtime.evaluate', { expression, awaitPromise: true });
      tempos.push(result.value);
    }
    return doMeio(tempos);
  });

async function perguntarAoNucleo(): Promise<number> {
  const computador = novoComputador({ VESTORIN_EMAIL_PROPRIETARIO: PROPRIETARIO.email });
  const { pagina, fechar } = await abrirAplicativo(computador);
  const tempos: number[] = [];
  for (let vez = 0; vez < VEZES; vez++) tempos.push(await perguntar(pagina));
  await fechar();
  await apagarPassageira(computador.casa);
  return doMeio(tempos);
}

/** How fast the application stands there and answers. */
export async function medidas(): Promise<Medida[]> {
  const [estaticas, logins]: [number[], number[]] = [[], []];
  for (let vez = 0; vez < VEZES; vez++) {
    estaticas.push(await abrirPaginaEstatica());
    logins.push(await abrirLogin());
  }
  return [
    {
      nome: 'Do início à página de entrada que responde (Node.js vazio e navegador com página estática)',
      nosso: doMeio(logins),
      referencia: doMeio(estaticas),
      limite: 1.5,
    },
    {
      nome: 'Um pedido pequeno pela ponte, ida e volta (protocolo nu)',
      nosso: await perguntarAoNucleo(),
      referencia: await ecoar(),
      limite: 2,
    },
  ];
}
