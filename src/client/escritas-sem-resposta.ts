import { createHash, randomUUID } from 'node:crypto';

/**
 * The keys of writes that have had no answer yet, by where they go and what they ask. Whoever asks again after a failure
 * sends the old key, and a server that had done it all the same doesn't do it twice. Once another write has been answered
 * there, the same words are a new wish: a task that was reopened meanwhile is to be concluded again.
 */
export function criarEscritasSemResposta() {
  const chaves = new Map<string, Map<string, string>>();
  return {
    comecar(caminho: string, corpo = ''): { chave: string; respondida(): void } {
      const digesto = createHash('sha256').update(corpo).digest('base64');
      const daqui = chaves.get(caminho) ?? new Map<string, string>();
      const chave = daqui.get(digesto) ?? randomUUID();
      chaves.set(caminho, daqui.set(digesto, chave));
      return { chave, respondida: () => void chaves.delete(caminho) };
    },
  };
}
