import { comoRegistro } from '../../../shared/texto.js';
import { type Cronometros, vestorinTimerCore } from './cronometro.js';

const { KEY, LEGACY, migrarLegado, pausar } = vestorinTimerCore;

/** The last moment at which a page with a running stopwatch was alive. */
const SINAL = 'vestorin-v52-cronometros-sinal';

function interpretar(texto: string | null): Record<string, unknown> | undefined {
  try {
    return comoRegistro(JSON.parse(texto ?? 'null'));
  } catch {
    return undefined;
  }
}

export function gravarCronometros(cronometros: Cronometros): void {
  localStorage.setItem(KEY, JSON.stringify(cronometros));
  localStorage.setItem(SINAL, String(Date.now()));
}

/** Once a minute: the browser takes its time to store what is written more often. */
export function darSinal(): void {
  const agora = Date.now();
  if (agora - Number(localStorage.getItem(SINAL)) >= 60_000) localStorage.setItem(SINAL, String(agora));
}

/** The stopwatches of this computer, by the id of their lawsuit. */
export function lerCronometros(): Cronometros {
  if (localStorage.getItem(KEY) === null) {
    const legado = migrarLegado(interpretar(localStorage.getItem(LEGACY)));
    gravarCronometros(legado ? { [legado.id]: legado } : {});
    localStorage.removeItem(LEGACY);
  }
  return (interpretar(localStorage.getItem(KEY)) ?? {}) as Cronometros;
}

/**
 * A page pauses its stopwatch when it is left. One that still runs belonged to an application that ended abruptly: it
 * keeps the time until the last sign of life and waits. Answers the ids of their lawsuits.
 */
export function pausarInterrompidos(): string[] {
  const cronometros = lerCronometros();
  const ultimoSinal = Number(localStorage.getItem(SINAL)) || 0;
  const interrompidos = Object.keys(cronometros).filter((id) => cronometros[id]?.ativo);
  if (!interrompidos.length) return [];
  const pausados = interrompidos.map((id) => [id, pausar(cronometros[id]!, ultimoSinal)] as const);
  gravarCronometros({ ...cronometros, ...Object.fromEntries(pausados) });
  return interrompidos;
}
