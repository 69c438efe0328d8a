import type { EventosDaTela, TelaDoTribunal } from '../../shared/consultation/tela-tribunal.js';
import { enderecoOficial } from '../../shared/research/tribunais.js';
import type { Conexao, Sessao } from '../conexao.js';
import { guardarNavegacao, manterForaDeVista } from './guardas.js';

/** A frame of the page, often the verification's own, may go on loading for ever. */
const ESPERA_POR_QUADROS = 3_000;

/** Where scripts of the core run: they see the page, and the page can neither see nor change them. */
const MUNDO = 'vestorin';

const ignorar = () => undefined;

/** Prepares an empty page for outside addresses, and answers what drives it. */
export async function criarTela(
  conexao: Conexao,
  sessao: Sessao,
  alvo: string,
  eventos: EventosDaTela,
  fechar: () => void,
): Promise<TelaDoTribunal> {
  let carregando = false;
  let endereco = 'about:blank';
  let espera: NodeJS.Timeout | undefined;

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
  });
  sessao.ouvir('Page.frameNavigated', ({ frame }) => {
    if (frame.parentId) return;
    endereco = frame.unreachableUrl ?? frame.url;
    if (!frame.unreachableUrl) return eventos.aoNavegar();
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
  sessao.ouvir('Page.frameRequestedNavigation', ({ url, disposition }) => {
    if (disposition === 'newTab' || disposition === 'newWindow') carregar(url);
  });

  const guardas = await guardarNavegacao(sessao, alvo);
  await sessao.enviar('Page.enable');
  let aparecer: (() => Promise<unknown>) | undefined = await manterForaDeVista(sessao);
  await sessao.enviar('Runtime.runIfWaitingForDebugger');

  function carregar(url: string): void {
    if (!enderecoOficial(url)) return;
    carregando = true;
    sessao.enviar('Page.navigate', { url }).catch(ignorar);
  }

  async function avaliar(expression: string): Promise<unknown> {
    const { executionContextId } = await sessao.enviar('Page.createIsolatedWorld', {
      frameId: alvo,
      worldName: MUNDO,
    });
    const { result, exceptionDetails } = await sessao.enviar('Runtime.evaluate', {
      expression,
      contextId: executionContextId,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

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
    endereco: () => endereco,
    carregando: () => carregando,
    executar(script, limite) {
      if (!limite) return avaliar(script);
      return new Promise((cumprir, recusar) => {
        const prazo = setTimeout(() => recusar(new Error('tempo')), limite);
        avaliar(script)
          .finally(() => clearTimeout(prazo))
          .then(cumprir, recusar);
      });
    },
    mostrar() {
      aparecer?.().catch(ignorar);
      aparecer = undefined;
      conexao
        .enviar('Browser.getWindowForTarget', { targetId: alvo })
        .then(({ windowId, bounds }) =>
          bounds.windowState === 'minimized'
            ? conexao.enviar('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } })
            : undefined,
        )
        .then(() => sessao.enviar('Page.bringToFront'))
        .catch(ignorar);
    },
    fechar() {
      clearTimeout(espera);
      fechar();
    },
  };
}
