/**
 * Splits whole cents into monthly installments, the last one taking what rounding down left over:
 * 1000 in 3 gives 333, 333 and 334.
 */
function dividirEmParcelas(total, quantidade, primeiro) {
  const centavos = Math.floor(total / quantidade);
  return Array.from({ length: quantidade }, (_, indice) => ({
    centavos: indice === quantidade - 1 ? total - centavos * indice : centavos,
    vencimento: mesesDepois(primeiro, indice),
  }));
}
function mesesDepois(data, meses) {
  const dia = Number(data.slice(8));
  const vencimento = /* @__PURE__ */ new Date(`${data.slice(0, 7)}-01T12:00:00Z`);
  // Day 0 of the following month is the last day of the wanted one, so 2025-01-31 plus one month
  // becomes 2025-02-28.
  vencimento.setUTCMonth(vencimento.getUTCMonth() + meses + 1, 0);
  vencimento.setUTCDate(Math.min(dia, vencimento.getUTCDate()));
  return vencimento.toISOString().slice(0, 10);
}

export { dividirEmParcelas };
