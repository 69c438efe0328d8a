import { comoTexto } from '../../shared/texto.js';

/** What a signature stands on. */
export const REGRA = '_'.repeat(38);

const emUmaLinha = (valor: unknown): string => comoTexto(valor).trim().replace(/\s+/g, ' ');

/** Those of the pieces that say something. */
export const juntar = (separador: string, ...pedacos: readonly string[]): string =>
  pedacos.filter(Boolean).join(separador);

export type Secao = readonly [titulo: string, texto: string];

const ROMANOS = 'I II III IV V VI VII VIII IX X XI XII XIII XIV XV'.split(' ');

/**
 * The sections that say something, numbered as they are printed. A heading has a line of its own: that is how an export
 * knows it.
 */
export const secoes = (todas: Iterable<Secao>, numeradas = false): string =>
  [...todas]
    .filter(([, texto]) => texto)
    .map(([titulo, texto], indice) => `${numeradas ? `${ROMANOS[indice]} — ` : ''}${titulo}\n${texto}`)
    .join('\n\n');

const maiusculaInicial = (texto: string): string => texto.charAt(0).toLocaleUpperCase('pt-BR') + texto.slice(1);

/** A word within a sentence, however a form made its user begin it; "CEO" stays as it is. */
export const minusculaInicial = (texto: string): string =>
  /^\p{Lu}(?!\p{Lu})/u.test(texto) ? texto.charAt(0).toLocaleLowerCase('pt-BR') + texto.slice(1) : texto;

/** How an item of a list begins: "a)", "1.", "II –" or a dash. */
const ITEM = /^(?:\(?(?:[a-z]|[ivx]+|\d+)\)|\d+\.\s|[IVX]+\s*[–—-]\s|[–—•*-]\s)/;

/** What was typed, as a paragraph: it begins with a capital and ends with one full stop. Its line breaks stay. */
export function paragrafo(valor: string): string {
  const texto = valor.trim().replace(/[\s;,]+$/, '');
  if (!texto) return '';
  return (ITEM.test(texto) ? texto : maiusculaInicial(texto)) + (/[.!?:…]["”»]?$/.test(texto) ? '' : '.');
}

/**
 * What was typed, where a sentence goes on behind it: in one line, and without a full stop unless that belongs to the
 * word, as in "Ltda." or "S.A.".
 */
export const noMeio = (valor: unknown): string =>
  emUmaLinha(valor)
    .replace(/[\s;,]+$/, '')
    .replace(/(?<=[\p{Ll}\d]{4})\.$/u, '');
