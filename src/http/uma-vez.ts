/** Long enough for somebody who reads that a request failed, and asks again. */
const LEMBRADA_MS = 5 * 60_000;

/**
 * Does once what one key names. An answer may get lost on its way, and whoever then asks again is given the same one
 * instead of a second entry in the books. A refusal has done nothing, so it isn't kept.
 */
export function criarUmaVez() {
  const feitos = new Map<string, Promise<unknown>>();
  return (chave: string, fazer: () => unknown): Promise<unknown> => {
    const anterior = feitos.get(chave);
    if (anterior) return anterior;
    const feito = (async () => fazer())();
    const esquecer = () => feitos.delete(chave);
    feitos.set(chave, feito);
    feito.then(() => setTimeout(esquecer, LEMBRADA_MS).unref(), esquecer);
    return feito;
  };
}
