import { once } from 'node:events';
import type { Server, ServerResponse } from 'node:http';
import { setTimeout as esperar } from 'node:timers/promises';

const ESPERA_MS = 3_000;

/**
 * Ends a server without cutting answers off: what was asked for may still be answered, for a moment. Event streams don't
 * end by themselves, so their hub ends them first.
 */
export function prepararEncerramento(servidor: Server): () => Promise<void> {
  const emCurso = new Set<ServerResponse>();
  servidor.on('request', (_requisicao, resposta) => {
    emCurso.add(resposta);
    resposta.once('close', () => emCurso.delete(resposta));
  });

  return async function encerrar() {
    const fechado = new Promise((cumprir) => servidor.close(cumprir));
    const respondidas = Promise.all([...emCurso].map((resposta) => once(resposta, 'close')));
    await Promise.race([respondidas, esperar(ESPERA_MS, undefined, { ref: false })]);
    servidor.closeAllConnections();
    await fechado;
  };
}
