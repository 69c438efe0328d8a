import { syncBuiltinESMExports } from 'node:module';
import promessas from 'node:timers/promises';

/** For tests: time that passes as fast as the work in it allows, for programs that sleep most of the day. */

interface Despertador {
  quando: number;
  fazer(): void;
  repetirMs?: number;
}

const darAVez = setImmediate;

/** Takes the place of this process's clock and timers, which nothing gives back. */
export function simularTempo(inicio: number) {
  const despertadores = new Set<Despertador>();
  const DataVerdadeira = Date;
  let agora = inicio;
  let desvioMs = 0;

  const agendar = (fazer: () => void, ms = 0, repetirMs?: number) => {
    const despertador = { quando: agora + Math.max(1, ms), fazer, repetirMs };
    despertadores.add(despertador);
    return Object.assign(despertador, { ref: () => despertador, unref: () => despertador });
  };
  const cancelar = (despertador: Despertador | undefined) => void (despertador && despertadores.delete(despertador));

  class DataSimulada extends DataVerdadeira {
    constructor(...argumentos: readonly unknown[]) {
      super(...((argumentos.length ? argumentos : [agora + desvioMs]) as []));
    }
    static override now = (): number => agora + desvioMs;
  }
  Object.assign(globalThis, {
    Date: DataSimulada,
    setTimeout: agendar,
    setInterval: (fazer: () => void, ms: number) => agendar(fazer, ms, ms),
    clearTimeout: cancelar,
    clearInterval: cancelar,
  });
  performance.now = () => agora - inicio;
  Object.assign(promessas, { setTimeout: (ms?: number) => new Promise<void>((cumprir) => agendar(cumprir, ms)) });
  syncBuiltinESMExports();

  return {
    /** What time it really is. */
    agora: (): number => agora,
    /** The computer's own clock goes wrong by so much. */
    errarRelogio(ms: number): void {
      desvioMs = ms;
    },
    /** Lets everything happen that falls due until then, each thing after what the one before it has set off. */
    async passarAte(fim: number): Promise<void> {
      for (;;) {
        await new Promise((pronto) => darAVez(pronto));
        let proximo: Despertador | undefined;
        for (const um of despertadores) if (um.quando <= fim && um.quando < (proximo?.quando ?? Infinity)) proximo = um;
        if (!proximo) break;
        agora = Math.max(agora, proximo.quando);
        if (proximo.repetirMs) proximo.quando = agora + proximo.repetirMs;
        else despertadores.delete(proximo);
        proximo.fazer();
      }
      agora = fim;
    },
    /** As when the application ends: nothing that was planned happens any more. */
    esquecer: (): void => despertadores.clear(),
  };
}
