interface Pedido {
  /** It may wait for the lawyer. */
  comAdvogado?: boolean;
  /** Nobody waits for it: it lets all others pass. */
  cedeAVez?: boolean;
}

/** Whether somebody can wait for another's call: it does as much as his own would, and as soon. */
const serveA = (chamada: Pedido, { comAdvogado, cedeAVez }: Pedido): boolean =>
  (comAdvogado || !chamada.comAdvogado) && (cedeAVez || !chamada.cedeAVez);

interface Opcoes {
  /** A clock that nobody sets. */
  agora?: () => number;
  validadeMs?: number;
  max?: number;
}

/**
 * Remembers answers for a moment, so that the same question isn't asked twice, and lets all who ask it at the same time
 * share one call. Everybody gets a copy of his own.
 */
export function criar({ agora = () => performance.now(), validadeMs = 60_000, max = 200 }: Opcoes = {}) {
  let guardadas = new Map<string, { em: number; valor: unknown }>();
  let emCurso = new Map<string, Pedido & { resposta: Promise<unknown> }>();

  function chamar<R>(chave: string, executar: () => Promise<R>, pedido: Pedido): Promise<R> {
    // What was asked before the memory was emptied must not reach the new one.
    const [daqui, chamadas] = [guardadas, emCurso];
    const resposta = Promise.resolve()
      .then(executar)
      .then((valor) => {
        daqui.set(chave, { em: agora(), valor: structuredClone(valor) });
        for (const antiga of daqui.keys()) {
          if (daqui.size <= max) break;
          daqui.delete(antiga);
        }
        return valor;
      })
      .finally(() => {
        if (chamadas.get(chave) === chamada) chamadas.delete(chave);
      });
    const chamada = { ...pedido, resposta };
    // Whoever asks again with the lawyer there joins the window that waits for him.
    if (chamadas.get(chave)?.cedeAVez !== false) chamadas.set(chave, chamada);
    return resposta;
  }

  return {
    /**
     * `forcar` doesn't take a remembered answer, but joins a call that is on its way. One that may wait for the lawyer
     * (`comAdvogado`) is joined only by others that may, and nobody who is waited for joins one that isn't.
     */
    async consultar<R>(
      chave: string,
      executar: () => Promise<R>,
      { forcar = false, comAdvogado = false, cedeAVez = false }: Pedido & { forcar?: boolean } = {},
    ): Promise<R> {
      const chamada = emCurso.get(chave);
      const pedido = { comAdvogado, cedeAVez };
      const junto = chamada && serveA(chamada, pedido) ? chamada.resposta : undefined;
      const guardada = guardadas.get(chave);
      const serve = !forcar && guardada && agora() - guardada.em < validadeMs;
      const valor = junto ?? (serve ? guardada.valor : chamar(chave, executar, pedido));
      return structuredClone((await valor) as R);
    },
    limpar(): void {
      guardadas = new Map();
      emCurso = new Map();
    },
  };
}
