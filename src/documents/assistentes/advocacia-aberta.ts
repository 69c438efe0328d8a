/*
 * Turns a legal topic into one excerpt from a public collection that is reached over MCP. The
 * topic is validated before anything is sent; then the session is opened, the tools are listed,
 * those that look like searches are matched with arguments, and up to three are called in the
 * order announced until one gives text. The tools aren't fixed here: names, descriptions and
 * schemas from the service decide what is called. The limit on searches is separate, and
 * `pesquisar` doesn't apply it itself.
 */
import type { ResultadoAdvocaciaAberta } from '../../shared/documents/ia.js';
import { comoLista, comoRegistro, comoTexto, mensagemDe } from '../../shared/texto.js';
import { temDadosDeProcesso } from './dados-pessoais.js';
import { extrairFontes } from './fonte-oficial.js';
import { criarMcp } from './mcp.js';
import type { Pedir } from './pedir.js';

/**
 * Tested against the name and the description together, and anywhere inside a word, so 'busc'
 * covers both 'busca' and 'buscar'.
 */
const VALID_SEARCH = /busc|pesqui|search|consult|legisla|jurisprud|s[uú]mula|tese|tema|vade|informativo/i;

/** What tools call the text to search for, the likeliest first. */
const CAMPOS_DE_BUSCA = [
  'query',
  'q',
  'consulta',
  'termo',
  'texto',
  'palavra_chave',
  'palavra-chave',
  'keywords',
  'search',
  'pergunta',
  'expressao',
  'assunto',
  'busca',
];
/**
 * Keeps the fallback below from putting the topic into a field that expects something else. It
 * also matches inside words, so 'validade' is excluded by its 'id'.
 */
const OUTROS_CAMPOS = /id|numero|tribunal|fonte|tipo|categoria|limite|page|pagina/i;

/** Only a public legal topic ever leaves for this service. */
export function validarConsulta(entrada: unknown): string {
  // Spaces and line breaks are folded before the length is measured, so padding can't lift a short
  // topic over the minimum of 4.
  const consulta = comoTexto(entrada).replace(/\s+/g, ' ').trim();
  if (consulta.length < 4 || consulta.length > 240) {
    throw new Error('Escreva um tema de 4 a 240 caracteres.');
  }
  if (temDadosDeProcesso(consulta)) {
    throw new Error('Escreva só o tema, sem e-mails, CPF e números de processos.');
  }
  return consulta;
}

/** What to call a tool with, or null when it can't be asked for a text alone. */
export function argumentosFerramenta(esquema: unknown, consulta: string): Record<string, unknown> | null {
  const { properties, required } = comoRegistro(esquema) ?? {};
  const campos = new Map(Object.entries(comoRegistro(properties) ?? {}).map(([nome, c]) => [nome, comoRegistro(c)]));
  // A field without a type counts as text. The check with `has` is needed because a name that
  // isn't in the schema would also yield `undefined`.
  const aceitaTexto = (nome: string) =>
    campos.has(nome) && [undefined, 'string'].includes(campos.get(nome)?.type as string);
  const campo =
    CAMPOS_DE_BUSCA.find(aceitaTexto) ??
    [...campos.keys()].find((nome) => aceitaTexto(nome) && !OUTROS_CAMPOS.test(nome));
  if (campo === undefined) return null;
  const argumentos: [string, unknown][] = [[campo, consulta]];
  // Each other required field needs a value that the schema itself supplies: its default, or its
  // only allowed value. With `base: { enum: ['leis'] }` the call gets 'leis'; with two values
  // nothing says which is right, so the tool is dropped rather than called with a guess.
  for (const nome of comoLista(required).map(comoTexto)) {
    if (nome === campo) continue;
    const { default: padrao, enum: valores } = campos.get(nome) ?? {};
    const unico = comoLista(valores).length === 1 ? comoLista(valores)[0] : undefined;
    const valor = padrao ?? unico;
    if (valor === undefined) return null;
    argumentos.push([nome, valor]);
  }
  return Object.fromEntries(argumentos);
}

/** The text of a tool's answer with its official links, or null when it has none. */
function normalizar(resposta: unknown, ferramenta: string) {
  const { content, structuredContent, isError } = comoRegistro(resposta) ?? {};
  // Thrown rather than returned as null, so that `pesquisar` can name the failure in its final
  // message.
  if (isError) throw new Error(`Falha reportada pela ferramenta de pesquisa ${ferramenta}`);
  const textos = comoLista(content)
    .map(comoRegistro)
    .filter((parte) => parte?.type === 'text')
    .map((parte) => comoTexto(parte?.text));
  if (structuredContent) textos.push(JSON.stringify(structuredContent));
  // The text is cut before the links are taken, so every link returned also stands in the excerpt.
  const trecho = textos.join('\n\n').slice(0, 17_000);
  return trecho.trim() ? { ferramenta, trecho, links: extrairFontes(trecho) } : null;
}

export interface OpcoesDoAcervo {
  pedir: Pedir;
  /** Where the service answers; it comes with the distribution. */
  acervoUrl: string;
  /** For each request of the search. */
  tempoMs?: number;
}

/** Searches the public legal collection. Nothing is kept between searches. */
export async function pesquisar(
  tema: unknown,
  { pedir, acervoUrl, tempoMs }: OpcoesDoAcervo,
): Promise<ResultadoAdvocaciaAberta> {
  // Has to come first: a topic that is refused must not cause any request.
  const consulta = validarConsulta(tema);
  if (!acervoUrl) throw new Error('O acervo público Advocacia Aberta não está disponível aqui');
  const mcp = criarMcp({ pedir, endereco: acervoUrl, tempoMs });
  await mcp.iniciar();

  const anunciadas = comoLista(comoRegistro(await mcp.request('tools/list', {}))?.tools).map(
    (f) => comoRegistro(f) ?? {},
  );
  const dePesquisa = anunciadas.filter(({ name, description }) =>
    VALID_SEARCH.test(`${name} ${comoTexto(description)}`),
  );
  if (!dePesquisa.length) {
    throw new Error('O acervo Advocacia Aberta não oferece mais a pesquisa que o Vestorin usa.');
  }
  // Keeps the order in which the service announced its tools. One that can't be asked for a text
  // alone has null arguments and is left out, so it doesn't use up one of the three tries.
  const ferramentas = dePesquisa
    .map(({ name, inputSchema }) => ({ name: comoTexto(name), arguments: argumentosFerramenta(inputSchema, consulta) }))
    .filter((ferramenta) => ferramenta.arguments);
  if (!ferramentas.length) {
    throw new Error('O acervo Advocacia Aberta não oferece mais a pesquisa que o Vestorin usa.');
  }

  const falhas: string[] = [];
  for (const ferramenta of ferramentas.slice(0, 3)) {
    try {
      const achado = normalizar(await mcp.request('tools/call', ferramenta), ferramenta.name);
      if (!achado) continue;
      return {
        consulta,
        fonte: 'Advocacia Aberta — acervo jurídico público',
        consultadoEm: new Date().toISOString(),
        ...achado,
        aviso: 'Confira nas fontes oficiais.',
      };
    } catch (erro) {
      // One failing tool doesn't end the search. The messages are kept short because up to three
      // of them are joined into the error that is shown when no tool answers.
      falhas.push(mensagemDe(erro).slice(0, 140));
    }
  }
  throw new Error(`Nada encontrado no acervo. ${falhas.join('; ')}`);
}

/** Lets six searches start within any minute, whoever asks for them. Those of a review don't count. */
export function criarLimiteDoAcervo(agora: () => number = () => performance.now()) {
  let inicios: number[] = [];
  return (): void => {
    // The window slides: each start is forgotten once it is more than 60,000 ms old. A refused
    // call throws before it is recorded, so trying again doesn't lengthen the wait.
    inicios = inicios.filter((inicio) => agora() - inicio <= 60_000);
    if (inicios.length >= 6) {
      throw new Error('São até seis pesquisas por minuto. Tente de novo daqui a pouco.');
    }
    inicios.push(agora());
  };
}
