/** Sums are made in whole cents: hundreds of reais with decimals add up to amounts that nobody ever paid. */

export const centavos = (reais: unknown): number => Math.round((Number(reais) || 0) * 100);

export const emReais = (total: number): number => Math.round(total) / 100;

/** A share of a total, with one decimal. A loss too small for it is 0, never -0. */
export const percentual = (parte: number, total: number): number => Math.round((parte / total) * 1000) / 10 || 0;
