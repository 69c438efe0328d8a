/*
 * Exercises tasks from saving to notices, against JSON files written into a fresh folder. The
 * fixture holds two lawsuits and one department whose managers are Bia, Ana and the inactive Caio,
 * so that each can show a different rule on who is told. Later tests cover the two ways of
 * creating tasks in bulk, by workflow and by first checklist, and the list of what is still open.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import * as avisos from '../escritorio/avisos.js';
import { listar, salvar } from './cadastros.js';
import { criarChecklistInicial, criarTarefasFluxo, listarNotificacoes } from './tarefas.js';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
  gravarJson(
    join(pasta, 'processos-demo.json'),
    ['p1', 'p2'].map((id, indice) => ({ id, numeroInterno: indice + 1 })),
  );
  gravarJson(join(pasta, 'cadastro-colaboradores.json'), [
    { id: 'ana', nome: 'Ana', departamentoId: 'civel' },
    { id: 'bia', nome: 'Bia', departamentoId: 'civel' },
    { id: 'caio', nome: 'Caio', departamentoId: 'civel', status: 'Inativo' },
    { id: 'davi', nome: 'Davi', departamentoId: 'civel' },
  ]);
  gravarJson(join(pasta, 'cadastro-departamentos.json'), [
    { id: 'civel', nome: 'Cível', gestorId: 'bia', gestoresIds: ['bia', 'ana', 'caio'] },
  ]);
});

const tarefa = { titulo: 'Recurso', data: '2024-05-10', status: 'Aberto', responsavelId: 'ana', processoId: 'p1' };
/**
 * Title and message in one string, in the order in which the notices are listed: newest first.
 */
const recebidos = (id: string) => avisos.listar(pasta, id).map(({ titulo, mensagem }) => `${titulo}: ${mensagem}`);

test('the responsible learns of a new or changed task, the managers of a completed one', () => {
  const { id } = salvar(pasta, 'prazos', tarefa);
  // Only the description differs, which is no reason for a second notice.
  salvar(pasta, 'prazos', { ...tarefa, id, descricao: 'nothing to tell' });
  expect(recebidos('ana')).toEqual(['Nova tarefa: Recurso · 10/05/2024 · Aberto']);

  salvar(pasta, 'prazos', { ...tarefa, id, status: 'Concluído' });
  // Saved as completed twice: the second save changes nothing, so neither Ana nor Bia hears of it
  // again.
  salvar(pasta, 'prazos', { ...tarefa, id, status: 'Concluído' });
  expect(recebidos('ana')).toEqual([
    'Tarefa atualizada: Recurso · 10/05/2024 · Concluído',
    'Nova tarefa: Recurso · 10/05/2024 · Aberto',
  ]);
  // Ana manages the department too, but as the one who completed the task she gets no completion
  // notice.
  expect(recebidos('bia')).toEqual(['Tarefa concluída: Ana concluiu: Recurso']);
  expect(recebidos('caio')).toEqual([]);
  expect(avisos.listar(pasta, 'bia')).toMatchObject([
    { tipo: 'conclusao', tarefaId: id, processoId: 'p1', autorId: 'ana' },
  ]);
});

test('who works alone finds no news of his own doings', () => {
  // With Caio inactive, Ana is the only active collaborator, and her notice is stored as already
  // read.
  gravarJson(join(pasta, 'cadastro-colaboradores.json'), [
    { id: 'ana', nome: 'Ana' },
    { id: 'caio', nome: 'Caio', status: 'Inativo' },
  ]);
  salvar(pasta, 'prazos', tarefa);
  expect(avisos.listar(pasta, 'ana')).toMatchObject([{ titulo: 'Nova tarefa', lida: true }]);
});

test('a task with the longest title still notifies', () => {
  // A text field takes up to 2000 characters, and the notice's message adds date and status to
  // them.
  const titulo = 'x'.repeat(2000);
  const { id } = salvar(pasta, 'prazos', { ...tarefa, titulo });
  salvar(pasta, 'prazos', { ...tarefa, titulo, id, status: 'Concluído' });
  expect(recebidos('ana')).toHaveLength(2);
  expect(recebidos('bia')).toHaveLength(1);
});

test('a notice that cannot be written leaves the task saved', () => {
  const aviso = vi.spyOn(console, 'error').mockReturnValue();
  // An object where a list is expected makes the notices file unreadable, while the tasks are
  // stored elsewhere.
  writeFileSync(join(pasta, 'cadastro-avisos.json'), '{}');
  salvar(pasta, 'prazos', tarefa);
  expect(listar(pasta, 'prazos')).toHaveLength(1);
  expect(aviso).toHaveBeenCalledWith(
    'Aviso local não foi gravado:',
    'O arquivo cadastro-avisos.json está danificado. Restaure um backup.',
  );
  aviso.mockRestore();
});

test('a workflow gives a lawsuit its tasks once', () => {
  // Upper and lower case are mixed, and both are accepted.
  const modeloId = '3F2504E0-4f89-41d3-9a0c-0305e82c3301';
  const etapas = [
    { titulo: 'Procuração', data: '2024-02-27', prioridade: 'Alta', ordem: 1 },
    { titulo: 'Inicial', data: '2024-03-01', prioridade: 'Normal', ordem: 2 },
  ];
  const fluxo = { processoId: 'p1', responsavelId: 'ana', modeloId, modeloNome: 'Entrada', etapas };
  const novas = criarTarefasFluxo(pasta, fluxo);
  expect(listar(pasta, 'prazos')).toEqual(novas);
  expect(novas).toMatchObject([
    {
      titulo: 'Procuração',
      responsavel: 'Ana',
      status: 'Aberto',
      prioridade: 'Alta',
      origemFluxo: modeloId,
      descricao: 'Etapa 1 de “Entrada”. Não é prazo judicial.',
    },
    { titulo: 'Inicial', data: '2024-03-01' },
  ]);
  expect(recebidos('ana')).toHaveLength(2);

  // The workflow already stands on p1, yet the four later cases get their own message, because the
  // duplicate check comes after the others.
  for (const [mudanca, mensagem] of [
    [{}, 'Este processo já tem as tarefas deste fluxo.'],
    [{ processoId: 'p3' }, 'Processo não encontrado'],
    [{ responsavelId: 'caio' }, 'Escolha um colaborador ativo'],
    [{ modeloId: 'x' }, 'Identificador de modelo inválido'],
    [{ etapas: [] }, 'Etapas inválidas'],
  ] as const) {
    expect(() => criarTarefasFluxo(pasta, { ...fluxo, ...mudanca })).toThrow(mensagem);
  }
  expect(criarTarefasFluxo(pasta, { ...fluxo, processoId: 'p2' })).toHaveLength(2);
});

test('the first checklist of a lawsuit, and what is still open', () => {
  // The refusal writes nothing, or the next call would find the checklist already applied.
  expect(() => criarChecklistInicial(pasta, 'p1', 'ana', '2024-02-30')).toThrow('Informe uma data válida');
  const novas = criarChecklistInicial(pasta, 'p1', 'ana', '2024-02-29');
  expect(novas.map(({ titulo }) => titulo)).toEqual([
    'Solicitar documentos ao cliente',
    'Conferir documentação recebida',
    'Preparar minuta para revisão',
  ]);
  expect(new Set(novas.map(({ criadoEm }) => criadoEm)).size).toBe(1);
  expect(() => criarChecklistInicial(pasta, 'p1', 'ana', '2024-02-29')).toThrow(
    'Este processo já tem as tarefas iniciais',
  );

  // A cancelled task counts as closed and drops out of the list below.
  salvar(pasta, 'prazos', { ...novas[0], status: 'Cancelado' });
  const antes = salvar(pasta, 'prazos', { ...tarefa, data: '2024-01-15' });
  // The January task was saved last but is due first; the two of 29 February keep their stored
  // order.
  expect(listarNotificacoes(pasta, 'ana').map(({ id }) => id)).toEqual([antes.id, novas[1]?.id, novas[2]?.id]);
  expect(listarNotificacoes(pasta, undefined)).toEqual([]);
});
