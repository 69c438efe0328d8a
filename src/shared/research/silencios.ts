import { comoRegistro } from '../texto.js';

/** A source that keeps its asker waiting this long and then tells nothing is silent. */
const PACIENCIA_MS = 20_000;
const DESCANSO_MS = 5 * 60_000;

/** Whatever else a failure is told by, the source has said it: that it wants a login, or asks for a pause. */
const SEM_PALAVRA: readonly unknown[] = [undefined, 'prazo', 'conexao'];

/**
 * Who is silent costs nobody else's time: work that runs by itself leaves a source alone for some minutes after its second
 * silence in a row. One alone tells nothing, for some lawsuits are always slow; any answer sets it back.
 */
export function criarSilencios(agora = () => performance.now()) {
  const fontes = new Map<string, { seguidos: number; ate: number }>();

  function anotar(fonte: string, calou: boolean): void {
    const seguidos = calou ? (fontes.get(fonte)?.seguidos ?? 0) + 1 : 0;
    fontes.set(fonte, { seguidos, ate: seguidos > 1 ? agora() + DESCANSO_MS : 0 });
  }

  return {
    /** The sources that are left alone now. */
    calados: (): string[] => [...fontes].filter(([, { ate }]) => ate > agora()).map(([fonte]) => fonte),

    /** Asks a source and takes note of how it went; `semResposta` knows what only looks like an answer. */
    async ouvir<T>(fonte: string, perguntar: () => Promise<T>, semResposta = (_resposta: T) => false): Promise<T> {
      const inicio = agora();
      const demorou = () => agora() - inicio > PACIENCIA_MS;
      try {
        const resposta = await perguntar();
        const vazia = semResposta(resposta);
        if (!vazia || demorou()) anotar(fonte, vazia);
        return resposta;
      } catch (erro) {
        const semPalavra = SEM_PALAVRA.includes(comoRegistro(erro)?.motivo);
        // What fails at once, as without the internet, costs nobody's time.
        if (!semPalavra || demorou()) anotar(fonte, semPalavra);
        throw erro;
      }
    },
  };
}

export type Silencios = ReturnType<typeof criarSilencios>;
