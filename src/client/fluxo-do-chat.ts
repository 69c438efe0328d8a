import type { EventoChat } from '../shared/server/conversas.js';

const PAUSA_MS = 1_500;
/** The server says something every 18 seconds: a longer silence is a network that fell away without a word. */
const SILENCIO_MS = 45_000;
/** More than that without the end of an event is no event stream. */
const MAIOR_RESTO = 64_000;

interface Fluxo {
  /** Asks for the stream; nothing once nobody is signed in. */
  abrir(sinal: AbortSignal): Promise<Response> | undefined;
  receber(evento: EventoChat): void;
  /** Ends the stream, and nothing is told of that. */
  fim: AbortSignal;
}

/** Keeps an event stream open until its end is wanted, beginning anew after each drop. */
export async function manterFluxo({ abrir, receber, fim }: Fluxo): Promise<void> {
  while (!fim.aborted) {
    const tentativa = new AbortController();
    const desistir = () => tentativa.abort();
    const prazo = setTimeout(desistir, SILENCIO_MS).unref();
    fim.addEventListener('abort', desistir);
    try {
      const pedido = abrir(tentativa.signal);
      if (!pedido) return;
      const { ok, body } = await pedido;
      if (!ok || !body) throw new Error('Fluxo recusado');
      receber({ tipo: 'reconectado' });
      // Half a letter or half an event of an earlier attempt would spoil the next one: both begin here.
      let resto = '';
      for await (const texto of body.pipeThrough(new TextDecoderStream(), { signal: tentativa.signal })) {
        prazo.refresh();
        resto += texto;
        if (resto.length > MAIOR_RESTO) throw new Error('Fluxo sem eventos');
        const blocos = resto.split('\n\n');
        resto = blocos.pop()!;
        for (const bloco of blocos) entregar(bloco, receber);
      }
    } catch {
      // Whatever it was, the next attempt tells whether it has passed.
    } finally {
      clearTimeout(prazo);
      fim.removeEventListener('abort', desistir);
    }
    if (fim.aborted) return;
    receber({ tipo: 'desconectado' });
    await new Promise((cumprir) => setTimeout(cumprir, PAUSA_MS).unref());
  }
}

function entregar(bloco: string, receber: (evento: EventoChat) => void): void {
  const dados = bloco.split('\n').find((linha) => linha.startsWith('data: '));
  if (!dados) return;
  try {
    receber(JSON.parse(dados.slice(6)));
  } catch {
    // One event that nobody can read is no reason to lose the others.
  }
}
