import { confirmarDescarte, retrato } from './dialogo.js';
import { guardarNaSaida } from './saida.js';

/**
 * Asks before anything leads away from a part of the page that somebody has begun to fill in. Answers the function that
 * says that what it holds now is safe.
 */
export function protegerRascunho(parte: HTMLElement, conteudo = () => retrato(parte), pergunta?: string): () => void {
  const fim = new AbortController();
  let inicial = conteudo();
  const guardado = () => {
    inicial = conteudo();
  };
  function comecado(): boolean {
    if (!parte.isConnected) fim.abort();
    return parte.isConnected && conteudo() !== inicial;
  }
  guardarNaSaida({ comecado, perguntar: () => confirmarDescarte(pergunta), largar: guardado }, fim.signal);
  return guardado;
}
