/*
 * Checks how a document's form gets its first values and how an older document is compared with
 * today's records. The fixtures are partial objects cast to the full types, holding only what a
 * case depends on. Two clients whose names compare as equal run through the cases, since a mix-up
 * between them is what the rules must prevent.
 */
import { expect, test } from 'vitest';
import type { Minuta } from '../../shared/documents/minutas.js';
import type { ModeloComCampos, ValoresModelo } from '../../shared/documents/modelos.js';
import type { Colaborador } from '../../shared/store/cadastros.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { diferencasDe, preencher } from './preenchimento-documental.js';

const ana = { id: 'a', nome: 'Ana Souza', documento: '12345678909', cidade: 'Santos', uf: 'SP', numero: '10', rg: '1' };
/**
 * Differs from Ana's name in case, accent and a trailing space, and still counts as the same name.
 * Her number has letters among its 14 characters.
 */
const homonima = { id: 'b', nome: 'ana souzá ', documento: '12ABC34501DE35', profissao: 'médica' };
const PROCESSO = '0000001-45.2024.8.26.0100';
const clientes = [ana, homonima] as Cliente[];
const config = { nomePerfil: 'Helena', oab: '123456/SP' } as ConfiguracaoEscritorio;
/**
 * A field called `juizo` is what makes a template a judicial one; the other has none and is signed
 * by the client alone.
 */
const peticao = { campos: [{ id: 'juizo' }] } as unknown as ModeloComCampos;
const procuracao = { campos: [], soDoCliente: true } as unknown as ModeloComCampos;
/**
 * An empty `salvo` overrides no value, but it is still an object, so the latest document isn't
 * consulted in these cases.
 */
const preencherDe = (processo: object, { modelo = peticao, salvo = {}, todos = clientes } = {}) =>
  preencher({ modelo, processo: processo as Processo, clientes: todos, config, salvo });

// Each row gives the lawsuit, the clients on record, whether one was found, whether the name was
// ambiguous, and the formatted number. A link by id decides alone: "c" finds nobody, though the
// name fits Ana.
test.each([
  ['the linked client', { clienteId: 'b', cliente: 'Ana Souza' }, clientes, true, false, '12.ABC.345/01DE-35'],
  ['a link to nobody, whatever the name', { clienteId: 'c', cliente: 'Ana Souza' }, [clientes[0]!], false, false, ''],
  ['the only one of that name', { cliente: 'ANA SOUZA' }, [clientes[0]!], true, false, '123.456.789-09'],
  ['none of two namesakes', { cliente: 'Ana Souza' }, clientes, false, true, ''],
  ['nobody', {}, clientes, false, false, ''],
])('takes %s', (_caso, processo, todos, clienteEncontrado, ambiguidade, documento) => {
  const preenchimento = preencherDe(processo, { todos });
  // With no client found, the name still comes from the lawsuit, and nothing of a namesake's
  // record may appear.
  expect(preenchimento).toMatchObject({ clienteEncontrado, ambiguidade, valores: { documento } });
  if (!clienteEncontrado)
    expect(preenchimento.valores).toMatchObject({ cliente: (processo as Processo).cliente ?? '', rg: '' });
});

test('what was filled in before comes first, also where it was emptied', () => {
  // Ana's record has "1" as `rg`; the emptied field wins because the saved values are spread last.
  const salvo = { rg: '', fatos: 'Era uma vez' };
  const { valores } = preencherDe({ clienteId: 'a', responsavel: '', juizo: '1ª Vara' }, { salvo });
  expect(valores).toMatchObject({
    rg: '',
    fatos: 'Era uma vez',
    juizo: '1ª Vara',
    numeroEndereco: '10',
    advogado: 'Helena',
    oab: 'OAB/SP 123.456',
    clienteTipo: 'Pessoa física',
  });
});

test("the owner's registration follows her, by whatever name, and stands under nobody else's", () => {
  // `mais` is laid over the office's settings, so each case decides whose registration they hold.
  const oabDe = (processo: object, mais: object) =>
    preencher({ modelo: peticao, processo: processo as Processo, clientes, config: { ...config, ...mais } }).valores
      .oab;
  const dela = 'OAB/SP 123.456';
  // The ids agree, so the different name doesn't matter; in the next case the ids differ, and the
  // equal name doesn't help.
  expect(oabDe({ responsavelId: 'h', responsavel: 'Helena Lima' }, { colaboradorId: 'h' })).toBe(dela);
  expect(oabDe({ responsavelId: 'x', responsavel: 'Helena' }, { colaboradorId: 'h' })).toBe('');
  // Without an owner's id in the settings the names are compared, and the title before "Helena"
  // doesn't get in the way.
  expect(oabDe({ responsavelId: 'x', responsavel: 'Dra. Helena' }, { colaboradorId: '' })).toBe(dela);
});

test('each kind of document begins with what it means by its fields', () => {
  const processo = { clienteId: 'a', responsavel: 'Caio', parteContraria: 'Banco Réu S.A.' };
  // The registration belongs to Helena and the lawsuit is Caio's, so it stays empty. The place is
  // filled in only for what the client signs alone: "Santos" and "SP" give "Santos/SP".
  expect(preencherDe(processo).valores).toMatchObject({ parteContraria: 'Banco Réu S.A.', local: '', oab: '' });
  expect(preencherDe(processo, { modelo: procuracao }).valores).toMatchObject({
    parteContraria: '',
    local: 'Santos/SP',
  });
});

test('what nobody wrote into the record is taken from the latest document of the same client', () => {
  // Has a profession and a town but no number, street or representative: the gaps that a document
  // may fill.
  const cadastro = [{ id: 'a', nome: 'Ana Souza', profissao: 'juíza', cidade: 'Santos' }] as Cliente[];
  const processos = [
    { id: 'p', clienteId: 'a' },
    { id: 'q', clienteId: 'outra' },
  ] as Processo[];
  const papel = (processoId: string, formulario: object) => ({ processoId, formulario }) as unknown as Minuta;
  const dela = {
    cliente: 'ANA SOUZA',
    documento: '123.456.789-09',
    profissao: 'médica',
    endereco: 'Rua A',
    cidade: 'Rio',
    representante: 'Eva Souza',
  };
  // Newest first, and the search stops at the first that fits. The first belongs to another
  // client's lawsuit, the second names Rui, the third is hers although written in capitals, and
  // the last isn't reached.
  const minutas = [
    papel('q', { ...dela, documento: '1' }),
    papel('p', { cliente: 'Rui' }),
    papel('p', dela),
    papel('p', {}),
  ];
  // `salvo` is passed on only when given, for its mere presence keeps the latest document out.
  const preencherCom = (salvo?: object, mais: readonly Cliente[] = []) =>
    preencher({
      modelo: procuracao,
      processo: processos[0]!,
      clientes: [...cadastro, ...mais],
      config,
      papeis: { processos, minutas },
      ...(salvo && { salvo: salvo as ValoresModelo }),
    });
  // An address is taken whole or not at all.
  expect(preencherCom()).toMatchObject({
    comPapel: true,
    representanteDoPapel: 'Eva Souza',
    valores: { documento: '123.456.789-09', profissao: 'juíza', endereco: '', cidade: 'Santos', local: 'Santos' },
  });
  // Lists from elsewhere bring the town alone: the rest of that address is the client's.
  cadastro[0]!.cidade = 'Rio';
  // The record was changed in place and is spread anew in each call. With "Rio" on both sides the
  // address fits, and the street comes along.
  expect(preencherCom().valores).toMatchObject({ endereco: 'Rua A', cidade: 'Rio', profissao: 'juíza' });
  // One saved field, even an empty one, is enough: the number is no longer taken from the
  // document.
  expect(preencherCom({ profissao: '' })).toMatchObject({ comPapel: false, valores: { documento: '' } });
  // It may have been written while the lawsuit named her namesake.
  expect(preencherCom(undefined, [homonima as Cliente])).toMatchObject({ comPapel: false, valores: { documento: '' } });
});

test('a document that goes on tells where the record says otherwise', () => {
  const colaboradores = [
    { id: 'h', nome: 'Helena' },
    { id: 'c', nome: 'Caio' },
  ] as Colaborador[];
  const processo = { clienteId: 'a', numero: PROCESSO, responsavelId: 'h', advogadosIds: [] } as unknown as Processo;
  // The text matters as well: a lawyer counts only if the name stands in it, hence the default
  // that Caio signs.
  const diferencas = (formulario: Minuta['formulario'], texto = 'assina Caio', campos: Partial<Processo> = {}) =>
    diferencasDe({ formulario, texto }, { processo: { ...processo, ...campos }, clientes, colaboradores });
  // Case and punctuation don't count, "SANTOS - sp" is split into town and state, and the
  // profession is passed over because the record has none.
  expect(
    diferencas({ cliente: 'ana souza', documento: '12345678909', profissao: 'médica', cidade: 'SANTOS - sp', uf: '' }),
  ).toEqual([]);
  // An emptied field is a difference where the record has a value: `rg` was "1". The town alone
  // brings up the whole address, and the names come in a fixed order, not that of the form.
  expect(diferencas({ documento: '111.444.777-35', cidade: 'Rio', rg: '' })).toEqual(['CPF ou CNPJ', 'RG', 'endereço']);
  // The digits of the lawsuit's number only have to occur in what was written, so an addition
  // after them is no difference.
  expect(diferencas({ numero: `${PROCESSO} e apensos 1 e 2`, advogado: 'Helena' }, 'assina Helena')).toEqual([]);
  // "1" doesn't contain the lawsuit's digits, and Caio is a colleague who takes no part in it.
  expect(diferencas({ numero: '1', advogado: 'Caio' })).toEqual(['número do processo', 'advogado']);
  // No lawyer stands in what the client signs alone, and an agreement has its number from the lawsuit.
  expect(diferencas({ numero: '', advogado: 'Caio' }, 'ACORDO\n\nProcesso nº 1')).toEqual(['número do processo']);
  // The lawsuit names no lawyer here, so Caio's signature contradicts nothing.
  expect(diferencas({ advogado: 'Caio' }, undefined, { responsavelId: '' })).toEqual([]);
  // A document without a form has nothing to compare.
  expect(diferencas(null)).toEqual([]);
});
