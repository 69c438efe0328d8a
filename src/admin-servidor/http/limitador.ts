import { erro } from '../../contracts/recusa.js';
import { emailComparavel } from '../../shared/texto.js';

const JANELA_MS = 15 * 60_000;
const FALHAS = 6;
/** Whoever sends made-up addresses must not fill the memory; the oldest tries are forgotten first. */
const MAIS_JANELAS = 100_000;
const MAIOR_EMAIL = 254;

/**
 * Slows down whoever guesses passwords: after six failures within a quarter of an hour, an address waits before it may
 * try that account again. The account counts once, however its e-mail is written.
 */
export function criarLimitador(agora: () => number = Date.now) {
  const janelas = new Map<string, { inicio: number; falhas: number }>();

  /** Counts an attempt as failed before it is judged: many at once must not all slip through while one is checked. */
  return function tentar(endereco: string, email: unknown): { acertou(): void } {
    const momento = agora();
    for (const [outra, { inicio }] of janelas) {
      // The oldest come first; what is past counts no more.
      if (momento - inicio <= JANELA_MS && janelas.size < MAIS_JANELAS) break;
      janelas.delete(outra);
    }
    const chave = `${endereco}:${emailComparavel(email).slice(0, MAIOR_EMAIL)}`;
    const janela = janelas.get(chave) ?? { inicio: momento, falhas: 0 };
    if (janela.falhas >= FALHAS) erro('Aguarde antes de tentar novamente', 429);
    janela.falhas++;
    janelas.set(chave, janela);
    return {
      acertou: () => {
        janela.falhas = 0;
      },
    };
  };
}

export type Limitador = ReturnType<typeof criarLimitador>;
