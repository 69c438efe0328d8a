import { expect, test } from 'vitest';
import { classificar, identificar } from './classificacao.js';

test.each([
  ['OAB 123456/rj', 'oab', '123456/RJ', '123456/RJ'],
  ['oab: 123456 RJ', 'oab', '123456/RJ', '123456/RJ'],
  ['123456 RJ', 'oab', '123456/RJ', '123456/RJ'],
  ['0001234-72.2024.8.19.0001', 'cnj', '00012347220248190001', '00012347220248190001'],
  ['123.456.789-09', 'cpf', '12345678909', 'CPF validado'],
  ['11.222.333/0001-81', 'cnpj', '11222333000181', 'CNPJ validado'],
  ['12.ABC.345/01DE-35', 'cnpj', '12ABC34501DE35', 'CNPJ validado'],
  ["  Joana   d'Arc da Conceição ", 'nome', "Joana d'Arc da Conceição", 'Nome completo'],
  ['SILVA & FILHOS LTDA.', 'nome', 'SILVA & FILHOS LTDA.', 'Nome completo'],
])('"%s" is a search by %s', (texto, tipo, valor, exibicao) =>
  expect(identificar(texto)).toEqual({ tipo, valor, exibicao }),
);

test.each([
  [' ', 'Informe um identificador válido'],
  ['a '.repeat(71), 'Informe um identificador válido'],
  ['Maria <b>Silva', 'Informe um identificador válido'],
  ['OAB 123456', 'Informe a inscrição e UF'],
  ['Oabdias Pereira', 'Informe a inscrição e UF'],
  ['123.456.789-10', 'CPF inválido'],
  ['11.222.333/0001-82', 'CNPJ inválido'],
  ['0001234/72.2024.8.19.0001', 'Número não reconhecido'],
  ['12.abc.345/01de-35', 'Informe nome completo'],
  ['Maria', 'Informe nome completo'],
  ['Maria Silva 2', 'Informe nome completo'],
])('"%s" is refused', (texto, recusa) => expect(() => identificar(texto)).toThrow(recusa));

test('an input of a chosen kind shows its whole value, with whatever stood around it dropped', () => {
  expect(classificar('CPF', 'CPF nº 123.456.789-09')).toMatchObject({ valor: '12345678909', exibicao: '12345678909' });
  expect(classificar('cnpj', '12.abc.345/01de-35')).toMatchObject({ valor: '12ABC34501DE35' });
  expect(classificar('oab', '123456/rj')).toEqual({ tipo: 'oab', valor: '123456/RJ', exibicao: '123456/RJ', uf: 'RJ' });
  expect(classificar('nome', '0001234-72.2024.8.19.0001')).toMatchObject({ tipo: 'cnj' });
  expect(classificar('legislacao', 'direito  civil')).toMatchObject({ exibicao: 'Tema legislativo' });
  expect(() => classificar('auto', 'Maria Silva')).toThrow('Selecione um tipo de pesquisa válido.');
});
