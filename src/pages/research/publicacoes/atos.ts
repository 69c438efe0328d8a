import type { EventoMonitoramento } from '../../../shared/consultation/central-de-monitoramento.js';
import { type AlertaDjen, doDiario } from '../../../shared/consultation/monitoramento.js';
import { diaDoCarimbo } from '../../../shared/datas.js';
import { agrupar } from '../../../shared/listas.js';
import type { DetalheDoBanco, ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import type { Movimentacao } from '../../../shared/research/pesquisa.js';
import { ordemDeTexto, somenteDigitos } from '../../../shared/texto.js';
import { fmtDate, plural } from '../../base/formatos.js';

/** What happened in a lawsuit, whoever told it: its court, the gazette, or somebody of the office. */
export interface Ato {
  /** The day, or the moment where the court tells it. */
  data: string;
  nome: string;
  de: 'tribunal' | 'DJEN' | 'escritório';
  /** Nobody has dealt with it. */
  nova?: boolean;
}

type NoBanco = Partial<Pick<DetalheDoBanco, 'movimentos'>> &
  Pick<ProcessoDoBanco, 'ultimoMovimento' | 'ultimaPublicacao'> &
  Partial<Pick<ProcessoDoBanco, 'movimentoNovo'>>;

interface Contado {
  alertas?: readonly AlertaDjen[];
  eventos?: readonly EventoMonitoramento[];
}

/** The gazette's, newest first. Of those that were there before somebody followed the lawsuit only the last day is known. */
export function publicadosDe(noBanco: NoBanco | undefined, alertas: readonly AlertaDjen[]): Ato[] {
  const contados = alertas.filter(doDiario).map(
    ({ tipo, data, criadoEm, lido }): Ato => ({
      data: data || diaDoCarimbo(criadoEm),
      nome: `${tipo || 'Publicação'} no DJEN`,
      de: 'DJEN',
      nova: !lido,
    }),
  );
  const ultima = noBanco?.ultimaPublicacao ?? '';
  const outra = ultima && !contados.some(({ data }) => data === ultima);
  return maisNovos([
    ...contados,
    ...(outra ? [{ data: ultima, nome: 'Publicação no DJEN', de: 'DJEN' } as const] : []),
  ]);
}

const maisNovos = (atos: readonly Ato[]): Ato[] =>
  atos.toSorted((a, b) => ordemDeTexto(b.data.slice(0, 10), a.data.slice(0, 10)));

/** All that is known of a lawsuit, newest day first; within a day the court's word goes first. */
export function atosDe(noBanco: NoBanco | undefined, { alertas = [], eventos = [] }: Contado): Ato[] {
  const ultimo = noBanco?.ultimoMovimento;
  const movimentos: readonly (Movimentacao & { nova?: boolean })[] = noBanco?.movimentos ?? (ultimo ? [ultimo] : []);
  return maisNovos([
    ...movimentos.map(
      ({ data, nome, codigo, nova }): Ato => ({ data, nome: nome || `Código ${codigo}`, de: 'tribunal', nova }),
    ),
    ...publicadosDe(noBanco, alertas),
    ...eventos.map(
      ({ titulo, data, criadoEm }): Ato => ({ data: data || diaDoCarimbo(criadoEm), nome: titulo, de: 'escritório' }),
    ),
  ]);
}

/** What a line that says "1 nova" has to name: the latest that nobody has dealt with, else what happened last. */
export function atoEmDestaque(noBanco: NoBanco | undefined, alertas: readonly AlertaDjen[] = []): Ato | undefined {
  const novos = { ultimoMovimento: noBanco?.movimentoNovo ?? null, ultimaPublicacao: '' };
  const [novo] = atosDe(novos, { alertas: alertas.filter(({ lido }) => !lido) });
  return novo ?? atosDe(noBanco, { alertas })[0];
}

/** How many publications the gazette has of a lawsuit; empty without any. */
export const noDiario = ({ publicacoes, ultimaPublicacao }: ProcessoDoBanco): string =>
  publicacoes
    ? `${plural(publicacoes, 'publicação', 'publicações')} no DJEN, a última em ${fmtDate(ultimaPublicacao)}.`
    : '';

/** What the alert box has of these lawsuits, by their numbers. */
export async function lerAlertasDe(numeros: readonly string[]): Promise<ReadonlyMap<string, readonly AlertaDjen[]>> {
  const inteiros = numeros.map(somenteDigitos).filter(({ length }) => length === 20);
  const alertas = inteiros.length ? await vestorin.alertasListar({ numeros: inteiros }) : [];
  return agrupar(alertas, ({ processo }) => somenteDigitos(processo));
}
