const [ABRE, FECHA] = ['<think>', '</think>'];

/** How many characters at the end may be the beginning of a block. */
const meiaMarca = (texto: string): number =>
  [6, 5, 4, 3, 2, 1].find((quantos) => texto.endsWith(ABRE.slice(0, quantos))) ?? 0;

/** Takes out what a model thinks aloud, from a text that arrives in pieces cut anywhere. */
export function criarFiltroRaciocinio() {
  let pendente = '';
  let dentro = false;

  function soltar(final = false): string {
    let saida = '';
    while (pendente) {
      const marca = dentro ? FECHA : ABRE;
      const posicao = pendente.indexOf(marca);
      const guardar = final ? 0 : dentro ? FECHA.length - 1 : meiaMarca(pendente);
      const ate = posicao >= 0 ? posicao : Math.max(0, pendente.length - guardar);
      if (!dentro) saida += pendente.slice(0, ate);
      if (posicao < 0) {
        pendente = pendente.slice(ate);
        break;
      }
      pendente = pendente.slice(posicao + marca.length);
      dentro = !dentro;
    }
    return saida;
  }

  return {
    /** Takes the next piece and answers what may be shown by now. */
    adicionar(parte: string): string {
      pendente += parte;
      return soltar();
    },
    terminar: () => soltar(true),
  };
}

const COMECO =
  /^(?:okay[,.!\s]+)?(?:the user (?:wants|asked|is asking)|let me (?:check|think|consider)|i need to (?:respond|answer|check|think)|i should (?:respond|explain)|we need to (?:respond|answer))/i;
const FRASES =
  /\b(?:the user wants me to|i need to respond in portuguese|let me check the previous messages|the rules say not to invent)\b/i;

/** Small models think aloud in English without marking it. */
const pareceRaciocinioIngles = (texto: string): boolean =>
  COMECO.test(texto.trim()) || FRASES.test(texto.slice(0, 800));

/** As many characters as tell a thought from an answer. */
const AMOSTRA = 180;

/** Hands the answer over as it comes, once its beginning shows that it is one. */
export function criarTriagem(aoLiberar: (parte: string) => void) {
  const filtro = criarFiltroRaciocinio();
  let texto = '';
  let retido = '';
  let estado: 'retendo' | 'liberando' | 'suspeita' = 'retendo';

  function aceitar(parte: string): void {
    if (!parte) return;
    texto += parte;
    if (estado === 'liberando') aoLiberar(parte);
    if (estado !== 'retendo') return;
    retido += parte;
    if (pareceRaciocinioIngles(retido)) estado = 'suspeita';
    else if (retido.length >= AMOSTRA) {
      estado = 'liberando';
      aoLiberar(retido);
    }
  }

  return {
    receber: (parte: string) => aceitar(filtro.adicionar(parte)),
    /** The whole answer, or undefined when the model only thought. */
    terminar(): string | undefined {
      aceitar(filtro.terminar());
      if (estado === 'suspeita' || pareceRaciocinioIngles(texto)) return undefined;
      if (estado === 'retendo' && retido) aoLiberar(retido);
      return texto;
    },
  };
}
