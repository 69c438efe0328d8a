/*
 * Turns a short name into the address of a public page, so that a caller chooses among the entries
 * of a fixed table and never supplies an address itself.
 */
import { ENDERECOS } from './enderecos.js';

/** The public pages that a screen may open in the user's browser, by the name that it sends. */
const PORTAIS = new Map([
  ['dje', ENDERECOS.portalDjen],
  ['jusbrasil', 'https://www.jusbrasil.com.br/consulta-processual/'],
  ['legislacao', 'https://www4.planalto.gov.br/legislacao/'],
  ['camara', `${ENDERECOS.camara}/`],
  ['senado', 'https://www25.senado.leg.br/web/atividade/legislacao'],
  ['pncp', 'https://pncp.gov.br/app'],
  ['cgu', 'https://portaldatransparencia.gov.br/sancoes'],
  ['tcu', 'https://portal.tcu.gov.br/'],
  ['cvm', 'https://dados.cvm.gov.br/'],
  ['bcb', 'https://www3.bcb.gov.br/sgspub/'],
  ['ibge', 'https://servicodados.ibge.gov.br/api/docs/'],
  ['jurisprudencia', 'https://scon.stj.jus.br/SCON/'],
  ['stf', 'https://jurisprudencia.stf.jus.br/'],
]);

export function portal(id: unknown): string {
  // The cast checks nothing, and needn't: a Map finds no entry for a value of another type or for
  // an inherited name like "constructor", and both end in the error below.
  const endereco = PORTAIS.get(id as string);
  if (!endereco) throw new Error('Este endereço não é de um site oficial.');
  return endereco;
}
