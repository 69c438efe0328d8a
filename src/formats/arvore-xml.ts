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

/** Small enough that few finished elements wait, large enough that the reader doesn't stop all the time. */
const TRECHO = 64 * 1024;

/**
 * Reads a document and answers its outermost elements of the chosen names one by one, so that a long list is never in
 * memory as a whole. Text that is no well-formed XML, declares a document type, or nests without end fails. An endless
 * declaration of entities can't expand: none is accepted.
 */
export function* elementosXml(texto: string, escolher: (nome: string) => boolean): Generator<ElementoXml> {
  const leitor = new SaxesParser({ xmlns: false });
  const prontos: ElementoXml[] = [];
  /** The chosen element that is being read and those open inside it. */
  const abertos: EmConstrucao[] = [];
  let profundidade = 0;
  const juntar = (trecho: string) => {
    const filhos = abertos.at(-1)?.filhos;
    if (!filhos) return;
    const ultimo = filhos.at(-1);
    if (typeof ultimo === 'string') filhos[filhos.length - 1] = ultimo + trecho;
    else filhos.push(trecho);
  };
  leitor.on('error', (cause) => {
    throw new Error(`O arquivo XML está errado na linha ${leitor.line}`, { cause });
  });
  const recusar = () => {
    throw new Error('O arquivo XML tem declarações que o Vestorin não aceita');
  };
  leitor.on('doctype', recusar);
  leitor.on('processinginstruction', ({ target }) => target === 'xml-stylesheet' && recusar());
  leitor.on('text', juntar);
  leitor.on('cdata', juntar);
  leitor.on('opentag', ({ name, attributes }) => {
    if (++profundidade > PROFUNDIDADE_MAXIMA) throw new Error('O arquivo XML tem níveis demais');
    const nome = nomeLocal(name);
    if (!abertos.length && !escolher(nome)) return;
    const atributos = Object.fromEntries(Object.entries(attributes).map(([nome, valor]) => [nomeLocal(nome), valor]));
    const elemento: EmConstrucao = { nome, atributos, filhos: [] };
    abertos.at(-1)?.filhos.push(elemento);
    abertos.push(elemento);
  });
  leitor.on('closetag', () => {
    profundidade--;
    const fechado = abertos.pop();
    if (fechado && !abertos.length) prontos.push(fechado);
  });
  for (let inicio = 0; inicio < texto.length; inicio += TRECHO) {
    leitor.write(texto.slice(inicio, inicio + TRECHO));
    yield* prontos.splice(0);
  }
  leitor.close();
}

/** Reads a whole document and answers its root; refuses what `elementosXml` refuses. */
export function lerXml(texto: string): ElementoXml {
  const [raiz] = [...elementosXml(texto, () => true)];
  if (!raiz) throw new Error('O arquivo XML está errado');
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
