/** Waits no longer than this for an answer that may never come. */
export async function noPrazo<T>(resposta: Promise<T>, milissegundos: number, recusa: string): Promise<T> {
  let relogio: NodeJS.Timeout | undefined;
  const atraso = new Promise<never>((_cumprir, recusar) => {
    relogio = setTimeout(() => recusar(new Error(recusa)), milissegundos);
  });
  try {
    return await Promise.race([resposta, atraso]);
  } finally {
    clearTimeout(relogio);
  }
}
