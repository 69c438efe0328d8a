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

/** "Administrativo" alone is what reports call the office's own money. */
const PROPRIOS = new Map([
  ['trabalho', 'Trabalhista'],
  ['administrativo', 'Direito Administrativo'],
]);

/** An area's one name, whoever else is in the same list: last month's report and this one call it the same. */
function nomeCurto(area: unknown): string {
  const nome = nomeDaArea(nomeDaArea(area).replace(/^direito (?:d[aeo]s? )?(?!p[úu]blico|privado|(?:à|ao|e)\s)/i, ''));
  return PROPRIOS.get(semAcentos(nome)) ?? nome.charAt(0).toLocaleUpperCase('pt-BR') + nome.slice(1);
}

/** Answers by what name an area is counted: spellings that differ in accents and capitals go by the first of them. */
export function criarNomesDeAreas(): (area: unknown) => string {
  const nomes = new Map<string, string>();
  return (area) => {
    const nome = nomeCurto(area);
    const chave = normalizarArea(nome);
    const primeiro = nomes.get(chave) ?? nome;
    nomes.set(chave, primeiro);
    return primeiro;
  };
}
