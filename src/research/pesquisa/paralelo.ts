import { falhaPor } from '../../shared/research/motivos.js';

/** Runs a task for every element, so many at once, in the order of the list. */
export async function emParalelo<T>(
  lista: readonly T[],
  limite: number,
  tarefa: (elemento: T) => Promise<unknown>,
): Promise<void> {
  const fila = lista.values();
  const trabalhar = async () => {
    for (const elemento of fila) await tarefa(elemento);
  };
  await Promise.all(Array.from({ length: limite }, trabalhar));
}

/** The outcome of a promise, or a failure once the time is over. The work behind it goes on. */
export function comPrazo<T>(promessa: Promise<T>, prazoMs: number, recusa: string): Promise<T> {
  let relogio: NodeJS.Timeout;
  const prazo = new Promise<never>((_cumprir, falhar) => {
    relogio = setTimeout(() => falhar(falhaPor('prazo', recusa)), prazoMs);
  });
  return Promise.race([promessa, prazo]).finally(() => clearTimeout(relogio));
}
