import { diaDoCarimbo } from '../shared/datas.js';
import { atosNovos, maiorTexto, publicacoesNovas } from '../shared/research/novidades.js';
import type { FonteDoMonitor } from '../shared/server/monitor-do-servidor.js';
import { assinatura, assinaturaAntiga, dataDaFonte, type EntradaMonitor } from './acompanhamento.js';

/** Which of a source's entries an office server doesn't know yet, and which of them its office is told. */

/** An entry as a server keeps it. */
export interface EntradaGuardada {
  fonte: FonteDoMonitor;
  numero: string;
  assinatura: string;
  titulo: string;
  data: string;
  /** Whether the office was told of it. */
  contada: boolean;
}

interface LeituraDoMonitor<E> {
  fonte: FonteDoMonitor;
  numero: string;
  entradas: readonly E[];
  /** All that is kept of the lawsuit, from every source and for whatever number. */
  guardadas: readonly EntradaGuardada[];
  /** What a copy of the lawsuit has told already, for this number. */
  daCopia?: readonly EntradaGuardada[];
  /** When each source last answered for this number. */
  respostas: Partial<Record<FonteDoMonitor, string | null>>;
  /** When the office registered the lawsuit, or copied it from a desktop. */
  seguidoEm: string;
  agora: string;
}

export interface Comparada<E> {
  /** What wasn't kept yet, and whether it is news. */
  ineditas: readonly { assinatura: string; entrada: E; nova: boolean }[];
  /** Signatures of earlier versions, each with today's. */
  renovadas: readonly (readonly [antiga: string, atual: string])[];
}

/** Holds what a source answers against all that is known of the lawsuit, by the rules of a single desktop. */
export function comparar<E extends EntradaMonitor>(leitura: LeituraDoMonitor<E>): Comparada<E> {
  const { fonte, numero, entradas, guardadas } = leitura;
  const dela = guardadas.filter((guardada) => guardada.fonte === fonte && guardada.numero === numero);
  const conhecidas = new Set(dela.map((guardada) => guardada.assinatura));
  const ineditas = new Map<string, E>();
  const renovadas: [string, string][] = [];
  const lidas = entradas.map((entrada) => [assinatura(fonte, numero, entrada), entrada] as const);
  const presentes = new Set(lidas.map(([id]) => id));
  // The statistics may send a whole lawsuit again with other hours: what is gone from their answer is there under another.
  const sumidas = fonte === 'datajud' ? dela.filter((guardada) => !presentes.has(guardada.assinatura)) : [];
  for (const [atual, entrada] of lidas) {
    if (conhecidas.has(atual) || ineditas.has(atual)) continue;
    const sumida = sumidas.find((guardada) => conhecidas.has(guardada.assinatura) && mesmoAtoNoDia(entrada, guardada));
    const antiga = sumida?.assinatura ?? assinaturaAntiga(fonte, numero, entrada);
    if (antiga && conhecidas.delete(antiga)) {
      renovadas.push([antiga, atual]);
      conhecidas.add(atual);
    } else if (fonte !== 'djen' || !dela.some((guardada) => mesmaPublicacao(entrada, guardada))) {
      ineditas.set(atual, entrada);
    }
  }
  const novas = novasEntre(leitura, ineditas);
  return {
    ineditas: Array.from(ineditas, ([id, entrada]) => ({ assinatura: id, entrada, nova: novas.has(id) })),
    renovadas,
  };
}

const mesmoAtoNoDia = (entrada: EntradaMonitor, guardada: EntradaGuardada): boolean =>
  entrada.titulo === guardada.titulo &&
  dataDaFonte(entrada.data).slice(0, 10) === dataDaFonte(guardada.data).slice(0, 10);

/** The gazette's own key tells a communication, also when it comes without its date one day, or was cancelled since. */
const mesmaPublicacao = (
  { chave, chaveAntiga, codigo }: EntradaMonitor,
  { fonte, numero, titulo, data, assinatura: guardada }: EntradaGuardada,
): boolean =>
  [chave, chaveAntiga].some(
    (uma) => uma && assinatura(fonte, numero, { chave: uma, codigo, titulo, data }) === guardada,
  );

const UM_DIA = 86_400_000;

const diasAntes = (momento: string, dias: number): string =>
  new Date(Date.parse(momento) - dias * UM_DIA).toISOString();

/**
 * Since when what is told for the first time is news: since the registration, for the number may have been typed wrong
 * until now. It may as well be wrong from now on, and a court's page may be readable only from now on: then years of
 * somebody else's lawsuit, or of acts long known in other words, would be news.
 */
function inicioDe({ fonte, numero, guardadas, seguidoEm, agora }: LeituraDoMonitor<unknown>): string {
  const outroNumero = guardadas.some((guardada) => guardada.numero !== numero);
  return outroNumero || fonte !== 'djen' ? maiorTexto(seguidoEm, diasAntes(agora, 30)) : seguidoEm;
}

function novasEntre<E extends EntradaMonitor>(
  leitura: LeituraDoMonitor<E>,
  ineditas: ReadonlyMap<string, E>,
): Set<string> {
  const { fonte, numero, guardadas, daCopia = [], respostas, agora } = leitura;
  const copiadas = new Set(daCopia.map((guardada) => guardada.assinatura));
  const publicadas = daCopia.filter((guardada) => guardada.fonte === 'djen' && fonte === 'djen');
  const candidatas = [...ineditas]
    .filter(([id, entrada]) => !copiadas.has(id) && !publicadas.some((uma) => mesmaPublicacao(entrada, uma)))
    .map(([id, { titulo = '', data, chave }]) => ({
      ...{ id, nome: titulo, data: dataDaFonte(data), fonte, oficial: fonte === 'tribunal' },
      repetida: fonte === 'tribunal' && Boolean(chave),
    }));
  const respondeuEm = respostas[fonte] ?? '';
  if (fonte === 'djen') {
    const seguidoEm = respondeuEm ? leitura.seguidoEm : inicioDe(leitura);
    return new Set(publicacoesNovas(candidatas, { respondeuEm, seguidoEm, agora }).map(({ id }) => id));
  }
  // Under an earlier number, only what was told counts: the rest may be somebody else's, by a slip.
  const conhecidos = [...guardadas, ...daCopia]
    .filter((guardada) => guardada.fonte !== 'djen' && (guardada.numero === numero || guardada.contada))
    .map((guardada) => {
      const atual = guardada.numero === numero;
      return {
        ...{ id: guardada.assinatura, nome: guardada.titulo, data: dataDaFonte(guardada.data), repetida: false },
        fonte: atual ? guardada.fonte : `${guardada.fonte} ${guardada.numero}`,
        oficial: atual && guardada.fonte === 'tribunal',
      };
    });
  // An answer without any act told nothing about how things stood; nor does another source that answered a minute before.
  const mostrou = respondeuEm && conhecidos.some((ato) => ato.fonte === fonte);
  const desdeQuando = mostrou
    ? { respostas: { [fonte]: respondeuEm }, seguidoEm: leitura.seguidoEm }
    : { respostas: {}, seguidoEm: inicioDe(leitura) };
  const novos = atosNovos({ numero, conhecidos, lidos: candidatas, ...desdeQuando, agora });
  // Earlier versions kept one of several equal acts of a day: the others of old days aren't new. Nor is what happened before
  // the registration, and reaches the statistics weeks later. A registration in the future was a wrong clock's.
  const repetidasDesde = respondeuEm && diasAntes(respondeuEm, 7).slice(0, 10);
  const desde = fonte === 'datajud' && leitura.seguidoEm <= agora ? diaDoCarimbo(leitura.seguidoEm) : '';
  return new Set(novos.filter(({ repetida, data }) => data >= (repetida ? repetidasDesde : desde)).map(({ id }) => id));
}
