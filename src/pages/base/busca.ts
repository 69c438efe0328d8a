import { norm } from './formatos.js';

/**
 * The form in which searches compare: numbers, and whatever else is written with points and strokes, are found however
 * these are written, or not at all. What is still being typed may end with one.
 */
export const comparavel = (texto: unknown): string =>
  norm(texto).replace(/(?<=^|[a-z\d])[.\-/]+(?=[a-z\d]|$)|(?<=\d)[.\-/() ]+(?=\d|$)|\((?=\d)/g, '');

/**
 * Finds records by what they say; where none says it in one piece, by all its words. The texts to compare are made once,
 * at the first search: people type fast.
 */
export function criarBusca<T>(registros: readonly T[], textosDe: (registro: T) => readonly unknown[]) {
  let textos: readonly string[] | undefined;
  return (texto: string): readonly T[] => {
    const procurado = comparavel(texto);
    if (!procurado) return registros;
    textos ??= registros.map((registro) => textosDe(registro).map(comparavel).join('\n'));
    const comTodas = (partes: readonly string[]) =>
      registros.filter((_registro, indice) => partes.every((parte) => textos?.[indice]?.includes(parte)));
    const inteiro = comTodas([procurado]);
    return inteiro.length ? inteiro : comTodas(procurado.split(/\s+/));
  };
}
