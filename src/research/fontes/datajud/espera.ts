import { setTimeout as esperar } from 'node:timers/promises';

/** Told how long a search is about to wait, in milliseconds. */
export type AoAguardar = (ms: number) => void;

/** Waits out a limit of the service. Whoever watches the search can't end it. */
export async function aguardar(ms: number, aoAguardar?: AoAguardar): Promise<void> {
  try {
    aoAguardar?.(ms);
  } catch {}
  await esperar(ms);
}

const DATA_HTTP = /^[A-Z][a-z]{2,8},? .*\d{2}:\d{2}:\d{2}/;

/** How long the service asks to be left alone. Lenient date parsing would take "-5" for a year. */
export function janelaDeEspera(retryAfter: string | null): number {
  const pedido = retryAfter?.trim() ?? '';
  const ms = /^\d{1,6}$/.test(pedido)
    ? Number(pedido) * 1000
    : DATA_HTTP.test(pedido)
      ? Date.parse(pedido) - Date.now()
      : Number.NaN;
  // A moment that has passed comes of a clock that is ahead.
  return ms >= 0 ? Math.min(Math.max(ms, 1000), 120_000) : 30_000;
}
