import { digitosVerificadores } from './cnj.js';
import { comoTexto, somenteDigitos } from './texto.js';

/** How what identifies a person, a lawyer or a lawsuit is checked, kept and shown while it is typed. */

type TipoDeIdentificador = 'cpf' | 'cnpj' | 'oab' | 'cnj' | 'legislacao';

export const campos: Readonly<Record<TipoDeIdentificador, { label: string; placeholder: string; hint: string }>> = {
  cpf: { label: 'CPF', placeholder: '000.000.000-00', hint: 'Informe os 11 dígitos do CPF.' },
  cnpj: { label: 'CNPJ', placeholder: '00.000.000/0000-00', hint: 'Informe os 14 caracteres do CNPJ.' },
  oab: {
    label: 'OAB / UF',
    placeholder: 'Ex.: 123456/RJ',
    hint: 'Informe o número da inscrição e a UF, separados por /.',
  },
  cnj: {
    label: 'Número CNJ',
    placeholder: '0000000-00.0000.0.00.0000',
    hint: 'Informe os 20 dígitos do número CNJ.',
  },
  legislacao: {
    label: 'Assunto legislativo',
    placeholder: 'Ex.: responsabilidade civil',
    hint: 'Escreva o assunto, sem dados pessoais.',
  },
};

export const UFS: ReadonlySet<string> = new Set(
  'AC AL AP AM BA CE DF ES GO MA MT MS MG PA PB PR PE PI RJ RN RS RO RR SC SP SE TO'.split(' '),
);

/** Sum of the characters' values times the weights; a letter of a CNPJ counts as its code less that of "0". */
const somar = (texto: string, pesos: readonly number[]): number =>
  pesos.reduce((soma, peso, indice) => soma + peso * (texto.charCodeAt(indice) - 48), 0);

const todosIguais = (texto: string): boolean => new Set(texto).size === 1;

export function cpfValido(texto: string): boolean {
  if (!/^\d{11}$/.test(texto) || todosIguais(texto)) return false;
  const pesos = [11, 10, 9, 8, 7, 6, 5, 4, 3, 2];
  const digito = (quantos: number) => ((somar(texto, pesos.slice(10 - quantos)) * 10) % 11) % 10;
  return texto.endsWith(`${digito(9)}${digito(10)}`);
}

/** Since 2026 the first twelve characters of a CNPJ may be letters. */
export function cnpjValido(texto: string): boolean {
  if (!/^[A-Z0-9]{12}\d\d$/.test(texto) || todosIguais(texto)) return false;
  const pesos = [6, 5, 4, 3, 2, 9, 8, 7, 6, 5, 4, 3, 2];
  const digito = (quantos: number) => {
    const resto = somar(texto, pesos.slice(13 - quantos)) % 11;
    return resto < 2 ? 0 : 11 - resto;
  };
  return texto.endsWith(`${digito(12)}${digito(13)}`);
}

const letrasEDigitos = (valor: unknown): string =>
  comoTexto(valor)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '');

/**
 * A CPF or a CNPJ as it is kept, without its separators. Letters belong to it only where a CNPJ may have them: dropped,
 * they could leave the digits of somebody's CPF.
 */
export function documentoLimpo(valor: unknown): string {
  const texto = letrasEDigitos(valor);
  const comLetras = /\d[A-Z]+\d/.test(texto) || /^(?!CPF)[A-Z0-9]{12}\d\d$/.test(texto);
  return comLetras ? texto : somenteDigitos(valor);
}

/** No document, or a CPF or CNPJ whose check digits are right. */
export function validoDocumento(valor: unknown): boolean {
  const documento = documentoLimpo(valor);
  return !documento || cpfValido(documento) || cnpjValido(documento);
}

function normalizarCnj(valor: string): string {
  const digitos = somenteDigitos(valor);
  if (digitos.length !== 20) throw new Error('Informe os 20 dígitos do número CNJ.');
  if (digitosVerificadores(digitos.slice(0, 7), digitos.slice(9)) !== digitos.slice(7, 9)) {
    throw new Error('Número CNJ inválido. Confira os 20 dígitos.');
  }
  return digitos;
}

/**
 * "OAB/RJ 123.456", "RJ 123456" and "0123456-RJ" name one lawyer. Sources are asked by the number alone, without the
 * letter that some registrations have.
 */
function normalizarOab(valor: string): string {
  const limpo = valor
    .toUpperCase()
    .replace(/^OAB[\s:#/-]*/, '')
    .replace(/N[º°O.]{1,2}\s*(?=\d)/, '')
    .replaceAll('.', '');
  const [, antes, inscricao, depois] =
    /^([A-Z]{2})?[\s/-]*(\d{1,9})(?:-?[A-Z](?![A-Z]))?(?:[/\s-]*([A-Z]{2}))?$/.exec(limpo) ?? [];
  const uf = antes ?? depois ?? '';
  if (!Number(inscricao) || !UFS.has(uf) || (antes && depois)) {
    throw new Error('Informe a inscrição e UF, como 123456/RJ.');
  }
  return `${Number(inscricao)}/${uf}`;
}

function conferido(texto: string, valido: boolean, recusa: string): string {
  if (!valido) throw new Error(recusa);
  return texto;
}

const normalizadores: Readonly<Record<TipoDeIdentificador, (valor: string) => string>> = {
  cpf(valor) {
    const digitos = somenteDigitos(valor);
    return conferido(digitos, cpfValido(digitos), 'CPF inválido. Confira os 11 dígitos.');
  },
  cnpj(valor) {
    const texto = letrasEDigitos(valor);
    return conferido(texto, cnpjValido(texto), 'CNPJ inválido. Confira os 14 caracteres.');
  },
  cnj: normalizarCnj,
  oab: normalizarOab,
  legislacao(valor) {
    const tema = valor.replace(/\s+/g, ' ');
    const aceito = tema.length >= 3 && tema.length <= 120;
    return conferido(tema, aceito, 'Informe um tema legislativo de 3 a 120 caracteres.');
  },
};

/** The one form in which an identifier is searched and kept. Fails with the sentence that the user reads. */
export function normalizar(tipo: string, valor: unknown): string {
  const chave = tipo.toLowerCase();
  if (!Object.hasOwn(normalizadores, chave)) throw new Error('Escolha o que pesquisar.');
  return normalizadores[chave as TipoDeIdentificador](comoTexto(valor).trim());
}

/** Puts each separator before the character of its place, so that it appears only once that one is typed. */
const mascarar = (texto: string, separadores: Readonly<Record<number, string>>): string =>
  [...texto].map((letra, indice) => (separadores[indice] ?? '') + letra).join('');

function formatarOab(valor: unknown): string {
  const [, inscricao, uf] = /^(\d{0,9})([A-Z]{0,2})$/.exec(letrasEDigitos(valor).slice(0, 11)) ?? [];
  if (inscricao !== undefined) return uf ? `${inscricao}/${uf}` : inscricao;
  return comoTexto(valor)
    .toUpperCase()
    .replace(/[^A-Z0-9/]/g, '')
    .slice(0, 12);
}

const INSCRICAO =
  /^(?:OAB)?[\s:/-]*([A-Z]{2})?[\s:/-]*(?:n[º°o.]*\s*)?(\d[\d.]*)(?:-?([A-Z]))?(?:[\s/-]*([A-Z]{2}))?$/i;

/** A lawyer's registration as it stands under his name; what can't be read as one stays as it was typed. */
export function inscricaoNaOab(valor: unknown): string {
  const texto = comoTexto(valor).trim();
  const [, antes, numero = '', letra, depois] = INSCRICAO.exec(texto) ?? [];
  const uf = (antes ?? depois)?.toUpperCase();
  if (!uf || !UFS.has(uf)) return texto;
  const milhares = somenteDigitos(numero).replace(/\B(?=(\d{3})+$)/g, '.');
  return `OAB/${uf} ${milhares}${letra ? `-${letra.toUpperCase()}` : ''}`;
}

/** Each state has its own number 234567: says so of a registration that names none. */
export function semUf(oab: unknown): string[] {
  const siglas =
    inscricaoNaOab(oab)
      .toUpperCase()
      .match(/(?<!\p{L})[A-Z]{2}(?!\p{L})/gu) ?? [];
  return !somenteDigitos(oab) || siglas.some((sigla) => UFS.has(sigla))
    ? []
    : ['Escreva a OAB com a UF, como 234567/SP.'];
}

const formatadores: Readonly<Record<TipoDeIdentificador, (valor: unknown) => string>> = {
  cpf: (valor) => mascarar(somenteDigitos(valor).slice(0, 11), { 3: '.', 6: '.', 9: '-' }),
  cnpj: (valor) => mascarar(letrasEDigitos(valor).slice(0, 14), { 2: '.', 5: '.', 8: '/', 12: '-' }),
  cnj: (valor) => mascarar(somenteDigitos(valor).slice(0, 20), { 7: '-', 9: '.', 13: '.', 14: '.', 16: '.' }),
  oab: formatarOab,
  legislacao: (valor) => comoTexto(valor).slice(0, 120),
};

/** A CPF or a CNPJ as people write it; anything else stays as it is. */
export function formatarDocumento(valor: unknown): string {
  const documento = documentoLimpo(valor);
  const tipo = { 11: 'cpf', 14: 'cnpj' }[documento.length];
  return tipo ? formatar(tipo, documento) : comoTexto(valor);
}

/** What a field shows while an identifier is being typed. */
export function formatar(tipo: string, valor: unknown): string {
  const chave = tipo.toLowerCase();
  if (!Object.hasOwn(formatadores, chave)) return somenteDigitos(valor).slice(0, 14);
  return formatadores[chave as TipoDeIdentificador](valor);
}
