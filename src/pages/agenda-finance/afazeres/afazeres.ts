import type { StatusDaProvidencia } from '../../../shared/server/andamento-do-processo.js';
import type { ItemModular } from '../../../shared/server/itens-modulares.js';
import { FIM_DO_DIA, mover } from '../../../shared/store/agenda.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { plural } from '../../base/formatos.js';
import { distancia } from '../../base/prazo.js';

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
  /** What somebody wrote in place of a date, where it can't be read. */
  escrito?: string;
  /** When it ends, of an appointment; else the same. */
  ate: string;
  responsavel: string;
  etapa: StatusDaProvidencia;
  /** What became of it, where that is more than open or done. */
  situacao?: string;
  /** A copy from a desktop, which nobody changes. */
  copia?: ItemModular;
  /** Shows all of it; answers when its user has come back. */
  abrir(): Promise<unknown>;
  /** Left out where its user may not. */
  mudar?(etapa: StatusDaProvidencia): Promise<unknown>;
  /** Whether `mudar` asks nothing: what has ended by one press can be taken back by another. */
  semPergunta?: boolean;
}

/** As people write it. */
export const cancelado = (situacao = ''): boolean => /^cancelad[oa]s?$/i.test(situacao.trim());

/** What an item is about, of whatever is known. */
export const comTexto = (...partes: readonly (string | undefined)[]): string[] =>
  partes.filter((parte): parte is string => Boolean(parte));

export type Grupo = 'atrasados' | 'hoje' | 'proximos' | 'depois' | 'semData' | 'copiados' | 'feitos';

/**
 * Whether it is over once its time has passed, said or not. A deadline isn't, also where it was entered among the
 * appointments: it can be met until midnight, and is late after that.
 */
export const passaSozinho = ({ especie, tipo }: Pick<Afazer, 'especie' | 'tipo'>): boolean =>
  especie === 'Compromisso' && tipo !== 'Prazo';

export function grupoDe(afazer: Afazer, hoje: string): Grupo {
  const { quando, ate, etapa, copia } = afazer;
  const compromisso = passaSozinho(afazer);
  if (etapa === 'feito' || (compromisso && quando && ate.slice(0, 10) < hoje)) return 'feitos';
  // One that is still going on belongs to today.
  const dia = compromisso && quando && quando < hoje ? hoje : quando.slice(0, 10);
  if (copia) return 'copiados';
  if (!dia) return 'semData';
  if (dia < hoje) return 'atrasados';
  if (dia === hoje) return 'hoje';
  return dia <= mover(hoje, 7) ? 'proximos' : 'depois';
}

/** What has no hour can be done until the end of its day: a hearing comes before it. */
const momentoDe = ({ quando, escrito }: Afazer): string =>
  quando.length === 10 ? `${quando}T${FIM_DO_DIA}` : quando || (escrito ? '' : '0');

export const porData = (a: Afazer, b: Afazer): number => ordemDeTexto(momentoDe(a), momentoDe(b));

/** How many copies wait for somebody, and which of them can't wait. */
export function contarCopias(copiados: readonly Afazer[], hoje: string): string {
  if (!copiados.length) return '';
  const quantas = plural(copiados.length, 'copiado a conferir', 'copiados a conferir');
  const diaDe = ({ quando }: Afazer) => quando.slice(0, 10);
  const proximo = copiados
    .map(diaDe)
    .filter((dia) => dia >= hoje)
    .sort()[0];
  if (!proximo || proximo > mover(hoje, 7)) return quantas;
  const deles = copiados.filter((copia) => diaDe(copia) === proximo);
  const [um, varios] = deles.some(passaSozinho) ? ['é', 'são'] : ['vence', 'vencem'];
  return `${quantas}, ${copiados.length === 1 ? um : plural(deles.length, um, varios)} ${distancia(proximo)}`;
}

/** By date, the latest of what is done first, and of the copies those that are still to come. */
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
  for (const afazer of afazeres.toSorted(porData)) {
    grupos[grupoDe(afazer, hoje)].push(afazer);
  }
  grupos.feitos.reverse();
  const jaFoi = ({ quando }: Afazer) => quando < hoje;
  grupos.copiados = [...grupos.copiados.filter((copia) => !jaFoi(copia)), ...grupos.copiados.filter(jaFoi).reverse()];
  return grupos;
}
