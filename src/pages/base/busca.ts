import { norm } from './formatos.js';

/** Numbers are found however their points, strokes and blanks are written, or not at all. */
const comparavel = (texto: string): string => norm(texto).replace(/(?<=\d)[.\-/() ]+(?=\d)/g, '');

/**
 * Finds records by what they say; where none says it in one piece, by all its words. The texts to compare are made once,
 * at the first search: people type fast.
 */
export function criarBusca<T>(registros: readonly T[], textosDe: (registro: T) => readonly unknown[]) {
  let textos: readonly string[] | undefined;
  return (texto: string): readonly T[] => {
    const procurado = comparavel(texto);
    if (!procurado) return registros;
    textos ??= registros.map((registro) => comparavel(textosDe(registro).join('\n')));
    const comTodas = (partes: readonly string[]) =>
      registros.filter((_registro, indice) => partes.every((parte) => textos?.[indice]?.includes(parte)));
    const inteiro = comTodas([procurado]);
    return inteiro.length ? inteiro : comTodas(procurado.split(/\s+/));
  };
}
