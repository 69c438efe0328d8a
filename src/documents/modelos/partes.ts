import { noMeio } from './texto.js';

/** Whoever agrees with the client, as somebody typed them with their papers: who has to sign. */

/** What stands behind a name and describes its owner, also where it begins with a capital. */
const DESCRICAO =
  '(?:CPF|CNPJ|RG|OAB|CEP|inscrit|portador|brasileir|estrangeir|solteir|casad[oa]\\b|divorciad|viúv|separad[oa]\\b|união estável|maior\\b|menor\\b|pessoa\\b|empresa\\b|sociedade\\b|residente|domiciliad|com sede|endereço|representad|neste ato|estado civil|nacionalidade|profissão|telefone|e-?mail|bairro|rua\\b|r\\.|avenida|av\\b|alameda|travessa|praça|estrada|rodovia)';
const DESCREVE = RegExp(`^${DESCRICAO}`, 'i');

/** Where a name ends: its own commas go on with a capital, as in "Silva, Souza & Cia. Ltda.". */
const FINS = [
  /\s*[,(–—]\s*(?=[\p{Ll}\d])/u,
  /(?:\s*[,(–—-]\s*|\s+)(?=(?:CPF|CNPJ|RG)\b)/i,
  RegExp(`\\s*[,(–—]\\s*(?=${DESCRICAO})`, 'i'),
];

const MARCADOR = /^(?:(?:e|\(?[a-z\d]{1,2}[).]|[–—•-])\s+)+/;

/** Another one begins behind a semicolon, or on a line with a CPF of its own: an address goes on there too. */
const separador = (texto: string): RegExp =>
  /\d/.test(texto) ? /;|\n(?<=\b(?:CPF|CNPJ)\b.*[\d.)][^\S\n]*\n)(?=.*\b(?:CPF|CNPJ)\b)/i : /[;\n]/;

const VARIOS = /\b(?:brasileir|casad|solteir|divorciad)[oa]s\b|\b(?:ambos|residentes|portadores|CPFs)\b/i;
const CASAL = /^(\p{Lu}\S* .*\S) e (\p{Lu}\S* .*\S)$/u;

const EMPRESA = /&|\bCNPJ\b|\b(?:Ltda|S\.?\/?A|Cia|Associados)\b/i;

/** The names in one part of the text: a couple shares what describes it. */
function nomesDe(parte: string): string[] {
  const [primeiraLinha = ''] = parte.split('\n');
  const inteiro = FINS.reduce((inicio, fim) => inicio.split(fim, 1)[0]!, noMeio(primeiraLinha));
  // "Rui Reis, Engenheiro Civil, CPF 1": people's names have no commas.
  const nome = /\bCPF\b/i.test(parte) && !EMPRESA.test(parte) ? inteiro.split(',', 1)[0]! : inteiro;
  return (VARIOS.test(parte) && CASAL.exec(nome)?.slice(1)) || [nome];
}

/** "Empresa Brasileira de Correios, CNPJ 1" begins like a description and is none. */
function eEmpresa(parte: string): boolean {
  const [nome = ''] = parte.split(/\s*(?:[,(]|\bCNPJ\b)/, 1);
  const comDocumento = /^[\s,(]*CNPJ\b/.test(parte.slice(nome.length));
  return /^\S+ (?:&|\p{Lu})/u.test(nome) && (comDocumento || EMPRESA.test(nome));
}

/**
 * One word is a company, "Serasa"; but where semicolons part a description too, it is a place or a profession, unless
 * what follows describes a company.
 */
const DESCRITO = RegExp(`;\\s*${DESCRICAO}`, 'i');
const DE_EMPRESA = /^(?:pessoa jurídica|(?:inscrit.*)?\bCNPJ)\b/i;
const eDetalhe = (parte: string, seguinte: string, texto: string): boolean =>
  /^\S+$/.test(parte) && DESCRITO.test(texto) && !DE_EMPRESA.test(seguinte);

const comecaOutra = (parte: string, seguinte: string, texto: string): boolean =>
  /^\p{Lu}/u.test(parte) && (eEmpresa(parte) || !(DESCREVE.test(parte) || eDetalhe(parte, seguinte, texto)));

export const nomesDasPartes = (texto: string): string[] =>
  texto
    .split(separador(texto))
    .map((parte) => parte.trim().replace(MARCADOR, ''))
    .filter((parte, indice, partes) => parte && (!indice || comecaOutra(parte, partes[indice + 1] ?? '', texto)))
    .flatMap(nomesDe);

/** Whether more people seem to agree than have a line to sign on. */
export function faltaAlguem(texto: string): boolean {
  const nomes = nomesDasPartes(texto);
  const documentos = texto.match(/\b(?:CPF|CNPJ)\b(?!\/)/gi)?.length ?? 0;
  // Who signs for a company has a CPF too.
  const representada = /\b(?:representad|sóci|administrador|diretor)/i.test(texto);
  if (documentos > nomes.length) return !representada;
  return nomes.length === 1 && (VARIOS.test(texto) || (!documentos && CASAL.test(nomes[0]!)));
}
