import { norm } from './formatos.js';

/**
 * The form in which searches compare: numbers, and whatever else is written with points and strokes, are found however
 * these are written, or not at all. What is still being typed may end with one.
 */
export const comparavel = (texto: unknown): string =>
  norm(texto).replace(/(?<=^|[a-z\d])[.\-/]+(?=[a-z\d]|$)|(?<=\d)[.\-/() ]+(?=\d|$)|\((?=\d)/g, '');

const ABREVIADA = /^[a-z]([./-][a-z])+[.]?$/;

/** How a text is found by what was typed; “S/A” only as a word of its own, since hardly any name is without these letters. */
function procurarPor(digitado: string): (texto: string) => boolean {
  const procurado = comparavel(digitado);
  const palavra = ABREVIADA.test(norm(digitado)) && new RegExp(`\\b${procurado}\\b`);
  return (texto) => (palavra ? palavra.test(texto) : texto.includes(procurado));
}

/**
 * Finds records by what they say; where none says it in one piece, by all its words. The texts to compare are made once,
 * at the first search: people type fast.
 */
export function criarBusca<T>(registros: readonly T[], textosDe: (registro: T) => readonly unknown[]) {
  let textos: readonly string[] | undefined;
  return (texto: string): readonly T[] => {
    if (!comparavel(texto)) return registros;
    textos ??= registros.map((registro) => textosDe(registro).map(comparavel).join('\n'));
    const comTodas = (partes: readonly string[]) => {
      const todas = partes.map(procurarPor);
      return registros.filter((_registro, indice) => todas.every((acha) => acha(textos![indice]!)));
    };
    const inteiro = comTodas([texto]);
    return inteiro.length ? inteiro : comTodas(comparavel(texto).split(/\s+/));
  };
}
