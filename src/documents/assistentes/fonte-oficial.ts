import { hostOficial } from '../../shared/dominios-oficiais.js';
import { comoTexto } from '../../shared/texto.js';

/** The address of an official source in its normal form, or null: no other is stored, shown or opened. */
export function validarFonte(endereco: unknown): string | null {
  const texto = comoTexto(endereco);
  if (!URL.canParse(texto)) return null;
  const url = new URL(texto);
  if (url.protocol !== 'https:' || url.username || url.password || url.port || !hostOficial(url.hostname)) return null;
  return url.href.slice(0, 1700);
}

/** The official ones among some addresses, each once. */
export const escolherOficiais = (enderecos: readonly unknown[], quantas: number): string[] =>
  [...new Set(enderecos.map(validarFonte).filter((fonte) => fonte !== null))].slice(0, quantas);

/** The official links in a text, without the stop or comma that follows them there. */
export const extrairFontes = (texto: string): string[] =>
  escolherOficiais(texto.match(/https:\/\/[^\s<>"'`\])}]*[^\s<>"'`\])}.,;]/g) ?? [], 12);
