import type { AbrirTela } from '../../shared/consultation/tela-tribunal.js';
import type { Conexao } from '../conexao.js';
import { criarTela } from './tela.js';

const ENCERRADO = 'O navegador da consulta foi encerrado. Tente de novo.';

interface Janelas {
  abrir: AbrirTela;
  /** How many are open or on their way. */
  abertas(): number;
}

interface Pagina {
  alvo: string;
  sessao: string;
}

interface Janela {
  /** Its one page, as soon as the browser tells of it. */
  pagina?: Pagina;
  receber(pagina: Pagina): void;
  fim(falha?: string): void;
}

const ignorar = () => undefined;

/**
 * Opens windows in one running browser. Each has a browser context of its own: no login, cookie or verification passes
 * from one to another, and nothing of it stays. No window opens that wasn't asked for here.
 */
export function criarJanelas(conexao: Conexao, aoFecharUltima: () => void): Janelas {
  const janelas = new Map<string, Janela>();
  const preparo = conexao.enviar('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
    filter: [{ type: 'page' }, { exclude: true }],
  });
  preparo.catch(ignorar);

  conexao.ouvir('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const { targetId, browserContextId = '' } = targetInfo;
    const janela = janelas.get(browserContextId);
    if (janela && !janela.pagina) {
      janela.pagina = { alvo: targetId, sessao: sessionId };
      janela.receber(janela.pagina);
    }
    if (janela?.pagina?.alvo === targetId) return;
    // One that waits would hold the page that opened it.
    conexao.sessao(sessionId).enviar('Runtime.runIfWaitingForDebugger').catch(ignorar);
    conexao.enviar('Target.closeTarget', { targetId }).catch(ignorar);
  });
  conexao.ouvir('Target.detachedFromTarget', ({ sessionId }) => {
    conexao.esquecerSessao(sessionId);
    for (const janela of janelas.values()) if (janela.pagina?.sessao === sessionId) janela.fim();
  });
  conexao.aoEncerrar(() => {
    for (const janela of janelas.values()) janela.fim(ENCERRADO);
  });

  const abrir: AbrirTela = async (eventos, titulo) => {
    await preparo;
    const { browserContextId } = await conexao.enviar('Target.createBrowserContext', { disposeOnDetach: true });
    const fechar = () => {
      if (!janelas.delete(browserContextId)) return;
      conexao.enviar('Target.disposeBrowserContext', { browserContextId }).catch(ignorar);
      if (!janelas.size) aoFecharUltima();
    };
    const recebida = new Promise<Pagina>((receber) => {
      const fim = (falha?: string) => {
        fechar();
        eventos.aoFechar(falha);
      };
      janelas.set(browserContextId, { receber, fim });
    });
    try {
      await Promise.all([
        conexao.enviar('Target.createTarget', {
          url: 'about:blank',
          browserContextId,
          newWindow: true,
          // Only so does it begin minimised; otherwise it would take the keyboard from what the user is writing.
          background: true,
          windowState: 'minimized',
          width: 1200,
          height: 900,
        }),
        conexao.enviar('Browser.setDownloadBehavior', { behavior: 'deny', browserContextId }),
        // Whatever isn't granted is refused.
        conexao.enviar('Browser.grantPermissions', { permissions: [], browserContextId }),
      ]);
      const { alvo, sessao } = await recebida;
      return await criarTela(conexao, conexao.sessao(sessao), alvo, eventos, titulo, fechar);
    } catch (erro) {
      fechar();
      throw erro;
    }
  };
  return { abrir, abertas: () => janelas.size };
}
