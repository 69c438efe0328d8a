/*
 * Follows clients through saving, linking to a lawsuit and deletion, each test in a fresh folder
 * of its own. Saving is tested for cleaning and for the whole-form rule, linking for the choice
 * between finding, completing and creating a client. The deletion tests write the lawsuit and
 * document files directly, as their contents decide whether a client may go.
 */
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import { COLECOES } from '../colecoes.js';
import { excluir, salvar, vincular } from './clientes.js';

/**
 * Taken off the collection, so both have to work without `this`.
 */
const { gravar, ler } = COLECOES.clientes;

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});

/**
 * Both have correct check digits; `salvar` refuses a number without them.
 */
const CPF = '52998224725';
const OUTRO_CPF = '11144477735';

test('a client is stored clean, and an update lays the whole form over it', () => {
  // `razaoSocial` and `cpfCnpj` are accepted in place of `nome` and `documento`.
  const novo = salvar(pasta, {
    razaoSocial: ' Padaria Pão Doce Ltda ',
    cpfCnpj: '11.222.333/0001-81',
    email: 'contato@paodoce.com.br',
  });
  expect(novo).toMatchObject({ nome: 'Padaria Pão Doce Ltda', documento: '11222333000181', cidade: '' });
  expect(novo.atualizadoEm).toBe(novo.criadoEm);

  const comLetras = { nome: 'Nova Ltda.', documento: '12.abc.345/01de-35' };
  expect(salvar(pasta, comLetras)).toMatchObject({ documento: '12ABC34501DE35' });
  expect(() => salvar(pasta, comLetras)).toThrow('Já existe um cliente com este CPF ou CNPJ');

  // Replaces the whole list, which drops the second client, and adds a field that the form below
  // does not send.
  gravar(pasta, [{ ...novo, revisaoIdentidade: true }]);
  const salvo = salvar(pasta, { id: novo.id, nome: 'Pão Doce', documento: novo.documento });
  // The email left out of the form is emptied, while `revisaoIdentidade` survives from the old
  // record.
  expect(salvo).toMatchObject({ id: novo.id, email: '', observacoes: '', revisaoIdentidade: true });
  expect(ler(pasta)).toEqual([salvo]);
});

// `null` is read as an empty form and so fails on the name.
test.each([
  ['Informe o nome, com até 200 caracteres', { nome: 'a'.repeat(201) }],
  ['Informe o nome, com até 200 caracteres', null],
  ['Este CPF ou CNPJ não existe. Confira os números', { nome: 'Ana', documento: '123' }],
  ['Confira o e-mail', { nome: 'Ana', email: 'ana@escritorio' }],
  ['O telefone passa de 300 caracteres.', { nome: 'Ana', telefone: '9'.repeat(301) }],
  ['O campo de observações passa de 2.000 caracteres.', { nome: 'Ana', observacoes: 'a'.repeat(2001) }],
  ['Já existe um cliente com este CPF ou CNPJ', { nome: 'Ana', documento: '529.982.247-25' }],
  ['Cliente não encontrado', { nome: 'Ana', id: 'ninguém' }],
])('refuses a client with "%s"', (mensagem, dados) => {
  // Holds the number that the duplicate case gives with punctuation.
  const lista = [salvar(pasta, { nome: 'Titular', documento: CPF })];
  expect(() => salvar(pasta, dados)).toThrow(mensagem);
  expect(ler(pasta)).toEqual(lista);
});

test('a lawsuit finds its client by document, then by name, and never merges namesakes', () => {
  const jose = salvar(pasta, { nome: 'José da Silva', telefone: '21 99999-0000' });
  // Case, accents and spacing do not count in the comparison.
  expect(vincular(pasta, ' JOSE  da silva ')).toEqual(jose);

  // The one José has no document yet, so he receives it and keeps his phone.
  const comDocumento = vincular(pasta, 'José da Silva', '529.982.247-25');
  expect(comDocumento).toMatchObject({ id: jose.id, documento: CPF, telefone: '21 99999-0000' });
  expect(vincular(pasta, 'Jose da Silva', CPF)).toEqual(comDocumento);
  expect(() => vincular(pasta, 'Maria', CPF)).toThrow('Este CPF ou CNPJ é de José da Silva.');

  // The known José has another document, so this one is registered as a new person.
  const homonimo = vincular(pasta, 'José da Silva', OUTRO_CPF);
  expect(homonimo).toMatchObject({ nome: 'José da Silva', documento: OUTRO_CPF, telefone: '' });
  expect(() => vincular(pasta, 'José da Silva')).toThrow('Há mais de um cliente com este nome.');
  expect(() => vincular(pasta, ' ')).toThrow('Informe o cliente');
  // Both namesakes have documents by now, and neither is this one: a third client.
  const terceiro = vincular(pasta, 'José da Silva', '12345678909');
  expect(ler(pasta)).toEqual([comDocumento, homonimo, terceiro]);
  // One whose document nobody knows yet could be any of them.
  salvar(pasta, { nome: 'José da Silva' });
  expect(() => vincular(pasta, 'José da Silva', '98765432100')).toThrow('Há mais de um cliente com este nome.');
});

test('a client stays while a lawsuit names it, also by name alone', () => {
  const [porId, porNome, livre] = ['Ana', 'Béa', 'Caio'].map((nome) => salvar(pasta, { nome }));
  // The first lawsuit has Ana's id but Caio's name: the id decides, and Caio stays free. The
  // second has no id, so 'BEA' holds Béa.
  gravarJson(join(pasta, 'processos-demo.json'), [
    { numeroInterno: 1, clienteId: porId!.id, cliente: 'Caio' },
    { numeroInterno: 2, cliente: 'BEA' },
  ]);
  for (const { id } of [porId!, porNome!])
    expect(() => excluir(pasta, id)).toThrow('Este cliente tem processos e não pode ser excluído.');
  expect(excluir(pasta, livre!.id)).toEqual({ sucesso: true });
  expect(ler(pasta)).toEqual([porId, porNome]);
  expect(() => excluir(pasta, livre!.id)).toThrow('Cliente não encontrado');
});

test('a client with attached papers stays until they are archived, and they are named', () => {
  const { id } = salvar(pasta, { nome: 'Ana' });
  const item = { id: '16fd2706-8baf-433b-82eb-8c7fada847da', tipo: '.pdf', escopo: 'cliente', entidadeId: id };
  const anexar = (ativo: boolean) =>
    gravarJson(join(pasta, 'documentos-vinculados-v522/indice.json'), [{ ...item, nome: 'RG.pdf', ativo }], {
      criarPasta: true,
    });
  anexar(true);
  expect(() => excluir(pasta, id)).toThrow('Este cliente tem documentos anexados (RG.pdf) e não pode ser excluído.');
  // The index is rewritten with the paper inactive, which no longer holds the client.
  anexar(false);
  expect(excluir(pasta, id)).toEqual({ sucesso: true });
});
