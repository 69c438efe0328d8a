interface Parcela {
  centavos: number;
  vencimento: string;
}

/** Splits an amount into equal monthly instalments; the last one takes the cents that are left over. */
export function dividirEmParcelas(total: number, quantidade: number, primeiro: string): Parcela[] {
  const centavos = Math.floor(total / quantidade);
  return Array.from({ length: quantidade }, (_, indice) => ({
    centavos: indice === quantidade - 1 ? total - centavos * indice : centavos,
    vencimento: mesesDepois(primeiro, indice),
  }));
}

/** The same day some months later, or that month's last day when it is shorter. */
export function mesesDepois(data: string, meses: number): string {
  const dia = Number(data.slice(8));
  const vencimento = new Date(`${data.slice(0, 7)}-01T12:00:00Z`);
  vencimento.setUTCMonth(vencimento.getUTCMonth() + meses + 1, 0);
  vencimento.setUTCDate(Math.min(dia, vencimento.getUTCDate()));
  return vencimento.toISOString().slice(0, 10);
}
