interface Lidas {
  /** How many came with the last page, and how many were asked for. */
  recebidas: number;
  porPagina: number;
  /** How many there are by now, and how many the gazette said. */
  lidas: number;
  informado: number;
}

/**
 * Whether the national gazette has more. What it calls its count may be that of the page alone, and a page may hold fewer
 * than were asked for although others follow: the end is a page that is short and leaves nothing of the count open.
 */
export const temMais = ({ recebidas, porPagina, lidas, informado }: Lidas): boolean =>
  recebidas > 0 && (recebidas >= porPagina || informado > lidas);
