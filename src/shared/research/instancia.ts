import { nomeComparavel } from '../texto.js';
import type { ItemPesquisa } from './pesquisa.js';

/** The instances above the first, as the court statistics call them. */
export const INSTANCIA_SUPERIOR = /^(?:G2|TR|TRU|TNU|SUP)$/i;

const INSTANCIAS: Readonly<Record<string, string>> = {
  G1: '1º grau',
  G2: '2º grau (tribunal)',
  JE: 'Juizado Especial',
  TR: 'Turma Recursal',
  TRU: 'Turma Regional de Uniformização',
  TNU: 'Turma Nacional de Uniformização',
  SUP: 'Tribunal superior',
};

/** What lawyers call an instance of the court statistics. */
export const nomeDaInstancia = (grau: string): string => INSTANCIAS[grau.toUpperCase()] ?? grau;

/** Who judges, in words without accents, and whether that is an appeal's court; the first row that matches decides. */
const QUEM_JULGA: readonly (readonly [RegExp, boolean])[] = [
  [/\bturma\b|recursa(?:l|is)\b/, true],
  // Towns and court houses have names like "João Câmara" and "Ministro Henoch Reis".
  [/\b(?:vara|juizados?)\b/, false],
  [/\b(?:camara|desembargador[a-z]*|des|ministr[ao]|orgao especial|pleno|(?:vice-?)?presidencia)\b/, true],
  [/\b(?:foro|comarca)\b/, false],
  [/\bgab(?:inete)?\b|\bsecao (?!judiciaria)/, true],
];
const CLASSE_DE_RECURSO = /^(?:apelacao|agravo|recurso|remessa necessaria)\b/;

type Capa = Pick<ItemPesquisa, 'grau' | 'tribunal' | 'classe' | 'orgao'>;

/** Whether it speaks of an instance above the first; undefined where it doesn't tell. */
function deCima({ grau, classe, orgao }: Capa): boolean | undefined {
  if (grau) return INSTANCIA_SUPERIOR.test(grau);
  const onde = nomeComparavel(orgao);
  const conhecido = QUEM_JULGA.find(([nome]) => nome.test(onde));
  return conhecido ? conhecido[1] : CLASSE_DE_RECURSO.test(nomeComparavel(classe)) || undefined;
}

/** Courts of the whole country: what begins there has no region in its number. */
const TRIBUNAL_SUPERIOR = /^(?:ST[FJM]|TS[ET])$/;
const semRegiao = (numero: string): boolean => numero.slice(14, 16) === '00';

/** Whether they may be those of the instance in which the lawsuit began, which its last digits tell. */
export function daOrigem(numero: string, capa: Capa): boolean {
  if (TRIBUNAL_SUPERIOR.test(capa.tribunal ?? '') && !semRegiao(numero)) return false;
  const acima = deCima(capa);
  return acima === undefined || acima === numero.endsWith('0000');
}

/** Court, chamber and class of a lawsuit, out of all that tell them: the first of its own instance, else the first. */
export function capaDaOrigem(
  numero: string,
  capas: readonly Capa[],
): { tribunal: string; orgao: string; classe: string } {
  const naOrdem = [
    ...capas.filter((capa) => daOrigem(numero, capa)),
    ...capas.filter((capa) => !daOrigem(numero, capa)),
  ];
  const primeira = (campo: 'tribunal' | 'orgao' | 'classe') => naOrdem.map((capa) => capa[campo]).find(Boolean) ?? '';
  return { tribunal: primeira('tribunal'), orgao: primeira('orgao'), classe: primeira('classe') };
}
