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

/** Few of many, those with the smallest `desde` first. */
function criarFila(vagas: number) {
  const lugares: Lugar[] = [];
  return {
    lugares,
    entrar(desde: number, seguida: Seguida): void {
      if (lugares.length === vagas && desde >= (lugares.at(-1)?.desde ?? desde)) return;
      const depois = lugares.findIndex((lugar) => lugar.desde > desde);
      lugares.splice(depois < 0 ? lugares.length : depois, 0, { desde, seguida });
      lugares.splice(vagas);
    },
  };
}

/**
 * The few lawsuits that wait longest. Half of the places are for those that the user chose to follow: the office's own
 * may be thousands. Before them comes who was registered last and never asked for: somebody may be looking for it. There
 * are few such places, for an import may bring thousands as well.
 */
export function pendentes(seguidas: Iterable<Seguida>, limite: number, agora: Agora): string[] {
  const vagas = Math.max(1, limite);
  const novas = criarFila(Math.floor(vagas / 3));
  const escolhidos = criarFila(vagas);
  const daCasa = criarFila(vagas);
  for (const seguida of seguidas) {
    const desde = esperaDe(seguida, agora);
    if (desde === undefined) continue;
    if (seguida.nova) novas.entrar(-desde, seguida);
    (seguida.monitorado ? escolhidos : daCasa).entrar(desde, seguida);
  }
  const primeiras = novas.lugares.map(({ seguida }) => seguida);
  const demais = ({ lugares }: typeof novas) => lugares.filter(({ seguida }) => !primeiras.includes(seguida));
  const deEscolhidos = demais(escolhidos);
  const metade = Math.ceil(vagas / 2) - primeiras.filter(({ monitorado }) => monitorado).length;
  const reservadas = deEscolhidos.splice(0, metade);
  const livres = vagas - primeiras.length - reservadas.length;
  const outras = [...deEscolhidos, ...demais(daCasa)].sort(porEspera).slice(0, livres);
  const porVez = [...reservadas, ...outras].sort(porEspera).map(({ seguida }) => seguida);
  return [...primeiras, ...porVez].map(({ vista }) => vista.numero);
}

export function quantosPendentes(seguidas: Iterable<Seguida>, agora: Agora): number {
  let quantos = 0;
  for (const seguida of seguidas) if (esperaDe(seguida, agora) !== undefined) quantos++;
  return quantos;
}
