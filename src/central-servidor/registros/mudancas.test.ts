/*
 * Checks when the mark from `marcaDosRegistros` moves and who shares it. `muda` takes a mark, runs
 * one action and takes the mark again, so each line tells whether that action would make a reader
 * fetch the list anew.
 */
import Sqlite from 'better-sqlite3';
import { expect, test } from 'vitest';
import { escritorioNoServidor, novaPessoa } from '../../../testing/escritorio-no-servidor.js';
import { marcaDosRegistros } from './mudancas.js';
import { atualizarRegistro, concederAcessoRegistro, criarRegistro } from './registros.js';

test('the mark of a list changes with all that may change the list, and stands for no other list', () => {
  const { db, escritorioId, helena, ana, carla } = escritorioNoServidor();
  // Ana can't read this record at first, yet changes to it still move her mark: changes are
  // counted by office and kind, not by reader.
  const { id } = criarRegistro(db, helena.token, 'processos', { titulo: 'Despejo', visibilidade: 'restrito' });
  const rui = novaPessoa(db, escritorioId, 'Rui Dias');
  const marca = ({ token } = ana) => marcaDosRegistros(db, token, 'processos');
  const muda = (fazer: () => unknown): boolean => {
    const antes = marca();
    fazer();
    return marca() !== antes;
  };
  const acesso = { tipo: 'processos', registroId: id, usuarioId: ana.id, editar: false };
  // The temporary triggers see only writes of their own connection. This one is noticed through
  // SQLite's `data_version`, which moves when another connection commits.
  const deFora = () => {
    const outra = new Sqlite(db.name);
    outra.exec("UPDATE registros SET titulo = 'Despejo e cobrança'");
    outra.close();
  };

  expect(muda(() => criarRegistro(db, helena.token, 'processos', { titulo: 'Cobrança' }))).toBe(true);
  expect(muda(() => atualizarRegistro(db, helena.token, 'processos', id, { titulo: 'Despejo (2)' }))).toBe(true);
  expect(muda(() => concederAcessoRegistro(db, helena.token, { ...acesso, ler: true }))).toBe(true);
  expect(muda(() => concederAcessoRegistro(db, helena.token, { ...acesso, ler: false }))).toBe(true);
  expect(muda(deFora)).toBe(true);
  // Another kind, and below another office, adds to a different counter, so this mark stays.
  expect(muda(() => criarRegistro(db, helena.token, 'clientes', { titulo: 'Ana Prado' }))).toBe(false);
  expect(muda(() => criarRegistro(db, carla.token, 'processos', { titulo: 'De outro escritório' }))).toBe(false);

  // Each of them may change other records of the same list.
  concederAcessoRegistro(db, helena.token, { ...acesso, ler: true });
  const clientes = marcaDosRegistros(db, ana.token, 'clientes');
  expect(new Set([marca(), marca(rui), marca(helena), marca(carla), clientes]).size).toBe(5);
  const socia = novaPessoa(db, escritorioId, 'Lia Prado', [], 'gerente');
  expect(marca(socia)).toBe(marca(helena));
  // Without the permission, `exigirModulo` throws before any mark is put together.
  db.prepare("UPDATE vinculos SET permissoes = '[]' WHERE usuario_id = ?").run(ana.id);
  expect(() => marca()).toThrow('não permite');
});
