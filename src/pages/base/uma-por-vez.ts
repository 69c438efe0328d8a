/** Runs one at a time; whoever asks meanwhile shares the one run that follows. */
export function umaPorVez(acao: () => Promise<void>): () => Promise<void> {
  let atual = Promise.resolve();
  let proxima: Promise<void> | undefined;
  return () => {
    proxima ??= atual
      .catch(() => undefined)
      .then(() => {
        proxima = undefined;
        atual = acao();
        return atual;
      });
    return proxima;
  };
}
