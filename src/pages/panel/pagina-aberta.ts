/** How the page on show brings in what was changed, turned to that record: the panel reads a whole page anew. */
let mostrarMudanca: (registro?: string) => Promise<unknown> = async () => undefined;

/** A page that knows better than the panel says so until `saida`. */
export function aoMudarRegistro(mostrar: typeof mostrarMudanca, saida?: AbortSignal): void {
  const antes = mostrarMudanca;
  mostrarMudanca = mostrar;
  saida?.addEventListener('abort', () => {
    mostrarMudanca = antes;
  });
}

export const atualizarPagina = (registro?: string): Promise<unknown> => mostrarMudanca(registro);
