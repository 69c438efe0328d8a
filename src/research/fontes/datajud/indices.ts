import { falhaPor } from '../../../shared/research/motivos.js';
import { comoTexto, somenteDigitos } from '../../../shared/texto.js';
import { UFS } from '../../tribunais/tribunais.js';

/** The search has one index for each court, named by an alias. */

const porEstado = UFS.map((uf) => (uf === 'DF' ? 'dft' : uf.toLowerCase()));
const regioes = (prefixo: string, quantas: number) =>
  Array.from({ length: quantas }, (_, indice) => `${prefixo}${indice + 1}`);

const ESTADUAIS = porEstado.map((estado) => `tj${estado}`);
const ELEITORAIS = porEstado.map((estado) => `tre-${estado}`);
const FEDERAIS = regioes('trf', 6);
const TRABALHO = regioes('trt', 24);
const MILITARES: Readonly<Record<number, string>> = { 13: 'tjmmg', 21: 'tjmrs', 26: 'tjmsp' };

export const ALIASES: readonly string[] = [
  ...ESTADUAIS,
  ...ELEITORAIS,
  ...FEDERAIS,
  ...TRABALHO,
  ...Object.values(MILITARES),
  'stj',
  'tst',
  'tse',
  'stm',
];

/** The twenty digits of a lawsuit's number. */
export function cnj(valor: unknown): string {
  const digitos = somenteDigitos(valor);
  if (digitos.length !== 20) {
    throw new Error('O DataJud só pesquisa pelo número CNJ, com 20 dígitos.');
  }
  return digitos;
}

/** By the segment of the judiciary, then by the court inside it. The Supreme Court isn't in the search. */
const POR_SEGMENTO: Readonly<Record<string, (tribunal: number) => string | undefined>> = {
  3: () => 'stj',
  4: (tribunal) => FEDERAIS[tribunal - 1],
  5: (tribunal) => (tribunal ? TRABALHO[tribunal - 1] : 'tst'),
  6: (tribunal) => (tribunal ? ELEITORAIS[tribunal - 1] : 'tse'),
  7: () => 'stm',
  8: (tribunal) => ESTADUAIS[tribunal - 1],
  9: (tribunal) => MILITARES[tribunal],
};

/** The index of the court that a number names. */
export function aliasSugerido(numero: string): string | null {
  const digitos = cnj(numero);
  return POR_SEGMENTO[digitos[13]!]?.(Number(digitos.slice(14, 16))) ?? null;
}

/** The index to search: the one chosen, or else that of the number's court. */
export function resolverAlias(numero: string, escolhido?: string): string {
  const alias = comoTexto(escolhido).trim().toLowerCase() || aliasSugerido(numero);
  if (!alias) throw falhaPor('nao_aceita', 'O número não diz de que tribunal é o processo. Confira-o.');
  if (!ALIASES.includes(alias)) throw falhaPor('nao_aceita', 'Este tribunal não está no DataJud.');
  return alias;
}

const SUPERIORES: Readonly<Record<string, string>> = { 4: 'stj', 5: 'tst', 6: 'tse', 8: 'stj', 9: 'stj' };

/** Where appeals of the number's branch end up. */
export const aliasSuperior = (numero: string): string | undefined => SUPERIORES[numero[13]!];
