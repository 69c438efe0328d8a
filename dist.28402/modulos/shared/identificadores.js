/*
 * Describes, validates and masks the identifiers used in searches. `normalizar` picks a strict
 * rule by type and returns the canonical value or throws; `formatar` picks a lenient mask that
 * accepts unfinished input and checks no verification digits. Both ignore case in the type name.
 */
import { digitosVerificadores } from './cnj.js';
import { cnpjValido, cpfValido } from './documentos.js';
import { comoTexto, somenteDigitos } from './texto.js';

/**
 * Keys match those of `normalizadores` and `formatadores`; a new type needs an entry in all three.
 */
const campos = {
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
    hint: 'Informe os 20 dígitos do número processual.',
  },
  legislacao: {
    label: 'Assunto legislativo',
    placeholder: 'Ex.: responsabilidade civil',
    hint: 'Descreva o tema jurídico sem dados pessoais.',
  },
};
const UFS = new Set('AC AL AP AM BA CE DF ES GO MA MT MS MG PA PB PR PE PI RJ RN RS RO RR SC SP SE TO'.split(' '));
const letrasEDigitos = (valor) =>
  comoTexto(valor)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '');
/**
 * Empty input is refused here, unlike in `validar` of the CNJ module.
 */
function normalizarCnj(valor) {
  const digitos = somenteDigitos(valor);
  if (digitos.length !== 20) throw new Error('Informe os 20 dígitos do número CNJ.');
  if (digitosVerificadores(digitos.slice(0, 7), digitos.slice(9)) !== digitos.slice(7, 9)) {
    throw new Error('Número CNJ inválido: dígitos verificadores não conferem.');
  }
  return digitos;
}
function normalizarOab(valor) {
  // A separator is required: '123456 - rj' gives '123456/RJ', while '123456rj' does not match and
  // is refused.
  const [, inscricao, estado] = /^(\d{1,9})\s*[/\s-]\s*([a-z]{2})$/i.exec(valor) ?? [];
  const uf = estado?.toUpperCase();
  if (!inscricao || !uf || !UFS.has(uf)) throw new Error('Informe a inscrição e UF, como 123456/RJ.');
  return `${inscricao}/${uf}`;
}
function conferido(texto, valido, recusa) {
  if (!valido) throw new Error(recusa);
  return texto;
}
const normalizadores = {
  cpf(valor) {
    const digitos = somenteDigitos(valor);
    return conferido(digitos, cpfValido(digitos), 'CPF inválido. Confira os 11 dígitos verificadores.');
  },
  cnpj(valor) {
    // Letters are kept because a CNPJ is handled as 14 characters, not only digits.
    const texto = letrasEDigitos(valor);
    return conferido(texto, cnpjValido(texto), 'CNPJ inválido. Confira os 14 caracteres e os dígitos verificadores.');
  },
  cnj: normalizarCnj,
  oab: normalizarOab,
  legislacao(valor) {
    const tema = valor.replace(/\s+/g, ' ');
    const aceito = tema.length >= 3 && tema.length <= 120;
    return conferido(tema, aceito, 'Informe um tema legislativo de 3 a 120 caracteres.');
  },
};
function normalizar(tipo, valor) {
  const chave = tipo.toLowerCase();
  // Checks own keys only, so an inherited name such as 'constructor' is not taken for a type.
  if (!Object.hasOwn(normalizadores, chave)) throw new Error('Selecione um tipo de pesquisa válido.');
  // Rules receive trimmed text, which the anchored OAB pattern and the length limits for
  // legislation rely on.
  return normalizadores[chave](comoTexto(valor).trim());
}
/**
 * Each separator goes before the character at its index, so it appears only once that character
 * exists: with the CPF mask '123' stays as is and '1234' becomes '123.4'.
 */
const mascarar = (texto, separadores) =>
  [...texto].map((letra, indice) => (separadores[indice] ?? '') + letra).join('');
function formatarOab(valor) {
  // Eleven characters hold nine digits and two letters, so '123456rj' becomes '123456/RJ'.
  const [, inscricao, uf] = /^(\d{0,9})([A-Z]{0,2})$/.exec(letrasEDigitos(valor).slice(0, 11)) ?? [];
  // Empty input matches with an empty number, hence the comparison with undefined rather than a
  // truth test.
  if (inscricao !== void 0) return uf ? `${inscricao}/${uf}` : inscricao;
  // Text in another order, such as 'RJ123', is only uppercased, stripped and cut to 12 characters.
  return comoTexto(valor)
    .toUpperCase()
    .replace(/[^A-Z0-9/]/g, '')
    .slice(0, 12);
}
const formatadores = {
  cpf: (valor) => mascarar(somenteDigitos(valor).slice(0, 11), { 3: '.', 6: '.', 9: '-' }),
  cnpj: (valor) => mascarar(letrasEDigitos(valor).slice(0, 14), { 2: '.', 5: '.', 8: '/', 12: '-' }),
  cnj: (valor) => mascarar(somenteDigitos(valor).slice(0, 20), { 7: '-', 9: '.', 13: '.', 14: '.', 16: '.' }),
  oab: formatarOab,
  legislacao: (valor) => comoTexto(valor).slice(0, 120),
};
function formatar(tipo, valor) {
  const chave = tipo.toLowerCase();
  // An unknown type does not throw here: the first 14 digits are returned.
  if (!Object.hasOwn(formatadores, chave)) return somenteDigitos(valor).slice(0, 14);
  return formatadores[chave](valor);
}

export { campos, formatar, normalizar };
