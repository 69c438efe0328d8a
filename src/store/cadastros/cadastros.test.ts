/*
 * Saves, lists and deletes records in a fresh folder for each test, and checks what an update
 * keeps, what is refused and with which words. States that the operations themselves would not
 * produce, such as a task with an unknown lawsuit or a damaged file, are written straight to disk.
 * `toThrow` with a text looks for it anywhere in the message, so many checks give just the telling
 * part.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import type { Categoria, EventoAgenda } from '../../shared/store/cadastros.js';
import { definirComprovantePrazo, excluir, listar, salvar } from './cadastros.js';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});

test('an update carries the whole record and keeps its place and what is no field', () => {
  const tarefa = salvar(pasta, 'prazos', { titulo: 'Recurso', data: '2024-05-10', descricao: 'Minuta pronta' });
  salvar(pasta, 'prazos', { titulo: 'Outra', data: '2024-05-11' });
  const anexo = { arquivo: 'a.pdf', nome: 'Protocolo.pdf', tamanho: 1, anexadoEm: '2024-05-10T12:00:00.000Z' };
  // The proof has an operation of its own and is not sent with the form, so the updates below must
  // carry it over from the stored record.
  definirComprovantePrazo(pasta, tarefa.id, anexo);

  // A missing title counts as empty, not as unchanged, so a status alone can't be saved.
  expect(() => salvar(pasta, 'prazos', { id: tarefa.id, status: 'Concluído' })).toThrow('Preencha o título.');
  salvar(pasta, 'prazos', { id: tarefa.id, titulo: 'Recurso', data: '2024-05-12' });

  const [primeira, segunda] = listar(pasta, 'prazos');
  // The update left `descricao` out, so 'Minuta pronta' became empty, while the proof stayed. The
  // task is also still first in the list.
  expect(primeira).toMatchObject({ id: tarefa.id, data: '2024-05-12', descricao: '', comprovante: anexo });
  expect(segunda?.titulo).toBe('Outra');
  // An unknown id is an error and doesn't create a record; one that isn't text is refused with
  // another message.
  expect(() => salvar(pasta, 'prazos', { id: 'x', titulo: 'a', data: '2024-05-10' })).toThrow(
    'Registro não encontrado',
  );
  expect(() => salvar(pasta, 'prazos', { id: 7, titulo: 'a', data: '2024-05-10' })).toThrow('Identificador inválido');
});

test('a task that an old copy brought back without its lawsuit can still be done', () => {
  const tarefa = { id: 'velha', titulo: 'Recurso', data: '2024-05-10', processoId: 'excluído' };
  // Written directly because `salvar` refuses a lawsuit that isn't registered.
  gravarJson(join(pasta, 'cadastro-prazos.json'), [tarefa]);
  // The unknown lawsuit passes because it is the one already stored. Changing it to another
  // unknown one is refused.
  expect(salvar(pasta, 'prazos', { ...tarefa, status: 'Concluído' }).status).toBe('Concluído');
  expect(() => salvar(pasta, 'prazos', { ...tarefa, processoId: 'outro' })).toThrow('Escolha um processo cadastrado');
});

test('a finance entry keeps its origin when the form does not send it', () => {
  const entrada = { descricao: 'Previsão', tipo: 'Receita', valor: 50 };
  const { id } = salvar(pasta, 'financeiro', { ...entrada, origem: 'automatica' });
  expect(salvar(pasta, 'financeiro', { ...entrada, id, valor: 60 })).toMatchObject({ origem: 'automatica', valor: 60 });
  // Without an id this is a new entry, so there is no stored origin to keep.
  expect(salvar(pasta, 'financeiro', entrada)).not.toHaveProperty('origem');
});

test('an event remembers its last 100 changes, and only changes', () => {
  const evento = {
    titulo: 'Reunião',
    tipo: 'Reunião',
    inicio: '2024-05-10T14:00',
    fim: '2024-05-10T15:00',
    situacao: 'Agendado',
  };
  const { id, historico } = salvar(pasta, 'agenda', evento);
  expect(historico).toMatchObject([{ acao: 'Compromisso criado', situacao: 'Agendado', inicio: evento.inicio }]);
  // The same values again are no change: the history still has its one entry.
  expect(salvar(pasta, 'agenda', { ...evento, id }).historico).toHaveLength(1);

  let salvo: EventoAgenda | undefined;
  // Each round has another room, so each is a change. With the creation that makes 101 entries;
  // the oldest, 'Compromisso criado', drops out, which the check of the actions confirms.
  for (let vez = 1; vez <= 100; vez += 1) salvo = salvar(pasta, 'agenda', { ...evento, id, local: `Sala ${vez}` });
  expect(salvo?.historico).toHaveLength(100);
  expect(new Set(salvo?.historico?.map(({ acao }) => acao))).toEqual(new Set(['Compromisso atualizado']));
});

test('a task with its proof and an entry with its receipt stay: nobody would find the files any more', () => {
  const { id } = salvar(pasta, 'prazos', { titulo: 'Recurso', data: '2024-05-10' });
  definirComprovantePrazo(pasta, id, { arquivo: 'a.pdf', nome: 'Protocolo.pdf', tamanho: 1, anexadoEm: '' });
  expect(() => excluir(pasta, 'prazos', id)).toThrow('(Protocolo.pdf)');
  const custas = salvar(pasta, 'financeiro', { descricao: 'Custas', tipo: 'Despesa', valor: 50 });
  const indice = join(pasta, 'documentos-vinculados-v522', 'indice.json');
  // The link between file and entry is found in this index by `escopo` and `entidadeId`; the
  // finance entry itself knows nothing of its receipt.
  gravarJson(indice, [{ escopo: 'financeiro', entidadeId: custas.id, nome: 'recibo.pdf' }], { criarPasta: true });
  expect(() => excluir(pasta, 'financeiro', custas.id)).toThrow('(recibo.pdf)');
});

test('what is still in use is not deleted', () => {
  const civel = salvar(pasta, 'departamentos', { nome: 'Cível' });
  const ana = salvar(pasta, 'colaboradores', { nome: 'Ana', departamentoId: civel.id });
  const tarefa = salvar(pasta, 'prazos', { titulo: 'Recurso', data: '2024-05-10', responsavelId: ana.id });

  // The department is held by Ana and Ana by her task, so they can go only in the opposite order:
  // task, Ana, department.
  expect(() => excluir(pasta, 'departamentos', civel.id)).toThrow(
    'Há colaboradores neste departamento. Mude-os antes de excluir.',
  );
  expect(() => excluir(pasta, 'colaboradores', ana.id)).toThrow('Ana ainda tem tarefas. Marque Inativo');
  excluir(pasta, 'prazos', tarefa.id);
  // Imported tasks know her name alone; hours, lawsuits and hearings name her among others or for good.
  const minutos = { inicio: '2024-05-10T09:00', fim: '2024-05-10T10:00' };
  // Each row is the one thing that names Ana at that moment, because its file is emptied again
  // before the next. 'ANA' also shows that a name counts whatever its case.
  for (const [arquivo, registro, oQue] of [
    ['cadastro-prazos.json', { responsavel: 'ANA' }, 'tarefas'],
    ['cadastro-agenda.json', { participantesIds: [ana.id], ...minutos }, 'compromissos'],
    ['processos-demo.json', { advogadosIds: [ana.id] }, 'processos em que participa'],
    ['apontamentos-horas.json', { colaboradorId: ana.id }, 'horas trabalhadas. Marque Inativo'],
  ] as const) {
    gravarJson(join(pasta, arquivo), [registro]);
    expect(() => excluir(pasta, 'colaboradores', ana.id)).toThrow(`Ana ainda tem ${oQue}.`);
    gravarJson(join(pasta, arquivo), []);
  }
  // Nothing names her now, so the deletion goes through and frees the department as well.
  excluir(pasta, 'colaboradores', ana.id);
  expect(excluir(pasta, 'departamentos', civel.id)).toEqual({ sucesso: true });
  expect(listar(pasta, 'departamentos')).toEqual([]);
  // Deleting a second time is an error, not a silent success.
  expect(() => excluir(pasta, 'departamentos', civel.id)).toThrow('Registro não encontrado');
});

test('only the five kinds have a file, and a damaged one is left alone', () => {
  // 'toString' is inherited by ordinary objects, so a careless lookup by name would find something
  // for it; '../fora' would lead out of the folder.
  for (const nome of ['clientes', '../fora', 'toString']) {
    expect(() => listar(pasta, nome as Categoria)).toThrow('Módulo inválido');
  }
  const arquivo = join(pasta, 'cadastro-prazos.json');
  // Valid JSON, but an object where a list belongs. It must be refused like the cut text further
  // down, not overwritten with a new list.
  gravarJson(arquivo, {});
  const entrada = { titulo: 'Recurso', data: '2024-05-10' };
  expect(() => salvar(pasta, 'prazos', entrada)).toThrow('O arquivo cadastro-prazos.json está danificado.');
  writeFileSync(arquivo, '[{"id"');
  expect(() => salvar(pasta, 'prazos', entrada)).toThrow('está danificado');
  // The refused saves leave no temporary or additional file behind.
  expect(readdirSync(pasta)).toEqual(['cadastro-prazos.json']);
});
