interface Tarefa {
  comecar(): Promise<void>;
  cedeAVez: boolean;
}

/**
 * Runs one consultation at a time for each court, and at most `max` courts at once, in the order in which they came; but
 * those for which nobody waits (`cedeAVez`) let all others pass.
 */
export function criar({ max = 3 } = {}) {
  const filas = new Map<string, Tarefa[]>();
  const ocupados = new Set<string>();

  function despachar(): void {
    const cede = ([, fila]: [string, Tarefa[]]) => Number(fila[0]?.cedeAVez);
    for (const [tribunal, fila] of [...filas].sort((a, b) => cede(a) - cede(b))) {
      if (ocupados.size >= max) return;
      if (ocupados.has(tribunal)) continue;
      const tarefa = fila.shift();
      if (!fila.length) filas.delete(tribunal);
      ocupados.add(tribunal);
      tarefa?.comecar().finally(() => {
        ocupados.delete(tribunal);
        despachar();
      });
    }
  }

  return {
    /** Answers, or fails, as `funcao` does; it never starts inside this call. */
    executar<R>(tribunal: string, funcao: () => R | Promise<R>, cedeAVez = false): Promise<R> {
      return new Promise((cumprir, recusar) => {
        const chave = tribunal.toLowerCase() || '?';
        const fila = filas.get(chave) ?? [];
        filas.set(chave, fila);
        const comecar = () => Promise.resolve().then(funcao).then(cumprir, recusar);
        const primeiraQueCede = cedeAVez ? -1 : fila.findIndex((tarefa) => tarefa.cedeAVez);
        fila.splice(primeiraQueCede < 0 ? fila.length : primeiraQueCede, 0, { comecar, cedeAVez });
        despachar();
      });
    },
    situacao: () => ({
      ativos: ocupados.size,
      aguardando: [...filas.values()].reduce((soma, fila) => soma + fila.length, 0),
    }),
  };
}
