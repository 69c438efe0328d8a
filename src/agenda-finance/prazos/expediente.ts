import { porLista } from '../../disk/json.js';
import type { CalendarioJudicial, Suspensao } from '../../shared/agenda-finance/prazos.js';
import { fimDeSemana, isRecessoCpc, noDia, plus } from '../../shared/dias.js';
import { eFeriadoNacional } from '../../shared/feriados.js';

/** A suspension stops the count of deadlines only; on a holiday nothing is published either. */
type Sentido = 'contagem' | 'publicacao';

const MAXIMO_DE_DIAS = 2000;

// Days as numbers, for a count compares thousands of them.
const numero = (data: string): number => noDia(data).getTime();
const emNumeros = porLista((datas: readonly string[]) => new Set(datas.map(numero)));
const periodosEmNumeros = porLista((suspensoes: readonly Suspensao[]) =>
  suspensoes.map(({ inicio, fim }) => [numero(inicio), numero(fim)] as const),
);

/** A restored calendar may lack its lists. */
const NENHUM: readonly never[] = [];

/**
 * What the calendars of one court unit, one a year, say about single days, beside what holds for all courts. It remembers
 * which years were asked for and why days were passed over.
 */
export function criarExpediente(porAno: ReadonlyMap<number, CalendarioJudicial>, comRecesso: boolean) {
  const anos = new Set<number>();
  const motivos = new Set<string>();

  function impedimento(dia: Date, sentido: Sentido): string | undefined {
    const contando = sentido === 'contagem';
    const ano = dia.getUTCFullYear();
    anos.add(ano);
    if (fimDeSemana(dia)) return 'Fim de semana';
    if (contando && comRecesso && isRecessoCpc(dia)) return 'Suspensão de 20/12 a 20/01 (CPC, art. 220)';
    if (eFeriadoNacional(dia)) return 'Feriado nacional';
    const { feriados = NENHUM, suspensoes = NENHUM }: Partial<CalendarioJudicial> = porAno.get(ano) ?? {};
    const esteDia = dia.getTime();
    if (emNumeros(feriados).has(esteDia)) return 'Feriado judicial informado para a unidade';
    const suspenso =
      contando && periodosEmNumeros(suspensoes).some(([inicio, fim]) => inicio <= esteDia && esteDia <= fim);
    return suspenso ? 'Suspensão informada do tribunal/unidade' : undefined;
  }

  /** Whether a day has to be passed over, and then notes why. */
  function pular(dia: Date, sentido: Sentido): boolean {
    const motivo = impedimento(dia, sentido);
    if (motivo) motivos.add(motivo);
    return motivo !== undefined;
  }

  /** The next day on which the court sits. */
  function proximo(dia: Date): Date {
    for (let distancia = 1; distancia <= MAXIMO_DE_DIAS; distancia++) {
      const seguinte = plus(dia, distancia);
      if (!pular(seguinte, 'publicacao')) return seguinte;
    }
    throw new Error('Não há dia útil depois desta data');
  }

  return { anos, motivos, impedimento, pular, proximo };
}
