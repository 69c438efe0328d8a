import { erro } from './recusa.js';

const MINUTO = 60_000;
const POR_MINUTO = 6;

/** Lets each member of an office begin six searches within any minute. */
export function criarLimiteDePesquisas(agora: () => number = () => performance.now()) {
  /** By member, when his last searches began; whoever searched last stands last. */
  const inicios = new Map<string, number[]>();
  return (escritorioId: string, usuarioId: string): void => {
    const momento = agora();
    for (const [quem, vezes] of inicios) {
      if (momento - vezes.at(-1)! <= MINUTO) break;
      inicios.delete(quem);
    }
    const quem = `${escritorioId}|${usuarioId}`;
    const recentes = (inicios.get(quem) ?? []).filter((inicio) => momento - inicio <= MINUTO);
    if (recentes.length >= POR_MINUTO) erro('São até seis pesquisas por minuto. Espere um pouco.', 429);
    inicios.delete(quem);
    inicios.set(quem, [...recentes, momento]);
  };
}
