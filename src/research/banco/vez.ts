import type { Seguida } from './armazem.js';

/** Whose turn it is to be asked for again. */

interface Agora {
  quando: number;
  /** From one query to the next. */
  intervalo: number;
}

/**
 * Since when a lawsuit waits for its next query; undefined until its turn comes. A turn further away than one interval
 * was set by a wrong clock: it is due.
 */
function esperaDe({ vence }: Seguida, { quando, intervalo }: Agora): number | undefined {
  if (vence > quando + intervalo) return 0;
  return vence <= quando ? vence : undefined;
}

interface Lugar {
  desde: number;
  seguida: Seguida;
}

const porEspera = (a: Lugar, b: Lugar): number => a.desde - b.desde;

/** The few that wait longest of many, in their order. */
function criarFila(vagas: number) {
  const lugares: Lugar[] = [];
  return {
    lugares,
    entrar(desde: number, seguida: Seguida): void {
      if (lugares.length === vagas && desde >= lugares.at(-1)!.desde) return;
      const depois = lugares.findIndex((lugar) => lugar.desde > desde);
      lugares.splice(depois < 0 ? lugares.length : depois, 0, { desde, seguida });
      lugares.splice(vagas);
    },
  };
}

/**
 * The few lawsuits that wait longest. Half of the places are for those that the user chose to follow: the office's own
 * may be thousands.
 */
export function pendentes(seguidas: Iterable<Seguida>, limite: number, agora: Agora): string[] {
  const vagas = Math.max(1, limite);
  const escolhidos = criarFila(vagas);
  const daCasa = criarFila(vagas);
  for (const seguida of seguidas) {
    const desde = esperaDe(seguida, agora);
    if (desde !== undefined) (seguida.monitorado ? escolhidos : daCasa).entrar(desde, seguida);
  }
  const reservadas = escolhidos.lugares.splice(0, Math.ceil(vagas / 2));
  const outras = [...escolhidos.lugares, ...daCasa.lugares].sort(porEspera).slice(0, vagas - reservadas.length);
  return [...reservadas, ...outras].sort(porEspera).map(({ seguida }) => seguida.vista.numero);
}

export function quantosPendentes(seguidas: Iterable<Seguida>, agora: Agora): number {
  let quantos = 0;
  for (const seguida of seguidas) if (esperaDe(seguida, agora) !== undefined) quantos++;
  return quantos;
}
