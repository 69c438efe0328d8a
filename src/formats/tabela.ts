import { nomeComparavel } from '../shared/texto.js';

/** A row of a file: column or element name to text. Names come from outside: ask for them with `Object.hasOwn`. */
export type Linha = Record<string, string>;

/** The most rows of a file that are read. */
export const MAX_LINHAS = 20_000;

/** As many as A to OK in a spreadsheet. */
export const MAX_COLUNAS = 401;

/** The form in which column names are compared: "Nº Processo" is n_processo. */
export const chave = (nome: unknown): string =>
  nomeComparavel(nome)
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');

/** Nobody can tell such columns apart, least of all afterwards: of two with a CPF, one is the other party's. */
export function recusarRepetidas(nomes: readonly string[]): void {
  const chaves = nomes.map(chave);
  const repetido = nomes.find((_nome, indice) => chaves.indexOf(chaves[indice]!) < indice);
  if (repetido === undefined) return;
  throw new Error(`Duas colunas têm o mesmo nome, “${repetido.trim()}”. Dê a cada uma o seu na planilha`);
}

/** How many of the names that its reader looks for a line has; less than none for a record, which is no heading. */
export type ContarNomes = (celulas: readonly string[]) => number;

/** How many lines may stand above the headings. */
export const LINHAS_DE_TITULO = 20;

/** As many names as no record has by chance, and no title. */
const NOMES_CERTOS = 4;

interface Primeira {
  posicao: number;
  nomes: number;
  cheias: number;
}

/** A list of one's own may have one known name: right above a record, and below nothing but shorter lines, it will do. */
const acharUmNome = (primeiras: readonly Primeira[]): Primeira | undefined =>
  primeiras.find(
    ({ posicao, nomes, cheias }) =>
      nomes === 1 &&
      (primeiras.find((abaixo) => abaixo.posicao > posicao && abaixo.cheias > 1)?.nomes ?? 0) < 0 &&
      primeiras.slice(0, posicao).every((acima) => acima.nomes >= 0 && acima.cheias < cheias),
  );

/**
 * Where the table begins: titles may stand above its headings, and so may the filters of a report, but no record, and a
 * longer line only where the names leave no doubt. Where no name is known, a lone cell is taken for a title.
 */
export function acharCabecalho(linhas: readonly (readonly string[])[], contarNomes: ContarNomes): number {
  const primeiras: Primeira[] = linhas.slice(0, LINHAS_DE_TITULO).map((celulas, posicao) => ({
    posicao,
    nomes: contarNomes(celulas),
    cheias: celulas.filter((celula) => celula?.trim()).length,
  }));
  const conhecidas = primeiras.filter(
    ({ posicao, nomes, cheias }) =>
      nomes > 1 &&
      primeiras
        .slice(0, posicao)
        .every((acima) => acima.nomes >= 0 && (nomes >= NOMES_CERTOS || acima.cheias <= cheias)),
  );
  const [melhor] = conhecidas.toSorted((a, b) => b.nomes - a.nomes);
  const achada = melhor ?? acharUmNome(primeiras) ?? primeiras.find(({ cheias }) => cheias > 1) ?? primeiras[0];
  // Taken for the headings, the first record would be lost.
  if (achada && achada.nomes < 0) throw new Error('Falta a linha com os nomes das colunas');
  return achada?.posicao ?? 0;
}

/** Where rows stood, as a spreadsheet numbers its lines: titles and blank ones count. */
const numeros = new WeakMap<object, number>();

export function numerada(linha: Linha, numero: number): Linha {
  numeros.set(linha, numero);
  return linha;
}

/** The number of a row's line in its file. What came from no table has its place below a first line of names. */
export const numeroDaLinha = (linhas: readonly unknown[], indice: number): number =>
  numeros.get(Object(linhas[indice])) ?? indice + 2;
