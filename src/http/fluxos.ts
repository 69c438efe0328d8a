import type { ServerResponse } from 'node:http';

/** Who listens, looked up anew each time: it throws once the session or the membership has ended. */
type Ouvinte = () => { usuarioId: string; escritorioId: string };

interface Fluxo {
  resposta: ServerResponse;
  ouvinte: Ouvinte;
  /** Who he was when he began to listen. */
  quem: ReturnType<Ouvinte>;
}

const PULSO_MS = 18_000;

/**
 * The open event streams of an office server. They tell who is listening that something changed, and nothing is kept
 * for whoever isn't: a client that connects again reads again.
 */
export function criarFluxos<E extends { escritorioId: string }>() {
  const abertos = new Set<Fluxo>();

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
      if (resposta.writableNeedDrain) resposta.destroy();
      else escrever(fluxo, ': pulso\n\n');
    }, PULSO_MS).unref();
    resposta.once('close', () => {
      clearInterval(pulso);
      abertos.delete(fluxo);
    });
  }

  /** Writes as long as the listener is who he was. */
  function escrever({ resposta, ouvinte, quem }: Fluxo, texto: string): void {
    // One that has ended stays here until its reader has taken the rest, and writing to it is a failure.
    if (resposta.writableEnded) return;
    try {
      const agora = ouvinte();
      if (agora.usuarioId === quem.usuarioId && agora.escritorioId === quem.escritorioId) resposta.write(texto);
      else resposta.end();
    } catch {
      resposta.end();
    }
  }

  /** Tells the accounts of a list, where they work in the event's office. */
  function publicar(evento: E, usuarios: readonly string[]): void {
    const bloco = `data: ${JSON.stringify(evento)}\n\n`;
    for (const fluxo of abertos) {
      const { usuarioId, escritorioId } = fluxo.quem;
      if (escritorioId === evento.escritorioId && usuarios.includes(usuarioId)) escrever(fluxo, bloco);
    }
  }

  function parar(): void {
    for (const { resposta } of abertos) resposta.end();
    abertos.clear();
  }

  return { abrir, publicar, parar };
}
