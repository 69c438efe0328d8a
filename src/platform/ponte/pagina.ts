/** What a page finds as its bridge: request methods that answer promises, and subscriptions to pushed events. */
export interface DescricaoDaPonte {
  nome: string;
  /** From the name of a method to the channel that it asks. */
  metodos: Readonly<Record<string, string>>;
  /** From the name of a subscription to the event that it hears. */
  eventos: Readonly<Record<string, string>>;
}

/** One request on its way to the core: number, channel, arguments. */
export type Chamada = [numero: number, canal: string, argumentos: unknown[]];

/**
 * One message to a page: the first line lists what it brings, each further line is the JSON text of one value, or
 * after a `~` that text packed (raw deflate in Base64). The page keeps an answer marked `lembrar` in the place that it names;
 * `igual` brings no text and means what stands there.
 */
export type Retorno =
  | ['resposta' | 'recusa', numero: number]
  | ['lembrar' | 'igual', numero: number, lugar: number]
  | ['evento', nome: string];

/** As much of a page's window as this side of the code needs to know. */
interface Janela {
  addEventListener?(evento: string, ouvinte: (evento: Gesto) => void): void;
  getSelection(): unknown;
}
interface Gesto {
  defaultPrevented: boolean;
  target: { closest?(seletor: string): { querySelector(seletor: string): { click(): void } | null } | null };
  dataTransfer: { dropEffect: string };
  ctrlKey: boolean;
  metaKey: boolean;
  key: string;
  preventDefault(): void;
}

/**
 * Runs in the page before the page's own scripts, as text: it may use nothing from outside its own body. It keeps
 * the built-ins that it needs, so that no later script can change what it does, and hides the way to the core.
 */
function instalar(
  nome: string,
  ida: string,
  volta: string,
  metodos: Record<string, string>,
  eventos: Record<string, string>,
): void {
  const pagina = globalThis as unknown as Record<string, unknown>;
  const enviar = pagina[ida] as ((texto: string) => void) | undefined;
  delete pagina[ida];
  if (!enviar) return;

  /** The core can't read a text of 512 million characters, and a message may double what it carries. */
  const MAIOR_MENSAGEM = 100_000_000;
  const { parse, stringify } = JSON;
  const { assign, freeze, defineProperty, create, values } = Object;
  const [Promessa, Falha, agendar] = [Promise, Error, queueMicrotask];
  const [decodificar, Bytes, Resposta, Desembrulho] = [atob, Uint8Array, Response, DecompressionStream];
  type Pendente = { cumprir: (valor: unknown) => void; recusar: (erro: Error) => void };
  const pendentes = create(null) as Record<number, Pendente>;
  /** What the core keeps unchanged, all askers share: a large office would be read again from its text at every click. */
  const lembrados = create(null) as Record<number, unknown>;
  const ouvintes = create(null) as Record<string, Record<number, (dados: unknown) => void>>;
  let fila = '';
  let ultimo = 0;

  // The requests of one moment travel as one message.
  const despachar = () => {
    if (!fila) return;
    const texto = `[${fila}]`;
    fila = '';
    enviar(texto);
  };

  const ponte = create(null) as Record<string, unknown>;
  for (const metodo in metodos) {
    ponte[metodo] = (...argumentos: unknown[]) =>
      new Promessa((cumprir, recusar) => {
        // A left-out argument must not arrive as null.
        while (argumentos.length && argumentos[argumentos.length - 1] === undefined) argumentos.length--;
        const numero = ++ultimo;
        const pergunta = `${stringify(metodos[metodo])},${stringify(argumentos)}`;
        if (pergunta.length > MAIOR_MENSAGEM) {
          recusar(new Falha('O conteúdo é grande demais. Use um arquivo menor.'));
          return;
        }
        if (fila.length + pergunta.length > MAIOR_MENSAGEM) despachar();
        pendentes[numero] = { cumprir, recusar };
        if (!fila) agendar(despachar);
        fila += `${fila && ','}[${numero},${pergunta}]`;
      });
  }
  for (const evento in eventos) {
    const doEvento = create(null) as Record<number, (dados: unknown) => void>;
    ouvintes[eventos[evento] as string] = doEvento;
    ponte[evento] = (ouvinte: (dados: unknown) => void) => {
      if (typeof ouvinte !== 'function') throw new Falha('Callback inválido');
      const numero = ++ultimo;
      doEvento[numero] = ouvinte;
      return () => {
        delete doEvento[numero];
      };
    };
  }

  const desembrulhar = (linha: string): string | Promise<string> => {
    if (linha[0] !== '~') return linha;
    const embrulho = decodificar(linha.slice(1));
    const bytes = new Bytes(embrulho.length);
    for (let posicao = 0; posicao < bytes.length; posicao++) bytes[posicao] = embrulho.charCodeAt(posicao);
    return new Resposta(new Resposta(bytes).body!.pipeThrough(new Desembrulho('deflate-raw'))).text();
  };

  const fixar = (valor: unknown): unknown => {
    if (typeof valor !== 'object' || valor === null) return valor;
    const membros = values(valor);
    for (let membro = 0; membro < membros.length; membro++) fixar(membros[membro]);
    return freeze(valor);
  };
  const ler = (texto: string): unknown => (texto ? parse(texto) : undefined);
  const lerFixo = (texto: string): unknown => fixar(parse(texto));

  const receber = (mensagem: string) => {
    const linhas = mensagem.split('\n');
    const retornos = parse(linhas[0] as string) as [string, string & number, number][];
    for (let linha = 0; linha < retornos.length; linha++) {
      const [tipo, alvo, lugar] = retornos[linha] as [string, string & number, number];
      const texto = linhas[linha + 1] as string;
      if (tipo === 'evento') {
        for (const numero in ouvintes[alvo]) {
          agendar(() => ouvintes[alvo]?.[numero as unknown as number]?.(parse(texto)));
        }
        continue;
      }
      const pendente = pendentes[alvo];
      delete pendentes[alvo];
      if (!pendente) continue;
      if (tipo === 'recusa') {
        const { mensagem, ...fatos } = parse(texto);
        pendente.recusar(assign(new Falha(mensagem), fatos));
      } else if (tipo === 'igual') pendente.cumprir(lembrados[lugar]);
      else {
        const interpretar = tipo === 'lembrar' ? lerFixo : ler;
        const json = desembrulhar(texto);
        const resposta = typeof json === 'string' ? interpretar(json) : json.then(interpretar);
        if (tipo === 'lembrar') lembrados[lugar] = resposta;
        pendente.cumprir(resposta);
      }
    }
  };
  // No page opens windows; what escapes this is closed by the core.
  defineProperty(globalThis, 'open', { value: () => null });
  const janela = pagina as unknown as Janela;
  // A link or a file that misses its field would open in a window of its own.
  janela.addEventListener?.('dragover', (arrasto) => {
    if (arrasto.defaultPrevented || arrasto.target.closest?.('input, textarea')) return;
    arrasto.preventDefault();
    arrasto.dataTransfer.dropEffect = 'none';
  });
  // The browser's menu serves fields and selected words; what it offers for a page has no place here.
  janela.addEventListener?.('contextmenu', (toque) => {
    const emCampo = toque.target.closest?.('textarea, input:not([type=checkbox], [type=radio])');
    if (!emCampo && !String(janela.getSelection())) toque.preventDefault();
  });
  // The browser would save the page, with whatever it shows, as a file.
  janela.addEventListener?.('keydown', (tecla) => {
    if (!(tecla.ctrlKey || tecla.metaKey) || !/^s$/i.test(tecla.key)) return;
    tecla.preventDefault();
    tecla.target.closest?.('form')?.querySelector('[type=submit]')?.click();
  });
  defineProperty(globalThis, volta, { value: receber });
  defineProperty(globalThis, nome, { value: freeze(ponte), enumerable: true });
}

/** The script that puts a bridge in place; `ida` and `volta` are the names of the two ends of its channel. */
export const scriptDaPonte = ({ nome, metodos, eventos }: DescricaoDaPonte, ida: string, volta: string): string =>
  `(${instalar})(${[nome, ida, volta, metodos, eventos].map((valor) => JSON.stringify(valor)).join(',')})`;
