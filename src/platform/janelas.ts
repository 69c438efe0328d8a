import { mensagemDe } from '../shared/texto.js';
import type { Sessao } from './conexao.js';
import { enderecoDeEspera, type Navegador } from './navegador.js';
import { ORIGEM, type Paginas, servirPaginas } from './paginas.js';
import { criarAtendimento } from './ponte/nucleo.js';
import type { DescricaoDaPonte } from './ponte/pagina.js';

/** A window that shows the application's pages. */
interface Janela {
  /** Pushes an event to whatever page the window shows. */
  empurrar(evento: string, dados: unknown): void;
  trazerParaFrente(): void;
  aoDestruir(ouvinte: () => void): void;
}

interface OpcoesDasJanelas {
  paginas: Paginas;
  paginaInicial: string;
  ponte: DescricaoDaPonte;
  larguraMinima: number;
  alturaMinima: number;
  atender(janela: Janela, canal: string, argumentos: unknown[]): unknown;
  aoFecharUltima(): void;
  /** The user asked for the application while it had no window (the macOS dock). */
  aoAtivar(): void;
}

interface Janelas {
  /**
   * Brings the first window forward, or opens one when there is none yet. Fails when the browser ended before it could
   * show one.
   */
  mostrar(): Promise<void>;
  abertas(): readonly Janela[];
}

/** Keeps the windows: which are ours, and what they may show. */
export function criarJanelas(navegador: Navegador, opcoes: OpcoesDasJanelas): Janelas {
  const { conexao } = navegador;
  const janelas = new Map<string, Janela & { destruir(): void }>();
  /** The addresses by which the windows that are on their way will be recognised. */
  const esperadas = new Set<string>();

  function criarJanela(sessao: Sessao, alvo: string): Janela & { destruir(): void } {
    const aoDestruir: (() => void)[] = [];
    const atender = (canal: string, argumentos: unknown[]) => opcoes.atender(janela, canal, argumentos);
    const atendimento = criarAtendimento(sessao, alvo, opcoes.ponte, atender);

    const irAoInicio = () => sessao.enviar('Page.navigate', { url: `${ORIGEM}/${opcoes.paginaInicial}` });
    Promise.all([
      atendimento.instalar(),
      servirPaginas(sessao, opcoes.paginas),
      sessao.enviar('Runtime.runIfWaitingForDebugger'),
    ])
      .then(irAoInicio)
      .catch((erro) => console.error('Janela indisponível:', mensagemDe(erro)));

    let comecou = false;
    sessao.ouvir('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      if (frame.url.startsWith(ORIGEM)) comecou = true;
      // The way back leads to the empty page with which the window began; a dropped link may be no request at all.
      else if (comecou) irAoInicio().catch(() => undefined);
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
      empurrar: atendimento.empurrar,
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

  /** The browser starts with a window; the first page goes there. */
  let primeira: string | undefined = navegador.primeiraJanela;

  async function abrir(): Promise<void> {
    const endereco = primeira ?? enderecoDeEspera();
    esperadas.add(endereco);
    if (!primeira) return navegador.novaJanela(endereco);
    primeira = undefined;
    await conexao.enviar('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true });
  }

  conexao.ouvir('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const { type, url, targetId, browserContextId } = targetInfo;
    const sessao = conexao.sessao(sessionId);
    if (type !== 'page') {
      sessao.enviar('Runtime.runIfWaitingForDebugger').catch(() => undefined);
      return;
    }
    if (esperadas.delete(url)) janelas.set(sessionId, criarJanela(sessao, targetId));
    else recusar(targetId, browserContextId).catch(() => undefined);
  });
  /** A window that the core did not ask for: a link with a target, a new-tab key. It never loads anything. */
  async function recusar(targetId: string, contexto = ''): Promise<void> {
    const { browserContextIds } = await conexao.enviar('Target.getBrowserContexts');
    // The core shows foreign pages in browser contexts that it makes for them; whoever made one minds its windows.
    if (browserContextIds.includes(contexto)) return;
    await conexao.enviar('Target.closeTarget', { targetId });
    if (!janelas.size) opcoes.aoAtivar();
  }
  conexao.ouvir('Target.detachedFromTarget', ({ sessionId }) => {
    conexao.esquecerSessao(sessionId);
    const janela = janelas.get(sessionId);
    if (!janela) return;
    janelas.delete(sessionId);
    janela.destruir();
    if (!janelas.size) opcoes.aoFecharUltima();
  });

  return {
    async mostrar() {
      const [aberta] = janelas.values();
      if (aberta) aberta.trazerParaFrente();
      else if (!esperadas.size) await abrir();
    },
    abertas: () => [...janelas.values()],
  };
}
