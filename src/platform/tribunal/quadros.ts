import type { Protocol } from 'devtools-protocol';
import { enderecoOficial } from '../../shared/research/tribunais.js';
import type { Sessao } from '../conexao.js';

/** Where scripts of the core run: they see the page, and the page can neither see nor change them. */
const MUNDO = 'vestorin';

/** Runs scripts in a page's frames, and finds the one in which a court has put its whole consultation. */
export function criarQuadros(sessao: Sessao, topo: string) {
  let principal = { id: topo, url: '' };

  async function avaliar(frameId: string, expression: string): Promise<unknown> {
    const { executionContextId } = await sessao.enviar('Page.createIsolatedWorld', { frameId, worldName: MUNDO });
    const { result, exceptionDetails } = await sessao.enviar('Runtime.evaluate', {
      expression,
      contextId: executionContextId,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  const areaDe = (frameId: string): Promise<number> =>
    avaliar(frameId, 'innerWidth * innerHeight').then(Number, () => 0);

  /** The innermost frame of the court's own that fills most of the page around it. */
  async function achar({ frame, childFrames = [] }: Protocol.Page.FrameTree): Promise<Protocol.Page.Frame> {
    const daqui = childFrames.filter((filho) => enderecoOficial(filho.frame.url));
    if (!daqui.length) return frame;
    const [area = 0, ...areas] = await Promise.all([frame.id, ...daqui.map((filho) => filho.frame.id)].map(areaDe));
    const maior = daqui[areas.indexOf(Math.max(...areas))]!;
    return Math.max(...areas) > area / 2 ? achar(maior) : frame;
  }

  return {
    noTopo: (script: string) => avaliar(topo, script),
    async noPrincipal(script: string): Promise<unknown> {
      const { frameTree } = await sessao.enviar('Page.getFrameTree');
      principal = await achar(frameTree);
      return avaliar(principal.id, script);
    },
    /** The address of a frame below the top in which the consultation stands. */
    endereco: () => (principal.id === topo ? undefined : principal.url),
    ePrincipal: (frameId: string) => frameId === principal.id,
    /** Takes note of a frame's new address; answers whether the consultation stood there. */
    navegou({ id, url }: Protocol.Page.Frame): boolean {
      if (id !== topo && id !== principal.id) return false;
      principal = { id, url };
      return true;
    },
  };
}
