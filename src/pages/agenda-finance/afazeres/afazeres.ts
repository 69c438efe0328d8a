import type { StatusDaProvidencia } from '../../../shared/server/andamento-do-processo.js';
import type { ItemModular } from '../../../shared/server/itens-modulares.js';
import { mover } from '../../../shared/store/agenda.js';
import { ordemDeTexto } from '../../../shared/texto.js';

/** Everything that somebody of the office has to do on a day, wherever it was written down. */

export interface Afazer {
  id: string;
  especie: 'Prazo' | 'Tarefa' | 'Providência' | 'Compromisso';
  /** Which kind of appointment it is, in the words of its user. */
  tipo?: string;
  titulo: string;
  /** Whose lawsuit it belongs to, where a list has those of several. */
  processo?: string;
  /** What it is about, and where. */
  sobre: readonly string[];
  /** YYYY-MM-DD, with THH:MM behind it where an hour is known; empty for what has no date. */
  quando: string;
  /** When it ends, of an appointment; else the same. */
  ate: string;
  responsavel: string;
  etapa: StatusDaProvidencia;
  /** A copy from a desktop, which nobody changes. */
  copia?: ItemModular;
  /** Shows all of it; answers when its user has come back. */
  abrir(): Promise<unknown>;
  /** Left out where its user may not. */
  mudar?(etapa: StatusDaProvidencia): Promise<unknown>;
  /** Whether `mudar` asks nothing: what has ended by one press can be taken back by another. */
  semPergunta?: boolean;
}

/** What an item is about, of whatever is known. */
export const comTexto = (...partes: readonly (string | undefined)[]): string[] =>
  partes.filter((parte): parte is string => Boolean(parte));

export type Grupo = 'atrasados' | 'hoje' | 'proximos' | 'depois' | 'semData' | 'copiados' | 'feitos';

/** Appointments that have passed aren't late: they are over, whether or not somebody has said so. */
export function grupoDe({ especie, quando, ate, etapa, copia }: Afazer, hoje: string): Grupo {
  const compromisso = especie === 'Compromisso';
  if (etapa === 'feito' || (compromisso && quando && ate.slice(0, 10) < hoje)) return 'feitos';
  // One that is still going on belongs to today.
  const dia = compromisso && quando && quando < hoje ? hoje : quando.slice(0, 10);
  if (copia) return 'copiados';
  if (!dia) return 'semData';
  if (dia < hoje) return 'atrasados';
  if (dia === hoje) return 'hoje';
  return dia <= mover(hoje, 7) ? 'proximos' : 'depois';
}

/** By date, the latest of what is done first. */
export function agrupar(afazeres: readonly Afazer[], hoje: string): Record<Grupo, Afazer[]> {
  const grupos: Record<Grupo, Afazer[]> = {
    atrasados: [],
    hoje: [],
    proximos: [],
    depois: [],
    semData: [],
    copiados: [],
    feitos: [],
  };
  for (const afazer of afazeres.toSorted((a, b) => ordemDeTexto(a.quando, b.quando))) {
    grupos[grupoDe(afazer, hoje)].push(afazer);
  }
  grupos.feitos.reverse();
  return grupos;
}
