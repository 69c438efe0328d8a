import { centavos, emReais } from '../../../shared/dinheiro.js';
import { money, parseReais } from '../../base/formatos.js';

/** Amounts travel as whole centavos, and people read and type reais. */

export const emMoeda = (valor: number): string => money(emReais(valor));

export const lerMoeda = (texto: string): number => centavos(parseReais(texto));

/** An amount without which there is nothing to enter. */
export function lerValor(texto: string): number {
  const valor = lerMoeda(texto);
  if (!Number.isSafeInteger(valor) || valor <= 0) throw new Error('Informe um valor maior que zero.');
  return valor;
}

/** Basis points of a share that was typed in percent. */
export function lerPercentual(texto: string): number {
  const percentual = Number(texto.replace(',', '.').replace('%', ''));
  if (!(percentual >= 0 && percentual <= 100)) throw new Error('Informe o percentual (0 a 100).');
  return Math.round(percentual * 100);
}

export const emPercentual = (pontos: number): string =>
  (pontos / 100).toLocaleString('pt-BR', { maximumFractionDigits: 2 });
