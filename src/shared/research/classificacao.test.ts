/*
 * Pins down what typed or pasted text is taken for when somebody searches. The two tables run
 * `identificar`, which finds the kind by itself: one lists what it accepts and the other what it
 * refuses. The tests after them cover `classificar`, where the user has chosen the kind, and
 * `numeroColado`, which only looks for a lawsuit's number. Many rows are near twins of a row with
 * another outcome, so a pattern loosened for one is likely to show up in the other.
 */
import { expect, test } from 'vitest';
import { classificar, identificar, numeroColado } from './classificacao.js';

// Columns: the text, the kind, the normalised value and what is shown. Lawsuit numbers are sought
// first, so one wins over an OAB in the same line, and the row of repeated sentences passes
// although it is longer than 140 characters. Short numbers are padded: 1234-72.2024.8.19.0001 has
// 17 digits and gets three zeros in front. Some rows hold a typographic dash or a loose accent on
// purpose; retyping them with a plain hyphen or apostrophe would empty the test.
test.each([
  ['OAB 123456/rj', 'oab', '123456/RJ', '123456/RJ'],
  ['oab: 123456 RJ', 'oab', '123456/RJ', '123456/RJ'],
  ['123456 RJ', 'oab', '123456/RJ', '123456/RJ'],
  ['OAB: RJ123456', 'oab', '123456/RJ', '123456/RJ'],
  ['Advogada: OAB: RJ123456-A', 'oab', '123456/RJ', '123456/RJ'],
  ['OAB/SP 123.456', 'oab', '123456/SP', '123456/SP'],
  ['123.456/SP', 'oab', '123456/SP', '123456/SP'],
  ['70.472-B/SP', 'oab', '70472/SP', '70472/SP'],
  ['Processo nº 0001234‑72.2024.8.19.0001', 'cnj', '00012347220248190001', '00012347220248190001'],
  ['1234-72.2024.8.19.0001', 'cnj', '00012347220248190001', '00012347220248190001'],
  ['CPF 529.982.247–25', 'cpf', '52998224725', 'CPF validado'],
  ['12.abc.345/01de-35', 'cnpj', '12ABC34501DE35', 'CNPJ validado'],
  ['Banco Um S/A', 'nome', 'Banco Um S/A', 'Nome completo'],
  ['Banco C6 S.A.', 'nome', 'Banco C6 S.A.', 'Nome completo'],
  ['3M do Brasil Ltda', 'nome', '3M do Brasil Ltda', 'Nome completo'],
  ['Construtora 21 de Abril (em recuperação)', 'nome', 'Construtora 21 de Abril (em recuperação)', 'Nome completo'],
  ['Oabdias Pereira', 'nome', 'Oabdias Pereira', 'Nome completo'],
  ['0001234-72.2024.8.19.0001', 'cnj', '00012347220248190001', '00012347220248190001'],
  ['123.456.789-09', 'cpf', '12345678909', 'CPF validado'],
  ['11.222.333/0001-81', 'cnpj', '11222333000181', 'CNPJ validado'],
  ['12.ABC.345/01DE-35', 'cnpj', '12ABC34501DE35', 'CNPJ validado'],
  ["  Joana   d'Arc da Conceição ", 'nome', "Joana d'Arc da Conceição", 'Nome completo'],
  ['Maria Sant´Ana', 'nome', "Maria Sant'Ana", 'Nome completo'],
  ['SILVA & FILHOS LTDA.', 'nome', 'SILVA & FILHOS LTDA.', 'Nome completo'],
  // Half a line of an e-mail, a petition or a spreadsheet.
  ['Apelação Cível nº 0001234-72.2024.8.19.0001', 'cnj', '00012347220248190001', '00012347220248190001'],
  ['Proc. 1234-72.2024.819.0001/50000 - 2ª Câmara', 'cnj', '00012347220248190001', '00012347220248190001'],
  [
    `${'Intimação das partes. '.repeat(9)}Autos 1234-72.2024.8.19.0001`,
    'cnj',
    '00012347220248190001',
    '00012347220248190001',
  ],
  ['SP123456', 'oab', '123456/SP', '123456/SP'],
  ['OAB/RJ 1234, autos 00012347220248190001', 'cnj', '00012347220248190001', '00012347220248190001'],
  ['"Maria da Silva Souza";', 'nome', 'Maria da Silva Souza', 'Nome completo'],
  ['Maria Souza <maria@correio.com>', 'nome', 'Maria Souza', 'Nome completo'],
  ['Maria Souza\tmaria@correio.com', 'nome', 'Maria Souza', 'Nome completo'],
  ['José da Silva (529.982.247-25)', 'nome', 'José da Silva', 'Nome completo'],
  ['Padaria Aurora Ltda, 12.ABC.345/01DE-35', 'nome', 'Padaria Aurora Ltda', 'Nome completo'],
  [
    'Ordem dos Advogados do Brasil - OAB 33ª Subseção',
    'nome',
    'Ordem dos Advogados do Brasil - OAB 33ª Subseção',
    'Nome completo',
  ],
  ['OAB - Seccional do Rio', 'nome', 'OAB - Seccional do Rio', 'Nome completo'],
  ['Autos 21 de Abril Ltda', 'nome', 'Autos 21 de Abril Ltda', 'Nome completo'],
  ['Loja Fraternidade nº 3456', 'nome', 'Loja Fraternidade nº 3456', 'Nome completo'],
  ['Advogado(a) do AUTOR: João V. da Silva e outro(s)', 'nome', 'João V. da Silva', 'Nome completo'],
  ['AUTOR: MARIA DA SILVA E OUTROS (2)', 'nome', 'MARIA DA SILVA', 'Nome completo'],
  ['Maria da Silva 01/02/1980', 'nome', 'Maria da Silva', 'Nome completo'],
  ['Apelação nº 0001234 - 72.2024.8.19.0001', 'cnj', '00012347220248190001', '00012347220248190001'],
  ['CPF/MF nº 529.982.247-25', 'cpf', '52998224725', 'CPF validado'],
])('"%s" is a search by %s', (texto, tipo, valor, exibicao) =>
  expect(identificar(texto)).toEqual({ tipo, valor, exibicao }),
);

// `toThrow` with a string looks for it anywhere in the message, so the beginnings are enough. 'a '
// 71 times is 141 characters once the last space is trimmed, one above the limit; 'n..' 46 times
// is 138, so it gets as far as the name check and fails there for want of words. A bare CPF beside
// a full name is dropped, but with the word CPF next to it the text is refused as two searches;
// 'Maria' with a bare CPF fails because one word is left.
test.each([
  [' ', 'Informe o que pesquisar'],
  ['a '.repeat(71), 'Informe o que pesquisar'],
  ['Maria <b>Silva', 'Informe o que pesquisar'],
  ['OAB 123456', 'Informe a inscrição e UF'],
  ['123.456.789-10', 'CPF inválido'],
  ['11.222.333/0001-82', 'CNPJ inválido'],
  ['12.ABC.345/01DE-36', 'CNPJ inválido'],
  ['1234-73.2024.8.19.0001', 'Número CNJ inválido'],
  ['0001234/72.2024.8.19.0001', 'Este número não é'],
  ['Maria', 'Informe o nome completo'],
  ['12345 SPP', 'Informe o nome completo'],
  ['Maria 2', 'Informe o nome completo'],
  ['n..'.repeat(46), 'Informe o nome completo'],
  ['Maria da Silva - CPF 123.456.789-09', 'Pesquise por um só'],
  ['Padaria Aurora, inscrita no CNPJ sob o nº 12.ABC.345/01DE-35', 'Pesquise por um só'],
  ['João da Silva, OAB/SP 123456', 'Pesquise por um só'],
  ['João da Silva (OAB nº 123.456/SP)', 'Pesquise por um só'],
  ['1234-72.2024.8.19.0001 e 0000003-75.2024.8.13.0001', 'Pesquise por um só'],
  ['Apelação nº 1234-73.2024.8.19.0001', 'Número CNJ inválido'],
  ['Apelação Cível nº 0001234-72.2024.8.1', 'Informe os 20 dígitos'],
  ['Maria 529.982.247-25', 'Informe o nome completo'],
  ['João da Silva, inscrito na OAB/SP sob o nº 123.456', 'Pesquise por um só'],
  ['JOÃO DA SILVA - SP123456', 'Pesquise por um só'],
  ['Maria da Silva x Banco Aurora S.A.', 'Pesquise por um só'],
  // The heading before such a number stands in many strangers' publications.
  ['Ação Ordinária nº 583.00.2008.123456-7', 'Este número não é'],
  ['Agravo em Execução nº 7001234', 'Este número não é'],
  ['REsp 1.234.567/SP', 'Este número não é'],
  ['Boletim de Ocorrência 1234/2024', 'Este número não é'],
])('"%s" is refused', (texto, recusa) => expect(() => identificar(texto)).toThrow(recusa));

// `toMatchObject` compares just the keys given, so the other fields of these answers stay
// unchecked.
test('an input of a chosen kind shows its whole value, with whatever stood around it dropped', () => {
  // The kind may come in capitals. What is shown defaults to the value here, while `identificar`
  // answers 'CPF validado' for the same number.
  expect(classificar('CPF', 'CPF nº 123.456.789-09')).toMatchObject({ valor: '12345678909', exibicao: '12345678909' });
  expect(classificar('cnpj', '12.abc.345/01de-35')).toMatchObject({ valor: '12ABC34501DE35' });
  // A CNPJ may contain letters, so its heading can't be dropped by keeping digits alone: `limpar`
  // takes the semicolon and `ANTES_DO_NUMERO` the words in front.
  expect(classificar('cnpj', 'CNPJ/MF nº 12.ABC.345/01DE-35;')).toMatchObject({ valor: '12ABC34501DE35' });
  // The suffix would add five digits to the number, so `numeroColado` cuts the lawsuit out first.
  expect(classificar('cnj', 'Proc. 1234-72.2024.8.19.0001/50000')).toMatchObject({ valor: '00012347220248190001' });
  // Only this path adds `uf`, the last two characters of the value; `toEqual` would also notice a
  // key too many.
  expect(classificar('oab', '123456/rj')).toEqual({ tipo: 'oab', valor: '123456/RJ', exibicao: '123456/RJ', uf: 'RJ' });
  // The kind that comes back may differ from the chosen one, so callers have to read `tipo` from
  // the answer.
  expect(classificar('nome', '0001234-72.2024.8.19.0001')).toMatchObject({ tipo: 'cnj' });
  expect(classificar('legislacao', 'direito  civil')).toMatchObject({ exibicao: 'Tema legislativo' });
  // There is no kind 'auto': `normalizar` refuses it, although the text itself would pass as a
  // name.
  expect(() => classificar('auto', 'Maria Silva')).toThrow('Escolha o que pesquisar.');
});

// Unlike `identificar`, this function doesn't refuse a text without a single clear lawsuit, but
// leaves it to whoever reads the field next.
test('a field for numbers takes the one that a pasted line names', () => {
  expect(numeroColado('Proc. 1234-72.2024.8.19.0001/50000 - 2ª Câmara')).toBe('00012347220248190001');
  for (const texto of ['123456/RJ', '1234-72.2024.8.19.0001 e 0000003-75.2024.8.13.0001']) {
    // No lawsuit in the first text and two in the second: both come back exactly as typed, not in
    // their cleaned form.
    expect(numeroColado(texto)).toBe(texto);
  }
});
