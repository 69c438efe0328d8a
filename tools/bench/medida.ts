import { performance } from 'node:perf_hooks';

/** One line of the benchmark: our time and the reference's, in milliseconds, taken in the same run. */
export interface Medida {
  nome: string;
  nosso: number;
  referencia: number;
  /** How many times the reference our time may take. */
  limite: number;
}

async function cronometrar(operacao: () => unknown): Promise<number> {
  const inicio = performance.now();
  await operacao();
  return performance.now() - inicio;
}

export const doMeio = (tempos: readonly number[]): number =>
  tempos.toSorted((a, b) => a - b)[Math.floor(tempos.length / 2)]!;

/** Both medians, taken in turns: whatever else the machine does meanwhile slows the two alike. */
export async function comparar(
  nosso: () => unknown,
  referencia: () => unknown,
  vezes = 15,
): Promise<Pick<Medida, 'nosso' | 'referencia'>> {
  const tempos = { nosso: [] as number[], referencia: [] as number[] };
  await nosso();
  await referencia();
  for (let vez = 0; vez < vezes; vez++) {
    tempos.nosso.push(await cronometrar(nosso));
    tempos.referencia.push(await cronometrar(referencia));
  }
  return { nosso: doMeio(tempos.nosso), referencia: doMeio(tempos.referencia) };
}
