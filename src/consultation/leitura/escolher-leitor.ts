import type { Captura } from './captura.js';
import * as esaj from './leitor-esaj.js';
import * as generico from './leitor-generico.js';
import { numeroDe } from './numeros.js';
import type { Leitura, OpcoesDeLeitura } from './resposta-da-leitura.js';

/** Reads a lawsuit's screen with the reader that fits it; `sistema` is the court's system where the catalogue names it. */
export function lerProcesso(numero: string, captura: Captura, opcoes: OpcoesDeLeitura & { sistema?: string }): Leitura {
  const doEsaj = opcoes.sistema === 'esaj' || esaj.numeroDoEsaj(captura) !== '';
  return (doEsaj ? esaj : generico).interpretar(numero, captura, opcoes);
}

/** The lawsuit of which a screen tells, as far as it can be known without asking for one; zeros when it names none. */
export const numeroNaTela = (captura: Captura): string =>
  esaj.numeroDoEsaj(captura) || generico.numeroDaTela(captura) || numeroDe(captura.texto) || '0'.repeat(20);
