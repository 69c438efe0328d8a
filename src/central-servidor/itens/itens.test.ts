/*
 * Tests the modular items together with what surrounds them: rights, the activity feed, the audit,
 * ledger entries and the copying of older local data. Each test gets a new office with its own
 * people, and acts through the same functions as the server, with a person's token. The database
 * is changed directly just where a test needs other rights or a damaged row. Many checks build on
 * the calls before them, so the order within a test matters.
 */
import { beforeEach, expect, test } from 'vitest';
import { escritorioNoServidor, novaPessoa, type Pessoa, registros } from '../../../testing/escritorio-no-servidor.js';
import { encerrado } from '../../shared/server/itens-modulares.js';
import { auditoria } from '../atividade/auditoria.js';
import { atividades } from '../atividade/novidades.js';
import { criarLancamento } from '../financeiro/livro-caixa.js';
import { importarLegado as importarRegistros } from '../registros/legado.js';
import { criarRegistro } from '../registros/registros.js';
import { atualizar, criar, detalhe, importarLegado, listar as listarModulo } from './itens.js';

let escritorio: ReturnType<typeof escritorioNoServidor>;
let davi: Pessoa;
beforeEach(() => {
  escritorio = escritorioNoServidor();
  // Davi's rights reach the deadlines and the view of money, but not lawsuits; several tests below
  // rest on that difference.
  davi = novaPessoa(escritorio.db, escritorio.escritorioId, 'Davi Rocha', ['agenda.editar', 'financeiro.visualizar']);
});
/**
 * Leaves out the count of omitted items; tests that need it call listarModulo itself.
 */
const listar = (...pedido: Parameters<typeof listarModulo>) => listarModulo(...pedido).registros;
const titulos = (lista: readonly { titulo: string }[]) => lista.map(({ titulo }) => titulo);

test('who may, shares items and changes them', () => {
  const { db, helena, ana, carla } = escritorio;
  const { id } = criar(db, davi.token, 'prazos', { titulo: ' Contestação ', dados: { data: '12/01' } });
  // The change names the situation alone, so title and fields must survive it, and the title comes
  // back trimmed.
  expect(atualizar(db, davi.token, 'prazos', id, { situacao: 'feito' })).toMatchObject({
    titulo: 'Contestação',
    dados: { data: '12/01' },
    situacao: 'feito',
  });
  expect(detalhe(db, helena.token, 'prazos', id)).toMatchObject({ criadoPor: davi.id, visibilidade: 'escritorio' });
  // A title that said too much doesn't stay in the feed, nor does whoever is kept out of the module learn the new one.
  atualizar(db, helena.token, 'prazos', id, { titulo: 'Defesa' });
  // The item has left several events by now; a set shows which titles they carry, however many
  // there are. It is read anew at each call, since the rights change in between.
  const contado = () => new Set(titulos(atividades(db, davi.token).eventos));
  expect(contado()).toEqual(new Set(['Defesa']));
  const permitir = db.prepare('UPDATE vinculos SET permissoes = ? WHERE id = ?');
  // The rights are written straight into the row, and the same token feels them at once. Without
  // the agenda, Davi's feed goes back to the title from before Helena's change.
  permitir.run('["financeiro.visualizar"]', davi.vinculoId);
  expect(contado()).toEqual(new Set(['Contestação']));
  // From here on Davi has the agenda alone, so the refusals below include 'financeiro'.
  permitir.run('["agenda.editar"]', davi.vinculoId);
  // Carla is let in and finds nothing, while Ana, further down, is refused the page itself. For
  // Carla the item's details also sound as if it didn't exist.
  expect(listar(db, carla.token, 'prazos')).toEqual([]);
  for (const [tipo, mensagem] of [
    ['departamentos', 'Peça ao gerente do escritório o acesso a esta página'],
    ['financeiro', 'Peça ao gerente do escritório o acesso a esta página'],
    ['clientes', 'Módulo não suportado'],
  ] as const) {
    expect(() => criar(db, davi.token, tipo, { titulo: 'Teste' })).toThrow(mensagem);
  }
  expect(() => listar(db, ana.token, 'prazos')).toThrow('Peça ao gerente do escritório o acesso a esta página');
  // The id is real but belongs to 'prazos': the module is part of the search, even for Helena.
  expect(() => detalhe(db, helena.token, 'agenda', id)).toThrow('Isto não existe mais');
  expect(() => detalhe(db, carla.token, 'prazos', id)).toThrow('Isto não existe mais');
});

test('nothing open ever drops out of a list; what was finished long ago is there for whoever looks for it', () => {
  const { db, helena } = escritorio;
  const novo = (titulo: string, situacao = 'ativo') => criar(db, helena.token, 'prazos', { titulo, situacao }).id;
  const apelacao = novo('APELAÇÃO vence amanhã');
  novo('Réplica', 'Concluída');
  for (let vez = 0; vez < 502; vez++) novo(`Prazo ${vez}`);
  for (let vez = 0; vez < 500; vez++) novo(`Feito ${vez}`, 'feito');
  const { registros, omitidos } = listarModulo(db, helena.token, 'prazos');
  // Open items come first, newest before oldest, so the appeal, made before the others, is the
  // last open one at index 502.
  expect([registros.length, omitidos, registros[502]?.id]).toEqual([1003, 1, apelacao]);
  expect(titulos(registros)).not.toContain('Réplica');
  // Asked for everything, the list omits nothing, and the oldest finished item closes it.
  const inteira = listarModulo(db, helena.token, 'prazos', true);
  expect([inteira.registros.at(-1)?.titulo, inteira.omitidos]).toEqual(['Réplica', 0]);
});

// Capitals and a space at the end make no difference, but the whole text has to match: a sentence
// that begins with 'Feito' is still open, and so is an item without a situation.
test.each([
  ['Concluído', true],
  ['realizada ', true],
  ['CANCELADO', true],
  ['feito', true],
  ['ativo', false],
  ['protocolado', false],
  ['Feito o depósito, falta a guia', false],
  ['', false],
])('an item that is %j is finished: %s', (situacao, sim) => expect(encerrado({ situacao })).toBe(sim));

test('a long draft comes whole with its details, without its text in the list', () => {
  const { db, helena } = escritorio;
  // Each of these letters takes two bytes in UTF-8, so the text has 180000 characters but 360000
  // bytes.
  const dados = { texto: 'á'.repeat(180_000), tipo: 'Recurso' };
  const { id } = criar(db, helena.token, 'minutas', { titulo: 'Apelação', dados });
  // Just the long text is missing from the list; the other fields stay.
  expect(listar(db, helena.token, 'minutas')[0]?.dados).toEqual({ tipo: 'Recurso' });
  expect(detalhe(db, helena.token, 'minutas', id).dados).toEqual(dados);
});

test('an item whose fields cannot be read shows without them, and a change of its title leaves them be', () => {
  const { db, helena } = escritorio;
  // A sound item beside the damaged one shows that a single unreadable row doesn't spoil the list.
  criar(db, helena.token, 'minutas', { titulo: 'Recurso', dados: { tipo: 'Agravo' } });
  const { id } = criar(db, helena.token, 'minutas', { titulo: 'Apelação', dados: { texto: 'á'.repeat(20_000) } });
  // Cuts the stored JSON in the middle of its long text, so that it can no longer be parsed.
  const cortado = db.prepare('UPDATE itens_modulares SET dados = substr(dados, 1, 15000) WHERE id = ?').run(id);
  expect(cortado.changes).toBe(1);
  atualizar(db, helena.token, 'minutas', id, { titulo: 'Apelação cível' });
  expect(listar(db, helena.token, 'minutas').map(({ titulo, dados }) => [titulo, dados])).toEqual([
    ['Apelação cível', {}],
    ['Recurso', { tipo: 'Agravo' }],
  ]);
  // Still 15000 characters: the new title was saved without writing the empty fields shown in the
  // list over what is left of the old ones.
  expect(db.prepare('SELECT length(dados) FROM itens_modulares WHERE id = ?').pluck().get(id)).toBe(15_000);
});

test('copied items are made once, seen by managers and never changed', () => {
  const { db, helena, ana } = escritorio;
  // Both modules use the origin id 'a1' on purpose: it identifies a copy within its module, so
  // both are imported.
  const pacote = {
    agenda: [{ idOrigem: 'a1', titulo: 'Reunião sigilosa' }],
    prazos: [{ idOrigem: 'a1', titulo: 'Prazo' }],
  };
  expect(() => importarLegado(db, ana.token, pacote)).toThrow('Só o gerente copia dados para o servidor');
  expect(importarLegado(db, helena.token, pacote)).toMatchObject({ importados: { agenda: 1, prazos: 1 } });
  // The same package again adds nothing and renews nothing, as its content is the same.
  expect(importarLegado(db, helena.token, pacote)).toMatchObject({
    renovados: {},
    importados: { agenda: 0, prazos: 0 },
    ignorados: { agenda: 1, prazos: 1 },
    originaisPreservados: true,
    registrosRestritos: true,
  });
  const [copia] = listar(db, helena.token, 'agenda');
  expect(copia).toMatchObject({ visibilidade: 'restrito', origem: 'legado-local', idOrigem: 'a1' });
  // Davi may edit the agenda, yet a restricted copy stays hidden from him.
  expect(listar(db, davi.token, 'agenda')).toEqual([]);
  expect(() => detalhe(db, davi.token, 'agenda', copia!.id)).toThrow('Isto não existe mais, ou você não tem acesso');
  // Even an empty change is refused, and the reason given is that copies don't change, not that
  // access is missing.
  expect(() => atualizar(db, davi.token, 'agenda', copia!.id, {})).toThrow(
    'As cópias não mudam. Cadastre de novo o que ainda vale',
  );
  // Nobody can have changed a copy: what its desktop says now holds, until the office has a record of its own.
  const de = (titulo: string) => importarLegado(db, helena.token, { agenda: [{ idOrigem: 'a1', titulo }] });
  // A renewed copy still counts as ignored, because no new item was made; the two counts overlap.
  expect(de('Reunião na terça')).toMatchObject({ ignorados: { agenda: 1 }, renovados: { agenda: 1 }, assumidos: {} });
  expect(titulos(listar(db, helena.token, 'agenda'))).toEqual(['Reunião na terça']);
  // Another computer, restored from a backup, has an older state of the same record.
  const em = (titulo: string, atualizadoEm: string) =>
    importarLegado(db, helena.token, { prazos: [{ idOrigem: 'a1', titulo, dados: { atualizadoEm } }] }).renovados;
  expect(em('Prazo até 05/03', '2016-02-20')).toEqual({ prazos: 1 });
  // The title differs but the stamp is ten days older than the one held, so the copy stays as it
  // is.
  expect(em('Prazo até 10/03', '2016-02-10')).toEqual({});
  // A later stamp with the same title isn't reported as a renewal.
  expect(em('Prazo até 05/03', '2016-02-28')).toEqual({});
  // Nor does what a clock stamped that ran ahead stand for years.
  expect(em('Prazo até 12/03', '2999-03-01')).toEqual({ prazos: 1 });
  // A stamp of 2016 wins over the one of 2999 accepted just before, so a date far in the future
  // doesn't block later copies.
  expect(em('Prazo até 05/03', '2016-03-01')).toEqual({ prazos: 1 });
  const minutosDepois = new Date(Date.now() + 5 * 60_000).toISOString();
  // A clock that runs five minutes ahead is still believed: this stamp holds, and the older one in
  // the next step changes nothing.
  expect(em('Prazo até 12/03', minutosDepois)).toEqual({ prazos: 1 });
  expect(em('Prazo até 10/03', '2016-02-10')).toEqual({});
  expect(titulos(listar(db, helena.token, 'prazos'))).toEqual(['Prazo até 12/03']);
  // The office's own record names the copy in copiaDe and so takes its place. The next differing
  // package reports that once under assumidos, the one after it no longer does, and the list is
  // left with the office's record alone.
  criar(db, helena.token, 'agenda', { titulo: 'Reunião', dados: { copiaDe: copia!.id } });
  expect(de('Reunião na quarta')).toMatchObject({ renovados: {}, assumidos: { agenda: 1 } });
  expect(de('Reunião na quarta')).toMatchObject({ renovados: {}, assumidos: {} });
  expect(titulos(listar(db, helena.token, 'agenda'))).toEqual(['Reunião']);
});

test('the packages of one copy are one line of the feed and one of the audit', () => {
  const { db, helena } = escritorio;
  // Two importers run three times each, and each importer leaves a single action in the audit.
  for (const id of ['1', '2', '3']) {
    importarLegado(db, helena.token, { agenda: [{ idOrigem: id, titulo: 'Reunião' }] });
    importarRegistros(db, helena.token, { clientes: [{ id, nome: 'Padaria Sol' }], processos: [] });
  }
  const acoes = auditoria(db, helena.token).eventos.map(({ acao }) => acao);
  expect(acoes.sort()).toEqual(['migracao-importado', 'migracao-juridica-004a']);
  // Whoever has seen the first package is told of the last one too.
  expect(atividades(db, helena.token)).toMatchObject({ eventos: [{ modulo: 'migracao', id: 3 }], cursor: 3 });
  // Davi isn't told of the copying at all.
  expect(atividades(db, davi.token)).toMatchObject({ eventos: [] });
});

test('the feed tells of money only as far as its lawsuit may be opened', () => {
  const { db, escritorioId, helena } = escritorio;
  const ler = (pessoa: Pessoa) => titulos(atividades(db, pessoa.token).eventos);
  const direitos = ['financeiro.visualizar', 'processos.visualizar'] as const;
  const elisa = novaPessoa(db, escritorioId, 'Elisa Prado', direitos);
  // Without a visibility no lawsuit is made and the entry stands alone; with one, the lawsuit is
  // created first and the entry is tied to it.
  const lancar = (descricao: string, visibilidade?: string) => {
    const processo = visibilidade && criarRegistro(db, helena.token, 'processos', { titulo: 'Processo', visibilidade });
    const dados = { natureza: 'custa', valorCentavos: 100, processoId: processo ? processo.id : undefined };
    return criarLancamento(db, helena.token, { ...dados, descricao });
  };
  lancar('Sem processo');
  lancar('Do escritório', 'escritorio');
  lancar('Sigiloso', 'restrito');
  // The newest event comes first, so each entry stands before the lawsuit that was made just ahead
  // of it.
  expect(ler(helena)).toEqual(['Sigiloso', 'Processo', 'Do escritório', 'Processo', 'Sem processo']);
  // Elisa may view lawsuits, which opens the entry of the one shared with the office but not that
  // of the restricted one. Davi lacks that right and is left with the entry that has no lawsuit;
  // Ana sees no money at all.
  expect(ler(elisa)).toEqual(['Do escritório', 'Sem processo']);
  expect(ler(davi)).toEqual(['Sem processo']);
  expect(ler(escritorio.ana)).toEqual([]);
});

test('copied clients and lawsuits keep their links; a lawsuit without its client undoes the whole package', () => {
  const { db, helena, ana } = escritorio;
  const cliente = { id: 'c1', nome: 'Padaria Sol' };
  const processo = (id: string, clienteId: string) => ({ id, area: 'Cível', clienteId });
  const importar = (clientes: object[], processos: object[]) =>
    importarRegistros(db, helena.token, { clientes, processos });
  expect(() => importarRegistros(db, ana.token, {})).toThrow('Só o gerente cuida da equipe');
  // The client in this package is valid, but the lawsuit names another one. The empty list
  // afterwards proves that the client was undone too, so the same ids count as new in the next
  // import.
  expect(() => importar([cliente], [processo('p1', 'outro')])).toThrow('ainda não foi copiado');
  expect(registros(db, helena.token, 'clientes')).toEqual([]);
  expect(importar([cliente], [processo('p1', 'c1')]).importados).toEqual({ clientes: 1, processos: 1 });
  // Known and new lawsuits may come in one package: p1 is ignored and p2 is added, tied to the
  // client copied earlier.
  expect(importar([cliente], [processo('p1', 'c1'), processo('p2', 'c1')])).toMatchObject({
    importados: { clientes: 0, processos: 1 },
    ignorados: { clientes: 1, processos: 1 },
  });
  const [copia] = registros(db, helena.token, 'clientes');
  expect(copia).toMatchObject({ titulo: 'Padaria Sol', visibilidade: 'restrito', conteudo: cliente });
  // Both lawsuits point to the id that the server gave the client, not to the 'c1' of the package.
  expect(registros(db, helena.token, 'processos').map(({ clienteCentralId }) => clienteCentralId)).toEqual([
    copia!.id,
    copia!.id,
  ]);
  expect(registros(db, ana.token, 'clientes')).toEqual([]);
});
