import { hashToken, novoToken } from '../http/seguranca.js';

const DURACAO_MS = 8 * 60 * 60_000;

/** Open sessions by the digest of their token. They live in memory alone: whoever restarts the service signs in again. */
export function criarSessoes<T extends object>() {
  const abertas = new Map<string, T & { expira: number }>();

  function limpar(): void {
    // All last equally long, so the oldest come first.
    for (const [outra, { expira }] of abertas) {
      if (expira > Date.now()) break;
      abertas.delete(outra);
    }
  }

  return {
    /** Answers the token, which nobody can read again. */
    abrir(dados: T): string {
      limpar();
      const token = novoToken(36);
      abertas.set(hashToken(token), { ...dados, expira: Date.now() + DURACAO_MS });
      return token;
    },
    de(token: string): T | undefined {
      limpar();
      return abertas.get(hashToken(token));
    },
    encerrar: (token: string): unknown => abertas.delete(hashToken(token)),
    encerrarTodas(quais: (dados: T) => boolean): void {
      for (const [chave, dados] of abertas) if (quais(dados)) abertas.delete(chave);
    },
  };
}

export type Sessoes<T extends object> = ReturnType<typeof criarSessoes<T>>;

/** What a session's token looks like. */
export const formaDeToken = (token: string): boolean => /^[\w-]{32,150}$/.test(token);
