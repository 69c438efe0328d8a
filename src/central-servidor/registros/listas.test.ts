/*
 * Exercises the lists of records through what their readers receive. Simulated readers keep a copy
 * of a list and its mark, ask `mudancas` for the difference after each event, merge it into the
 * copy and compare the result with a full `listar`. The events share one database and build on
 * each other, so their order matters. Two further tests check that migrated history stays out of
 * the list, and which readers share a mark.
 */
import Sqlite from 'better-sqlite3';
import { expect, test } from 'vitest';
import { escritorioNoServidor, novaPessoa, type Pessoa } from '../../../testing/escritorio-no-servidor.js';
import { JsonEmPartes } from '../../http/respostas.js';
import type { RegistroEscritorio } from '../../shared/server/registros.js';
import { concederAcessoRegistro } from './acessos.js';
import { importarLegado } from './legado.js';
import { listar, marcaDaLista, mudancas } from './listas.js';
import { atualizarRegistro, criarRegistro, detalheRegistro } from './registros.js';

interface Lida {
  marca: string;
  registros: RegistroEscritorio[];
  sairam?: string[];
}
/**
 * The parts are fragments, not JSON by themselves: the frame, the records and their endings must
 * be joined before they can be parsed.
 */
const ler = (partes: JsonEmPartes): Lida => JSON.parse(Buffer.concat([...partes]).toString());
/**
 * An asterisk stands for `podeEditar`, so `Despejo*` is a record that this reader may change and
 * `Despejo` one he may only read.
 */
const resumo = ({ registros }: Lida) => registros.map(({ titulo, podeEditar }) => `${titulo}${podeEditar ? '*' : ''}`);

/** Somebody with a list open: after whatever happens, he takes in what has changed, and what he then has is the list. */
function leitor(escritorio: ReturnType<typeof escritorioNoServidor>, { token }: Pessoa) {
  const { db } = escritorio;
  let tem = ler(listar(db, token, 'processos'));
  return (): string => {
    // The difference is asked for with the mark of the copy he holds, and the whole list is read
    // just after it, with no write between them, so both describe the same state.
    const resposta = mudancas(db, token, 'processos', tem.marca);
    const inteira = ler(listar(db, token, 'processos'));
    // Stays `tudo` when the answer is `recomecar`: there is no difference to merge and he has to
    // take the whole list.
    let dito = 'tudo';
    if (resposta instanceof JsonEmPartes) {
      const novas = ler(resposta);
      const trocados = [...novas.registros.map(({ id }) => id), ...novas.sairam!];
      // `sairam` carries ids alone, so titles come from the copy he had. An id he never had would
      // show as `-estranho` and fail the expectation.
      const titulos = new Map(tem.registros.map(({ id, titulo }) => [id, titulo]));
      dito = [...resumo(novas), ...novas.sairam!.map((id) => `-${titulos.get(id) ?? 'estranho'}`)].join(', ');
      // Changed records replace their old versions and those that left are dropped. This puts
      // changed ones first whatever their age, which is why both sides are sorted before they are
      // compared.
      tem.registros = [...novas.registros, ...tem.registros.filter(({ id }) => !trocados.includes(id))];
      expect(resumo(tem).sort()).toEqual(resumo(inteira).sort());
    }
    // Goes on from the full list and its new mark, so that each step reports only what happened
    // since the one before.
    tem = inteira;
    return dito;
  };
}

test('whoever has a list is told what changed for him, and nothing of what he never saw', () => {
  const escritorio = escritorioNoServidor();
  const { db, escritorioId, helena, ana } = escritorio;
  const rui = novaPessoa(db, escritorioId, 'Rui Dias', ['processos.editar']);
  const criar = (titulo: string, quem = helena, visibilidade?: string) =>
    criarRegistro(db, quem.token, 'processos', { titulo, visibilidade });
  const mudar = (id: string, corpo: object) => atualizarRegistro(db, helena.token, 'processos', id, { ...corpo });
  const { id } = criar('Despejo');
  const sigiloso = criar('Sigiloso', helena, 'restrito').id;
  const acesso = { tipo: 'processos', registroId: sigiloso, usuarioId: ana.id, editar: false };
  // The readers open their lists after both records exist, so neither counts as a change. Results
  // come in this order: manager, member without access to the restricted record, member with
  // `processos.editar`.
  const leitores = [helena, ana, rui].map((quem) => leitor(escritorio, quem));
  const depois = (fazer: () => unknown): string[] => {
    fazer();
    return leitores.map((dizer) => dizer());
  };

  // With no event, each reader still gets a difference, one without entries, and not a fresh
  // start.
  expect(depois(() => undefined)).toEqual(['', '', '']);
  expect(depois(() => mudar(id, { titulo: 'Despejo (2)' }))).toEqual(['Despejo (2)*', 'Despejo (2)', 'Despejo (2)']);
  // Rui may change what he created, as its author, and so may the manager. His `processos.editar`
  // gives him no asterisk on the records of others.
  expect(depois(() => criar('Cobrança', rui))).toEqual(['Cobrança*', 'Cobrança', 'Cobrança*']);
  // Those who can't read the restricted record don't even learn that some id has changed.
  expect(depois(() => mudar(sigiloso, { titulo: 'Segredo' }))).toEqual(['Segredo*', '', '']);
  // Access alone changed, yet the record counts as changed. Ana now gets it, without an asterisk
  // because `editar` is false.
  expect(depois(() => concederAcessoRegistro(db, helena.token, { ...acesso, ler: true }))).toEqual([
    'Segredo*',
    'Segredo',
    '',
  ]);
  // Ana is told that it left, since she could read it. Rui never could, and hears nothing.
  expect(depois(() => concederAcessoRegistro(db, helena.token, { ...acesso, ler: false }))).toEqual([
    'Segredo*',
    '-Segredo',
    '',
  ]);
  // What the whole office could read leaves the lists of both members at once. The next change to
  // it is then told to the manager alone.
  expect(depois(() => mudar(id, { visibilidade: 'restrito' }))).toEqual([
    'Despejo (2)*',
    '-Despejo (2)',
    '-Despejo (2)',
  ]);
  expect(depois(() => mudar(id, { titulo: 'Outro nome' }))).toEqual(['Outro nome*', '', '']);
  const demais = () => {
    // Each pass sets the title to itself, so nothing visible differs, but after 5,001 such writes
    // every reader is sent back to the whole list.
    for (let vez = 0; vez < 5_001; vez++) db.exec("UPDATE registros SET titulo = titulo WHERE titulo = 'Cobrança'");
  };
  expect(depois(demais)).toEqual(['tudo', 'tudo', 'tudo']);
  const aoLado = () => {
    // A second connection to the same file writes behind the back of `db`. Its change isn't told
    // record by record: the readers start again.
    const outra = new Sqlite(db.name);
    outra.exec("UPDATE registros SET titulo = 'Cobrança e despejo' WHERE titulo = 'Cobrança'");
    outra.close();
  };
  expect(depois(aoLado)).toEqual(['tudo', 'tudo', 'tudo']);
  expect(depois(() => db.exec('DELETE FROM registros'))).toEqual(['tudo', 'tudo', 'tudo']);

  // Her mark was made for a `membro` and her list is now that of a `gestor`, so it no longer fits
  // and only she starts again.
  db.prepare("UPDATE vinculos SET perfil = 'gerente' WHERE id = ?").run(ana.vinculoId);
  expect(depois(() => undefined)).toEqual(['', 'tudo', '']);
  db.prepare("UPDATE vinculos SET permissoes = '[]' WHERE id = ?").run(rui.vinculoId);
  // Rights are checked at each request, so a mark obtained earlier doesn't keep the list open.
  expect(() => leitores[2]!()).toThrow('não permite');
});

test('a lawsuit of the former program brings its history to its own page, not to the list', () => {
  const { db, helena } = escritorioNoServidor();
  const historicoMigrado = [{ data: '2019-04-02', texto: 'Juntada de petição' }];
  const processos = [{ id: 'p1', area: 'Cível', historicoMigrado }];
  importarLegado(db, helena.token, { clientes: [], processos });
  const [copia] = ler(listar(db, helena.token, 'processos')).registros;
  // The list passes each record through `semHistorico`, while the detail below formats the row
  // whole and keeps `historicoMigrado`.
  expect(copia!.conteudo).toEqual({ id: 'p1', area: 'Cível' });
  expect(detalheRegistro(db, helena.token, 'processos', copia!.id).conteudo).toMatchObject({ historicoMigrado });
});

test('the mark of a list stands for one reader, one kind and one office', () => {
  const { db, escritorioId, helena, ana, carla } = escritorioNoServidor();
  const marca = ({ token }: Pessoa) => marcaDaLista(db, token, 'processos');
  const rui = novaPessoa(db, escritorioId, 'Rui Dias');
  const clientes = marcaDaLista(db, ana.token, 'clientes');
  // Ana and Rui could see the same records, but a member's mark ends with his own id. The others
  // differ by role, office or kind.
  expect(new Set([marca(ana), marca(rui), marca(helena), marca(carla), clientes]).size).toBe(5);
  // Managers may change every record, so their lists are equal and one mark serves them all.
  expect(marca(novaPessoa(db, escritorioId, 'Lia Prado', [], 'gerente'))).toBe(marca(helena));
  // A mark of another office, of another kind or of no known form is no error: the answer is to
  // start again.
  for (const alheia of [marca(carla), clientes, 'x', '']) {
    expect(mudancas(db, ana.token, 'processos', alheia)).toEqual({ recomecar: true });
  }
});
