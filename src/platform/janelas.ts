import { randomUUID } from 'node:crypto';
import { mensagemDe } from '../shared/texto.js';
import type { Sessao } from './conexao.js';
import { type Correio, criarCorreio } from './correio.js';
import { enderecoDeEspera, type Navegador } from './navegador.js';
import { ORIGEM, type Paginas } from './paginas.js';
import { type Chamada, type DescricaoDaPonte, scriptDaPonte } from './ponte.js';

/** A window that shows the application's pages. */
export interface Janela {
  /** Pushes an event to whatever page the window shows. */
  empurrar(evento: string, dados: unknown): void;
  trazerParaFrente(): void;
  aoDestruir(ouvinte: () => void): void;
}

export interface OpcoesDasJanelas {
  paginas: Paginas;
  ponte: DescricaoDaPonte;
  larguraMinima: number;
  alturaMinima: number;
  atender(janela: Janela, metodo: string, argumentos: unknown[]): unknown;
  aoFecharUltima(): void;
  /** The user asked for the application while it had no window (the macOS dock). */
  aoAtivar(): void;
}

export interface Janelas {
  /** Fails when the browser ended before it could show the first window. */
  abrir(pagina: string): Promise<void>;
  abertas(): readonly Janela[];
}

/** Keeps the windows: which are ours, what they may show and who may ask the core for something. */
export function criarJanelas(navegador: Navegador, opcoes: OpcoesDasJanelas): Janelas {
  const { conexao } = navegador;
  const { paginas } = opcoes;
  const janelas = new Map<string, Janela & { destruir(): void }>();
  const esperadas = new Map<string, string>();
  const [ida = '', volta = ''] = [randomUUID(), randomUUID()].map((id) => `_${id.replaceAll('-', '')}`);
  const script = scriptDaPonte(opcoes.ponte, ida, volta);

  function criarJanela(sessao: Sessao, alvo: string): Janela & { destruir(): void } {
    const aoDestruir: (() => void)[] = [];
    /** The script world of the top frame while it shows one of our pages: the only place that may ask. */
    let contexto: number | undefined;
    let correio: Correio | undefined;

    const entregar = (mensagem: string) => {
      const expression = `${volta}(${JSON.stringify(mensagem)})`;
      // A page that was left before its answer came has no use for it.
      sessao.enviar('Runtime.evaluate', { expression, contextId: contexto, silent: true }).catch(() => undefined);
    };

    async function atender([numero, metodo, argumentos]: Chamada, pedinte: Correio): Promise<void> {
      const pergunta = JSON.stringify([metodo, argumentos]);
      await Promise.resolve()
        .then(() => opcoes.atender(janela, metodo, argumentos))
        .then(
          (valor) => pedinte.responder(numero, pergunta, valor),
          (erro) => pedinte.recusar(numero, mensagemDe(erro)),
        );
    }

    sessao.ouvir('Runtime.executionContextCreated', ({ context }) => {
      const { frameId, isDefault } = context.auxData as { frameId: string; isDefault: boolean };
      if (!isDefault || frameId !== alvo || context.origin !== ORIGEM) return;
      contexto = context.id;
      correio = criarCorreio(entregar);
    });
    const deixarPagina = () => {
      contexto = undefined;
      correio?.fechar();
      correio = undefined;
    };
    sessao.ouvir('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (executionContextId === contexto) deixarPagina();
    });
    sessao.ouvir('Runtime.executionContextsCleared', deixarPagina);
    sessao.ouvir('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (!correio || name !== ida || executionContextId !== contexto) return;
      for (const chamada of JSON.parse(payload) as Chamada[]) atender(chamada, correio);
    });

    sessao.ouvir('Fetch.requestPaused', ({ requestId, request, resourceType }) => {
      const recusada = resourceType === 'Document' ? !paginas.ePagina(request.url) : !request.url.startsWith(ORIGEM);
      // An aborted navigation leaves the current page where it is.
      const resposta = recusada
        ? sessao.enviar('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
        : sessao.enviar('Fetch.fulfillRequest', { requestId, ...paginas.responder(request.url) });
      resposta.catch(() => undefined);
    });

    let ajuste: NodeJS.Timeout | undefined;
    sessao.ouvir('Page.frameResized', () => {
      clearTimeout(ajuste);
      ajuste = setTimeout(() => respeitarMinimo().catch(() => undefined), 150).unref();
    });
    async function respeitarMinimo(): Promise<void> {
      const { windowId, bounds } = await conexao.enviar('Browser.getWindowForTarget', { targetId: alvo });
      const { width = 0, height = 0, windowState } = bounds;
      if (windowState !== 'normal' || (width >= opcoes.larguraMinima && height >= opcoes.alturaMinima)) return;
      await conexao.enviar('Browser.setWindowBounds', {
        windowId,
        bounds: { width: Math.max(width, opcoes.larguraMinima), height: Math.max(height, opcoes.alturaMinima) },
      });
    }

    const janela = {
      empurrar: (evento: string, dados: unknown) => correio?.empurrar(evento, dados),
      trazerParaFrente() {
        conexao
          .enviar('Browser.getWindowForTarget', { targetId: alvo })
          .then(({ windowId, bounds }) =>
            bounds.windowState === 'minimized'
              ? conexao.enviar('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } })
              : undefined,
          )
          .then(() => sessao.enviar('Page.bringToFront'))
          .catch(() => undefined);
      },
      aoDestruir: (ouvinte: () => void) => void aoDestruir.push(ouvinte),
      destruir() {
        clearTimeout(ajuste);
        for (const ouvinte of aoDestruir) ouvinte();
      },
    };
    return janela;
  }

  /** A page moves to a process of its own, which learns of the bridge only once the window has confirmed it. */
  async function assumir(sessao: Sessao, pagina: string): Promise<void> {
    await Promise.all([
      sessao.enviar('Page.enable'),
      sessao.enviar('Runtime.enable'),
      sessao.enviar('Runtime.addBinding', { name: ida }),
      sessao.enviar('Page.addScriptToEvaluateOnNewDocument', { source: script }),
      sessao.enviar('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
      sessao.enviar('Runtime.runIfWaitingForDebugger'),
    ]);
    await sessao.enviar('Page.navigate', { url: `${ORIGEM}/${pagina}` });
  }

  conexao.ouvir('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const { type, url, targetId } = targetInfo;
    const sessao = conexao.sessao(sessionId);
    const pagina = esperadas.get(url);
    if (pagina !== undefined) {
      esperadas.delete(url);
      janelas.set(sessionId, criarJanela(sessao, targetId));
      assumir(sessao, pagina).catch((erro) => console.error('Janela indisponível:', mensagemDe(erro)));
      return;
    }
    if (type !== 'page') {
      sessao.enviar('Runtime.runIfWaitingForDebugger').catch(() => undefined);
      return;
    }
    // A window that the core did not ask for: a link with a target, a new-tab key. It never loads anything.
    conexao.enviar('Target.closeTarget', { targetId }).catch(() => undefined);
    if (!janelas.size && !esperadas.size) opcoes.aoAtivar();
  });
  conexao.ouvir('Target.detachedFromTarget', ({ sessionId }) => {
    conexao.esquecerSessao(sessionId);
    const janela = janelas.get(sessionId);
    if (!janela) return;
    janelas.delete(sessionId);
    janela.destruir();
    if (!janelas.size) opcoes.aoFecharUltima();
  });

  /** The browser starts with a window; the first page goes there. */
  let primeira: string | undefined = navegador.primeiraJanela;

  return {
    async abrir(pagina) {
      const endereco = primeira ?? enderecoDeEspera();
      esperadas.set(endereco, pagina);
      if (!primeira) return navegador.novaJanela(endereco);
      primeira = undefined;
      await conexao.enviar('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true });
    },
    abertas: () => [...janelas.values()],
  };
}
