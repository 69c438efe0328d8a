import type { ServerResponse } from 'node:http';

/** Who listens, looked up anew each time: it throws once the session or the membership has ended. */
type Ouvinte = () => { usuarioId: string; escritorioId: string };

const PULSO_MS = 18_000;

/**
 * The open event streams of an office server. They tell who is listening that something changed, and nothing is kept
 * for whoever isn't: a client that connects again reads again.
 */
export function criarFluxos<E extends { escritorioId: string }>() {
  const abertos = new Set<{ resposta: ServerResponse; ouvinte: Ouvinte; quem: ReturnType<Ouvinte> }>();

  function abrir(resposta: ServerResponse, ouvinte: Ouvinte): void {
    // Before the headers: whoever may not listen gets an ordinary refusal.
    const fluxo = { resposta, ouvinte, quem: ouvinte() };
    resposta.writeHead(200, {
      'content-type': 'text/event-stream; charset=utf-8',
      'cache-control': 'no-cache, no-transform',
      connection: 'keep-alive',
      'x-accel-buffering': 'no',
      'x-content-type-options': 'nosniff',
    });
    resposta.write('retry: 1200\n: conectado\n\n');
    abertos.add(fluxo);
    const pulso = setInterval(() => {
      // What was written 18 seconds ago still waits: nobody reads at the other end.
      if (resposta.writableNeedDrain) return resposta.destroy();
      try {
        ouvinte();
        resposta.write(': pulso\n\n');
      } catch {
        resposta.end();
      }
    }, PULSO_MS).unref();
    resposta.once('close', () => {
      clearInterval(pulso);
      abertos.delete(fluxo);
    });
  }

  /** Tells the accounts of a list, where they work in the event's office. */
  function publicar(evento: E, usuarios: readonly string[]): void {
    const bloco = `data: ${JSON.stringify(evento)}\n\n`;
    for (const { resposta, ouvinte, quem } of abertos) {
      if (quem.escritorioId !== evento.escritorioId || !usuarios.includes(quem.usuarioId)) continue;
      try {
        const agora = ouvinte();
        if (agora.usuarioId === quem.usuarioId && agora.escritorioId === quem.escritorioId) resposta.write(bloco);
        else resposta.end();
      } catch {
        resposta.end();
      }
    }
  }

  function parar(): void {
    for (const { resposta } of abertos) resposta.end();
    abertos.clear();
  }

  return { abrir, publicar, parar };
}
