/*
 * Runs the reports over one small office and checks rows, order and figures. Its records are made
 * to disagree: a lawsuit without an opening date, tasks in a colleague's lawsuit or in none,
 * income that was paid months after it was due, hours without a name. The helper coluna picks one
 * column of a report, so that each expectation shows just what a filter or rule changes.
 */
import { expect, test } from 'vitest';
import { dadosRelatorio, type TipoDeRelatorio } from './tabelas-relatorio.js';

/** An office of two lawsuits, one of them Ana's, with something of everything. */
const fonte = {
  dados: {
    processos: [
      { id: 'p1', numeroInterno: 1, cliente: 'Marta', clienteId: 'c1', area: 'Civil', abertura: '2020-01-10' },
      { id: 'p2', numeroInterno: 2, cliente: 'José', clienteId: 'c2', area: '', abertura: '', criadoEm: '2020-03-10' },
    ].map((processo) => ({
      responsavelId: processo.id === 'p1' ? 'ana' : 'rui',
      ...processo,
    })),
    prazos: [
      { titulo: 'Réplica', processoId: 'p1', responsavelId: 'ana', data: '2020-01-20', status: 'Aberto' },
      { titulo: 'Perícia', processoId: 'p2', responsavelId: 'ana', data: '2020-03-20', status: 'CONCLUIDO' },
      { titulo: 'Ligar', processoId: '', responsavelId: 'ana', data: '2020-03-21', status: 'Aberto' },
    ],
    agenda: [
      { titulo: 'Apelação', tipo: 'Prazo', inicio: '2020-01-03T09:00', fim: '2020-01-24T10:00', responsavelId: 'rui' },
      { titulo: 'Audiência', tipo: 'Audiência', inicio: '2020-01-03T09:00', fim: '2020-01-03T10:00' },
    ],
    colaboradores: [
      { id: 'ana', nome: 'Ana', departamentoId: 'd1', departamento: 'antigo', funcao: 'Advogada' },
      { id: 'rui', nome: 'Rui', departamentoId: '', departamento: '', funcao: '' },
    ],
    departamentos: [{ id: 'd1', nome: 'Civil' }],
    financeiro: [
      {
        tipo: 'Receita',
        situacao: 'Recebido',
        valor: 100,
        processoId: 'p1',
        vencimento: '2020-01-05',
        dataLiquidacao: '2020-03-05',
      },
      { tipo: 'Receita', situacao: 'Cancelado', valor: 900, processoId: 'p1', vencimento: '2020-01-05' },
      {
        tipo: 'Despesa',
        situacao: '',
        valor: 40,
        processoId: 'p2',
        vencimento: '2020-01-06',
        numeroParcela: '1',
        totalParcelas: '2',
      },
    ],
    clientes: [
      { id: 'c1', nome: 'Marta', documento: '52998224725' },
      { id: 'c2', nome: 'José' },
    ],
    documentos: [{ nome: 'RG', processoId: 'p2', status: 'Pendente', criadoEm: '2020-03-02T12:00:00.000Z' }],
  },
  tempos: [
    {
      criadoEm: '2020-01-02T09:00:00.000Z',
      processoId: 'p1',
      colaboradorId: '',
      descricao: 'Nota',
      minutos: 2,
      segundos: 100,
    },
    { criadoEm: '2020-01-02T12:00:00.000Z', processoId: 'p1', colaboradorId: '', descricao: 'Estudo', minutos: 30 },
    // Her lawsuit is Rui's by now, or there never was one.
    { criadoEm: '2020-01-02T12:00:00.000Z', processoId: 'p2', colaboradorId: 'ana', descricao: 'Defesa', minutos: 1 },
    { criadoEm: '2020-01-02T12:00:00.000Z', processoId: '', colaboradorId: 'ana', descricao: 'Curso', minutos: 1 },
  ],
  // Answers the id itself, so no list of names is needed. The cast below lets the records carry
  // just some of their fields.
  nomeDoProcesso: (id: string) => id || 'Administrativo',
} as unknown as Parameters<typeof dadosRelatorio>[1];

const TUDO = { periodo: { inicio: '', fim: '' }, departamento: '', colaborador: '' };
/**
 * Open towards the future. The second lawsuit has no opening date and gets in by the day it was
 * created, 2020-03-10.
 */
const MARCO = { ...TUDO, periodo: { inicio: '2020-03-01', fim: '' } };
const DA_ANA = { ...TUDO, colaborador: 'ana' };

/** The first column of a report, or another one. */
const coluna = (tipo: TipoDeRelatorio, recorte: typeof TUDO, indice = 0) =>
  dadosRelatorio(tipo, fonte, recorte).linhas.map((linha) => linha[indice]);

// Apelação stands second by the day it ends, 2020-01-24; by its start on 2020-01-03 it would come
// first. The hearing isn't a deadline and stays out. The first lawsuit belongs to d1 by its area
// alone, as it names no department.
test.each([
  ['processos', TUDO, ['000001', '000002']],
  ['processos', MARCO, ['000002']],
  ['processos', { ...TUDO, departamento: 'd1' }, ['000001']],
  // By their days, those in the agenda among them.
  ['prazos', TUDO, ['Réplica', 'Apelação', 'Perícia', 'Ligar']],
  // Hers also in a colleague's lawsuit, or in none.
  ['prazos', DA_ANA, ['Réplica', 'Perícia', 'Ligar']],
  ['prazos', { ...TUDO, departamento: 'd1' }, ['Réplica', 'Ligar']],
  ['documentos', DA_ANA, []],
  ['clientes', DA_ANA, ['Marta']],
  ['colaboradores', DA_ANA, ['Ana', 'Rui']],
  ['horas', MARCO, []],
  ['horas', { ...TUDO, departamento: 'd1' }, Array(3).fill({ dia: '2020-01-02' })],
] as const)('the report "%s" with %j has the rows %j', (tipo, recorte, esperadas) => {
  expect(coluna(tipo, recorte)).toEqual(esperadas);
});

test('figures are counted from what the filters leave', () => {
  // Ana has three tasks, one done and two open, both overdue. Her department comes from its id and
  // replaces the outdated 'antigo'. Rui's one task is the deadline from the agenda.
  const { linhas } = dadosRelatorio('colaboradores', fonte, TUDO);
  expect(linhas).toEqual([
    ['Ana', 'Civil', 'Advogada', 3, 1, 2, 2],
    ['Rui', '—', '', 1, 0, 1, 1],
  ]);
  // Due in January but paid on 5 March: the day of payment counts.
  expect(coluna('financeiro', MARCO, 4)).toEqual([{ dia: '2020-03-05' }]);
  // In order of date, not of entry; the expense with an empty situation reads 'Pendente'.
  expect(coluna('financeiro', TUDO, 5)).toEqual(['Cancelado', 'Pendente', 'Recebido']);
  expect(coluna('financeiro', TUDO, 6)).toEqual(['—', '1/2', '—']);
  // A client has his lawsuits, whenever they began.
  expect(coluna('clientes', MARCO, 4)).toEqual([1, 1]);
  // A client without a document gets an empty cell.
  expect(coluna('clientes', TUDO, 1)).toEqual(['529.982.247-25', '']);
  // The first two entries name nobody and go to Ana, who is responsible for their lawsuit.
  expect(coluna('horas', TUDO, 2)).toEqual(['Ana', 'Ana', 'Ana', 'Ana']);
  // The first entry has 100 seconds and 2 minutes: the seconds win, or it would read 120. The
  // second has only minutes, 30 × 60 = 1800.
  expect(coluna('horas', DA_ANA, 5)).toEqual([100, 1800, 60, 60].map((segundos) => ({ segundos })));
  // The hour in Rui's lawsuit names Ana, so it stays hers and he has none.
  expect(coluna('horas', { ...TUDO, colaborador: 'rui' })).toEqual([]);
  // The cancelled 900 appears in no column. The unpaid 40 belong to a lawsuit without an area and
  // fall under 'Administrativo'.
  expect(dadosRelatorio('areas', fonte, TUDO).linhas).toEqual([
    ['Civil', ...[100, 0, 100, 0, 0].map((reais) => ({ reais }))],
    ['Administrativo', ...[0, 0, 0, 0, 40].map((reais) => ({ reais }))],
  ]);
});

test('a report says whose records it holds, and of when', () => {
  const recorte = { periodo: { inicio: '2025-03-01', fim: '' }, departamento: 'd1', colaborador: 'ana' };
  // Department first, then person; a period without an end reads as 'Desde'.
  expect(dadosRelatorio('prazos', fonte, recorte)).toMatchObject({
    titulo: 'Prazos e tarefas — Civil — Ana',
    periodo: 'Desde 01/03/2025',
  });
});
