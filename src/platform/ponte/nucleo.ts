import { randomUUID } from 'node:crypto';
import { campoRecusado } from '../../shared/recusa-de-campo.js';
import { mensagemDe } from '../../shared/texto.js';
import type { Sessao } from '../conexao.js';
import { ORIGEM } from '../paginas.js';
import { type Chamada, type DescricaoDaPonte, scriptDaPonte } from './pagina.js';
import { criarRespostas, type Respostas } from './respostas.js';

/** The core's end of the bridge that one frame's pages find, one after the other. */
interface Atendimento {
  /** Pages that load later have the bridge. One that moves to a process of its own needs this to be done before. */
  instalar(): Promise<unknown>;
  /** Pushes an event to whatever page the frame shows. */
  empurrar(evento: string, dados: unknown): void;
}

/** `quadro` is the frame that may ask: a window's own, or one that has a session of its own inside a foreign page. */
export function criarAtendimento(
  sessao: Sessao,
  quadro: string,
  ponte: DescricaoDaPonte,
  atender: (canal: string, argumentos: unknown[]) => unknown,
): Atendimento {
  const [ida = '', volta = ''] = [randomUUID(), randomUUID()].map((id) => `_${id.replaceAll('-', '')}`);
  /** The script world of the frame while it shows one of our pages: the only place that may ask. */
  let contexto: number | undefined;
  let respostas: Respostas | undefined;

  const entregar = (mensagem: string) => {
    const expression = `${volta}(${JSON.stringify(mensagem)})`;
    // A page that was left before its answer came has no use for it.
    sessao.enviar('Runtime.evaluate', { expression, contextId: contexto, silent: true }).catch(() => undefined);
  };

  async function responder(chamada: Chamada, pedinte: Respostas): Promise<void> {
    const [numero, canal, argumentos] = chamada;
    try {
      pedinte.responder(chamada, await atender(canal, argumentos));
    } catch (erro) {
      pedinte.recusar(numero, { mensagem: mensagemDe(erro), ...campoRecusado(erro) });
    }
  }

  const deixarPagina = () => {
    contexto = undefined;
    respostas?.fechar();
    respostas = undefined;
  };
  sessao.ouvir('Runtime.executionContextCreated', ({ context }) => {
    const { frameId, isDefault } = context.auxData as { frameId: string; isDefault: boolean };
    if (!isDefault || frameId !== quadro || context.origin !== ORIGEM) return;
    deixarPagina();
    contexto = context.id;
    respostas = criarRespostas(entregar);
  });
  sessao.ouvir('Runtime.executionContextDestroyed', ({ executionContextId }) => {
    if (executionContextId === contexto) deixarPagina();
  });
  sessao.ouvir('Runtime.executionContextsCleared', deixarPagina);
  sessao.ouvir('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
    if (!respostas || name !== ida || executionContextId !== contexto) return;
    for (const chamada of JSON.parse(payload) as Chamada[]) void responder(chamada, respostas);
  });

  return {
    instalar: () =>
      Promise.all([
        // Without the first, the script never runs.
        sessao.enviar('Page.enable'),
        sessao.enviar('Runtime.enable'),
        sessao.enviar('Runtime.addBinding', { name: ida }),
        sessao.enviar('Page.addScriptToEvaluateOnNewDocument', { source: scriptDaPonte(ponte, ida, volta) }),
      ]),
    empurrar: (evento, dados) => respostas?.empurrar(evento, dados),
  };
}
