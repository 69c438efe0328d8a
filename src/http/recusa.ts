/** Refuses a request: the sentence and the status travel to whoever asked. */
export function erro(mensagem: string, status = 400): never {
  throw Object.assign(new Error(mensagem), { status });
}

/** The status of a refusal; any other failure has none, and its message stays inside the server. */
export function statusDe(falha: unknown): number | undefined {
  const status = falha instanceof Error && 'status' in falha ? falha.status : undefined;
  return typeof status === 'number' ? status : undefined;
}

/**
 * Services that the core hands to a server fail with the sentence that their user reads: that sentence travels. What the
 * runtime or the system says stays inside.
 */
export function recusar(falha: unknown, status = 400): never {
  const daCasa = falha instanceof Error && !(falha instanceof TypeError) && !('syscall' in falha);
  if (!daCasa || statusDe(falha)) throw falha;
  erro(falha.message, status);
}

/** The same of a service that takes its time. */
export async function comoRecusa<T>(fazer: () => T | Promise<T>, status?: number): Promise<T> {
  try {
    return await fazer();
  } catch (falha) {
    return recusar(falha, status);
  }
}
