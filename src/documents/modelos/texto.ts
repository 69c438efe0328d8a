import { comoTexto } from '../../shared/texto.js';

/** What a signature stands on. */
export const REGRA = '_'.repeat(38);

export const emUmaLinha = (valor: unknown): string => comoTexto(valor).trim().replace(/\s+/g, ' ');

/** Those of the pieces that say something. */
export const juntar = (separador: string, ...pedacos: readonly string[]): string =>
  pedacos.filter(Boolean).join(separador);

/** The heading has a line of its own: that is how an export knows it. */
export const secao = (titulo: string, texto: string): string => (texto ? `${titulo}\n${texto}\n\n` : '');

/** What was typed, as a paragraph: it begins with a capital and ends with a full stop. Its line breaks stay. */
export function paragrafo(valor: string): string {
  const texto = valor.charAt(0).toLocaleUpperCase('pt-BR') + valor.slice(1);
  return !texto || /[.!?]$/.test(texto) ? texto : `${texto}.`;
}
