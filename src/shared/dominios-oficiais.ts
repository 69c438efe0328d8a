/** Courts and the federal government publish only under these. */
export const DOMINIOS_OFICIAIS = ['jus.br', 'gov.br'];

export const hostOficial = (host: string): boolean =>
  DOMINIOS_OFICIAIS.some((dominio) => `.${host}`.endsWith(`.${dominio}`));
