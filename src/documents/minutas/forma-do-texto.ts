/** What the plain text of a document tells about its form: the lines of headings, and how it ends. */

const FORMAS = [
  '[IVX]+\\s*[—–-]\\s',
  '(?:DOS|DAS|DO|DA|DE)\\s+[A-ZÁÉÍÓÚÂÊÔÃÕÇ]',
  'CLÁUSULA\\s',
  'EXCELENT',
  'À\\s+AUTORIDADE',
  'Processo\\s+n[ºo]',
  '(?:OUTORGANTE|OUTORGADO\\(A\\)|NOTIFICANTE|NOTIFICADO\\(A\\))$',
];
const TITULO = new RegExp(`^(?:${FORMAS.join('|')})`);

export const tituloDeSecao = (linha: string): boolean => TITULO.test(linha.trim());

function temDataPorExtenso(linha: string): boolean {
  const dia = /,\s*\d{1,2}\s+de\s/i.exec(linha);
  return dia !== null && /\sde\s+\d{4}/i.test(linha.slice(dia.index + dia[0].length));
}

const temData = (linha: string): boolean => /\b\d{1,2}\/\d{1,2}\/\d{4}\b/.test(linha) || temDataPorExtenso(linha);

const MAIOR_FECHO = 9;

/**
 * Where the closing lines begin, which a document shows together: place and date, and whoever signs. Without such an
 * ending it is the number of lines.
 */
export function inicioDoFecho(linhas: readonly string[]): number {
  const ultimas = linhas.slice(-MAIOR_FECHO);
  const data = ultimas.findLastIndex(temData);
  const fecho = data < 0 ? [] : ultimas.slice(data);
  return fecho.join('').length < 650 ? linhas.length - fecho.length : linhas.length;
}

/** A model's text begins with its name, which is then not repeated. */
export const contemTitulo = (texto: string, titulo: string): boolean =>
  texto.toLocaleUpperCase('pt-BR').includes(titulo.trim().toLocaleUpperCase('pt-BR'));

export const emLinhas = (texto: string): string[] => texto.split(/\r?\n/);
