/** How the page on show brings in what was changed, turned to that record: the panel reads a whole page anew. */
let mostrarMudanca: (registro?: string) => Promise<unknown> = async () => undefined;

export function aoMudarRegistro(mostrar: typeof mostrarMudanca): void {
  mostrarMudanca = mostrar;
}

export const atualizarPagina = (registro?: string): Promise<unknown> => mostrarMudanca(registro);
