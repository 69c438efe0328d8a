import { SaxesParser } from 'saxes';

/** An element as it stands in a document. Names come without their prefix: which one a program chose means nothing. */
export interface ElementoXml {
  nome: string;
  /** By local name, in document order. */
  atributos: Readonly<Record<string, string>>;
  /** Child elements and texts, references read and CDATA included; comments and instructions left out. */
  filhos: readonly (ElementoXml | string)[];
}

interface EmConstrucao extends ElementoXml {
  filhos: (ElementoXml | string)[];
}

const nomeLocal = (nome: string): string => nome.slice(nome.indexOf(':') + 1);

/** Deeper than any real document; what nests further would overflow whoever walks the tree. */
const PROFUNDIDADE_MAXIMA = 500;

/**
 * Reads a whole document and answers its root. Text that is no well-formed XML, declares a document type, or nests
 * without end fails. An endless declaration of entities can't expand: none is accepted.
 */
export function lerXml(texto: string): ElementoXml {
  const leitor = new SaxesParser({ xmlns: false });
  const abertos: EmConstrucao[] = [{ nome: '', atributos: {}, filhos: [] }];
  const juntar = (trecho: string) => {
    const { filhos } = abertos[abertos.length - 1]!;
    const ultimo = filhos.at(-1);
    if (typeof ultimo === 'string') filhos[filhos.length - 1] = ultimo + trecho;
    else filhos.push(trecho);
  };
  leitor.on('error', (erro) => {
    throw new Error('XML inválido', { cause: erro });
  });
  leitor.on('doctype', () => {
    throw new Error('XML com entidades ou declarações externas não é aceito por segurança');
  });
  leitor.on('text', juntar);
  leitor.on('cdata', juntar);
  leitor.on('opentag', ({ name, attributes }) => {
    if (abertos.length > PROFUNDIDADE_MAXIMA) throw new Error('XML com elementos aninhados demais');
    const atributos = Object.fromEntries(Object.entries(attributes).map(([nome, valor]) => [nomeLocal(nome), valor]));
    const elemento: EmConstrucao = { nome: nomeLocal(name), atributos, filhos: [] };
    abertos[abertos.length - 1]!.filhos.push(elemento);
    abertos.push(elemento);
  });
  leitor.on('closetag', () => abertos.pop());
  leitor.write(texto).close();
  const raiz = abertos[0]!.filhos.find((filho) => typeof filho !== 'string');
  if (!raiz) throw new Error('XML inválido');
  return raiz;
}

/** All text inside an element, tags removed. */
export const textoXml = ({ filhos }: ElementoXml): string =>
  filhos.map((filho) => (typeof filho === 'string' ? filho : textoXml(filho))).join('');

/** The elements of a name below this one, at any depth and in document order; those inside a found one included. */
export function* descendentes(elemento: ElementoXml, nome: string): Generator<ElementoXml> {
  for (const filho of elemento.filhos) {
    if (typeof filho === 'string') continue;
    if (filho.nome === nome) yield filho;
    yield* descendentes(filho, nome);
  }
}
