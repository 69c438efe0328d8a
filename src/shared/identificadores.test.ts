/*
 * Runs identifiers through strict normalising, lenient formatting while typing, document cleaning
 * and the printed registration. The first two tables split normalizar between values it accepts
 * and sentences it throws. The later ones cover functions that return a result even for input they
 * can't read.
 */
import { expect, test } from 'vitest';
import {
  documentoLimpo,
  formatar,
  formatarDocumento,
  inscricaoNaOab,
  normalizar,
  semUf,
  validoDocumento,
} from './identificadores.js';

// The type's case doesn't matter. In "OAB/SP 70.472-B" the prefix and dots go first, then the
// letter is matched but not kept, which leaves 70472/SP.
test.each([
  ['cpf', '123.456.789-09', '12345678909'],
  ['CPF', ' 12345678909 ', '12345678909'],
  ['cnpj', '12.abc.345/01de-35', '12ABC34501DE35'],
  ['cnpj', '11.222.333/0001-81', '11222333000181'],
  ['cnj', '0001234-72.2024.8.19.0001', '00012347220248190001'],
  ['cnj', '0001234-41.2024.0.19.0001', '00012344120240190001'], // a segment that doesn't exist is the store's concern
  ['oab', '123456 rj', '123456/RJ'],
  ['oab', '00123-RJ', '123/RJ'],
  ['oab', 'rj 123456', '123456/RJ'],
  ['oab', 'OAB/RJ nº 123.456', '123456/RJ'],
  ['oab', 'sp 13.032', '13032/SP'],
  ['oab', 'OAB/SP 70.472-B', '70472/SP'],
  ['oab', '4743a/rs', '4743/RS'],
  ['legislacao', '  responsabilidade \n civil ', 'responsabilidade civil'],
])('%s "%s" is kept as %s', (tipo, valor, canonico) => expect(normalizar(tipo, valor)).toBe(canonico));

// "RJ 123456/SP" fails for naming two states, and ten digits exceed the nine allowed.
// "constructor" is refused because only the table's own keys count, not inherited ones.
test.each([
  ['cpf', '111.111.111-11', 'CPF inválido. Confira os 11 dígitos.'],
  ['cpf', '123.456.789-19', 'CPF inválido. Confira os 11 dígitos.'],
  ['cnpj', '00.000.000/0000-00', 'CNPJ inválido. Confira os 14 caracteres.'],
  ['cnpj', '12.ABC.345/01DE-53', 'CNPJ inválido. Confira os 14 caracteres.'],
  ['cnj', '0001234-72.2024.8.19.001', 'Informe os 20 dígitos do número CNJ.'],
  ['cnj', '0001234-73.2024.8.19.0001', 'Número CNJ inválido. Confira os 20 dígitos.'],
  ['oab', 'RJ 123456/SP', 'Informe a inscrição e UF, como 123456/RJ.'],
  ['oab', '123456/XX', 'Informe a inscrição e UF, como 123456/RJ.'],
  ['oab', '1234567890/RJ', 'Informe a inscrição e UF, como 123456/RJ.'],
  ['legislacao', 'lê', 'Informe um tema legislativo de 3 a 120 caracteres.'],
  ['nome', 'Maria Silva', 'Escolha o que pesquisar.'],
  ['constructor', 'x', 'Escolha o que pesquisar.'],
])('%s "%s" is refused', (tipo, valor, recusa) => expect(() => normalizar(tipo, valor)).toThrow(recusa));

// A separator waits for the character after it: seven digits show no hyphen, the eighth brings it.
// Digits past the twentieth are cut.
test.each([
  ['cnj', '0001234', '0001234'],
  ['cnj', '000123472', '0001234-72'],
  ['cnj', '000123472202481900019999', '0001234-72.2024.8.19.0001'],
  ['cpf', '1234', '123.4'],
  ['oab', '123456rj', '123456/RJ'],
  ['oab', 'rj/123456', 'RJ/123456'],
  ['cnpj', '12abc', '12.ABC'],
  ['outro', '123 456', '123456'],
])('%s "%s" shows as %s while it is typed', (tipo, valor, mostrado) => expect(formatar(tipo, valor)).toBe(mostrado));

// For 100.000.001-08 the first sum is 10 + 2 = 12, and 120 % 11 leaves 10, written as 0.
test.each([
  ['', true, ''],
  ['não informado', true, ''],
  ['529.982.247-25', true, '52998224725'],
  ['CPF nº 529.982.247-25', true, '52998224725'],
  ['529.982.247-24', false, '52998224724'],
  ['100.000.001-08', true, '10000000108'], // a remainder of 10 counts as 0
  ['111.111.111-11', false, '11111111111'], // its check digits would work out
  ['11.222.333/0001-81', true, '11222333000181'],
  ['11.222.333/0001-80', false, '11222333000180'],
  ['1122233300018', false, '1122233300018'],
  ['12.abc.345/01DE-35', true, '12ABC34501DE35'],
  ['52.A99.8B2/247C-25', false, '52A998B2247C25'], // its digits alone are somebody's CPF
])('the document "%s" is valid: %s', (documento, valido, limpo) => {
  // The cleaned text is compared for invalid documents too, since cleaning doesn't judge check
  // digits.
  expect([validoDocumento(documento), documentoLimpo(documento)]).toEqual([valido, limpo]);
});

test('a document is shown as people write it', () => {
  // Length picks the mask, 11 or 14 characters once cleaned; "RG 123" cleans to three digits and
  // so comes back as typed.
  const mostrados = ['52998224725', '12abc34501de35', 'RG 123', undefined].map(formatarDocumento);
  expect(mostrados).toEqual(['529.982.247-25', '12.ABC.345/01DE-35', 'RG 123', '']);
});

// Unlike normalizar, printing keeps the letter after the number. Two registrations in one text
// don't match the pattern and stay as typed.
test.each([
  ['123456/SP', 'OAB/SP 123.456'],
  ['OAB/RJ nº 9.876', 'OAB/RJ 9.876'],
  ['OAB-RJ: 9876', 'OAB/RJ 9.876'],
  ['123456sp', 'OAB/SP 123.456'],
  ['oab sp 123456-a', 'OAB/SP 123.456-A'],
  ['OABSP 123456', 'OAB/SP 123.456'],
  ['SP 123.456 e RJ 9.876', 'SP 123.456 e RJ 9.876'],
  ['123456', '123456'],
])('the registration %s is printed as %s', (digitada, impressa) => {
  expect(inscricaoNaOab(digitada)).toBe(impressa);
  // The comparison becomes 1 or 0: only the bare number gets the sentence asking for a state.
  expect(semUf(digitada)).toHaveLength(Number(impressa === '123456'));
});
