/*
 * Turns the first worksheet of an Excel file into records keyed by the header's texts. The archive
 * is unpacked, the shared strings are loaded before any row because cells point into them by
 * position, and each row becomes an array placed by column letter. The first row with content is
 * the header; those after it are the records.
 */
import { type Linha, MAX_LINHAS } from './tabela.js';
import { elementos, xmlSafe, xmlText } from './xml.js';
import { type EntradasZip, zipEntries } from './zip.js';

/**
 * A zero-based index that is itself allowed. It keeps a far-off cell reference from making huge
 * rows.
 */
const ULTIMA_COLUNA = 400;

/** Some programs write every element of a spreadsheet under a namespace prefix. */
const lerXml = (bytes: Buffer): string => xmlSafe(bytes.toString('utf8')).replace(/<(\/?)\w+:/g, '<$1');

/** The text of the `t` elements; a name that is partly bold stands in several of them. */
const textoCorrido = (conteudo: string): string =>
  xmlText([...elementos(conteudo, 't')].map((trecho) => trecho.conteudo).join(''));

/**
 * The part is optional. Empty items stay in the list, since dropping one would shift the positions
 * after it.
 */
function textosCompartilhados(entradas: EntradasZip): string[] {
  const bytes = entradas.get('xl/sharedStrings.xml');
  return bytes ? [...elementos(lerXml(bytes), 'si')].map((item) => textoCorrido(item.conteudo)) : [];
}

/** A is 0, Z is 25, AA is 26. */
function indiceDaColuna(letras: string): number {
  // For "AB": 0 * 26 + 1 is 1, then 1 * 26 + 2 is 28, less 1 gives 27.
  const indice = [...letras.toUpperCase()].reduce((total, letra) => total * 26 + letra.charCodeAt(0) - 64, 0) - 1;
  if (indice > ULTIMA_COLUNA) throw new Error('Planilha com colunas demais');
  return indice;
}

/**
 * Cells left out of the file leave holes in the array, so the others keep their columns.
 */
function lerLinha(linha: string, compartilhados: readonly string[]): string[] {
  const celulas: string[] = [];
  for (const { atributos, conteudo } of elementos(linha, 'c')) {
    const letras = /\sr\s*=\s*["']([a-z]+)\d+["']/i.exec(atributos)?.[1];
    if (!letras) continue;
    const tipo = /\st\s*=\s*["'](\w+)["']/.exec(atributos)?.[1];
    const [valor] = elementos(conteudo, 'v');
    const texto = tipo === 'inlineStr' ? textoCorrido(conteudo) : xmlText(valor?.conteudo ?? '');
    // With type `s` the value is a position: "3" means the fourth shared text. One outside the
    // list gives an empty text.
    celulas[indiceDaColuna(letras)] = tipo === 's' ? (compartilhados[Number.parseInt(texto, 10)] ?? '') : texto;
  }
  return celulas;
}

/** The rows of the first worksheet, by the texts of its header as they are written. */
export function parseXlsx(bytes: Uint8Array): Linha[] {
  const entradas = zipEntries(bytes);
  const compartilhados = textosCompartilhados(entradas);
  const [aba] = [...entradas.keys()]
    .filter((caminho) => /^xl\/worksheets\/sheet\d+\.xml$/i.test(caminho))
    .sort((a, b) => a.localeCompare(b, 'pt-BR'));
  if (!aba) throw new Error('Planilha Excel sem abas reconhecidas');

  const linhas: string[][] = [];
  for (const { conteudo } of elementos(lerXml(entradas.get(aba)!), 'row')) {
    const celulas = lerLinha(conteudo, compartilhados);
    if (celulas.some((celula) => celula)) linhas.push(celulas);
    // The extra one is the header. Checking inside the loop stops a huge sheet early.
    if (linhas.length > MAX_LINHAS + 1) throw new Error('Planilha com mais de 20.000 registros');
  }
  const [cabecalho, ...registros] = linhas;
  if (!cabecalho || !registros.length) throw new Error('Planilha vazia');

  // Columns without a header text are dropped. Where two share a name, the later one wins.
  const colunas = [...cabecalho.entries()].filter(([, nome]) => nome);
  return registros.map((celulas) => Object.fromEntries(colunas.map(([indice, nome]) => [nome, celulas[indice] ?? ''])));
}
