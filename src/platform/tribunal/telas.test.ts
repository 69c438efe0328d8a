/*
 * Checks that the late end of a hung browser leaves its successor running. A fake browser answers
 * protocol commands from memory, and fake timers let minutes pass at once. The test opens a window
 * in each browser in turn, then reports the first one's end while the second is in use.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { NavegadorLigado } from '../navegador.js';
import { criarTelas } from './telas.js';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A browser that opens whatever it is asked for, or hangs. */
function criarNavegador({ travado }: { travado: boolean }) {
  const ouvintes: Record<string, (dados: object) => void> = {};
  const aoEncerrar: (() => void)[] = [];
  const encerrar = vi.fn(async () => undefined);
  async function enviar(comando: string): Promise<object> {
    if (comando === 'Target.createTarget') {
      if (travado) return new Promise(() => undefined);
      // The context must be the 'c' answered below, or the page would match no window and the
      // opening would wait for ever.
      ouvintes['Target.attachedToTarget']?.({ sessionId: 's', targetInfo: { targetId: 't', browserContextId: 'c' } });
    }
    // One answer serves every command, each caller picking its own field; without `result.value`,
    // reading the screen's size would throw.
    return { browserContextId: 'c', bounds: {}, result: { value: [1920, 1080] } };
  }
  const sessao = { enviar, ouvir: () => undefined };
  const conexao = {
    enviar,
    ouvir: (evento: string, ouvinte: (dados: object) => void) => Object.assign(ouvintes, { [evento]: ouvinte }),
    sessao: () => sessao,
    aoEncerrar: (ouvinte: () => void) => aoEncerrar.push(ouvinte),
  };
  const navegador = { conexao, encerrar } as unknown as NavegadorLigado;
  function morrer(): void {
    for (const ouvinte of aoEncerrar) ouvinte();
  }
  return { navegador, encerrar, morrer };
}

test('a browser that hung takes none of the next one’s windows along', async () => {
  const [primeiro, segundo] = [criarNavegador({ travado: true }), criarNavegador({ travado: false })];
  const fila = [primeiro, segundo];
  const telas = criarTelas(() => fila.shift()!.navegador);
  const eventos = { aoNavegar() {}, aoCarregar() {}, aoFalhar() {}, aoAparecer() {}, aoFechar() {} };
  // Not awaited, since this opening hangs until the clock moves.
  telas.abrir(eventos).catch(() => undefined);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(primeiro.encerrar).toHaveBeenCalled();

  await telas.abrir(eventos);
  primeiro.morrer();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(segundo.encerrar).not.toHaveBeenCalled();
});
