import { comoRegistro } from '../../shared/texto.js';

/** The core's one way to outside services: no redirect is followed, and the time covers the whole answer. */
export type Pedir = (
  endereco: string,
  pedido: {
    metodo?: 'GET' | 'POST';
    cabecalhos: Readonly<Record<string, string>>;
    corpo?: string;
    tempoMs: number;
    limiteBytes: number;
    grandeDemais: (anunciada: boolean) => string;
  },
) => Promise<{ status: number; aceita: boolean; cabecalhos: Headers; texto: string }>;

/** Whether a request failed because its time was over. */
export const esgotado = (erro: unknown): boolean => comoRegistro(erro)?.motivo === 'prazo';

/** Whether nobody listens where the request went. */
export const recusado = (erro: unknown): boolean => comoRegistro(erro)?.code === 'ECONNREFUSED';

/** For whom nothing has said yet what that server is, and for who has only closed it. */
export const semOllama = (modelo: string): string =>
  `A IA deste computador é o Ollama, um programa gratuito. Instale-o, baixe o modelo ${modelo} e deixe-o aberto.`;

/** A refusal of the model server on this computer; its number helps whoever reads the console. */
export function recusaDoOllama(status: number): Error {
  console.warn('Ollama: HTTP', status);
  return new Error('O Ollama falhou. Feche-o, abra-o de novo e repita.');
}

/** The tokens that an Ollama server holds at once where nothing else is said. */
export const JANELA_USUAL = 4096;

/**
 * How many tokens the model must hold at once, its answer included. A server silently drops what doesn't fit its window,
 * so a long text asks for a larger one. Legal Portuguese has some 3.3 characters a token, and fewer where numbers abound.
 */
export function janelaPara(texto: string, resposta: number): number {
  const precisa = Math.ceil(texto.length / 2.5) + resposta;
  return Math.max(JANELA_USUAL, Math.ceil(precisa / 1024) * 1024);
}

/** An answer as a record; empty when it is anything else. */
export function lerResposta(texto: string): Record<string, unknown> {
  try {
    return comoRegistro(JSON.parse(texto)) ?? {};
  } catch {
    return {};
  }
}

/** Models answer at whatever length they were allowed: nothing more is to be held back here. */
export const SEM_LIMITE = { limiteBytes: Number.POSITIVE_INFINITY, grandeDemais: () => '' };
