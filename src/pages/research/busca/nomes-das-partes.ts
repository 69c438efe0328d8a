import type { ProcessoConsolidado } from '../../../shared/research/pesquisa.js';
import { nomeComparavel } from '../../../shared/texto.js';

/** The names of a lawsuit's parties as a record takes them: courts add the side, and write one name in several ways. */
export function nomesDasPartes(processos: readonly Pick<ProcessoConsolidado, 'partes'>[]): string[] {
  const nomes = processos.flatMap(({ partes }) => partes).map((parte) => parte.replace(/(?: \([^()]*\))+$/, ''));
  return [...new Map(nomes.map((nome) => [nomeComparavel(nome), nome])).values()];
}
