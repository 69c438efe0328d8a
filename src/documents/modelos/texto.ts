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

const LIGACAO = '(?:que|e|ou|mas|d[aeo]s?|n[ao]s?|em|por|para|com|aos?|às?)';
const CONTINUA = RegExp(`^${LIGACAO} | (?:${LIGACAO}|os?|as?|uma?|seu|sua)$`);

/** Whether lines that all begin small are items of a list, and no sentence that goes on from line to line. */
function eLista(linhas: readonly string[]): boolean {
  const antes = linhas.slice(0, -1);
  if (!antes.length || !linhas.every((linha) => /^\p{Ll}/u.test(linha))) return false;
  if (antes.every((linha) => /[.;](?: e)?$/.test(linha))) return true;
  return (
    !linhas.some((linha) => CONTINUA.test(linha)) &&
    antes.every((linha) => linha.length < 70 && /[\p{L}\d)]$/u.test(linha))
  );
}

/**
 * What was typed, as a paragraph: it begins with a capital, as each item of a list does then, and ends with one full stop.
 * Its line breaks stay.
 */
export function paragrafo(valor: string): string {
  const texto = valor.trim().replace(/[\s;,]+$/, '');
  if (!texto) return '';
  const escrito = eLista(texto.split(/\s*\n\s*/))
    ? texto.replace(/^\s*\p{Ll}/gmu, (inicio) => inicio.toLocaleUpperCase('pt-BR'))
    : maiusculaInicial(texto);
  return (ITEM.test(texto) ? texto : escrito) + (/[.!?:…]["”»]?$/.test(texto) ? '' : '.');
}

const VALOR =
  /^(R\$\s*)?(\d{1,3}(?:\.\d{3})+|\d+)(?:[.,](\d{1,2}))?(?![.,]?\d|\s*(?:[%/ªº]|mil))(?:\s*reais\b)?([\s\S]*)$/i;

/** An amount as documents write it, with whatever was typed behind it; nothing where the text begins with none. */
export function emReais(texto: string): string | undefined {
  const [, moeda, inteiro = '', centavos, resto = ''] = VALOR.exec(texto) ?? [];
  // "12 parcelas" is none, nor "2,5 salários mínimos" or "40 (quarenta) salários"; "50000 (cinquenta mil reais) para…" is.
  const termina = /^\s*(?:$|[,;.–—-]|\n|\([^()]*(?:rea(?:l|is)\b|\)\s*(?:$|[,;.–—\n-]|rea(?:l|is)\b)))/i.test(resto);
  const certo = moeda || centavos?.length === 2 || inteiro.includes('.') || termina;
  if (!inteiro || !certo) return undefined;
  const valor = Number(`${inteiro.replaceAll('.', '')}.${centavos ?? 0}`);
  return `R$ ${valor.toLocaleString('pt-BR', { minimumFractionDigits: 2 })}${resto}`;
}

/**
 * What was typed, where a sentence goes on behind it: in one line, and without a full stop unless that belongs to the
 * word, as in "Ltda." or "S.A.".
 */
export const noMeio = (valor: unknown): string =>
  emUmaLinha(valor)
    .replace(/[\s;,]+$/, '')
    .replace(/(?<=[\p{Ll}\d]{4})\.$/u, '');
