/*
 * Checks what `validar` refuses, with which sentence, and what it hands back when it accepts. A
 * table starts from one valid record for each kind and changes a field or two, so the expected
 * message can come only from that change. The remaining tests look at the shape of the answer:
 * cleaned values, field order, defaults and the choice of a department's manager.
 */
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import type { Categoria } from '../../shared/store/cadastros.js';
import { validar } from './validacao.js';

/**
 * One folder serves all the tests: after the setup none of them writes to it.
 */
const pasta = novaPasta();
beforeAll(() => {
  gravarJson(join(pasta, 'processos-demo.json'), [{ id: 'p1', numeroInterno: 1 }]);
  gravarJson(
    join(pasta, 'cadastro-colaboradores.json'),
    ['ana', 'bia', 'caio'].map((id) => ({ id })),
  );
  gravarJson(join(pasta, 'cadastro-departamentos.json'), [{ id: 'civel' }]);
});

/**
 * The agenda entry lasts one minute, the shortest that these times to the minute can express; with
 * an equal end it is refused.
 */
const validos = {
  agenda: {
    titulo: 'Audiência de instrução',
    tipo: 'Audiência',
    inicio: '2024-05-10T14:00',
    fim: '2024-05-10T14:01',
    situacao: 'Agendado',
  },
  prazos: { titulo: 'Contestação', data: '2024-05-10' },
  colaboradores: { nome: 'Ana' },
  departamentos: { nome: 'Cível' },
  financeiro: { descricao: 'Honorários', tipo: 'Receita', valor: 100 },
};

// Limits are met just past their edge: 101 participants, 31 managers, 2001 characters. The lists
// repeat 'ana', so entries are counted before duplicates fall away. 0.004 is refused as it rounds
// to 0 cents. An empty reminder is refused, whereas a missing one gets a default.
test.each<[Categoria, Record<string, unknown>, string]>([
  ['agenda', { titulo: '  ' }, 'Preencha o título.'],
  ['agenda', { processoId: 'outro' }, 'Escolha um processo cadastrado'],
  ['agenda', { tipo: 'Festa' }, 'Escolha o tipo'],
  ['agenda', { lembreteMinutos: '' }, 'Escolha quando lembrar'],
  ['agenda', { situacao: undefined }, 'Escolha a situação'],
  ['agenda', { fim: '2024-05-10T14:00' }, 'O término vem depois do início'],
  ['agenda', { inicio: '2024-02-30T10:00' }, 'O término vem depois do início'],
  ['agenda', { fim: '2024-05-10T24:00' }, 'O término vem depois do início'],
  // That midnight was skipped: the clocks of São Paulo went forward.
  ['agenda', { inicio: '2018-11-04T00:30' }, 'O término vem depois do início'],
  ['agenda', { responsavelId: 'zeca' }, 'Escolha um colaborador cadastrado'],
  ['agenda', { participantesIds: ['ana', 'zeca'] }, 'Escolha só colaboradores cadastrados'],
  ['agenda', { participantesIds: Array(101).fill('ana') }, 'Escolha até 100 participantes cadastrados'],
  ['agenda', { participantesIds: [7] }, 'Escolha até 100 participantes cadastrados'],
  ['agenda', { situacao: 'Realizado', resultado: ' ' }, 'Escreva o resultado do compromisso'],
  ['prazos', { descricao: 'x'.repeat(2001) }, 'A descrição passa de 2.000 caracteres.'],
  ['prazos', { data: '31/02/2024' }, 'Informe uma data válida'],
  ['prazos', { data: '0027-03-15' }, 'Informe uma data válida'],
  ['colaboradores', { departamentoId: 'outro' }, 'Escolha um departamento cadastrado'],
  ['colaboradores', { email: 'ana@escritorio' }, 'Confira o e-mail'],
  ['departamentos', { gestorId: 'zeca' }, 'Escolha um colaborador cadastrado'],
  ['departamentos', { gestoresIds: ['ana', 'zeca'] }, 'Escolha só colaboradores cadastrados'],
  ['departamentos', { gestoresIds: Array(31).fill('ana') }, 'Escolha até 30 gestores cadastrados'],
  ['financeiro', { valor: 0 }, 'Informe um valor maior que zero'],
  ['financeiro', { valor: 0.004 }, 'Informe um valor maior que zero'],
  ['financeiro', { valor: 1_000_000_000.01 }, 'Informe um valor de até 1 bilhão de reais'],
  ['financeiro', { valor: '1.000,00' }, 'Informe um valor maior que zero'],
  ['financeiro', { tipo: 'Outro' }, 'Escolha receita ou despesa'],
  ['financeiro', { situacao: 'Aberto' }, 'Escolha a situação'],
  ['financeiro', { situacao: 'Pago' }, 'Receitas são recebidas; despesas, pagas'],
  ['financeiro', { vencimento: '10/05/2024' }, 'Informe uma data válida'],
])('%s refuses %o', (categoria, mudanca, mensagem) => {
  // Besides the sentence, the error has to carry the name of a field in `campo`.
  expect(() => validar(pasta, categoria, { ...validos[categoria], ...mudanca })).toThrow(
    expect.objectContaining({ message: mensagem, campo: expect.any(String) }),
  );
});

test('refuses a name that is no kind and a request that is no record', () => {
  // `constructor` is found on any plain object by inheritance, so a bare lookup would not refuse
  // it.
  expect(() => validar(pasta, 'constructor' as Categoria, {})).toThrow('Módulo inválido');
  expect(() => validar(pasta, 'prazos', [])).toThrow('Registro inválido');
});

test("answers the kind's own fields, cleaned and in order", () => {
  // `id` and `historico` are not among the kind's fields and must vanish; so must the blank and
  // the repeated participant.
  const evento = {
    ...validos.agenda,
    id: 'x',
    historico: [],
    participantesIds: ['ana', '', 'bia', 'ana'],
    local: ' 1 ',
  };
  // Compared as text because `toEqual` ignores the order of keys.
  expect(JSON.stringify(validar(pasta, 'agenda', evento))).toBe(
    JSON.stringify({
      titulo: 'Audiência de instrução',
      tipo: 'Audiência',
      inicio: '2024-05-10T14:00',
      fim: '2024-05-10T14:01',
      responsavelId: '',
      participantesIds: ['ana', 'bia'],
      processoId: '',
      local: '1',
      descricao: '',
      situacao: 'Agendado',
      resultado: '',
      lembreteMinutos: '15',
    }),
  );
  // Half a cent, given as text, rounds up to one.
  expect(validar(pasta, 'financeiro', { ...validos.financeiro, valor: '0.005' }).valor).toBe(0.01);
  // A task's date needs the right form, not a place in the calendar.
  expect(validar(pasta, 'prazos', { ...validos.prazos, data: '2024-02-31' }).data).toBe('2024-02-31');
});

// The named manager goes to the front of the list; with none named, the first of the list becomes
// the manager.
test.each([
  [{ gestorId: 'bia', gestoresIds: ['ana', 'caio'] }, 'bia', ['bia', 'ana', 'caio']],
  [{ gestoresIds: ['ana', 'caio'] }, 'ana', ['ana', 'caio']],
])('the managers %o', (gestores, gestorId, gestoresIds) => {
  expect(validar(pasta, 'departamentos', { nome: 'Cível', ...gestores })).toMatchObject({ gestorId, gestoresIds });
});
