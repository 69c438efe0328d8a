import { comoTexto, nomeComparavel, semAcentos } from '../texto.js';

/** One spelling for the legal area that offices and other systems write in three ways. */
export function nomeDaArea(valor: unknown): string {
  const area = comoTexto(valor).trim();
  return ['civel', 'civil'].includes(semAcentos(area)) ? 'Civil' : area;
}

/** An area or a department as it is compared: "Cível" and "Direito Civil" are one, as "Direito do Trabalho" and "Trabalhista". */
export const normalizarArea = (valor: unknown): string =>
  nomeComparavel(valor)
    .replace(/^direito (?:d[aeo]s? )?/, '')
    .replace(/\bcivel\b/g, 'civil')
    .replace(/\btrabalho\b/g, 'trabalhista');

/** Answers by what name an area is counted: spellings of one area go by the first of them. */
export function criarNomesDeAreas(): (area: unknown) => string {
  const nomes = new Map<string, string>();
  return (area) => {
    const nome = nomeDaArea(area);
    const chave = normalizarArea(nome);
    const primeiro = nomes.get(chave) ?? nome;
    nomes.set(chave, primeiro);
    return primeiro;
  };
}
