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
