import type { ItemPesquisa } from '../../shared/research/pesquisa.js';
import type { Captura } from './captura.js';

/** Appeals have pages of their own. Those of the federal regions stand where the court's bare name is the host. */
const ENDERECO_DE_CIMA = /2g\b|\/cposg|eproc2|^https:\/\/(?:pje|eproc)\.trf\d\.|\/detalhe-processo\/[\d.-]+\/2\b/;
/** e-SAJ names its rapporteur and chamber in fields that no first-degree page has. */
const CAMPOS_DE_CIMA = ['relatorProcesso', 'orgaoJulgadorProcesso'];

/** The instance whose acts a screen lists, where it isn't the first: both use one number, and have acts of their own. */
export function grauDaTela({ url, elementos }: Captura): Pick<ItemPesquisa, 'grau'> {
  const deCima =
    ENDERECO_DE_CIMA.test(url) || elementos.some(({ atributos }) => CAMPOS_DE_CIMA.includes(atributos.id ?? ''));
  return deCima ? { grau: 'G2' } : {};
}
