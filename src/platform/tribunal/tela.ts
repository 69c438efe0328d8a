import type { EventosDaTela, TelaDoTribunal } from '../../shared/consultation/tela-tribunal.js';
import { enderecoOficial } from '../../shared/research/tribunais.js';
import type { Conexao, Sessao } from '../conexao.js';
import { guardarNavegacao, manterForaDeVista } from './guardas.js';
import { manterNome, mostrarEspera } from './nome-da-janela.js';
import { criarQuadros } from './quadros.js';

/** A frame of the page, often the verification's own, may go on loading for ever. */
const ESPERA_POR_QUADROS = 3_000;

/** How often a window out of sight is looked at: the user may find it in his taskbar. */
const VIGIA_MS = 1_000;

const ignorar = () => undefined;

/** Prepares an empty page for outside addresses, and answers what drives it. */
export async function criarTela(
  conexao: Conexao,
  sessao: Sessao,
  alvo: string,
  eventos: EventosDaTela,
  titulo: string | undefined,
  fechar: () => void,
): Promise<TelaDoTribunal> {
  const quadros = criarQuadros(sessao, alvo);
  let carregando = false;
  let endereco = 'about:blank';
  let espera: NodeJS.Timeout | undefined;
  let enviou = false;

  const terminarCarga = () => {
    clearTimeout(espera);
    if (!carregando) return;
    carregando = false;
    eventos.aoCarregar();
  };
  sessao.ouvir('Page.frameStartedLoading', ({ frameId }) => {
    if (frameId !== alvo) return;
    clearTimeout(espera);
    carregando = true;
  });
  sessao.ouvir('Page.domContentEventFired', () => {
    clearTimeout(espera);
    espera = setTimeout(terminarCarga, ESPERA_POR_QUADROS);
  });
  sessao.ouvir('Page.frameStoppedLoading', ({ frameId }) => {
    if (frameId === alvo) terminarCarga();
    else if (quadros.ePrincipal(frameId)) eventos.aoCarregar();
  });
  sessao.ouvir('Page.frameNavigated', ({ frame }) => {
    if (!quadros.navegou(frame)) return;
    if (frame.parentId) return eventos.aoNavegar();
    endereco = frame.unreachableUrl ?? frame.url;
    const comFormulario = enviou;
    // What the core opens next is no answer to it.
    enviou = false;
    if (!frame.unreachableUrl) return eventos.aoNavegar(comFormulario);
    carregando = false;
    eventos.aoFalhar(guardas.causa());
  });
  sessao.ouvir('Page.navigatedWithinDocument', ({ frameId, url }) => {
    if (frameId !== alvo) return;
    endereco = url;
    eventos.aoNavegar();
    eventos.aoCarregar();
  });
  sessao.ouvir('Page.javascriptDialogOpening', ({ type }) => {
    // It would hold every script in a window that nobody sees.
    if (aparecer) sessao.enviar('Page.handleJavaScriptDialog', { accept: type === 'beforeunload' }).catch(ignorar);
  });
  // Courts open a lawsuit in a new window, and users in a new tab. Neither opens: its page comes here.
  sessao.ouvir('Page.windowOpen', ({ url }) => carregar(url));
  sessao.ouvir('Page.frameRequestedNavigation', ({ frameId, url, disposition, reason }) => {
    if (frameId === alvo) enviou = reason.startsWith('formSubmission');
    if (disposition === 'newTab' || disposition === 'newWindow') carregar(url);
  });

  const guardas = await guardarNavegacao(sessao, alvo, (servidor) => {
    eventos.aoFalhar(`o site leva para fora dos endereços do Judiciário: ${servidor}`);
  });
  await sessao.enviar('Page.enable');
  let aparecer: (() => Promise<unknown>) | undefined = await manterForaDeVista(sessao);
  await sessao.enviar('Runtime.runIfWaitingForDebugger');
  if (titulo) {
    const source = manterNome(titulo);
    await sessao.enviar('Page.addScriptToEvaluateOnNewDocument', { source, worldName: 'vestorin-nome' });
  }
  // The browser holds back every script while the court's page is on its way.
  await sessao.enviar('Runtime.evaluate', { expression: mostrarEspera(titulo ?? 'Vestorin: consulta no tribunal') });

  const { result } = await sessao.enviar('Runtime.evaluate', {
    expression: '[screen.availWidth, screen.availHeight]',
    returnByValue: true,
  });
  const [largura, altura]: [number, number] = result.value;
  /** Without a screen the browser pretends one of 800 by 600. */
  const temTela = largura > 800;

  function carregar(url: string): void {
    if (!enderecoOficial(url)) return;
    carregando = true;
    sessao.enviar('Page.navigate', { url }).catch(ignorar);
  }

  const janela = () => conexao.enviar('Browser.getWindowForTarget', { targetId: alvo });
  let minimizada = false;
  const olhar = async () => {
    const { windowState } = (await janela()).bounds;
    if (!aparecer) return;
    if (minimizada && windowState !== 'minimized') return eventos.aoAparecer();
    minimizada = windowState === 'minimized';
    vigia = setTimeout(() => olhar().catch(ignorar), VIGIA_MS);
  };
  let vigia: NodeJS.Timeout | undefined;
  olhar().catch(ignorar);

  return {
    carregar,
    voltar() {
      sessao
        .enviar('Page.getNavigationHistory')
        .then(({ currentIndex, entries }) => {
          const anterior = entries[currentIndex - 1];
          if (!anterior || !enderecoOficial(anterior.url)) return;
          return sessao.enviar('Page.navigateToHistoryEntry', { entryId: anterior.id });
        })
        .catch(ignorar);
    },
    recarregar: () => void sessao.enviar('Page.reload').catch(ignorar),
    endereco: () => quadros.endereco() ?? endereco,
    carregando: () => carregando,
    executar(script, limite) {
      if (!limite) return quadros.noPrincipal(script);
      return new Promise((cumprir, recusar) => {
        const prazo = setTimeout(() => recusar(new Error('tempo')), limite);
        quadros
          .noPrincipal(script)
          .finally(() => clearTimeout(prazo))
          .then(cumprir, recusar);
      });
    },
    executarNoTopo: quadros.noTopo,
    mostrar() {
      aparecer?.().catch(ignorar);
      aparecer = undefined;
      janela()
        .then(async ({ windowId, bounds }) => {
          if (bounds.windowState !== 'minimized') return;
          const por = (windowState: 'normal' | 'maximized') =>
            conexao.enviar('Browser.setWindowBounds', { windowId, bounds: { windowState } });
          const { width = 0, height = 0 } = bounds;
          await por('normal');
          // On most laptops the end of the page, and with it the court's button, would lie below the screen.
          if (temTela && (width > largura || height > altura)) await por('maximized');
        })
        .then(() => sessao.enviar('Page.bringToFront'))
        .catch(ignorar);
    },
    fechar() {
      clearTimeout(espera);
      clearTimeout(vigia);
      aparecer = undefined;
      fechar();
    },
  };
}
