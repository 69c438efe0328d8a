export const umaLinha = (texto: string): string => texto.replace(/\s+/g, ' ').trim();

const CPF = '\\d{3}\\.\\d{3}\\.\\d{3}-\\d{2}';
const CNPJ = '[\\dA-Z]{2}\\.[\\dA-Z]{3}\\.[\\dA-Z]{3}/[\\dA-Z]{4}-\\d{2}';
const REMOVIDO = '[documento removido]';
const DOCUMENTO = new RegExp(`(?<!\\w)(?:${CPF}|${CNPJ}|\\d{11}|\\d{14})(?!\\w)`, 'g');

/** Text from a court without the CPF and CNPJ numbers in it; lawsuit numbers stay. */
export const limpar = (texto: string): string => (/\d\d/.test(texto) ? texto.replace(DOCUMENTO, REMOVIDO) : texto);

/** What a court writes of a person's document beside the name, masked or not. */
const MENCOES = [
  / ?[-–,]? ?\(? ?\b(?:cpf|cnpj|rg|documento)\b ?(?:n[º°o.]*)? ?:? ?(?:[\d./xX*•-]{5,}|\[documento removido\])(?: ?\))?/gi,
  / ?\( ?[\d./xX*•-]{5,} ?\)/g,
  /\[documento removido\]/g,
  /[*•x]{3}\.\d{3}\.\d{3}-[\d*•x]{2}/gi,
  / ?[-–] ?pessoa (?:f[íi]sica|jur[íi]dica)/gi,
  /\( ?\)/g,
];

/** A line about a person or a lawsuit, without personal documents and without a trace of them. */
export function semDocumentos(texto: string): string {
  // Without runs of blanks none of the patterns can take long.
  const limpo = MENCOES.reduce((resto, mencao) => resto.replace(mencao, ''), umaLinha(limpar(texto)));
  return umaLinha(limpo)
    .replace(/ ?[-–,]$/, '')
    .trim();
}
