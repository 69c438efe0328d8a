/** Waits no longer than this for an answer that may never come. The work behind it goes on. */
export async function noPrazo<T>(resposta: Promise<T>, milissegundos: number, falha: () => Error): Promise<T> {
  let relogio: NodeJS.Timeout | undefined;
  const atraso = new Promise<never>((_cumprir, recusar) => {
    relogio = setTimeout(() => recusar(falha()), milissegundos);
  });
  try {
    return await Promise.race([resposta, atraso]);
  } finally {
    clearTimeout(relogio);
  }
}
