/*
 * Checks what belongs to the browser and its window and not to a single page: size, closing,
 * language, menus and keys, notices, the clipboard and the network. Most tests make a computer
 * with a home folder of its own, open the application there, close it and only then delete the
 * folder. The test of notices works without the application and speaks to the browser directly
 * over its debugging connection.
 */
import { createSocket } from 'node:dgram';
import { existsSync, mkdtempSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { criarAvisosECopias } from '../src/platform/avisos-e-copias.js';
import { localizarNavegador } from '../src/platform/localizar-navegador.js';
import { iniciarNavegador } from '../src/platform/navegador.js';
import { apagarPassageira } from '../src/platform/pastas.js';
import { ligarMonitor } from '../testing/monitor.js';
import {
  abrirAplicativo,
  entrar,
  irPara,
  novoComputador,
  servirUsuarioComum,
  substituirPrograma,
} from './aplicativo.js';

test('a window on a real screen keeps its size, and ends the application', async () => {
  const { DISPLAY, desligar } = await ligarMonitor();
  // The window opens on the screen started above because its DISPLAY is handed to this computer.
  const computador = novoComputador({ DISPLAY });
  const aplicativo = servirUsuarioComum(computador);
  try {
    const { pagina, registro, fechar } = await abrirAplicativo(computador, aplicativo);
    await pagina.getByLabel('E-mail do responsável').fill('helena@pradolemos.adv.br');
    // A warning of the browser's own would push the page down.
    expect(await pagina.evaluate(() => outerHeight - innerHeight)).toBe(0);
    const sessao = await pagina.context().newCDPSession(pagina);
    const { windowId, bounds } = await sessao.send('Browser.getWindowForTarget');
    expect(bounds).toMatchObject({ width: 1300, height: 850 });
    // The window is asked for 500 × 400 and ends at 940 × 600, the smallest size allowed. The
    // correction comes after the change, hence the poll.
    await sessao.send('Browser.setWindowBounds', { windowId, bounds: { width: 500, height: 400 } });
    const medidas = async () => (await sessao.send('Browser.getWindowBounds', { windowId })).bounds;
    await expect.poll(medidas).toMatchObject({ width: 940, height: 600 });
    await fechar();
    expect(registro()).toBe('');
    // There the browser would keep what was typed.
    expect(existsSync(join(computador.casa, 'config', 'Vestorin Janelas', 'perfil', 'Default', 'Sessions'))).toBe(
      false,
    );
    // Opened again on the same computer: the window must have the size it was left with, 940 ×
    // 600, and not the 1300 × 850 of the first start.
    const outroDia = await abrirAplicativo(computador, aplicativo);
    await outroDia.pagina.getByLabel('E-mail do responsável').waitFor();
    expect(await outroDia.pagina.evaluate(() => [outerWidth, outerHeight])).toEqual([940, 600]);
    await outroDia.fechar();
  } finally {
    desligar();
    await apagarPassageira(computador.casa);
  }
});

test('a browser without Portuguese, whose dates begin with the month, is told on each page', async () => {
  const computador = novoComputador();
  // LANGUAGE applies to this one process. exec puts the browser in the shell's place, so whoever
  // started the script is dealing with the browser itself, and "$@" passes on the arguments. Port
  // 0 lets the browser pick a free one.
  const navegador = `LANGUAGE=en exec "${localizarNavegador()}" --remote-debugging-port=0 "$@"`;
  substituirPrograma(computador, 'navegador', navegador);
  const { pagina, fechar } = await abrirAplicativo(computador);
  await entrar(pagina);
  const aviso = pagina.getByText('os campos pedem primeiro o mês');
  expect(await aviso.isVisible()).toBe(true);
  // The notice has to be there on a second page too, not just on the one shown after signing in.
  await irPara(pagina, 'novo-processo.html');
  expect(await aviso.isVisible()).toBe(true);
  await fechar();
  await apagarPassageira(computador.casa);
});

test('the browser offers nothing of its own for a page', async () => {
  const computador = novoComputador();
  const { pagina, fechar } = await abrirAplicativo(computador);
  try {
    const campo = pagina.getByLabel('E-mail do responsável');
    await campo.fill('helena');
    // dispatchEvent returns false when a listener has called preventDefault on a cancelable event.
    // So false means that the page kept the browser from acting, and true that the browser would
    // go ahead. The function runs in the page and cannot see the test's variables, which is why
    // class and type are passed along.
    const oferece = (alvo: typeof campo, [classe, tipo]: readonly ['MouseEvent' | 'KeyboardEvent', string]) =>
      alvo.evaluate(
        (elemento, [classe, tipo]) =>
          elemento.dispatchEvent(
            new window[classe](tipo, { bubbles: true, cancelable: true, ctrlKey: true, key: 's' }),
          ),
        [classe, tipo] as const,
      );
    const menu = ['MouseEvent', 'contextmenu'] as const;
    expect(await oferece(pagina.getByRole('heading').first(), menu)).toBe(false);
    // Inside a field the browser's menu stays available.
    expect(await oferece(campo, menu)).toBe(true);
    // What would save the page sends its form.
    expect(await oferece(campo, ['KeyboardEvent', 'keydown'])).toBe(false);
    expect(await campo.evaluate((elemento) => elemento.matches(':invalid, [aria-invalid=true]'))).toBe(true);
  } finally {
    await fechar();
    await apagarPassageira(computador.casa);
  }
});

test('notices and the clipboard work whatever the windows show', async () => {
  const perfil = mkdtempSync(join(tmpdir(), 'vestorin-'));
  const opcoes = { perfil, programa: localizarNavegador(), ambiente: process.env, invisivel: true };
  const navegador = iniciarNavegador({ ...opcoes, largura: 1300, altura: 850 });
  const area = criarAvisosECopias(navegador.conexao);
  try {
    await area.avisar({ titulo: 'Processo 000042', corpo: 'Nova movimentação', aoClicar: () => undefined });
    await area.copiar('0801234-05.2026.8.26.0100');
    const { targetInfos } = await navegador.conexao.enviar('Target.getTargets');
    const alvo = targetInfos.find(({ url }) => url === 'https://vestorin.invalid/');
    const { sessionId } = await navegador.conexao.enviar('Target.attachToTarget', {
      targetId: alvo?.targetId ?? '',
      flatten: true,
    });
    // Reading the clipboard needs a permission that nobody is there to grant by hand.
    await navegador.conexao.enviar('Browser.grantPermissions', {
      origin: 'https://vestorin.invalid',
      permissions: ['clipboardReadWrite'],
    });
    const sessao = navegador.conexao.sessao(sessionId);
    // A page may read the clipboard only while it has the focus, so the focus is emulated.
    await sessao.enviar('Emulation.setFocusEmulationEnabled', { enabled: true });
    // readText gives a promise; awaitPromise makes the browser answer with the text it resolves
    // to.
    const { result } = await sessao.enviar('Runtime.evaluate', {
      expression: 'navigator.clipboard.readText()',
      awaitPromise: true,
    });
    expect(result.value).toBe('0801234-05.2026.8.26.0100');
  } finally {
    await navegador.encerrar();
    await apagarPassageira(perfil);
  }
});

test('nothing that a page or a dropped link wants of a network gets out', async () => {
  const chegou: string[] = [];
  // The mere connection is noted, before any request, so even a preconnect would be noticed.
  const tcp = createServer((conexao) => {
    chegou.push('tcp');
    conexao.destroy();
  }).listen(0, '127.0.0.1');
  const udp = createSocket('udp4', () => chegou.push('udp'));
  await new Promise<void>((pronto) => udp.bind(0, '127.0.0.1', pronto));
  const fora = `127.0.0.1:${(tcp.address() as AddressInfo).port}`;
  const computador = novoComputador();
  const { pagina, fechar } = await abrirAplicativo(computador);
  try {
    await pagina.getByLabel('E-mail do responsável').waitFor();
    const sessao = await pagina.context().newCDPSession(pagina);
    const data = { items: [{ mimeType: 'text/uri-list', data: `http://${fora}/` }], dragOperationsMask: 1 };
    // A drop takes effect only after the pointer has entered and moved over the page, so the three
    // events are sent in this order.
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await sessao.send('Input.dispatchDragEvent', { type, x: 300, y: 300, data });
    }
    await pagina.evaluate(
      async ([fora, stun]) => {
        document.head.append(
          Object.assign(document.createElement('link'), { rel: 'preconnect', href: `http://${fora}` }),
        );
        // WebRTC looks for its own address by asking the STUN server over UDP. The channel gives
        // it something to negotiate, and setting the local description starts the search.
        const par = new RTCPeerConnection({ iceServers: [{ urls: `stun:127.0.0.1:${stun}` }] });
        par.createDataChannel('');
        await par.setLocalDescription();
      },
      [fora, udp.address().port],
    );
    // That nothing arrives cannot be waited for, so any attempt gets a second to show up.
    await pagina.waitForTimeout(1000);
    expect(chegou).toEqual([]);
    // The dropped link must not have opened a window of its own either.
    expect(pagina.context().pages()).toHaveLength(1);
  } finally {
    await fechar();
    udp.close();
    tcp.close();
    await apagarPassageira(computador.casa);
  }
});
