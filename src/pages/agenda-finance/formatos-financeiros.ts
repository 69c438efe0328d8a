export const pctTxt = (valor: number | null): string =>
  valor === null ? '—' : `${valor.toLocaleString('pt-BR', { maximumFractionDigits: 1 })}%`;

/** A month (YYYY-MM) as people write it. */
export const mesTxt = (mes: string): string => `${mes.slice(5, 7)}/${mes.slice(0, 4)}`;
