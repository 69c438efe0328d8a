/*
 * Copies texts and shows notices by running small functions in one hidden browser page. `executar`
 * opens the page at the first call, shares it among later ones and sends it the function with its
 * values. A click on a notice comes back through the binding `clicado`, and `cliques` finds what
 * to run by the notice's id. After a crash or a failed opening `pagina` is empty again, and the
 * next call starts over.
 */
import { randomUUID } from 'node:crypto';
import type { Avisar, Copiar } from '../shared/sistema.js';
import type { Conexao, Sessao } from './conexao.js';
import { ORIGEM } from './paginas.js';

/**
 * A page that is never seen. Notices and the clipboard reach every desktop through the browser, and must work
 * whatever the windows show at that moment. It is made at its first use.
 */
export function criarAvisosECopias(conexao: Conexao): { avisar: Avisar; copiar: Copiar } {
  const cliques = new Map<string, () => void>();
  // Holds the promise, not the session, so calls that come while the page is opening wait for the
  // same one.
  let pagina: Promise<Sessao> | undefined;

  async function abrir(): Promise<Sessao> {
    const { targetId } = await conexao.enviar('Target.createTarget', { url: 'about:blank', hidden: true });
    const { sessionId } = await conexao.enviar('Target.attachToTarget', { targetId, flatten: true });
    const sessao = conexao.sessao(sessionId);
    // Every request of the page is answered here with an empty document, so it gets the origin
    // `ORIGEM` without a server behind it.
    sessao.ouvir('Fetch.requestPaused', ({ requestId }) => {
      const resposta = { requestId, responseCode: 200, body: Buffer.from('<!doctype html>').toString('base64') };
      sessao.enviar('Fetch.fulfillRequest', resposta).catch(() => undefined);
    });
    sessao.ouvir('Runtime.bindingCalled', ({ payload }) => cliques.get(payload)?.());
    // One that dies is made anew when it is next needed.
    sessao.ouvir('Inspector.targetCrashed', () => {
      pagina = undefined;
      // Rejects the commands still waiting for this page; their callers would otherwise wait
      // forever.
      conexao.esquecerSessao(sessionId);
      conexao.enviar('Target.closeTarget', { targetId }).catch(() => undefined);
    });
    // Listens before the navigation below, or the load could pass unnoticed.
    const carregada = new Promise<void>((cumprir) => sessao.ouvir('Page.loadEventFired', () => cumprir()));
    await Promise.all([
      sessao.enviar('Page.enable'),
      sessao.enviar('Inspector.enable'),
      sessao.enviar('Runtime.enable'),
      sessao.enviar('Runtime.addBinding', { name: 'clicado' }),
      sessao.enviar('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
      // The clipboard belongs to the page in front; this one never is.
      sessao.enviar('Emulation.setFocusEmulationEnabled', { enabled: true }),
      conexao.enviar('Browser.grantPermissions', {
        origin: ORIGEM,
        permissions: ['notifications', 'clipboardSanitizedWrite'],
      }),
    ]);
    await sessao.enviar('Page.navigate', { url: `${ORIGEM}/` });
    await carregada;
    return sessao;
  }

  async function executar(funcao: string, ...valores: readonly string[]): Promise<void> {
    pagina ??= abrir().catch((erro) => {
      pagina = undefined;
      throw erro;
    });
    // The values enter the expression as JSON literals, so a quote or a line break in a text stays
    // part of the text.
    const expression = `(${funcao})(${valores.map((valor) => JSON.stringify(valor)).join(',')})`;
    const sessao = await pagina;
    // With `awaitPromise` the answer comes once the function's promise settles, so a refused copy
    // arrives as `exceptionDetails`.
    const { exceptionDetails } = await sessao.enviar('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  }

  return {
    copiar: (texto) => executar('(texto) => navigator.clipboard.writeText(texto)', texto),
    avisar({ titulo, corpo, aoClicar }) {
      const id = randomUUID();
      // Stored before the notice is shown, so that even an immediate click finds it.
      cliques.set(id, aoClicar);
      // Settles when the notice appears, not when it is clicked.
      return executar(
        `(id, titulo, body) => new Promise((cumprir, recusar) => {
          const aviso = new Notification(titulo, { body, lang: 'pt-BR' });
          aviso.onclick = () => clicado(id);
          aviso.onshow = () => cumprir();
          aviso.onerror = () => recusar(new Error('O sistema não mostrou o aviso'));
        })`,
        id,
        titulo,
        corpo,
      );
    },
  };
}
