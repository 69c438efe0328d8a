import { falhaPor } from '../../shared/research/motivos.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';

/** A field of an outside answer as it stands, no longer than we keep. */
export const texto = (valor: unknown, maximo: number): string =>
  (typeof valor === 'object' ? '' : comoTexto(valor)).slice(0, maximo);

/** The same as one line, its white space put in order. */
export const linha = (valor: unknown, maximo: number): string =>
  texto(valor, Number.POSITIVE_INFINITY).replace(/\s+/g, ' ').trim().slice(0, maximo);

/** Some sources write capitals and leave the accented letters small: "JOSé" is "JOSÉ". */
export const corrigirCaixa = (escrito = ''): string =>
  escrito.replace(/(?<!\S)(?=\S*[A-Z])(?=\S*[à-öø-ÿ])[^\sa-z]+(?!\S)/g, (palavra) => palavra.toUpperCase());

/** The members of an outside value, none when it isn't a record. */
export const membros = (valor: unknown): Record<string, unknown> => comoRegistro(valor) ?? {};

/** The first of several members that says something: services rename their fields. */
export const primeiro = (registro: Record<string, unknown>, ...nomes: string[]): unknown =>
  nomes.map((nome) => registro[nome]).find((valor) => valor !== undefined && valor !== null && valor !== '');

/** Parses an outside answer; what is no JSON fails with the sentence given. */
export function comoJson(corpo: string, recusa: string): unknown {
  try {
    return JSON.parse(corpo);
  } catch {
    throw falhaPor('formato', recusa);
  }
}
