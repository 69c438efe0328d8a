/*
 * Runs pages in a real browser against a small local court server and checks what the user of a
 * page is told about them. `criarTelas` gets a function that starts the browser, and the tests
 * share that browser except for the one about windows, which starts its own on a display. The
 * pages imitate awkward sites: frames, new windows, dialogs, endless scripts and lost connections.
 * Tests close their pages when done, because the first one counts those left open.
 */
import { afterAll, expect, test, vi } from 'vitest';
import type { NavegadorLigado } from '../src/platform/navegador.js';
import { iniciarNavegadorDosTribunais } from '../src/platform/tribunal/navegador-tribunais.js';
import { criarTelas } from '../src/platform/tribunal/telas.js';
import { ligarMonitor } from '../testing/monitor.js';
import { abrirTribunal, ambienteComNavegador } from '../testing/tribunal.js';

const PAGINAS: Record<string, string> = {
  '/busca':
    '<h1>Busca</h1><a href="/processo" target="_blank">Nova janela</a> <a id="fora" href="/fora">Fora</a>' +
    '<a id="arquivo" href="/arquivo">Arquivo</a> <button onclick="window.open(\'/processo\')">Abrir</button>' +
    '<form action="/processo" method="post"><input type="submit"></form>',
  '/moldura': '<iframe src="/busca" style="position:fixed;inset:0;width:100%;height:100%"></iframe>',
  '/processo': '<h1>Processo</h1>',
  '/alerta':
    '<h1>Alerta</h1><script>alert("CNPJ inválido"); document.querySelector("h1").textContent = "Seguiu"</script>',
  '/sem-fim': '<h1>Sem fim</h1><iframe src="/demora"></iframe>',
  '/hostil':
    '<h1>Hostil</h1><script>JSON.stringify = document.querySelector = () => "falso"; Object.prototype.toJSON = () => 1;' +
    'console.log("x".repeat(3e7)); document.title = "y".repeat(1e7)</script>',
  '/insistente':
    '<script>focus(); alert(1); confirm(2); prompt(3); location = "mailto:a@b.c"; navigator.credentials.get({ publicKey: ' +
    '{ challenge: new Uint8Array(32) } }).catch(() => {}); setTimeout(() => { document.title = "insistiu"; }, 1000)</script>',
  '/travada': '<h1>Travada</h1><script>setTimeout(() => { for (;;); }, 100)</script>',
};

const tribunal = await abrirTribunal(({ url = '' }, resposta) => {
  // Left unanswered on purpose: the frame in '/sem-fim' waits for this address, so that page never
  // finishes loading all its parts.
  if (url === '/demora') return;
  if (url === '/queda') return void resposta.destroy();
  if (url === '/fora') return void resposta.writeHead(302, { location: 'https://exemplo.com/' }).end();
  // The header turns the answer into a download. '/arquivo' has no entry in `PAGINAS`, so its body
  // is empty.
  if (url === '/arquivo') resposta.setHeader('content-disposition', 'attachment');
  resposta.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(PAGINAS[url]);
});
/**
 * Without the two display variables the shared browser has no screen to draw on; the test about
 * windows adds a DISPLAY of its own.
 */
const { DISPLAY: _tela, WAYLAND_DISPLAY: _outra, ...ambiente } = ambienteComNavegador(tribunal.argumentos);
let navegador: NavegadorLigado;
/**
 * Notes the browser at each start, so `navegador` is the current one even after a crash. It is
 * undefined until the first page is opened.
 */
const telas = criarTelas(() => {
  navegador = iniciarNavegadorDosTribunais(ambiente);
  return navegador;
});
afterAll(async () => {
  await telas.encerrar();
  tribunal.fechar();
});

const ORIGEM = 'https://consulta.tribunal.jus.br';

/** Opens a page and notes what is told of it. */
async function abrir(caminho: string) {
  const avisos: string[] = [];
  const tela = await telas.abrir({
    aoNavegar: (enviou) => avisos.push(enviou ? 'enviou' : 'navegou'),
    aoCarregar: () => avisos.push('carregou'),
    aoFalhar: (descricao) => avisos.push(descricao),
    aoAparecer: () => avisos.push('apareceu'),
    // Called without a reason, it notes 'fechou'; otherwise the reason itself is noted.
    aoFechar: (falha = 'fechou') => avisos.push(falha),
  });
  tela.carregar(`${ORIGEM}${caminho}`);
  // A failure, such as a page being left or 2000 ms passing, becomes an empty title, so
  // `expect.poll` tries again.
  const titulo = () => tela.executar('document.querySelector("h1").textContent', 2000).catch(() => '');
  return {
    tela,
    avisos,
    titulo,
    /** Clicks only after the script has answered: the answer may be lost when the page is left. */
    clicar: (seletor: string) =>
      tela.executar(`{ const alvo = document.querySelector('${seletor}'); setTimeout(alvo.click.bind(alvo)); }`),
  };
}

test('a page stays within the courts, in the one window that it has', async () => {
  const { tela, avisos, titulo, clicar } = await abrir('/busca');
  await expect.poll(titulo).toBe('Busca');
  expect(avisos).toEqual(['navegou', 'carregou']);

  const fora = 'o site leva para fora dos endereços do Judiciário: exemplo.com';
  for (const [link, contado] of [
    ['#fora', [fora, 'carregou']],
    ['#arquivo', ['carregou']],
  ] as const) {
    // Empties the array in place, because the callbacks hold on to this very one.
    avisos.length = 0;
    tela.carregar('https://exemplo.com/');
    await clicar(link);
    await expect.poll(() => avisos).toEqual(contado);
    await expect.poll(titulo).toBe('Busca');
  }

  // One opens its window by `target`, the other by `window.open`. Both must load in the same page,
  // or `voltar` would have nothing to go back to.
  for (const nova of ['a[target]', 'button']) {
    await clicar(nova);
    await expect.poll(titulo).toBe('Processo');
    tela.voltar();
    await expect.poll(titulo).toBe('Busca');
  }
  const paginas = async () => {
    const { targetInfos } = await navegador.conexao.enviar('Target.getTargets');
    return targetInfos.filter(({ type }) => type === 'page').length;
  };
  expect(await paginas()).toBe(1);
  tela.fechar();
  await expect.poll(paginas).toBe(0);
  // Whoever closes a page himself isn't told of it; the notice is for windows that vanish
  // otherwise.
  expect(avisos).not.toContain('fechou');
});

test('only the page that answers a form counts as its answer, and each page has its own address', async () => {
  const { tela, avisos, titulo, clicar } = await abrir('/moldura');
  await expect.poll(titulo).toBe('Busca');
  // '/moldura' was opened, but the page in the frame that fills it gives both the heading and the
  // address.
  expect(tela.endereco()).toBe(`${ORIGEM}/busca`);
  tela.carregar(`${ORIGEM}/processo`);
  await expect.poll(tela.endereco).toBe(`${ORIGEM}/processo`);
  tela.carregar(`${ORIGEM}/busca`);
  await expect.poll(titulo).toBe('Busca');

  avisos.length = 0;
  await clicar('[type=submit]');
  await expect.poll(() => avisos).toEqual(['enviou', 'carregou']);
  tela.recarregar();
  // The reload counts as 'navegou', not as a second 'enviou', even though the page shown is the
  // answer to a form.
  await expect.poll(() => avisos).toEqual(['enviou', 'carregou', 'navegou', 'carregou']);
  tela.fechar();
});

test('what a page does holds nobody up', async () => {
  const alerta = await abrir('/alerta');
  // The script changes the heading after `alert` returns, so this title proves that the dialog was
  // closed without a user.
  await expect.poll(alerta.titulo).toBe('Seguiu');
  const semFim = await abrir('/sem-fim');
  await expect.poll(() => semFim.avisos).toContain('carregou');
  const hostil = await abrir('/hostil');
  // The browser itself takes seconds over what such a page writes to its console.
  await expect.poll(hostil.titulo, { timeout: 120_000 }).toBe('Hostil');
  // The page has replaced `JSON.stringify` and `querySelector` and given all objects a `toJSON`.
  // The answer must still be the true one: 1 and 2 doubled make [2, 4].
  expect(await hostil.tela.executar('({ soma: [1, 2].map((n) => n * 2) })', 60_000)).toEqual({ soma: [2, 4] });
  const travada = await abrir('/travada');
  // The endless loop starts after 100 ms, so an early call may still answer 1. Once the page
  // hangs, the limit of 300 ms ends the call with 'tempo'.
  await expect.poll(() => travada.tela.executar('1', 300).catch((erro) => erro.message)).toBe('tempo');
  for (const { tela } of [alerta, semFim, hostil, travada]) tela.fechar();

  const queda = await abrir('/queda');
  await expect.poll(() => queda.avisos).toEqual(['a conexão falhou']);
  queda.tela.fechar();
});

test('nobody sees a window before it is brought forward, whatever its page does', async () => {
  const { DISPLAY, desligar } = await ligarMonitor({ janelas: true });
  const aqui = iniciarNavegadorDosTribunais({ ...ambiente, DISPLAY });
  const { abrir, encerrar } = criarTelas(() => aqui);
  const janela = async () => {
    const { targetInfos } = await aqui.conexao.enviar('Target.getTargets');
    const { targetId } = targetInfos.find(({ type }) => type === 'page')!;
    return aqui.conexao.enviar('Browser.getWindowForTarget', { targetId });
  };
  const estado = async () => (await janela()).bounds.windowState;
  const aoAparecer = vi.fn();
  try {
    const tela = await abrir({ aoNavegar() {}, aoCarregar() {}, aoFalhar() {}, aoFechar() {}, aoAparecer });
    tela.carregar(`${ORIGEM}/insistente`);
    // The page sets this title a second after its attempts to get attention, so they are over when
    // the window is examined.
    await expect.poll(() => tela.executar('document.title')).toBe('insistiu');
    expect(await estado()).toBe('minimized');
    expect(aoAparecer).not.toHaveBeenCalled();
    tela.mostrar();
    await expect.poll(estado).toBe('normal');

    // Its user may find another one in his taskbar.
    tela.fechar();
    await abrir({ aoNavegar() {}, aoCarregar() {}, aoFalhar() {}, aoFechar() {}, aoAparecer });
    await expect.poll(estado).toBe('minimized');
    const { windowId } = await janela();
    // Stands in for the user who restores the window from the taskbar, without a call to
    // `mostrar`.
    await aqui.conexao.enviar('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    await expect.poll(() => aoAparecer.mock.calls.length).toBe(1);
  } finally {
    // The browser ends before the display that it draws on.
    await encerrar();
    desligar();
  }
});

test('whoever uses a page learns that its window is gone, and the next one opens', async () => {
  const fechada = await abrir('/busca');
  await expect.poll(fechada.titulo).toBe('Busca');
  const { targetInfos } = await navegador.conexao.enviar('Target.getTargets');
  const alvo = targetInfos.find(({ url }) => url === `${ORIGEM}/busca`);
  await navegador.conexao.enviar('Target.closeTarget', { targetId: alvo!.targetId });
  await expect.poll(() => fechada.avisos).toContain('fechou');

  const perdida = await abrir('/busca');
  await expect.poll(perdida.titulo).toBe('Busca');
  // The browser may die before it answers, so the rejection is expected and dropped.
  navegador.conexao.enviar('Browser.crash').catch(() => undefined);
  await expect.poll(() => perdida.avisos).toContain('O navegador da consulta foi encerrado. Tente de novo.');

  // The old browser is gone, so opening a page has to start another one.
  const nova = await abrir('/busca');
  await expect.poll(nova.titulo).toBe('Busca');
});
