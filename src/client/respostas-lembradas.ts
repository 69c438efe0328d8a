import type { JsonRecebido } from '../shared/resposta.js';

/** The first page of the panel alone asks for nine lists. */
const MAIS_LEMBRADAS = 20;

interface Lembrada {
  marca: string;
  corpo: JsonRecebido;
}

/** The last long answers by their paths: the server says when one still holds. */
export function criarRespostasLembradas() {
  const lembradas = new Map<string, Lembrada>();
  return {
    de: (caminho: string): Lembrada | undefined => lembradas.get(caminho),
    lembrar(caminho: string, resposta: Lembrada): void {
      lembradas.delete(caminho);
      lembradas.set(caminho, resposta);
      const [maisAntiga] = lembradas.keys();
      if (lembradas.size > MAIS_LEMBRADAS) lembradas.delete(maisAntiga!);
    },
    esquecer: (): void => lembradas.clear(),
  };
}
