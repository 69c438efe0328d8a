/** How fast a host may be asked, learnt from its answers and shared by everybody in this process who asks it. */

const MINUTO = 60_000;
const MAIOR_DESCANSO = 2 * MINUTO;

/** One request's wish to start. */
export interface Vez {
  /** The least time since the start before it. */
  intervaloMs: number;
  /** How many a minute the host bears, as far as is known before it says so itself. */
  porMinuto?: number;
  /** Nobody waits for it before a screen: it lets the others pass, and leaves them a part of each minute. */
  semPressa?: boolean;
  /** Told how long the host wants to be left alone, when that is more than a moment. */
  aoAguardar?(ms: number): void;
}

/** Of each minute, what requests without haste may take. */
const PARTE_SEM_PRESSA = 0.6;

const positivo = (texto: string | null): number => Math.max(0, Number(texto) || 0);

/** How long a host asks to be left alone. Some send a negative time, or a moment in place of one. */
function descansoPedido(cabecalhos: Headers): number {
  const pedido = positivo(cabecalhos.get('retry-after')) || positivo(cabecalhos.get('x-ratelimit-reset'));
  const ms = pedido > 1e9 ? pedido * 1000 - Date.now() : pedido * 1000;
  return ms > 0 ? Math.min(ms, MAIOR_DESCANSO) : MINUTO;
}

export function criarRitmo(agora = () => performance.now()) {
  const filas: readonly (Vez & { comecar(): void })[][] = [[], []];
  let inicios: number[] = [];
  let descansoAte = 0;
  /** What was under way together with a refused request is refused too: until then that counts once. */
  let recusaAte = 0;
  let suportado = Number.POSITIVE_INFINITY;
  /** After a refusal, and growing by one a minute from then on. */
  let freio = Number.POSITIVE_INFINITY;
  let recusadoEm = 0;
  let relogio: NodeJS.Timeout | undefined;

  /** The late answer to an earlier request shortens no rest. */
  const descansar = (cabecalhos: Headers): void => {
    descansoAte = Math.max(descansoAte, agora() + descansoPedido(cabecalhos));
  };

  const porMinuto = (): number => Math.min(suportado, freio + Math.floor((agora() - recusadoEm) / MINUTO));

  function faltaPara({ intervaloMs, semPressa }: Vez): number {
    const cabem = Math.max(1, Math.floor(porMinuto() * (semPressa ? PARTE_SEM_PRESSA : 1)));
    const ultimo = inicios.at(-1) ?? Number.NEGATIVE_INFINITY;
    const daJanela = inicios.at(-cabem) ?? Number.NEGATIVE_INFINITY;
    return Math.max(descansoAte, ultimo + intervaloMs, daJanela + MINUTO) - agora();
  }

  function despachar(): void {
    clearTimeout(relogio);
    const fila = filas.find(({ length }) => length);
    if (!fila) return;
    const falta = faltaPara(fila[0]!);
    if (falta > 0) {
      relogio = setTimeout(despachar, falta);
      return;
    }
    inicios = [...inicios.filter((inicio) => agora() - inicio < MINUTO), agora()];
    fila.shift()!.comecar();
    despachar();
  }

  return {
    /** Waits for its turn: in the order in which they asked, but those in haste first. */
    aguardar(vez: Vez): Promise<void> {
      if (suportado === Number.POSITIVE_INFINITY) suportado = vez.porMinuto ?? suportado;
      const falta = faltaPara(vez);
      if (falta > vez.intervaloMs) vez.aoAguardar?.(falta);
      return new Promise((comecar) => {
        filas[vez.semPressa ? 1 : 0]!.push({ ...vez, comecar });
        despachar();
      });
    },
    /** Takes note of what an answer says about the host's limits. */
    aprender(cabecalhos: Headers): void {
      // Nine tenths of what the gazette says that it bears were refused every time, a half never.
      suportado = Math.ceil(positivo(cabecalhos.get('x-ratelimit-limit')) / 2) || suportado;
      if (cabecalhos.get('x-ratelimit-remaining') === '0') descansar(cabecalhos);
    },
    /** The host was asked too fast. Whoever asks on renews the ban: everybody rests. */
    recuar(cabecalhos: Headers): void {
      if (agora() >= recusaAte) {
        freio = Math.max(2, Math.floor(porMinuto() / 2));
        recusadoEm = agora();
      }
      descansar(cabecalhos);
      recusaAte = descansoAte;
    },
  };
}

const ritmos = new Map<string, ReturnType<typeof criarRitmo>>();

export function ritmoDe(host: string): ReturnType<typeof criarRitmo> {
  const ritmo = ritmos.get(host) ?? criarRitmo();
  ritmos.set(host, ritmo);
  return ritmo;
}
