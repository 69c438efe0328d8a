/*
 * Runs the linking of imported rows to clients on small in-memory lists; no store is read or
 * written. Two tables drive planejar, one with the clients that the rows should end up with and
 * one with the refusals that it should throw. The later tests call criarVinculos and conferirPlano
 * directly, for the list of clients joined by name alone and for the checks on a finished plan.
 */
import { expect, test } from 'vitest';
import type { Cliente } from '../../shared/store/clientes.js';
import { conferirPlano, criarVinculos, planejar } from './plano-migracao.js';

/**
 * Three different documents in bare digits. One case below registers the first with dots and a
 * hyphen, and it still has to match.
 */
const CPF = '52998224725';
const OUTRO = '11144477735';
const TERCEIRO = '12345678909';

const cliente = (id: string, nome: string, documento = '') => ({ id, nome, documento }) as Cliente;
/**
 * A row with nothing but a name and perhaps a document, since only these two decide the link.
 */
const linha = (nome: string, cpfCnpj = '') => ({
  cliente: nome,
  cpfCnpj,
  numero: '',
  area: '',
  responsavel: '',
  status: '',
  abertura: '',
  observacoes: '',
});

/** Each case: registered clients, rows, and the documents by name of the clients that the rows' lawsuits get. */
test.each<[string, Cliente[], ReturnType<typeof linha>[], string[]]>([
  ['accents and case', [cliente('a', 'José  Sá')], [linha('JOSE SA')], ['a José  Sá ']],
  ['a document completes a namesake', [cliente('a', 'Ana')], [linha('Ana', CPF), linha('Ana', CPF)], [`a Ana ${CPF}`]],
  [
    'dots and commas, and what is left out of a name with its document',
    [cliente('a', 'Vale Ltda', CPF)],
    [linha('Vale, Ltda.', CPF), linha('Vale', CPF)],
    [`a Vale Ltda ${CPF}`],
  ],
  [
    'one new client for a company with and without dots',
    [],
    [linha('Vale S.A.'), linha('VALE SA')],
    ['novo Vale S.A. '],
  ],
  [
    'two clients that an earlier import made of one company',
    [cliente('a', 'Vale Ltda'), cliente('b', 'Vale Ltda.')],
    [linha('Vale Ltda.'), linha('VALE LTDA')],
    ['b Vale Ltda. ', 'a Vale Ltda '],
  ],
  ['one new client for equal rows', [], [linha('Ana'), linha('ana')], ['novo Ana ']],
  [
    'three people of one name',
    [],
    [CPF, OUTRO, TERCEIRO].map((documento) => linha('Ana', documento)),
    [CPF, OUTRO, TERCEIRO].map((documento) => `novo Ana ${documento}`),
  ],
  ['a document that only the first line of a client says', [], [linha('Ana', CPF), linha('Ana')], [`novo Ana ${CPF}`]],
  [
    'the same, of a client on record without it',
    [cliente('a', 'Ana')],
    [linha('Ana', CPF), linha('Ana')],
    [`a Ana ${CPF}`],
  ],
  ['a client without a name', [{ id: 'a' } as Cliente], [linha('Ana')], ['novo Ana ']],
  ['a namesake with another document', [cliente('a', 'Ana', OUTRO)], [linha('Ana', CPF)], [`novo Ana ${CPF}`]],
  [
    'the document tells namesakes apart',
    [cliente('a', 'Ana', OUTRO), cliente('b', 'Ana', '529.982.247-25')],
    [linha('Ana', CPF)],
    ['b Ana 529.982.247-25'],
  ],
])('links rows to clients: %s', (_caso, cadastrados, linhas, esperados) => {
  const { clientes, processos } = planejar(linhas, cadastrados, [], 0, { arquivo: '', hash: '' });
  // The set keeps each client once, in the order of the first row that reached him. Two rows of
  // one client thus give one text, and a registered client without rows gives none.
  const ligados = new Set(processos.map(({ clienteId }) => clientes.find(({ id }) => id === clienteId)!));
  // A new id is a UUID of 36 characters, while the registered ones here are single letters.
  // Without a document the text ends in a space, as in "novo Ana ".
  const textos = [...ligados].map(
    ({ id, nome, documento }) => `${id.length === 36 ? 'novo' : id} ${nome} ${documento}`,
  );
  expect(textos).toEqual(esperados);
  // Every linked case must also pass the final check, so none may repeat a client or lose one.
  conferirPlano(processos, clientes);
});

// A shared document is not enough: one name must contain the other in whole words, so "Ana Mar"
// fails against "Ana Maria". The expected texts are only parts of the messages, which is why the
// third case also matches the longer message for a row that has a document.
test.each([
  ['Este CPF ou CNPJ é de Bento', [cliente('a', 'Bento', CPF)], [linha('Ana', CPF)]],
  ['Este CPF ou CNPJ é de Ana Maria', [cliente('a', 'Ana Maria', CPF)], [linha('Ana Mar', CPF)]],
  ['Há mais de um cliente com este nome', [cliente('a', 'Ana'), cliente('b', 'ANA')], [linha('Ana', CPF)]],
  ['Já existe um cliente com este nome', [cliente('a', 'Ana', CPF)], [linha('Ana')]],
])('refuses a link that nothing proves: %s', (recusa, cadastrados, linhas) =>
  expect(() => planejar(linhas, cadastrados, [], 0, { arquivo: '', hash: '' })).toThrow(recusa),
);

test('tells whom only a name made one, and whose lawsuits have a lawyer of the office', () => {
  const linhas = [
    linha('Mário'),
    linha('Mário'),
    linha('Mário', CPF),
    linha('Ana'),
    linha('Zélia'),
    linha('Rui', OUTRO),
  ];
  const { vincular, reunidos } = criarVinculos([cliente('z', 'Zelia')]);
  // The second and third "Mário" find the first by name, the third although it brings a document,
  // so all three count. "Ana" comes once and joins nobody. The second "Rui" is found by his
  // document and is therefore not reported.
  for (const uma of [...linhas, linha('Rui', OUTRO)]) vincular(uma);
  // The name is the one on record, "Zelia", not the row's "Zélia".
  expect(reunidos()).toEqual([
    { nome: 'Mário', processos: 3, cadastrado: false },
    { nome: 'Zelia', processos: 1, cadastrado: true },
  ]);
  // Two people are called Paulo, so that name alone picks neither: the row keeps its text and gets
  // no id. "Dra. Helena" fits one person and becomes the full name.
  const equipe = ['Helena Prado', 'Paulo Reis', 'Paulo Lima'].map((nome) => ({ id: nome, nome }));
  const deles = ['Dra. Helena', 'Paulo', 'Caio'].map((responsavel) => ({ ...linha('Ana'), responsavel }));
  const { processos } = planejar(deles, [], equipe, 0, { arquivo: '', hash: '' });
  expect(processos.map(({ responsavelId, responsavel }) => [responsavelId, responsavel])).toEqual([
    ['Helena Prado', 'Helena Prado'],
    ['', 'Paulo'],
    ['', 'Caio'],
  ]);
});

test('refuses a store in which keys repeat or clients are missing', () => {
  const numero = '0000001-39.2024.8.26.0100';
  const um = cliente('a', 'Ana');
  // Returns a function because toThrow has to make the call itself to catch the error.
  const conferir = (processos: { numero: string; clienteId: string }[], clientes: Cliente[]) => () =>
    conferirPlano(processos, clientes);
  // Lawsuits without a number or a client are allowed, and two empty numbers are no repetition.
  const semNumero = { numero: '', clienteId: '' };
  expect(conferir([semNumero, semNumero], [um])).not.toThrow();
  // Numbers are compared by their digits, so the same one with and without punctuation counts as
  // repeated.
  expect(
    conferir(
      [numero, numero.replace(/\D/g, '')].map((n) => ({ numero: n, clienteId: '' })),
      [um],
    ),
  ).toThrow('O mesmo número CNJ aparece duas vezes');
  expect(conferir([], [um, um])).toThrow('O mesmo cliente aparece duas vezes');
  expect(conferir([{ numero, clienteId: 'b' }], [um])).toThrow('Falta o cliente de um processo');
});
