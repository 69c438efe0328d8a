import { randomUUID } from 'node:crypto';
import type { Protocol } from 'devtools-protocol';
import { enderecoOficial } from '../../shared/research/tribunais.js';
import type { Sessao } from '../conexao.js';

const CAUSAS: Partial<Record<Protocol.Network.ErrorReason, string>> = {
  AddressUnreachable: 'o endereço não responde',
  ConnectionRefused: 'o tribunal recusou a conexão',
  InternetDisconnected: 'este computador está sem internet',
  NameNotResolved: 'o endereço não foi encontrado',
  TimedOut: 'o tribunal demorou demais para responder',
};

interface Guardas {
  /** Why the page's last address couldn't be opened. */
  causa(): string;
}

/**
 * Keeps a page within the courts' addresses. Frames may go elsewhere: verifications live on other hosts. Every hop of
 * a redirect passes here.
 */
export async function guardarNavegacao(
  sessao: Sessao,
  quadro: string,
  aoBarrar: (servidor: string) => void,
): Promise<Guardas> {
  let causa: string | undefined;
  sessao.ouvir('Fetch.requestPaused', ({ requestId, frameId, request, responseErrorReason, responseStatusCode }) => {
    const principal = frameId === quadro;
    if (principal && responseErrorReason) causa = CAUSAS[responseErrorReason];
    const respondido = responseErrorReason !== undefined || responseStatusCode !== undefined;
    const barrar = principal && !respondido && !enderecoOficial(request.url);
    const resposta = barrar
      ? // An aborted navigation leaves the present page where it is.
        sessao.enviar('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
      : sessao.enviar('Fetch.continueRequest', { requestId });
    resposta.catch(() => undefined);
    if (barrar) aoBarrar(new URL(request.url).hostname);
  });
  // A court's page may ask for a name and a password in a window of the browser's own, which nobody would see.
  sessao.ouvir('Fetch.authRequired', ({ requestId }) => {
    const authChallengeResponse = { response: 'CancelAuth' } as const;
    sessao.enviar('Fetch.continueWithAuth', { requestId, authChallengeResponse }).catch(() => undefined);
  });
  await sessao.enviar('Fetch.enable', {
    handleAuthRequests: true,
    patterns: [
      { resourceType: 'Document', requestStage: 'Request' },
      { resourceType: 'Document', requestStage: 'Response' },
    ],
  });
  return { causa: () => causa ?? 'a conexão falhou' };
}

/**
 * Dialogs and other programs would put the window before the user, who must not notice it yet. The page finds its own
 * dialogs answered, and addresses of other programs lead nowhere, until the event `sinal`.
 */
const ficarFora = (sinal: string) => `{
  const { alert, confirm, prompt } = window;
  Object.assign(window, { alert() {}, confirm: () => false, prompt: () => null });
  const ficar = (evento) => {
    if (!/^(?:https?|about|blob|javascript):/.test(evento.destination.url)) evento.preventDefault();
  };
  navigation.addEventListener('navigate', ficar);
  window.addEventListener('${sinal}', () => {
    Object.assign(window, { alert, confirm, prompt });
    navigation.removeEventListener('navigate', ficar);
  });
}`;

/** Keeps a page's window out of sight, and answers what lets it come forward. */
export async function manterForaDeVista(sessao: Sessao): Promise<() => Promise<unknown>> {
  const sinal = randomUUID();
  const [{ identifier }] = await Promise.all([
    sessao.enviar('Page.addScriptToEvaluateOnNewDocument', { source: ficarFora(sinal) }),
    sessao.enviar('WebAuthn.enable', { enableUI: false }),
    // A minimised page would get no frames to draw, and many wait for one.
    sessao.enviar('Emulation.setFocusEmulationEnabled', { enabled: true }),
  ]);
  return () =>
    Promise.all([
      sessao.enviar('Page.removeScriptToEvaluateOnNewDocument', { identifier }),
      sessao.enviar('Runtime.evaluate', { expression: `window.dispatchEvent(new Event('${sinal}'))` }),
      sessao.enviar('WebAuthn.disable'),
      sessao.enviar('Emulation.setFocusEmulationEnabled', { enabled: false }),
    ]);
}
