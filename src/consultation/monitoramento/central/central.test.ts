/*
 * Tests the monitoring central on a real store in a fresh folder: agendas, imported news,
 * decisions, triage tasks and news from the gazette. The functions get the store and the office's
 * data as arguments, so a test reads back through ler or painel what an earlier call has written.
 * Many of the checks concern refusals, and several of them also confirm that a refused call has
 * left no trace.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { novaPasta } from '../../../../testing/pasta-de-testes.js';
import type { Colaborador, Tarefa } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { COLECOES } from '../../../store/colecoes.js';
import { guardado } from '../arquivo.js';
import { registrarConferencia, removerAlvo, salvarAlvo } from './agendas.js';
import { ler, painel } from './conteudo.js';
import { decidir, importarEventos, importarTodos } from './eventos.js';
import { importarNovidadesDjen } from './novidades-djen.js';
import { criarTarefaConferencia } from './triagem.js';

const NUMERO = '10000012220248260100';
/**
 * The number of p1 carries punctuation while the news brings bare digits, and p2 and p3 share one
 * number, so that matching has both a formatted and an ambiguous case.
 */
const escritorio = {
  processos: [
    { id: 'p1', numero: '1000001-22.2024.8.26.0100' },
    { id: 'p2', numero: '10000020720248260100' },
    { id: 'p3', numero: '10000020720248260100' },
  ] as Processo[],
  colaboradores: [
    { id: 'ana', status: 'Ativo' },
    { id: 'rui', status: 'Inativo' },
  ] as Colaborador[],
  datajudHabilitado: false,
};
const nova = (pasta = novaPasta()) => guardado(pasta, COLECOES.central);
const lote = (...eventos: readonly object[]) => ({ processoId: 'p1', eventos });

test('a lawsuit has one agenda, whose state follows what people declare', () => {
  const central = nova();
  const { id } = salvarAlvo(central, { processoId: 'p1', frequenciaDias: '7', responsavelId: 'ana' }, escritorio);
  // The second save returns the id of the first: it changed the existing agenda instead of adding
  // another.
  expect(salvarAlvo(central, { processoId: 'p1', frequenciaDias: 3 }, escritorio)).toMatchObject({
    id,
    frequenciaDias: 3,
  });
  // Computed anew at each call, since the state depends on the clock as well as on what was
  // stored.
  const situacao = () => painel(central).alvos[0]!.situacao;
  expect(situacao()).toBe('Nunca conferido');
  registrarConferencia(central, id, { resultado: 'conferido' });
  expect(situacao()).toBe('Em dia');
  // The clock may have been ahead when somebody declared it.
  for (const dias of [3, -1]) {
    // With an interval of 3 days, 3 days later is already overdue. One day back puts the check in
    // the future, and that counts as overdue too, or a wrong clock could hide a lawsuit for long.
    vi.useFakeTimers({ now: Date.now() + dias * 86_400_000 });
    expect(situacao()).toBe('Atrasado');
    vi.useRealTimers();
  }
  // A blank reason is refused and leaves no line in the history, which is why the list below has
  // only one 'Processo não conferido'.
  expect(() => registrarConferencia(central, id, { resultado: 'falha', observacao: ' ' })).toThrow(
    'Diga o que impediu',
  );
  registrarConferencia(central, id, { resultado: 'falha', observacao: 'Site fora do ar' });
  expect(situacao()).toBe('Não conferido');
  removerAlvo(central, id);
  // The history runs from newest to oldest.
  expect(ler(central).historico.map(({ acao }) => acao)).toEqual([
    'Lembrete removido',
    'Processo não conferido',
    'Processo conferido',
    'Lembrete alterado',
    'Lembrete criado',
  ]);
});

test.each([
  [{ processoId: 'p9', frequenciaDias: 7 }, 'Processo não encontrado.'],
  [{ processoId: 'p1', frequenciaDias: 2 }, 'Intervalo de conferência manual inválido'],
  [{ processoId: 'p1', frequenciaDias: 7, responsavelId: 'rui' }, 'O responsável não é mais da equipe. Escolha outro.'],
])('agenda refused: %o', (dados, mensagem) => {
  expect(() => salvarAlvo(nova(), dados, escritorio)).toThrow(mensagem);
});

// Without a reference, titles that differ only in case and outer spaces are the same news. With
// one, the reference decides alone: 'A' and 'B' under r1 are a single event.
test('the same news is one event, by its reference or else by its words', () => {
  const central = nova();
  const manual = { titulo: 'Sentença', data: '2027-01-10', orgao: '1ª Vara' };
  const feita = importarEventos(central, lote(manual, { ...manual, titulo: ' SENTENÇA ' }), escritorio);
  expect(feita).toMatchObject({ importados: 1, duplicados: 1, eventos: [{ fonte: 'manual', estado: 'pendente' }] });
  const comReferencia = (titulo: string) => lote({ titulo, referenciaExterna: 'r1' });
  importarEventos(central, comReferencia('A'), escritorio);
  expect(importarEventos(central, comReferencia('B'), escritorio)).toMatchObject({ importados: 0, duplicados: 1 });
});

test.each([
  [{ processoId: 'p9' }, 'Processo não cadastrado'],
  [{ fonte: 'datajud-laboratorio' }, 'O DataJud está desligado'],
  [{ eventos: Array(101).fill({ titulo: 'x' }) }, 'Lote de novidades inválido'],
  [{ eventos: [{ titulo: 'boa' }, { titulo: 'x', data: '2025-02-30' }] }, 'Data inválida'],
  [{ eventos: [{ titulo: 'boa' }, { orgao: 'x' }] }, 'Informe o título da novidade'],
])('a batch is refused whole: %o', (mudanca, mensagem) => {
  const central = nova();
  // Each row spoils one field of a batch that is otherwise valid. In the last two rows a good
  // event comes first, so the empty list below shows that nothing is stored before the whole batch
  // has been checked.
  expect(() => importarEventos(central, { ...lote({ titulo: 'x' }), ...mudanca }, escritorio)).toThrow(mensagem);
  expect(ler(central).eventos).toEqual([]);
});

test('a decision is taken once, and taken back only with a reason', () => {
  const central = nova();
  const { id } = importarEventos(central, lote({ titulo: 'Sentença' }), escritorio).eventos[0]!;
  // A pending event can't be reopened, even with a reason given.
  expect(() => decidir(central, id, { decisao: 'reabrir', observacao: 'x' })).toThrow('já está aberta');
  expect(() => decidir(central, id, { decisao: 'ignorado' })).toThrow('Diga por que');
  decidir(central, id, { decisao: 'ignorado', observacao: 'Repetida' });
  expect(() => decidir(central, id, { decisao: 'revisado' })).toThrow('Esta novidade já foi tratada.');
  const reaberta = decidir(central, id, { decisao: 'reabrir', observacao: 'Engano' });
  // Reopening empties the current review fields, but both steps stay in historicoTratamentos, each
  // with the state it started from.
  expect(reaberta).toMatchObject({ estado: 'pendente', revisadoEm: '', observacaoRevisao: '' });
  expect(reaberta.historicoTratamentos).toMatchObject([
    { anterior: 'pendente', decisao: 'ignorado', observacao: 'Repetida' },
    { anterior: 'ignorado', decisao: 'reabrir', observacao: 'Engano' },
  ]);
});

// The task is saved before the event changes state. If saving throws, the event stays pendente and
// the same call can be repeated, as happens here with a save that works.
test('a triage task that cannot be saved leaves the news waiting', () => {
  const central = nova();
  const { id } = importarEventos(central, lote({ titulo: 'Sentença' }), escritorio).eventos[0]!;
  const criar = (responsavel: string, salvarTarefa: () => Tarefa) =>
    criarTarefaConferencia(central, id, responsavel, { ...escritorio, salvarTarefa });
  const falhar = () => {
    throw new Error('Disco cheio');
  };
  expect(() => criar('rui', falhar)).toThrow('Responsável inválido');
  expect(() => criar('ana', falhar)).toThrow('Disco cheio');
  expect(ler(central).eventos[0]!.estado).toBe('pendente');
  const salvarTarefa = vi.fn(() => ({ id: 't1' }) as Tarefa);
  expect(criar('ana', salvarTarefa).evento).toMatchObject({ estado: 'tarefa-criada', tarefaId: 't1' });
  expect(salvarTarefa).toHaveBeenCalledWith(
    expect.objectContaining({ titulo: 'Conferir novidade: Sentença', processoId: 'p1', responsavelId: 'ana' }),
  );
  // Once the news has become a task, it can no longer be reopened through decidir.
  expect(() => decidir(central, id, { decisao: 'reabrir', observacao: 'x' })).toThrow('já está aberta');
});

test('a full central lets its oldest finished event go, and refuses nothing new', () => {
  const central = nova();
  const todos = Array.from({ length: 5000 }, (_, indice) => ({ titulo: `Novidade ${indice}` }));
  // Goes through importarTodos because importarEventos refuses large batches, 101 events being
  // already too many.
  importarTodos(central, { processoId: 'p1', fonte: 'manual', eventos: todos }, escritorio);
  const primeiros = ler(central).eventos;
  // Makes number 7 the only finished event, and so the only one that may be dropped.
  decidir(central, primeiros[7]!.id, { decisao: 'revisado' });
  importarEventos(central, lote({ titulo: 'Mais uma' }, { titulo: 'E outra' }), escritorio);
  const titulos = ler(central).eventos.map(({ titulo }) => titulo);
  // 5000 less the finished one plus two new ones gives 5001: the pending events stay even though
  // the total ends up above 5000.
  expect(titulos).toHaveLength(5001);
  expect(titulos).not.toContain('Novidade 7');
  expect(titulos.slice(-2)).toEqual(['Mais uma', 'E outra']);
});

test("a follow-up's news goes to the one lawsuit that it belongs to", () => {
  const central = nova();
  const novidade = (processo: string, chave: string) => ({
    processo,
    chave,
    tipo: 'Intimação',
    orgao: '',
    data: '2027-01-10',
  });
  // The first two match p1, the third matches both p2 and p3 and so goes to neither, and the last
  // matches no lawsuit. That gives 2 imported, 1 ambiguous and 1 without a link.
  const novidades = [
    novidade(NUMERO, 'a'),
    novidade(NUMERO, 'b'),
    novidade('10000020720248260100', 'c'),
    novidade('1', 'd'),
  ];
  const acompanhamento = { novidades } as never;
  const esperado = { importados: 2, duplicados: 0, semVinculo: 1, ambiguos: 1 };
  expect(importarNovidadesDjen(central, acompanhamento, escritorio)).toEqual(esperado);
  // A second import of the same follow-up recognises both stored events, so repeating it adds
  // nothing.
  expect(importarNovidadesDjen(central, acompanhamento, escritorio)).toMatchObject({ importados: 0, duplicados: 2 });
  expect(() => importarNovidadesDjen(central, undefined, escritorio)).toThrow('Acompanhamento DJEN não encontrado');
});

test('a file of another shape is refused and stays', () => {
  const pasta = novaPasta();
  // Written before the store is opened, so that the first read meets a file whose shape it doesn't
  // accept.
  writeFileSync(join(pasta, 'central-monitoramento-v1.json'), '{"versao":2}');
  expect(() => painel(nova(pasta))).toThrow('Restaure um backup');
});
