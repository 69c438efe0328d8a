import { Parser } from 'htmlparser2';

/** An element of a page as the readers see it. */
export interface Elemento {
  nome: string;
  /** Its place in document order. */
  posicao: number;
  atributos: Readonly<Record<string, string>>;
  pai: Elemento | undefined;
  filhos: (Elemento | string)[];
  /** Not shown by itself; what it holds isn't shown either. */
  oculto: boolean;
}

/** Twice what a browser builds. Markup that nests further is out to hold the reader up: reading ends there. */
const PROFUNDIDADE_MAXIMA = 1000;

/** Some texts are there for screen readers only: "Ver detalhes do processo" beside a sign. */
const naoMostrado = ({ hidden, style = '', class: classes = '' }: Record<string, string>): boolean =>
  hidden !== undefined || /display:\s*none|visibility:\s*hidden/i.test(style) || /\bsr-only\b/.test(classes);

/** Reads markup as forgivingly as a browser: every element in document order, the first of which holds all others. */
export function lerHtml(marcacao: string): readonly Elemento[] {
  const raiz: Elemento = { nome: '', posicao: 0, atributos: {}, pai: undefined, filhos: [], oculto: false };
  const elementos = [raiz];
  let aberto = raiz;
  let profundidade = 0;
  const leitor = new Parser({
    onopentag(nome, atributos) {
      const posicao = elementos.length;
      const elemento = { nome, posicao, atributos, pai: aberto, filhos: [], oculto: naoMostrado(atributos) };
      aberto.filhos.push(elemento);
      elementos.push(elemento);
      aberto = elemento;
      if (++profundidade > PROFUNDIDADE_MAXIMA) leitor.pause();
    },
    onclosetag() {
      aberto = aberto.pai!;
      profundidade--;
    },
    ontext(texto) {
      aberto.filhos.push(texto);
    },
  });
  leitor.end(marcacao);
  return elementos;
}

export const temClasse = ({ atributos }: Elemento, classe: string): boolean =>
  atributos.class?.includes(classe) === true && atributos.class.split(/\s+/).includes(classe);

/** The nearest element that passes, from this one upwards. */
export function acimaDe(elemento: Elemento, serve: (elemento: Elemento) => boolean): Elemento | undefined {
  let atual: Elemento | undefined = elemento;
  while (atual && !serve(atual)) atual = atual.pai;
  return atual;
}

export const visivel = (elemento: Elemento): boolean => !acimaDe(elemento, ({ oculto }) => oculto);

const ALCANCE = 500;

/** Where the first link inside an element leads, if it isn't far from its beginning. */
export function linkDentro(elementos: readonly Elemento[], elemento: Elemento): string | undefined {
  const proximos = elementos.slice(elemento.posicao + 1, elemento.posicao + ALCANCE);
  const link = proximos.find((proximo) => proximo.atributos.href && acimaDe(proximo, (acima) => acima === elemento));
  return link?.atributos.href;
}
