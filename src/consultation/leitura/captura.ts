import { type Elemento, lerHtml } from './arvore.js';
import { type Continuacao, type Fotografia, SCRIPT_CONTINUACAO, SCRIPT_EXTRACAO } from './scripts.js';
import { escrever } from './texto.js';

/** One screen of a court, ready to be read. */
export interface Captura extends Fotografia {
  /** In document order; the first holds all others. */
  elementos: readonly Elemento[];
  /** What the screen shows: a line for each block, a tab between cells. */
  texto: string;
  /** Where each table stands in the text. */
  tabelas: ReadonlyMap<Elemento, readonly [inicio: number, fim: number]>;
}

const LIMITE_DO_TEXTO = 200_000;

/** A screen from its markup alone: what a robot fetched, or a saved page. */
export function capturaDeHtml(html: string, onde: Partial<Fotografia> = {}): Captura {
  const elementos = lerHtml(html);
  return { url: '', titulo: '', ...onde, html, elementos, ...escrever(elementos[0]!, LIMITE_DO_TEXTO) };
}

/** Runs a script in the court's page and waits for its answer; a promise is waited for too. */
export type Avaliar = (script: string) => Promise<unknown>;

/** Courts show ten or fifteen movements at a time, or 25 lawsuits: more pages than these hold more than is kept. */
const PAGINAS = { movimentos: 40, processos: 8 };
const PRAZO = 60_000;

/**
 * Takes the screen that stands in a court's page, with what it lists only page by page. What doesn't come in time stays
 * unread, and the reading says so.
 */
export async function capturar(avaliar: Avaliar): Promise<Captura> {
  const fotografia = (await avaliar(SCRIPT_EXTRACAO)) as Fotografia;
  const partes = [fotografia.html];
  const fim = performance.now() + PRAZO;
  while (performance.now() < fim) {
    const mais = (await avaliar(SCRIPT_CONTINUACAO).catch(() => null)) as Continuacao | null;
    if (mais?.de === 'inteiro') {
      const [parcial, inteira] = [fotografia.html, mais.html].map((html) => capturaDeHtml(html, fotografia));
      // The court may have asked for a verification instead: then it answered less.
      return inteira!.texto.length > parcial!.texto.length ? inteira! : parcial!;
    }
    if (!mais) break;
    partes.push(mais.html);
    if (partes.length >= PAGINAS[mais.de]) break;
  }
  return capturaDeHtml(partes.join('\n'), fotografia);
}
