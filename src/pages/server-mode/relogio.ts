const INTERVALO_MS = 8_000;

/**
 * Runs something every 8 seconds while the window can be seen, one run at a time, until `saida` ends it. What fails is
 * tried again the next time.
 */
export function repetir(saida: AbortSignal, acao: () => Promise<unknown>): void {
  if (saida.aborted) return;
  let ocupado = false;
  async function bater(): Promise<void> {
    if (document.hidden || ocupado) return;
    ocupado = true;
    await acao().catch(() => undefined);
    ocupado = false;
  }
  const relogio = setInterval(bater, INTERVALO_MS);
  saida.addEventListener('abort', () => clearInterval(relogio));
  // Whoever comes back to the window finds what is new.
  document.addEventListener('visibilitychange', bater, { signal: saida });
}
