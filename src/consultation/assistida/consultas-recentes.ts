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
  let emCurso = new Map<string, Promise<unknown>>();

  function chamar<R>(chave: string, executar: () => Promise<R>): Promise<R> {
    // What was asked before the memory was emptied must not reach the new one.
    const [daqui, chamadas] = [guardadas, emCurso];
    const chamada = Promise.resolve()
      .then(executar)
      .then((valor) => {
        daqui.set(chave, { em: agora(), valor: structuredClone(valor) });
        for (const antiga of daqui.keys()) {
          if (daqui.size <= max) break;
          daqui.delete(antiga);
        }
        return valor;
      })
      .finally(() => chamadas.delete(chave));
    chamadas.set(chave, chamada);
    return chamada;
  }

  return {
    /** `forcar` doesn't take a remembered answer, but joins a call that is on its way. */
    async consultar<R>(chave: string, executar: () => Promise<R>, { forcar = false } = {}): Promise<R> {
      const guardada = guardadas.get(chave);
      const serve = !forcar && guardada && agora() - guardada.em < validadeMs;
      const valor = emCurso.get(chave) ?? (serve ? guardada.valor : chamar(chave, executar));
      return structuredClone((await valor) as R);
    },
    limpar(): void {
      guardadas = new Map();
      emCurso = new Map();
    },
  };
}
