type Tarefa = () => Promise<void>;

/** Runs one consultation at a time for each court, and at most `max` courts at once, in the order in which they came. */
export function criar({ max = 3 } = {}) {
  const filas = new Map<string, Tarefa[]>();
  const ocupados = new Set<string>();

  function despachar(): void {
    for (const [tribunal, fila] of filas) {
      if (ocupados.size >= max) return;
      if (ocupados.has(tribunal)) continue;
      const tarefa = fila.shift();
      if (!fila.length) filas.delete(tribunal);
      ocupados.add(tribunal);
      tarefa?.().finally(() => {
        ocupados.delete(tribunal);
        despachar();
      });
    }
  }

  return {
    /** Answers, or fails, as `funcao` does; it never starts inside this call. */
    executar<R>(tribunal: string, funcao: () => R | Promise<R>): Promise<R> {
      return new Promise((cumprir, recusar) => {
        const chave = tribunal.toLowerCase() || '?';
        const fila = filas.get(chave) ?? [];
        filas.set(chave, fila);
        fila.push(() => Promise.resolve().then(funcao).then(cumprir, recusar));
        despachar();
      });
    },
    situacao: () => ({
      ativos: ocupados.size,
      aguardando: [...filas.values()].reduce((soma, fila) => soma + fila.length, 0),
    }),
  };
}
