import type { Elemento } from './arvore.js';
import { limpar, umaLinha } from './privacidade-consulta.js';

const nomes = (lista: string): ReadonlySet<string> => new Set(lista.split(' '));

const BLOCOS = nomes(
  'address article aside blockquote body br caption center dd details dialog div dl dt fieldset figcaption figure ' +
    'footer form h1 h2 h3 h4 h5 h6 header hr html legend li main nav ol p pre section summary table tbody tfoot ' +
    'thead tr ul',
);
const SEM_TEXTO = nomes('script style noscript template title textarea select iframe object svg');

/** Marks what the court's style sheets show as a block although its name doesn't say so. */
export const MARCA_DE_BLOCO = 'data-bloco';

/** A row that only names columns: it tells nothing by itself, and its cells look like labels of the row below. */
const soNomeiaColunas = ({ nome, filhos }: Elemento): boolean => {
  if (nome !== 'tr') return false;
  const celulas = filhos.filter((filho) => typeof filho !== 'string');
  return celulas.length > 1 && celulas.every((celula) => celula.nome === 'th');
};

interface Escrito {
  texto: string;
  /** Where each table begins and ends in the text. */
  tabelas: ReadonlyMap<Elemento, readonly [inicio: number, fim: number]>;
}

/**
 * What an element shows: a line for each block, a tab between cells of one line, white space as a browser shows it.
 * Personal documents are gone from the start, so that no reading can hold one. Stops soon after `limite` characters.
 */
export function escrever(elemento: Elemento, limite = Number.POSITIVE_INFINITY): Escrito {
  const tabelas = new Map<Elemento, readonly [number, number]>();
  let texto = '';
  let linhas = 0;
  let espera = '';
  // A hostile element may hold hundreds of thousands of others and not a word.
  let restam = limite * 10;

  // A line break outweighs a tab, a tab outweighs a space.
  const separar = (separador: ' ' | '\t' | '\n') => {
    if (espera !== '\n' && (espera !== '\t' || separador === '\n')) espera = separador;
  };
  const juntar = (trecho: string) => {
    if (!/\S/.test(trecho)) return separar(' ');
    const limpo = limpar(trecho.replace(/\s+/g, ' '));
    if (limpo[0] === ' ') separar(' ');
    const palavras = limpo.trim();
    if (espera === '\n') linhas++;
    texto += texto ? espera + palavras : palavras;
    espera = '';
    if (limpo.at(-1) === ' ') separar(' ');
  };
  const percorrer = (atual: Elemento) => {
    for (const filho of atual.filhos) {
      if (texto.length > limite || restam-- < 0) return;
      if (typeof filho === 'string') juntar(filho);
      else if (!filho.oculto && !SEM_TEXTO.has(filho.nome) && !soNomeiaColunas(filho)) entrar(filho);
    }
  };
  const entrar = (atual: Elemento) => {
    const inicio = texto.length;
    if (atual.nome === 'td' || atual.nome === 'th') {
      const antes = linhas + Number(espera === '\n');
      percorrer(atual);
      separar(linhas > antes ? '\n' : '\t');
      return;
    }
    const bloco = BLOCOS.has(atual.nome) || atual.atributos[MARCA_DE_BLOCO] !== undefined;
    if (bloco) separar('\n');
    percorrer(atual);
    if (bloco) separar('\n');
    if (atual.nome === 'table') tabelas.set(atual, [inicio, texto.length]);
  };
  percorrer(elemento);
  return { texto: texto.slice(0, limite), tabelas };
}

/** All that an element shows, or its first `limite` characters. */
export const textoDe = (elemento: Elemento | undefined, limite?: number): string =>
  elemento ? escrever(elemento, limite).texto : '';

/** The text of an element on one line. */
export const linhaDe = (elemento: Elemento | undefined, limite: number): string =>
  umaLinha(textoDe(elemento, limite * 2)).slice(0, limite);
