import { createHash, randomUUID } from 'node:crypto';

/**
 * For how long the same words are taken for the same wish. The server knows a key for days, since a form may lie open;
 * whoever withdraws a right tomorrow wants it done, whatever he did today.
 */
const VALIDADE_MS = 5 * 60_000;

interface Tentativa {
  chave: string;
  /** The last try, by the clock, which goes on while a computer sleeps. */
  em: number;
}

const vale = ({ em }: Tentativa): boolean => Math.abs(Date.now() - em) < VALIDADE_MS;

/**
 * The keys of writes that have had no answer yet, by where they go and what they ask. Whoever asks again after a failure
 * sends the old key, and a server that had done it all the same doesn't do it twice. Once another write has been answered
 * there, the same words are a new wish: a task that was reopened meanwhile is to be concluded again.
 */
export function criarEscritasSemResposta() {
  const tentativas = new Map<string, Map<string, Tentativa>>();
  return {
    comecar(caminho: string, corpo = ''): { chave: string; respondida(): void } {
      const digesto = createHash('sha256').update(corpo).digest('base64');
      const daqui = tentativas.get(caminho) ?? new Map<string, Tentativa>();
      const anterior = daqui.get(digesto);
      const chave = anterior && vale(anterior) ? anterior.chave : randomUUID();
      tentativas.set(caminho, daqui.set(digesto, { chave, em: Date.now() }));
      return { chave, respondida: () => void tentativas.delete(caminho) };
    },
  };
}
