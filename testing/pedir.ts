import { randomUUID } from 'node:crypto';

/** What a server answered to a test. */
export interface Resposta {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: the test says what it expects of each answer
  corpo: any;
}

/**
 * Asks an office server as the desktop does: `await pedir('POST clientes', { titulo: 'Padaria Sol' }, ana)`. Whoever asks
 * again after a lost answer gives the key of the first time.
 */
export const criarPedidor =
  (porta: number, prefixo = '/v1/operacional/') =>
  async (
    linha: string,
    corpo?: unknown,
    quem?: { token: string },
    chave = randomUUID() as string,
  ): Promise<Resposta> => {
    const [method, caminho] = linha.split(' ');
    const resposta = await fetch(`http://127.0.0.1:${porta}${prefixo}${caminho}`, {
      method,
      headers: quem && { authorization: `Bearer ${quem.token}`, 'idempotency-key': chave },
      body: method === 'POST' ? JSON.stringify(corpo ?? {}) : undefined,
    });
    return { status: resposta.status, corpo: await resposta.json() };
  };
