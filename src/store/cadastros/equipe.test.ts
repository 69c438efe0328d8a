/*
 * Saves and deletes departments and collaborators through salvar and excluir in a fresh folder for
 * each test, then reads the JSON files back to see what the change brought along. Lawsuits and
 * tasks are written straight into their files, as bare objects with just the fields that a case
 * needs. Two later tests make a file refuse its replacement, or replay a save cut short, and
 * demand that the lists end up all old or all new. The last one covers the linking of managers at
 * start-up.
 */
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { conteudoDe, type Disco, derrubar, recriar } from '../../../testing/queda.js';
import { gravarJson, lerJson } from '../../disk/json.js';
import { recuperarDados } from '../recuperacao.js';
import { excluir, listar, salvar } from './cadastros.js';
import { conciliarGestoresExistentes } from './equipe.js';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});
/**
 * Goes through listar instead of the value that salvar returned, so that the assertions see what
 * the save of another record did to this one.
 */
const porNome = (nome: string) => listar(pasta, 'colaboradores').find((item) => item.nome === nome)!;

test('a renamed department takes its people and lawsuits along, also those that know it only by name', () => {
  const civel = salvar(pasta, 'departamentos', { nome: 'Cível' });
  const gestora = salvar(pasta, 'colaboradores', { nome: 'Ana' });
  salvar(pasta, 'colaboradores', { nome: 'Bia', departamentoId: civel.id, departamento: 'outro texto' });
  salvar(pasta, 'colaboradores', { nome: 'Caio', departamento: 'CÍVEL' });
  salvar(pasta, 'colaboradores', { nome: 'Davi', departamento: 'Penal' });
  expect(porNome('Bia').departamento).toBe('Cível');

  // The first lawsuit matches because Civil and Cível normalize to the same area. The second has
  // no department, so its area decides. In the third the department Penal outweighs the matching
  // area, and it has to stay as it is.
  gravarJson(join(pasta, 'processos-demo.json'), [
    { departamento: 'Civil' },
    { area: 'CÍVEL' },
    { departamento: 'Penal', area: 'Civil' },
  ]);

  // Ana has no department yet: naming her as manager is what brings her into this one.
  salvar(pasta, 'departamentos', { ...civel, nome: 'Contencioso', gestorId: gestora.id });
  expect(lerJson(join(pasta, 'processos-demo.json'))).toEqual([
    { departamento: 'Contencioso' },
    { area: 'CÍVEL', departamento: 'Contencioso' },
    { departamento: 'Penal', area: 'Civil' },
  ]);
  // Each of the three gets here by another way: Ana as manager, Bia by the id of the department,
  // Caio by the old name in his text.
  for (const nome of ['Ana', 'Bia', 'Caio']) {
    expect(porNome(nome)).toMatchObject({ departamentoId: civel.id, departamento: 'Contencioso' });
  }
  expect(porNome('Davi')).toMatchObject({ departamentoId: '', departamento: 'Penal' });
});

test('a renamed collaborator goes by the new name wherever it is written, and keeps what knows only the name', () => {
  const ana = salvar(pasta, 'colaboradores', { nome: 'Ana' });
  // The first record knows Ana by name alone, the second by id too. The third carries the id of
  // somebody else, which outweighs the name, and the fourth names a person who isn't registered
  // yet.
  const registros = [
    { responsavel: 'ANA' },
    { responsavel: 'Ana', responsavelId: ana.id },
    { responsavel: 'Ana', responsavelId: 'outra' },
    { responsavel: 'Bia', responsavelId: '' },
  ];
  const arquivos = ['processos-demo.json', 'cadastro-prazos.json'].map((nome) => join(pasta, nome));
  for (const arquivo of arquivos) gravarJson(arquivo, registros);
  salvar(pasta, 'colaboradores', { ...ana, nome: 'Ana Souza' });
  for (const arquivo of arquivos) {
    // The first record gains the id along with the new name, so the next renaming finds it by its
    // link.
    expect(lerJson(arquivo)).toEqual([
      { responsavel: 'Ana Souza', responsavelId: ana.id },
      { responsavel: 'Ana Souza', responsavelId: ana.id },
      ...registros.slice(2),
    ]);
  }

  // Who gets a namesake keeps what was hers; whose the rest is nobody knows from then on.
  const bia = salvar(pasta, 'colaboradores', { nome: 'Bia' });
  // Without the title both are called Bia. The record with an empty id could still only mean the
  // first one, so it is linked to her before the name becomes ambiguous.
  salvar(pasta, 'colaboradores', { nome: 'Dra. Bia' });
  expect(lerJson(arquivos[0]!)).toContainEqual({ responsavel: 'Bia', responsavelId: bia.id });
  for (const arquivo of arquivos) gravarJson(arquivo, registros);
  // The files are back to the unlinked record, but now two people answer to Bia. Renaming one of
  // them must not claim it.
  salvar(pasta, 'colaboradores', { ...bia, nome: 'Beatriz' });
  expect(lerJson(arquivos[0]!)).toContainEqual(registros[3]);
});

test('who was registered twice keeps the lawsuits of both', () => {
  const [ana, outra] = ['Ana Prado', 'Ana Prado'].map((nome) => salvar(pasta, 'colaboradores', { nome }));
  const arquivo = join(pasta, 'processos-demo.json');
  // The first lawsuit still has the outdated name Ana beside its link. Deletion empties the id and
  // writes the registered name, Ana Prado, by which the remaining namesake can be found.
  gravarJson(arquivo, [{ responsavel: 'Ana', responsavelId: outra!.id }, { responsavelId: ana!.id }]);
  excluir(pasta, 'colaboradores', outra!.id);
  expect(lerJson(arquivo)).toEqual([{ responsavel: 'Ana Prado', responsavelId: '' }, { responsavelId: ana!.id }]);
});

test('a department needs a name of its own, and those that were there twice can still be saved', () => {
  const recusa = 'Já existe um departamento com este nome';
  const civel = salvar(pasta, 'departamentos', { nome: 'Cível' });
  const penal = salvar(pasta, 'departamentos', { nome: 'Penal' });
  expect(() => salvar(pasta, 'departamentos', { nome: 'Direito CIVIL' })).toThrow(recusa);
  expect(() => salvar(pasta, 'departamentos', { ...penal, nome: 'civil' })).toThrow(recusa);
  // Written past salvar, which would refuse the second name. Saving Civel over Cível then passes,
  // because the normalized name doesn't change and the check for duplicates is skipped.
  gravarJson(join(pasta, 'cadastro-departamentos.json'), [civel, { ...penal, nome: 'Civil' }]);
  expect(salvar(pasta, 'departamentos', { ...civel, nome: 'Civel' }).nome).toBe('Civel');
});

// The word for manager counts in either gender, in capitals and anywhere in the position, but not
// as part of a longer word.
test.each([
  ['Gestora de contratos', true],
  ['Sócio e GESTOR', true],
  ['Gestão', false],
  ['Cogestora', false],
])('the position %s makes a manager: %s', (funcao, gerencia) => {
  const { id } = salvar(pasta, 'departamentos', { nome: 'Cível' });
  const ana = salvar(pasta, 'colaboradores', { nome: 'Ana', funcao, departamentoId: id });
  const esperado = gerencia
    ? { gestorId: ana.id, gestoresIds: [ana.id], responsavel: 'Ana' }
    : { gestorId: '', gestoresIds: [], responsavel: '' };
  expect(listar(pasta, 'departamentos')).toMatchObject([esperado]);
});

test('a manager belongs to one department until released', () => {
  const civel = salvar(pasta, 'departamentos', { nome: 'Cível' });
  const penal = salvar(pasta, 'departamentos', { nome: 'Penal' });
  const ana = salvar(pasta, 'colaboradores', { nome: 'Ana', funcao: 'Gestora', departamentoId: civel.id });

  // Leaving for no department at all is refused just like moving to another one, since Cível would
  // go on naming her as its manager.
  for (const departamentoId of [penal.id, '']) {
    expect(() => salvar(pasta, 'colaboradores', { ...ana, departamentoId })).toThrow(
      'Este colaborador é gestor de outro departamento. Escolha lá outro gestor antes de mudá-lo.',
    );
  }
  expect(() => salvar(pasta, 'departamentos', { ...penal, gestorId: ana.id })).toThrow('Ana é de outro departamento.');
  // An update carries the whole record, so the manager fields left out here are stored empty. That
  // releases Ana, and her move to Penal goes through.
  salvar(pasta, 'departamentos', { nome: 'Cível', id: civel.id });
  expect(salvar(pasta, 'colaboradores', { ...ana, departamentoId: penal.id }).departamento).toBe('Penal');
});

test.each(['cadastro-colaboradores.json', 'cadastro-departamentos.json', 'processos-demo.json'])(
  'a change of names that %s refuses leaves all lists as they were',
  (preso) => {
    const civel = salvar(pasta, 'departamentos', { nome: 'Cível' });
    const ana = salvar(pasta, 'colaboradores', { nome: 'Ana', funcao: 'Gestora', departamentoId: civel.id });
    gravarJson(join(pasta, 'processos-demo.json'), [{ responsavel: 'Ana', departamento: 'Cível' }]);
    const antes = conteudoDe(pasta);
    // The real function is taken before the spy replaces it, so that the files other than the
    // chosen one are still renamed.
    const { renameSync } = fs;
    vi.spyOn(fs, 'renameSync').mockImplementation((de, para) => {
      if (para === join(pasta, preso)) throw new Error('em uso');
      renameSync(de, para);
    });
    // Named imports of a built-in module keep their old binding until this call; without it, code
    // that imports renameSync by name would never meet the spy.
    syncBuiltinESMExports();
    try {
      expect(() => salvar(pasta, 'departamentos', { ...civel, nome: 'Contencioso' })).toThrow('em uso');
      expect(() => salvar(pasta, 'colaboradores', { ...ana, nome: 'Ana Prado' })).toThrow('em uso');
    } finally {
      vi.restoreAllMocks();
      // Has to follow the restoring, or the named imports would stay bound to the spy in later
      // tests.
      syncBuiltinESMExports();
    }
    expect(conteudoDe(pasta)).toEqual(antes);

    // An object where a list belongs makes the tasks unreadable. Renaming Ana has to rewrite them
    // too, so the whole save fails and the other lists must stay untouched.
    gravarJson(join(pasta, 'cadastro-prazos.json'), {});
    const comDano = conteudoDe(pasta);
    expect(() => salvar(pasta, 'colaboradores', { ...ana, nome: 'Ana Prado' })).toThrow('está danificado');
    expect(conteudoDe(pasta)).toEqual(comDano);
  },
);

test('a change of names cut short anywhere is whole or undone at the next start', async () => {
  const ana = salvar(pasta, 'colaboradores', { nome: 'Ana' });
  gravarJson(join(pasta, 'processos-demo.json'), [{ responsavel: 'Ana' }]);
  const antes = conteudoDe(pasta);
  const { mortes, cortes, depois } = await derrubar(pasta, () =>
    salvar(pasta, 'colaboradores', { ...ana, nome: 'Ana Prado' }),
  );
  const final = conteudoDe(pasta);
  // Rebuilds a recorded state of the disk in a folder, runs the recovery on it and returns what
  // the files hold then.
  const recomecar = (disco: Disco) => {
    const em = recriar(disco);
    expect(recuperarDados(em)).toEqual([]);
    return conteudoDe(em);
  };
  // Recovery after a finished save must change nothing.
  expect(recomecar(depois)).toEqual(final);
  // Accepts the state before or the state after, and nothing between, such as a renamed
  // collaborator whose lawsuit still says Ana.
  for (const estado of [...mortes, ...cortes].map(recomecar)) expect([antes, final]).toContainEqual(estado);
});

test('start-up links managers whom only their department names', () => {
  const pessoa = (id: string, departamentoId = '') => ({ id, nome: id, departamentoId, departamento: '' });
  gravarJson(join(pasta, 'cadastro-colaboradores.json'), [pessoa('ana'), pessoa('bia'), pessoa('caio', 'd2')]);
  gravarJson(join(pasta, 'cadastro-departamentos.json'), [
    { id: 'd1', nome: 'Cível', gestorId: 'ana', gestoresIds: ['ana', 'bia', 'caio'] },
    { id: 'd2', nome: 'Penal', gestorId: 'bia' },
  ]);
  // Ana is named by d1 alone and gets linked. Bia is named by d1 and d2, so she counts as
  // ambiguous. Caio is named by d1 but already belongs to d2, so he is left alone and counted
  // nowhere.
  expect(conciliarGestoresExistentes(pasta)).toEqual({ vinculados: 1, ambiguos: 1 });
  expect(listar(pasta, 'colaboradores')).toMatchObject([
    { id: 'ana', departamentoId: 'd1', departamento: 'Cível' },
    { id: 'bia', departamentoId: '' },
    { id: 'caio', departamentoId: 'd2', departamento: '' },
  ]);
  // A second run finds Ana linked and has nothing to do, while Bia is counted again as long as
  // both departments name her.
  expect(conciliarGestoresExistentes(pasta)).toEqual({ vinculados: 0, ambiguos: 1 });
});
