/*
 * Counts calls per key over a sliding minute, held in memory, and refuses the seventh with status
 * 429.
 */
import { erro } from '../contracts/recusa.js';

const JANELA_MS = 60_000;
const POR_JANELA = 6;
const MUITAS_CHAVES = 3_000;

/** Lets each key search six times a minute. */
export function criarRitmo(agora: () => number = Date.now): (chave: string) => void {
  const vezes = new Map<string, number[]>();

  return function contar(chave) {
    const inicio = agora() - JANELA_MS;
    const recentes = (vezes.get(chave) ?? []).filter((vez) => vez > inicio);
    if (recentes.length >= POR_JANELA) erro('Limite de 6 consultas por minuto; aguarde.', 429);
    vezes.set(chave, [...recentes, agora()]);
    if (vezes.size <= MUITAS_CHAVES) return;
    // Runs only while more than 3,000 keys are held, and drops those whose latest call has left
    // the window.
    for (const [outra, momentos] of vezes) if (momentos.at(-1)! <= inicio) vezes.delete(outra);
  };
}
