import { performance } from 'node:perf_hooks';

/** One line of the benchmark: our time and the reference's, in milliseconds, taken in the same run. */
export interface Medida {
  nome: string;
  nosso: number;
  referencia: number;
  /** How many times the reference our time may take. */
  limite: number;
}

/** The median time of an operation, after one run that doesn't count. */
export async function mediana(operacao: () => unknown, vezes = 9): Promise<number> {
  await operacao();
  const tempos: number[] = [];
  for (let vez = 0; vez < vezes; vez++) {
    const inicio = performance.now();
    await operacao();
    tempos.push(performance.now() - inicio);
  }
  return tempos.sort((a, b) => a - b)[Math.floor(vezes / 2)]!;
}
