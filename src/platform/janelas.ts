import { noPrazo } from '../shared/limite-de-tempo.js';
import type { Sessao } from './conexao.js';
import { enderecoDeEspera, type Navegador, SEM_ACESSO } from './navegador.js';
import { ORIGEM, type Paginas, servirPaginas } from './paginas.js';
import { criarAtendimento } from './ponte/nucleo.js';
import type { DescricaoDaPonte } from './ponte/pagina.js';

/** A window that shows the application's pages. */
interface Janela {
  /** Pushes an event to whatever page the window shows. */
  empurrar(evento: string, dados: unknown): void;
  /** Aborted once the window is gone: whatever works for it can stop. */
  fechada: AbortSignal;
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

const semResposta = () => new Error('O navegador demora a responder. Tente de novo');

/** The first start of the day on an old disk. A browser that is forbidden to answer says so at once. */
const PRAZO_PARA_ABRIR = 120_000;
const PRAZO_PARA_MOSTRAR = 5_000;
const ENTRE_QUEDAS = 10_000;
const IDENTIFICAR = "document.title = 'Vestorin'; document.documentElement.style.background = '#F4F6FA'";

/** A window as its keeper knows it. */
interface JanelaGuardada extends Janela {
  trazerParaFrente(): Promise<unknown>;
  destruir(): void;
}

interface Janelas {
  /**
   * Brings the first window forward, or opens one when there is none yet. Fails, with the reason, when the browser
   * can't show it.
   */
  mostrar(): Promise<void>;
  abertas(): readonly Janela[];
}

/** Keeps the windows: which are ours, and what they may show. */
export function criarJanelas(navegador: Navegador, opcoes: OpcoesDasJanelas): Janelas {
  const { conexao } = navegador;
  const janelas = new Map<string, JanelaGuardada>();
  /** The windows on their way, by the address that each will be recognised by; told when its first page is shown. */
  const esperadas = new Map<string, (mostrada: Promise<void>) => void>();

  function criarJanela(sessao: Sessao, alvo: string, mostrada: (mostrada: Promise<void>) => void): JanelaGuardada {
    const fim = new AbortController();
    const atender = (canal: string, argumentos: unknown[]) => opcoes.atender(janela, canal, argumentos);
    const atendimento = criarAtendimento(sessao, alvo, opcoes.ponte, atender);

    async function irAoInicio(): Promise<void> {
      const { errorText } = await sessao.enviar('Page.navigate', { url: `${ORIGEM}/${opcoes.paginaInicial}` });
      if (errorText?.includes('BLOCKED')) {
        throw new Error(
          'O navegador bloqueia as páginas do Vestorin. Peça que o endereço vestorin.invalid seja liberado.',
        );
      }
    }
    // A browser that has just started takes its time for the first page: until then the window says whose it is.
    sessao.enviar('Runtime.evaluate', { expression: IDENTIFICAR }).catch(() => undefined);
    // The window sets out for its first page at once and gets it when the bridge is in place.
    const instalada = atendimento.instalar();
    mostrada(
      Promise.all([
        instalada,
        sessao.enviar('Inspector.enable'),
        servirPaginas(sessao, opcoes.paginas, instalada),
        sessao.enviar('Runtime.runIfWaitingForDebugger'),
        irAoInicio(),
      ]).then(() => undefined),
    );

    let comecou = false;
    sessao.ouvir('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      if (frame.url.startsWith(ORIGEM)) {
        comecou = true;
        // Whoever signs in begins anew: nothing leads back to the empty page with which the window began.
        const inicio = new URL(frame.url).pathname === `/${opcoes.paginaInicial}`;
        if (inicio) sessao.enviar('Page.resetNavigationHistory').catch(() => undefined);
        return;
      }
      // A dropped link may be no request at all.
      if (comecou) irAoInicio().catch(() => undefined);
    });

    let ultimaQueda = 0;
    sessao.ouvir('Inspector.targetCrashed', () => {
      // A page that dies again at once would do so for ever: the browser then says so in its place.
      if (Date.now() - ultimaQueda > ENTRE_QUEDAS) sessao.enviar('Page.reload').catch(() => undefined);
      ultimaQueda = Date.now();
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
      async trazerParaFrente() {
        const { windowId, bounds } = await conexao.enviar('Browser.getWindowForTarget', { targetId: alvo });
        if (bounds.windowState === 'minimized') {
          await conexao.enviar('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
        }
        await sessao.enviar('Page.bringToFront');
      },
      fechada: fim.signal,
      destruir() {
        clearTimeout(ajuste);
        fim.abort();
      },
    };
    return janela;
  }

  /** The browser starts with a window; the first page goes there. */
  let primeira: string | undefined = navegador.primeiraJanela;

  async function abrir(): Promise<void> {
    const endereco = primeira ?? enderecoDeEspera();
    const mostrada = new Promise<void>((cumprir) => esperadas.set(endereco, cumprir));
    if (primeira) {
      primeira = undefined;
      await conexao.enviar('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true });
      const { targetInfos } = await conexao.enviar('Target.getTargets');
      if (targetInfos.some(({ type, attached }) => type === 'page' && !attached)) throw new Error(SEM_ACESSO);
    } else navegador.novaJanela(endereco);
    await mostrada;
  }

  conexao.ouvir('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const { type, url, targetId, browserContextId } = targetInfo;
    const sessao = conexao.sessao(sessionId);
    // Developer tools could do with a signed-in panel whatever they like.
    if (url.startsWith('devtools:')) {
      conexao.enviar('Target.closeTarget', { targetId }).catch(() => undefined);
      return;
    }
    if (type !== 'page') {
      sessao.enviar('Runtime.runIfWaitingForDebugger').catch(() => undefined);
      return;
    }
    // A policy may keep the browser from showing the address with which it began: its first window is ours all the same.
    const endereco = esperadas.has(url) ? url : navegador.primeiraJanela;
    const mostrada = esperadas.get(endereco);
    esperadas.delete(endereco);
    if (mostrada) janelas.set(sessionId, criarJanela(sessao, targetId, mostrada));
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
      if (aberta) await noPrazo(aberta.trazerParaFrente(), PRAZO_PARA_MOSTRAR, semResposta);
      else if (!esperadas.size) await noPrazo(abrir(), PRAZO_PARA_ABRIR, semResposta);
    },
    abertas: () => [...janelas.values()],
  };
}
