import { expect, test } from 'vitest';
import type { Cliente } from '../../shared/store/clientes.js';
import type { ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { preencher } from './preenchimento-documental.js';

const ana = { id: 'a', nome: 'Ana Souza', documento: '12345678909', cidade: 'Santos', uf: 'SP', numero: '10', rg: '1' };
const homonima = { id: 'b', nome: 'ana souzá ', documento: '11222333000181', profissao: 'médica' };
const clientes = [ana, homonima] as Cliente[];
const config = { nomePerfil: 'Helena' } as ConfiguracaoEscritorio;
const preencherDe = (processo: object, salvo?: object, todos = clientes) =>
  preencher({ processo: processo as Processo, clientes: todos, config, salvo: salvo as Record<string, unknown> });

test.each([
  ['the linked client', { clienteId: 'b', cliente: 'Ana Souza' }, clientes, true, false, '11.222.333/0001-81'],
  ['a link to nobody, whatever the name', { clienteId: 'c', cliente: 'Ana Souza' }, [clientes[0]!], false, false, ''],
  ['the only one of that name', { cliente: 'ANA SOUZA' }, [clientes[0]!], true, false, '123.456.789-09'],
  ['none of two namesakes', { cliente: 'Ana Souza' }, clientes, false, true, ''],
  ['nobody', {}, clientes, false, false, ''],
])('takes %s', (_caso, processo, todos, clienteEncontrado, ambiguidade, documento) => {
  const preenchimento = preencherDe(processo, undefined, todos);
  expect(preenchimento).toMatchObject({ clienteEncontrado, ambiguidade, valores: { documento } });
  if (!clienteEncontrado)
    expect(preenchimento.valores).toMatchObject({ cliente: (processo as Processo).cliente ?? '', rg: '' });
});

test('what was filled in before comes first, also where it was emptied', () => {
  const { valores } = preencherDe(
    { clienteId: 'a', responsavel: '', juizo: '1ª Vara' },
    { rg: '', fatos: 'Era uma vez' },
  );
  expect(valores).toMatchObject({
    rg: '',
    fatos: 'Era uma vez',
    juizo: '1ª Vara',
    local: 'Santos / SP',
    numeroEndereco: '10',
    advogado: 'Helena',
    clienteTipo: 'Pessoa física',
    oab: '',
  });
});
