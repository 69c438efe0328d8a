/*
 * Exercises the store of task templates on a new folder for each test. A template is saved,
 * updated, removed and refused through the exported functions, then applied to a lawsuit to give
 * dated tasks. Where a test needs a state that `salvar` wouldn't produce, it writes the
 * collection's JSON file directly, so those file names must match the ones the store reads.
 */
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import { COLECOES } from '../colecoes.js';
import { adicionarDias, aplicar, excluir, salvar } from './fluxos.js';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});

const etapa = { titulo: 'Pedir documentos' };
/**
 * The padded name, the days given as text and the stray `id` of a step show what saving cleans up;
 * the first step leaves out days and priority to get the defaults, 0 and "Normal".
 */
const MODELO = { nome: ' Entrada ', etapas: [etapa, { titulo: 'Conferir', dias: '3', prioridade: 'Alta', id: 'x' }] };

test('a template is stored clean, updated in place and removed', () => {
  const novo = salvar(pasta, MODELO);
  expect(novo).toMatchObject({
    nome: 'Entrada',
    descricao: '',
    etapas: [
      { titulo: 'Pedir documentos', dias: 0, prioridade: 'Normal' },
      { titulo: 'Conferir', dias: 3, prioridade: 'Alta' },
    ],
  });
  // Only the update branch of `salvar` stamps this field, so a new template must lack it.
  expect(novo).not.toHaveProperty('atualizadoEm');
  const salvo = salvar(pasta, { ...MODELO, id: novo.id, nome: 'Início' });
  // A list of exactly one shows that the second save replaced the template instead of adding to
  // it.
  expect(COLECOES.fluxos.ler(pasta)).toEqual([salvo]);
  expect(salvo).toMatchObject({ id: novo.id, nome: 'Início', criadoEm: novo.criadoEm });
  expect(excluir(pasta, novo.id)).toEqual({ removido: true });
  expect(() => excluir(pasta, novo.id)).toThrow('Modelo não encontrado');
});

// Each limit is passed by one: 601 characters, 21 steps, 366 days. The number in the message
// counts from 1, so a fault at index 1 is reported as "tarefa 2".
test.each([
  ['Modelo inválido', []],
  ['Dê um nome ao fluxo, de até 100 caracteres', { etapas: [etapa] }],
  ['Dê um nome ao fluxo, de até 100 caracteres', { nome: 'a', descricao: 'a'.repeat(601), etapas: [etapa] }],
  ['Um fluxo tem de 1 a 20 tarefas', { nome: 'a', etapas: Array(21).fill(etapa) }],
  ['Confira a tarefa 2: título e dias', { nome: 'a', etapas: [etapa, { ...etapa, dias: 366 }] }],
  ['Confira a tarefa 1: título e dias', { nome: 'a', etapas: [{ ...etapa, dias: 1.5 }] }],
  ['Confira a tarefa 1: título e dias', { nome: 'a', etapas: [{ ...etapa, prioridade: 'Baixa' }] }],
  ['Confira a tarefa 1: título e dias', { nome: 'a', etapas: [null] }],
])('refuses a template with "%s"', (mensagem, modelo) => expect(() => salvar(pasta, modelo)).toThrow(mensagem));

test('keeps at most 100 templates', () => {
  // The count alone matters here, so 100 copies of one object will do. With 100 the file still
  // reads and `salvar` refuses; with 101 the read itself throws.
  gravarJson(join(pasta, 'fluxos-internos.json'), Array(100).fill({ id: 'a' }));
  expect(() => salvar(pasta, MODELO)).toThrow('Já há 100 fluxos. Exclua um que não use mais');
  gravarJson(join(pasta, 'fluxos-internos.json'), Array(101).fill({ id: 'a' }));
  expect(() => COLECOES.fluxos.ler(pasta)).toThrow('O arquivo fluxos-internos.json está danificado.');
});

test('a template becomes dated tasks of a lawsuit, once', () => {
  gravarJson(join(pasta, 'processos-demo.json'), [{ id: 'p1', numeroInterno: 1 }]);
  gravarJson(join(pasta, 'cadastro-colaboradores.json'), [{ id: 'ana', nome: 'Ana', status: 'Ativo' }]);
  const { id: modeloId } = salvar(pasta, MODELO);
  const pedido = { modeloId, processoId: 'p1', responsavelId: 'ana', inicio: '2024-02-27' };

  expect(() => aplicar(pasta, { ...pedido, inicio: '2024-02-30' })).toThrow('Informe uma data válida');
  expect(() => aplicar(pasta, { ...pedido, modeloId: 'x' })).toThrow('Modelo não encontrado');
  // 2024 is a leap year: three days from 27 February pass the 28th and 29th and end on 1 March.
  expect(aplicar(pasta, pedido)).toMatchObject([
    { titulo: 'Pedir documentos', data: '2024-02-27', prioridade: 'Normal', status: 'Aberto', responsavel: 'Ana' },
    { titulo: 'Conferir', data: '2024-03-01', prioridade: 'Alta', origemFluxo: modeloId },
  ]);
  expect(() => aplicar(pasta, pedido)).toThrow('Este processo já tem as tarefas deste fluxo.');
});

test('days are added to real dates only', () => {
  // 2025 has 365 days, so the sum lands on the same day a year later.
  expect(adicionarDias('2024-12-31', 365)).toBe('2025-12-31');
  expect(() => adicionarDias('2023-02-29', 1)).toThrow('Informe uma data válida');
});
