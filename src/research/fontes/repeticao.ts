import { setTimeout as esperar } from 'node:timers/promises';

const INTERVALO = 10_000;

interface Feita {
  em: number;
  resposta: Promise<unknown>;
}

/**
 * Asks a source the same at most every ten seconds: whoever repeats a question that was answered gets the same answer, and
 * one that failed waits for its time.
 */
export function criarRepeticao(): <R>(chave: string, perguntar: () => Promise<R>) => Promise<R> {
  const feitas = new Map<string, Feita>();
  return async function repetir<R>(chave: string, perguntar: () => Promise<R>): Promise<R> {
    const agora = performance.now();
    for (const [outra, { em }] of feitas) if (agora - em >= INTERVALO) feitas.delete(outra);
    const feita = feitas.get(chave);
    if (!feita) {
      const resposta = perguntar();
      feitas.set(chave, { em: agora, resposta });
      return resposta;
    }
    try {
      return (await feita.resposta) as R;
    } catch {
      await esperar(Math.max(0, feita.em + INTERVALO - performance.now()));
      return repetir(chave, perguntar);
    }
  };
}
