const JANELA = 60_000;
const MAXIMO = 6;

/**
 * Keeps searches of the legal archive within what its service bears: six in any minute, whoever makes them. Answers the
 * function to be called before each; a refused search doesn't count.
 */
export function criarLimiteDoAcervo(agora: () => number = () => performance.now()): () => void {
  const recentes: number[] = [];
  return () => {
    const momento = agora();
    while (recentes.length && momento - recentes[0]! > JANELA) recentes.shift();
    if (recentes.length >= MAXIMO) {
      throw new Error('Limite temporário de 6 pesquisas por minuto. Tente novamente em instantes.');
    }
    recentes.push(momento);
  };
}
