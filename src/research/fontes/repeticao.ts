const INTERVALO = 10_000;

/**
 * Keeps a source from being asked the same again within ten seconds, whoever asks and however the first request ended.
 * To be called once all that was typed has been checked.
 */
export function criarGuarda(recusa: string): (chave: string) => void {
  const ultimas = new Map<string, number>();
  return (chave) => {
    const agora = performance.now();
    const ultima = ultimas.get(chave);
    if (ultima !== undefined && agora - ultima < INTERVALO) throw new Error(recusa);
    ultimas.set(chave, agora);
  };
}
