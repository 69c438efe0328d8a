import type { Ocupado } from './consultation/monitoramento.js';
import { mensagemDe } from './texto.js';

// Work that the application and its servers do again and again while they run.

/** None of these waits keeps the application running. */
export const esperar = (ms: number): Promise<void> => new Promise((cumprir) => setTimeout(cumprir, ms).unref());

/** One pass at a time: whoever asks for another is told so at once. */
export function umaPorVez<A extends unknown[], R>(
  passar: (...argumentos: A) => Promise<R>,
): (...argumentos: A) => Promise<R | Ocupado> {
  let rodando = false;
  return async (...argumentos) => {
    if (rodando) return { ocupado: true };
    rodando = true;
    try {
      return await passar(...argumentos);
    } finally {
      rodando = false;
    }
  };
}

interface OpcoesDoRelogio {
  intervaloMs: number;
  /** An earlier first time. */
  primeiraEmMs?: number;
  fazer(): Promise<unknown>;
  /** Begins the warning about a pass that failed; the next one runs as usual. */
  aviso: string;
}

export function criarRelogio({ intervaloMs, primeiraEmMs = intervaloMs, fazer, aviso }: OpcoesDoRelogio) {
  let relogios: readonly NodeJS.Timeout[] = [];
  let parado = false;
  const vez = () => fazer().catch((erro) => console.warn(aviso, mensagemDe(erro)));
  return {
    /** False when it is running already. */
    iniciar(): boolean {
      if (relogios.length) return false;
      parado = false;
      relogios = [setTimeout(vez, primeiraEmMs).unref(), setInterval(vez, intervaloMs).unref()];
      return true;
    },
    /** Somebody has brought something to do: the next time comes as soon as the first one did. */
    adiantar(): void {
      if (!relogios.length) return;
      clearTimeout(relogios[0]);
      relogios = [setTimeout(vez, primeiraEmMs).unref(), ...relogios.slice(1)];
    },
    parar(): void {
      parado = true;
      relogios.forEach(clearTimeout);
      relogios = [];
    },
    /** A running pass looks here before each step. */
    parado: () => parado,
  };
}

interface OpcoesDaSequencia {
  pausaMs: number;
  parado(): boolean;
}

/** One pass after another for as long as there is something left that a pass can do. */
export const emVoltas = <P extends object>(
  passar: () => Promise<P | Ocupado>,
  { pausaMs, parado, continua }: OpcoesDaSequencia & { continua(passada: P): boolean },
) =>
  umaPorVez(async (): Promise<void> => {
    for (;;) {
      const passada = await passar();
      if (parado() || 'ocupado' in passada || !continua(passada)) return;
      await esperar(pausaMs);
    }
  });

/** One after another with a pause between them, until all are done or a stop is asked for. */
export async function emSequencia<T>(
  itens: readonly T[],
  { pausaMs, parado }: OpcoesDaSequencia,
  fazer: (item: T) => Promise<void>,
): Promise<void> {
  for (const [indice, item] of itens.entries()) {
    if (parado()) return;
    await fazer(item);
    if (indice < itens.length - 1 && !parado()) await esperar(pausaMs);
  }
}
