/** Refuses a request: the sentence and the status travel to whoever asked. */
export function erro(mensagem: string, status = 400): never {
  throw Object.assign(new Error(mensagem), { status });
}

/** The status of a refusal; any other failure has none, and its message stays inside the server. */
export function statusDe(falha: unknown): number | undefined {
  const status = falha instanceof Error && 'status' in falha ? falha.status : undefined;
  return typeof status === 'number' ? status : undefined;
}
