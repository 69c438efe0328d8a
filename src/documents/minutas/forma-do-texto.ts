/** What the plain text of a document tells about its form, for the Word file and the PDF alike. */

/**
 * `inicio`: whom a petition speaks to, and the lawsuit. `fecho`: place, date and whoever signs, shown together, and in it
 * `regra`: a line to sign on. `ultimo`: the paragraph that stays with them, so that nobody signs a page without text.
 */
type Papel = 'titulo' | 'inicio' | 'secao' | 'paragrafo' | 'ultimo' | 'fecho' | 'regra';

export interface Linha {
  papel: Papel;
  texto: string;
  /** Stands apart from the line above it, where blank lines would let a page end between them. */
  afastada?: boolean;
}

const maiusculas = (texto: string): string => texto.trim().toLocaleUpperCase('pt-BR');

const MAIOR_TITULO = 130;
const SEMPRE_TITULO = /^(?:CLÁUSULA\s|EXCELENT|Processo\s+n[ºo]\s*[\d.-]+$)/;

/** A line in capitals, which stand in the majority: "OAB/SP 123.456" and an amount have some too. */
function emCapitais(texto: string): boolean {
  if (/\p{Ll}/u.test(texto)) return false;
  const letras = texto.match(/\p{Lu}/gu)?.length ?? 0;
  return letras > 3 && letras * 2 > texto.replace(/\s/g, '').length;
}

/** Headings don't end as sentences and items of a list do. */
function eTitulo(linha: string): boolean {
  const texto = linha.trim();
  if (texto.length < 4 || texto.length >= MAIOR_TITULO || /[.,;:!?]$/.test(texto)) return false;
  return SEMPRE_TITULO.test(texto) || emCapitais(texto);
}

/** Whether a line is the document's name, or the part of it that stands on paper. */
const nomeia = (titulo: string, linha: string): boolean =>
  maiusculas(linha) === maiusculas(titulo) || (eTitulo(linha) && maiusculas(titulo).includes(linha.trim()));

function temDataPorExtenso(linha: string): boolean {
  const dia = /(?:^|,)\s*\d{1,2}º?\s+de\s/i.exec(linha);
  return dia !== null && /\sde\s+\d{4}/i.test(linha.slice(dia.index + dia[0].length));
}

const temData = (linha: string): boolean => /\b\d{1,2}\/\d{1,2}\/\d{4}\b/.test(linha) || temDataPorExtenso(linha);

const REGRA = /^\s*_{10,}\s*$/;

/** Whose name stands under the last line to sign on; empty where nobody's does. */
export function ultimoAAssinar(texto: string): string {
  const linhas = texto.split(/\r?\n/);
  const regra = linhas.findLastIndex((linha) => REGRA.test(linha));
  return regra < 0 ? '' : (linhas[regra + 1] ?? '').trim();
}

/** An ending is short, unless several people sign. A letter that begins with its date goes on in sentences. */
const MAIOR_FECHO = 9;
const MAIOR_LINHA = 100;
const MAIOR_COM_ASSINATURAS = 30;
const LINHAS_DE_QUEM_ASSINA = 5;

/** Where the closing lines begin; without such an ending it is the number of lines. */
function inicioDoFecho(linhas: readonly string[]): number {
  const assinaturas = linhas.filter((linha) => REGRA.test(linha)).length;
  const ultimas = linhas.slice(-Math.max(MAIOR_COM_ASSINATURAS, 10 + assinaturas * LINHAS_DE_QUEM_ASSINA));
  const data = ultimas.findLastIndex(temData);
  const fecho = data < 0 ? [] : ultimas.slice(data);
  const assinado = fecho.some((linha) => REGRA.test(linha));
  const curto = fecho.length <= MAIOR_FECHO && fecho.every((linha) => linha.length < MAIOR_LINHA);
  return assinado || curto ? linhas.length - fecho.length : linhas.length;
}

const DESTINATARIO = /^\s*(?:AOS?\s|ÀS?\s|EXCELENT)/;

export const noFecho = ({ papel }: Linha): boolean => papel === 'fecho' || papel === 'regra';

/** The lines of a document with the part that each plays. A title that isn't there is put above them. */
export function formaDoTexto(titulo: string, texto: string): Linha[] {
  const escritas = texto.split(/\r?\n/);
  const corpo = escritas.slice(0, inicioDoFecho(escritas));
  const final = escritas.slice(corpo.length);
  while (final.length && corpo.length && !corpo.at(-1)!.trim()) corpo.pop();
  const primeira = escritas.find((linha) => linha.trim()) ?? '';
  // A petition begins with whom it speaks to, and its head ends where sentences begin.
  const dirigido = DESTINATARIO.test(primeira);
  let noInicio = dirigido || nomeia(titulo, primeira);

  const formadas = corpo.map((linha, indice): Linha => {
    if (noInicio && nomeia(titulo, linha)) {
      noInicio = false;
      return { papel: 'titulo', texto: linha };
    }
    noInicio &&= linha.length < MAIOR_TITULO && !/[.,;:!?]\s*$/.test(linha);
    if (noInicio) return { papel: 'inicio', texto: linha };
    if (eTitulo(linha)) return { papel: 'secao', texto: linha };
    return { papel: final.length && indice === corpo.length - 1 ? 'ultimo' : 'paragrafo', texto: linha };
  });
  for (const [indice, linha] of final.entries()) {
    const afastada = indice > 0 && !final[indice - 1]!.trim();
    if (linha.trim()) formadas.push({ papel: REGRA.test(linha) ? 'regra' : 'fecho', texto: linha, afastada });
  }
  const comNome =
    dirigido || maiusculas(texto).includes(maiusculas(titulo)) || formadas.some(({ papel }) => papel === 'titulo');
  return comNome ? formadas : [{ papel: 'titulo', texto: maiusculas(titulo) }, ...formadas];
}
