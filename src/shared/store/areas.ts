import { comoTexto, nomeComparavel, semAcentos } from '../texto.js';

/** One spelling for the legal area that offices and other systems write in three ways. */
export function nomeDaArea(valor: unknown): string {
  const area = comoTexto(valor).trim();
  return ['civel', 'civil'].includes(semAcentos(area)) ? 'Civil' : area;
}

/** Answers by what name an area is counted: spellings that differ only in case, accents or blanks go by the first one. */
export function criarNomesDeAreas(): (area: unknown) => string {
  const nomes = new Map<string, string>();
  return (area) => {
    const nome = nomeDaArea(area);
    const chave = nomeComparavel(nome);
    const primeiro = nomes.get(chave) ?? nome;
    nomes.set(chave, primeiro);
    return primeiro;
  };
}
