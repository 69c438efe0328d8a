import { expect, test } from 'vitest';
import { formatar, normalizar } from './identificadores.js';

test.each([
  ['cpf', '123.456.789-09', '12345678909'],
  ['CPF', ' 12345678909 ', '12345678909'],
  ['cnpj', '12.abc.345/01de-35', '12ABC34501DE35'],
  ['cnpj', '11.222.333/0001-81', '11222333000181'],
  ['cnj', '0001234-72.2024.8.19.0001', '00012347220248190001'],
  ['cnj', '0001234-41.2024.0.19.0001', '00012344120240190001'], // a segment that doesn't exist is the store's concern
  ['oab', '123456 rj', '123456/RJ'],
  ['oab', '00123-RJ', '00123/RJ'],
  ['legislacao', '  responsabilidade \n civil ', 'responsabilidade civil'],
])('%s "%s" is kept as %s', (tipo, valor, canonico) => expect(normalizar(tipo, valor)).toBe(canonico));

test.each([
  ['cpf', '111.111.111-11', 'CPF inválido. Confira os 11 dígitos verificadores.'],
  ['cpf', '123.456.789-19', 'CPF inválido. Confira os 11 dígitos verificadores.'],
  ['cnpj', '00.000.000/0000-00', 'CNPJ inválido. Confira os 14 caracteres e os dígitos verificadores.'],
  ['cnpj', '12.ABC.345/01DE-53', 'CNPJ inválido. Confira os 14 caracteres e os dígitos verificadores.'],
  ['cnj', '0001234-72.2024.8.19.001', 'Informe os 20 dígitos do número CNJ.'],
  ['cnj', '0001234-73.2024.8.19.0001', 'Número CNJ inválido: dígitos verificadores não conferem.'],
  ['oab', '123456/XX', 'Informe a inscrição e UF, como 123456/RJ.'],
  ['oab', '1234567890/RJ', 'Informe a inscrição e UF, como 123456/RJ.'],
  ['legislacao', 'lê', 'Informe um tema legislativo de 3 a 120 caracteres.'],
  ['nome', 'Maria Silva', 'Selecione um tipo de pesquisa válido.'],
  ['constructor', 'x', 'Selecione um tipo de pesquisa válido.'],
])('%s "%s" is refused', (tipo, valor, recusa) => expect(() => normalizar(tipo, valor)).toThrow(recusa));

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
