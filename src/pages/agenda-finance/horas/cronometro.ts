import { duracao } from '../../../shared/escrita.js';

/** The stopwatch of one lawsuit; of all of them only one counts at a time. */
export interface CronometroProcesso {
  id: string;
  /** Whole seconds counted before the current run. */
  acumulado: number;
  ativo: boolean;
  /** When the current run began, in milliseconds. */
  inicio: number | null;
  categoria: string;
  valorHora: number;
  faturavel: boolean;
  descricao: string;
}
export type Cronometros = Readonly<Record<string, CronometroProcesso>>;

/** Nobody works for longer than a day at a stretch. */
const LIMITE = 24 * 60 * 60;

const inteiros = (valor: unknown): number => Math.max(0, Math.floor(Number(valor) || 0));
const entre = (inicio: number, fim: number): number => inteiros((fim - inicio) / 1000);

function segundos(cronometro: Partial<CronometroProcesso> | undefined, agora = Date.now()): number {
  if (!cronometro) return 0;
  const { acumulado, ativo, inicio } = cronometro;
  return Math.min(LIMITE, inteiros(acumulado) + (ativo && inicio ? entre(inicio, agora) : 0));
}

const pausar = (cronometro: CronometroProcesso, agora = Date.now()): CronometroProcesso => ({
  ...cronometro,
  acumulado: segundos(cronometro, agora),
  ativo: false,
  inicio: null,
});

const iniciar = (cronometro: CronometroProcesso, agora = Date.now()): CronometroProcesso =>
  cronometro.ativo ? { ...cronometro } : { ...cronometro, ativo: true, inicio: agora };

const pausarOutros = (cronometros: Cronometros, id: string, agora = Date.now()): Cronometros =>
  Object.fromEntries(
    Object.entries(cronometros).map(([chave, cronometro]) => [
      chave,
      cronometro.ativo && chave !== id ? pausar(cronometro, agora) : cronometro,
    ]),
  );

/** The one stopwatch of former versions, as it was when its page last gave a sign of life. */
function migrarLegado(legado: unknown, agora = Date.now()): CronometroProcesso | undefined {
  const { processoId, running, since, lastBeat, elapsed, categoria, valorHora, faturavel, description } = (legado ??
    {}) as Record<string, unknown>;
  if (!processoId) return undefined;
  const ultimoSinal = Number(lastBeat) || agora;
  const inicio = Number(since) || ultimoSinal;
  const corrida = running === true ? entre(inicio, Math.min(ultimoSinal, agora)) : 0;
  return {
    id: String(processoId),
    acumulado: Math.min(LIMITE, inteiros(elapsed) + corrida),
    ativo: false,
    inicio: null,
    categoria: String(categoria || 'Atividade jurídica'),
    valorHora: Number(valorHora) || 0,
    faturavel: faturavel !== false,
    descricao: String(description ?? ''),
  };
}

export const vestorinTimerCore = Object.freeze({
  KEY: 'vestorin-v52-cronometros-processos',
  LEGACY: 'vestorin-v51-cronometro',
  LIMITE,
  segundos,
  pausar,
  iniciar,
  pausarOutros,
  migrarLegado,
  formato: duracao,
});
