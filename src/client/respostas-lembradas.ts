import { imutavel } from '../shared/listas.js';

const MAIS_LEMBRADAS = 8;

interface Lembrada {
  marca: string;
  corpo: unknown;
}

/** The last long answers by their paths: the server says when one still holds, and nobody has to read it again. */
export function criarRespostasLembradas() {
  const lembradas = new Map<string, Lembrada>();
  return {
    de: (caminho: string): Lembrada | undefined => lembradas.get(caminho),
    lembrar(caminho: string, { marca, corpo }: Lembrada): void {
      lembradas.delete(caminho);
      lembradas.set(caminho, { marca, corpo: imutavel(corpo) });
      // Files come this way too, and a day brings many of them.
      const [maisAntiga] = lembradas.keys();
      if (lembradas.size > MAIS_LEMBRADAS) lembradas.delete(maisAntiga!);
    },
    esquecer: (): void => lembradas.clear(),
  };
}
