import { createHash, randomUUID } from 'node:crypto';

/**
 * The keys of writes that have had no answer yet, by what they ask. Whoever asks again after a failure sends the old key,
 * and a server that had done it all the same doesn't do it twice.
 */
export function criarEscritasSemResposta() {
  const chaves = new Map<string, string>();
  return {
    comecar(pedido: string): { chave: string; respondida(): void } {
      const digesto = createHash('sha256').update(pedido).digest('base64');
      const chave = chaves.get(digesto) ?? randomUUID();
      chaves.set(digesto, chave);
      return { chave, respondida: () => void chaves.delete(digesto) };
    },
  };
}
