import { normalizar } from '../identificadores.js';
import { comoTexto, somenteDigitos } from '../texto.js';
import type { IdentificadorClassificado, TipoDeConsulta } from './pesquisa.js';

/** What a typed text is: a lawsuit, a lawyer, a person, a company or a name. */

const LIMITE = 140;
/** As much as a field takes of what is pasted: a lawsuit's number may stand anywhere in a line. */
export const MAIOR_TRECHO = 1000;

/** What word processors put in the place of a hyphen. */
const TRACOS = /[\u2010-\u2015\u2212\uFE58\uFE63\uFF0D]/g;
/** The accents that many type for an apostrophe: "Sant´Ana". */
const ACENTOS_SOLTOS = /[´`]/g;
/** What stands around something in an e-mail or a list; the address behind a name too. */
const ENDERECO = /<?[^<>\s@]+@[^<>\s@]+>?/g;
const AO_REDOR = /^[\s"'“”‘’«»;,•]+|[\s"'“”‘’«»;,:]+$/g;
/** What a petition or a publication says of a party: "Autora: Maria da Silva e outros"; "OAB: SP123456" is a lawyer. */
const PAPEL = /^(?:(?!oab:)\p{L}[\p{L}() ]{1,30}: ?)+(?=\p{L})| e outr[oa]s?(?:\(s\))?(?: \(\d+\))?$/giu;

/** What was typed or pasted, without what only surrounds it. */
export const limpar = (entrada: unknown): string =>
  comoTexto(entrada)
    .slice(0, MAIOR_TRECHO)
    .normalize('NFC')
    .replace(/\p{Cf}/gu, '')
    .replace(TRACOS, '-')
    .replace(ACENTOS_SOLTOS, "'")
    .replace(ENDERECO, '')
    .replace(/\s+/g, ' ')
    .replace(AO_REDOR, '')
    .replace(PAPEL, '');

/** What people write in front of a number. */
const ANTES_DO_NUMERO = /^(?:(?:processo|autos|cpf|cnpj|n(?:\.?[º°o]|\.))(?:\/mf)?[ :.]*)+(?=\d)(?!\d{1,4} \p{L}{2})/iu;
/** A registration and its state, whichever comes first. "OAB - Seccional do Rio de Janeiro" is a party. */
const OAB =
  /^(?:OAB(?![a-z]{3}|\D*[a-z]{3}\D*$)|\d[\d.]{0,11}(?:-?[a-z])? ?[/ -] ?[a-z]{2}$|[a-z]{2} ?[/ -] ?\d[\d.]{0,11}(?:-?[a-z])?$|[a-z]{2}\d{5,6}(?:-[a-z])?$)/i;

/** A lawsuit's number, wherever it stands; older papers write it without its first zeros. */
const CNJ = /(?<!\d)(?:\d{1,7}(?:\.| ?- ?)\d\d\.?\d{4}\.?\d\.?\d\d\.?\d{4}|\d{20})(?!\d)/g;
/** The lawsuits that a text names, each once. */
const processosEm = (texto: string): string[] => [
  ...new Set(texto.match(CNJ)?.map((numero) => somenteDigitos(numero).padStart(20, '0'))),
];
/** The one lawsuit that a pasted line names; what was typed where it names none, or several. */
export function numeroColado(entrada: string): string {
  const [numero, ...outros] = processosEm(limpar(entrada));
  return numero && !outros.length ? numero : entrada;
}
const CNJ_CORTADO = /(?<!\d)\d{1,7}-\d\d\.\d{4}(?!\d)/;
/** A document beside a name, or the number that the registers add to whoever trades alone. */
const DOCUMENTO =
  /\(?(?<![\p{L}\d])(?:[\dA-Z]{2}\.[\dA-Z]{3}\.[\dA-Z]{3}(?![\p{L}\d])[\dA-Z/-]*|\d[\d./-]{6,}\d)(?![\p{L}\d])\)?/gu;
const COM_DOCUMENTO = /(?<!\p{L})(?:cpf|cnpj)(?!\p{L})/iu;
/** "OAB 33ª Subseção" is a party. */
const COM_OAB = /(?<!\p{L})oab(?:[ :/-]*[a-z]{2}(?![a-z]))?[ :/-]*(?:sob o )?(?:n[º°o.]* ?)?\d[\d.]{2,}(?![\dªº])/iu;
/** A registration without that word: "123.456/SP", or "SP123456" as in headings. */
const COM_INSCRICAO = /(?<![\p{L}\d.])(?:\d[\d.]{4,6}(?:-?[A-Z])?\/[A-Z]{2}|[A-Z]{2}\d{5,6}(?:-[A-Z])?)(?![\p{L}\d])/u;
/** "Maria da Silva x Banco Aurora" is a lawsuit. */
const DUAS_PARTES = /\p{L}\.? (?:x|×|vs\.?) \p{L}/u;

/** What people and companies have beside their names: a CPF, a CNPJ or its beginning, a day of birth. */
const DE_ALGUEM =
  /^\(?(?:\d{3}\.?\d{3}\.?\d{3}[-/]?\d\d|[\dA-Z]{2}\.?[\dA-Z]{3}\.?[\dA-Z]{3}(?:\/?[\dA-Z]{4}-?\d\d)?|\d\d\/\d\d\/\d{4})\)?$/;
/** Any other is that of an old lawsuit, of an appeal, of a police report: what stands before it is no name. */
const NUMERO_DE_ALGO = /(?<!\p{L})n(?:[º°o]|\.[º°o]?) ?\d[\d.]{4,}/iu;

/** A name without some part of it, and without what then hangs loose. */
export const semTrecho = (nome: string, trecho: RegExp): string =>
  nome
    .replace(trecho, ' ')
    .replace(/\s+/g, ' ')
    .replace(/^[\s-]+|[\s,-]+$/g, '');

/** A name as any source can know it. */
export const semDocumento = (nome: string): string => semTrecho(nome, DOCUMENTO);

const SO_UM = 'Pesquise por um só: o nome, o CPF ou CNPJ, a OAB com a UF ou o número do processo.';
const DESCONHECIDO = 'Este número não é um número CNJ, um CPF, um CNPJ nem uma OAB com a UF.';

/** Why a name can't be searched together with what stands beside it; empty text where nothing does. */
export function alemDoNome(texto: string): string {
  const numeros = texto.match(DOCUMENTO) ?? [];
  const deOutro = (COM_DOCUMENTO.test(texto) && numeros.length) || texto.search(CNJ) >= 0;
  if (deOutro || [COM_OAB, COM_INSCRICAO, DUAS_PARTES].some((padrao) => padrao.test(texto))) return SO_UM;
  return NUMERO_DE_ALGO.test(texto) || !numeros.every((numero) => DE_ALGUEM.test(numero)) ? DESCONHECIDO : '';
}

const classificado = (tipo: TipoDeConsulta, valor: string, exibicao = valor): IdentificadorClassificado => ({
  tipo,
  valor,
  exibicao,
});

/** Classifies free input. Personal numbers and names are not echoed. */
export function identificar(entrada: unknown): IdentificadorClassificado {
  const escrito = limpar(entrada);
  const [numero, ...outros] = processosEm(escrito);
  if (outros.length) throw new Error(SO_UM);
  if (numero) return classificado('cnj', normalizar('cnj', numero));
  if (!escrito || escrito.length > LIMITE || /[\u0000-\u001f\u007f<>]/.test(escrito)) {
    throw new Error('Informe o que pesquisar, em até 140 caracteres.');
  }
  if (CNJ_CORTADO.test(escrito)) throw new Error('Informe os 20 dígitos do número CNJ.');
  if (OAB.test(escrito)) return classificado('oab', normalizar('oab', escrito));
  const texto = escrito.replace(ANTES_DO_NUMERO, '');
  const digitos = somenteDigitos(texto).length;
  const soPontuado = /^[\d. -]+$/.test(texto);
  if (soPontuado && digitos === 20) return classificado('cnj', normalizar('cnj', texto));
  if (soPontuado && digitos === 11) return classificado('cpf', normalizar('cpf', texto), 'CPF validado');
  return comoCnpj(texto, digitos) ?? comoNome(texto);
}

const COM_PONTOS = /^[a-z\d]{2}\.[a-z\d]{3}\.[a-z\d]{3}\/[a-z\d]{4}-\d\d$/i;

function comoCnpj(texto: string, digitos: number): IdentificadorClassificado | undefined {
  const numerico = digitos === 14 && /^[\d./ -]+$/.test(texto);
  const comLetras = /^[a-z\d./ -]{14,19}$/i.test(texto) && /[a-z]/i.test(texto) && digitos > 0;
  if (!numerico && !comLetras) return undefined;
  try {
    return classificado('cnpj', normalizar('cnpj', texto), 'CNPJ validado');
  } catch (erro) {
    // With letters in it, it may as well be something else, unless it is written as nothing else is.
    if (digitos === 14 || COM_PONTOS.test(texto)) throw erro;
    return undefined;
  }
}

/** "Banco C6 S.A.", "3M do Brasil Ltda" and "Construtora 21 de Abril (em recuperação)" are names too. */
function comoNome(escrito: string): IdentificadorClassificado {
  if (/^\d[\d./ -]*$/.test(escrito)) throw new Error(DESCONHECIDO);
  const recusa = alemDoNome(escrito);
  if (recusa) throw new Error(recusa);
  const texto = semDocumento(escrito);
  const soLetras = /^\p{L}[\p{L}\p{M} '’.&-]*$/u.test(texto) && texto.includes(' ');
  const palavras = texto.match(/(?<![\p{L}\d])\p{L}[\p{L}\d][\p{L}\p{M}'’-]*/gu) ?? [];
  const comOutros = /^[\p{L}\d(][\p{L}\p{M}\d '’.,&/()ºª-]*$/u.test(texto) && palavras.length > 1;
  if (texto.length < 5 || !(soLetras || comOutros)) {
    throw new Error('Informe o nome completo, com o sobrenome.');
  }
  return classificado('nome', texto, 'Nome completo');
}

/** Classifies an input whose kind the user chose. A name field that receives a number yields that number's search. */
export function classificar(tipo: string, entrada: unknown): IdentificadorClassificado {
  const escolhido = tipo.toLowerCase();
  if (escolhido === 'nome') return identificar(entrada);
  const colado = escolhido === 'cnj' ? numeroColado(comoTexto(entrada)) : entrada;
  const valor = normalizar(escolhido, escolhido === 'cnpj' ? limpar(colado).replace(ANTES_DO_NUMERO, '') : colado);
  if (escolhido === 'legislacao') return classificado('legislacao', valor, 'Tema legislativo');
  const resposta = classificado(escolhido as TipoDeConsulta, valor);
  return escolhido === 'oab' ? { ...resposta, uf: valor.slice(-2) } : resposta;
}
