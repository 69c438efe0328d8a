/*
 * Pins how names are matched between what somebody types and what the gazette prints. The first
 * table runs each searched name through eDe against recipients that must match and others that
 * must not, the second runs estaEm over running text, and the third fixes the wording that
 * nomeSemRegistro sends as the query. The cases share no state, so a row can be added or removed
 * on its own.
 */
import { expect, test } from 'vitest';
import { nomeSemRegistro, procurarNome } from './nome-no-diario.js';

/** Whom somebody looks for, recipients who are meant, and recipients who aren't. */
test.each<[procurado: string, sao: readonly string[], naoSao: readonly string[]]>([
  [
    'CONSTRUTORA VALE VERDE S/A EM RECUPERACAO JUDICIAL',
    ['CONSTRUTORA VALE VERDE S/A', 'Construtora Vale Verde', 'CONSTRUTORA VALE VERDE S.A. - EM RECUPERACAO JUDICIAL'],
    ['CONSTRUTORA VALE AZUL S/A', 'MERCADO BOM S/A EM RECUPERACAO JUDICIAL'],
  ],
  ['Tecidos Aurora Ltda. (em liquidação)', ['TECIDOS AURORA LTDA - ME', 'TECIDOS AURORA'], ['TECIDOS BRASIL LTDA']],
  [
    '12.345.678 JOAO BATISTA PEREIRA',
    ['JOAO BATISTA PEREIRA', '12.345.678 JOAO BATISTA PEREIRA'],
    ['JOAO PEREIRA', '12.345.678 ANA LIMA'],
  ],
  ['JOAO BATISTA PEREIRA 52998224725', ['JOÃO BATISTA PEREIRA'], ['JOAO BATISTA SOUZA']],
  [
    "Joana D'Arc Lima",
    ['JOANA DARC LIMA', 'JOANA D ARC LIMA', 'JOANA D´ARC DE LIMA'],
    ['JOANA LIMA', 'JOANA ARCANJO LIMA'],
  ],
  ['Joana Darc Lima', ["JOANA D'ARC LIMA"], ['JOANA DARCY LIMA']],
  ['José D´Avila', ['JOSE DAVILA', 'JOSE D’AVILA'], ['JOSE SILVA']],
  ["Ana Sant'Anna", ['ANA SANTANNA', 'ANA SANT ANNA'], ['ANA SANTANA', 'ANA SANTOS']],
  ['Ana-Maria Coca-Cola', ['ANA MARIA COCA COLA'], ['ANA COLA']],
  [
    'Oi S.A.',
    ['OI S/A', 'OI', 'OI S.A. - EM RECUPERACAO JUDICIAL', 'OI MOVEL SA'],
    ['TIM S A', 'CLARO S.A.', 'BANCO DO BRASIL SA'],
  ],
  ['3M do Brasil Ltda', ['3M DO BRASIL LTDA', '3 M BRASIL'], ['VOLKSWAGEN DO BRASIL LTDA']],
  ['Banco BV S.A.', ['BANCO BV', 'BANCO BV SA'], ['BANCO BRADESCO S.A.', 'BANCO ITAU S/A']],
  ['Banco C6 S.A.', ['BANCO C6 S.A.'], ['BANCO PAN S.A.']],
  ['Eva Sá', ['EVA SA', 'EVA DE SÁ', 'EVA MARIA DE SA'], ['EVA LIMA', 'EVA MARIA COSTA']],
  ['JOSE CARLOS SA', ['JOSE CARLOS DE SA'], ['JOSE CARLOS LIMA']],
  ['VALE VERDE SA', ['VALE VERDE EM RECUPERACAO JUDICIAL'], ['VALE VERDE TRANSPORTES']],
  ['BANCO DO BRASIL SA', ['BANCO DO BRASIL', 'BANCO DO BRASIL S/A'], ['BANCO SAFRA SA']],
  ['ABC EM LIQUIDACAO', ['ABC LTDA'], ['ABCD LTDA']],
  ['Li Wu', ['LI WU'], ['LI NA', 'WU TANG']],
  ['Maria do Ó', ['MARIA DO O', 'MARIA DO Ó LIMA'], ['MARIA DO CARMO']],
  ['João da Silva e Silva', ['JOAO SILVA SILVA', 'SILVA E SILVA, JOAO DA'], ['JOAO DA SILVA', 'JOAO SILVA E SOUZA']],
  [
    'Dr. João B. Lima Jr.',
    ['JOAO BATISTA LIMA JUNIOR', 'JOAO B LIMA JR'],
    ['JOAO CARLOS LIMA JUNIOR', 'JOAO BATISTA LIMA'],
  ],
  // The initial begins like a whole name before it.
  ['Bruno B. Lima', ['BRUNO BARROS LIMA'], ['BRUNO CARLOS LIMA']],
  ['Silva & Filhos Cia. Ltda. ME', ['SILVA E FILHOS', 'SILVA & FILHOS CIA LTDA'], ['SILVA & NETOS LTDA']],
])('"%s"', (procurado, sao, naoSao) => {
  // Taking eDe out of the object works only while it doesn't use "this", and the filter on the
  // refused names passes it bare as well.
  const { eDe } = procurarNome(procurado);
  // Comparing the leftovers with an empty list makes a failure print the very names that were
  // judged wrongly. For "Oi S.A.", "OI" has to pass although the form is missing, because nothing
  // else is left over.
  expect(sao.filter((nome) => !eDe(nome))).toEqual([]);
  // "VALE VERDE TRANSPORTES" is refused for "VALE VERDE SA": the "SA" is missing there too, but
  // "transportes" remains and tells of another company.
  expect(naoSao.filter(eDe)).toEqual([]);
});

// In running text the words must follow one another, with only small words or company forms
// between them. So "ANA LIMA. Ré: MARIA LIMA" doesn't hold "Ana Maria Lima", though all its words
// occur. A one-word company keeps its form as a required word, or "Vale S.A." would be found in
// "vale transporte".
test.each([
  ['Vale S.A.', 'Réu: VALE S/A. Fica intimada.', true],
  ['Vale S.A.', 'Indenização de vale transporte e alimentação', false],
  ["Joana D'Arc de Lima", 'Autora: JOANA DARC LIMA', true],
  ['Ana Maria Lima', 'Autora: ANA LIMA. Ré: MARIA LIMA', false],
  ['Banco BV S.A.', 'ajuizada contra Banco BV, que', true],
])('"%s" in "%s": %s', (procurado, texto, esta) => expect(procurarNome(procurado).estaEm(texto)).toBe(esta));

// Document numbers and notes about recovery go, but other digits such as "21 de Abril" stay. "Em
// Recuperação" without "judicial" is cut only at the end of the name, and "ABC" alone would fall
// below the five letters that a query needs, so there the note is kept.
test.each([
  ['CONSTRUTORA VALE VERDE S/A - EM RECUPERACAO JUDICIAL', 'CONSTRUTORA VALE VERDE S/A'],
  ['12.345.678 JOAO BATISTA PEREIRA', 'JOAO BATISTA PEREIRA'],
  ['JOAO BATISTA PEREIRA 52998224725', 'JOAO BATISTA PEREIRA'],
  ['Construtora 21 de Abril (em recuperação)', 'Construtora 21 de Abril'],
  ['Vidas em Recuperação da Serra Ltda', 'Vidas em Recuperação da Serra Ltda'],
  ['ABC EM LIQUIDACAO', 'ABC EM LIQUIDACAO'],
])('the gazette is asked for "%s" as "%s"', (nome, pergunta) => expect(nomeSemRegistro(nome)).toBe(pergunta));
