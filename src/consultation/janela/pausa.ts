/** A pause that can be given another end while it lasts. */
export function criarPausa() {
  let relogio: NodeJS.Timeout | undefined;
  let terminar: () => void = () => undefined;
  const acabarEm = (ms: number) => {
    clearTimeout(relogio);
    relogio = setTimeout(() => terminar(), ms);
  };
  return {
    acabarEm,
    esperar: (ms: number) =>
      new Promise<void>((cumprir) => {
        terminar = cumprir;
        acabarEm(ms);
      }),
  };
}
