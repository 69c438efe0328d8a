/*
 * Tests the database file through its life: opening and upgrading old ones, copying, transactions,
 * reuse of prepared statements, and its reservation by one server. Each test works on real files
 * in a new folder, and old versions are built with plain SQLite before `abrirBanco` sees them.
 */
import { copyFileSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { abrirBanco, fecharBanco, reservar } from './banco.js';
import { copiar } from './terminal.js';
import { transacao } from './transacao.js';

/**
 * Names and SQL of all tables and indexes, in a fixed order, so that two openings can be compared
 * as a whole.
 */
const esquema = (db: Sqlite.Database) => db.prepare('SELECT name, sql FROM sqlite_schema ORDER BY name').all();

test('a database of the first version gains what came later, and its rows keep their meaning', () => {
  const arquivo = join(novaPasta(), 'central.db');
  const antigo = new Sqlite(arquivo);
  antigo.exec(`
    CREATE TABLE usuarios (id TEXT PRIMARY KEY, email TEXT UNIQUE NOT NULL, nome TEXT NOT NULL, salt TEXT NOT NULL,
      hash TEXT NOT NULL, criado_em TEXT NOT NULL);
    CREATE TABLE escritorios (id TEXT PRIMARY KEY, nome TEXT NOT NULL, status TEXT NOT NULL, criado_em TEXT NOT NULL);
    CREATE TABLE vinculos (id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL, email TEXT NOT NULL, nome TEXT NOT NULL,
      perfil TEXT NOT NULL, ativa INTEGER NOT NULL DEFAULT 1, usuario_id TEXT, criado_em TEXT NOT NULL);
    CREATE TABLE registros (id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL, tipo TEXT NOT NULL, titulo TEXT NOT NULL,
      descricao TEXT NOT NULL, criado_por TEXT NOT NULL, criado_em TEXT NOT NULL);
    INSERT INTO vinculos VALUES ('v', 'e', 'a@b.c', 'Ana', 'colaborador', 1, 'u', '');
    INSERT INTO registros VALUES ('r', 'e', 'clientes', 'Padaria Sol', '', 'u', '');`);
  antigo.close();

  const db = abrirBanco(arquivo);
  // Neither column exists in the old table, so these values come from the upgrade.
  expect(db.prepare('SELECT visibilidade, origem FROM registros').get()).toEqual({
    visibilidade: 'escritorio',
    origem: null,
  });
  expect(db.prepare('SELECT permissoes FROM vinculos').pluck().get()).toBe(
    '["processos.visualizar","clientes.visualizar","documentos.visualizar"]',
  );
  const depois = esquema(db);
  db.close();
  // Opening an upgraded file again must change nothing in its schema.
  expect(esquema(abrirBanco(arquivo))).toEqual(depois);
  expect(() => abrirBanco('central.db')).toThrow('VESTORIN_CENTRAL_DB deve ser um caminho absoluto');
});

test('a column takes the states that came after its table was made, and keeps those of a newer version', () => {
  const arquivo = join(novaPasta(), 'central.db');
  const antigo = new Sqlite(arquivo);
  // This table's check doesn't know `suspenso`, so the first change below would fail if the
  // upgrade left the check alone.
  antigo.exec(`CREATE TABLE escritorios (id TEXT PRIMARY KEY, nome TEXT NOT NULL,
    status TEXT NOT NULL CHECK (status IN ('ativo', 'arquivado')), criado_em TEXT NOT NULL);
    INSERT INTO escritorios VALUES ('a', 'Prado', 'arquivado', '')`);
  antigo.close();

  const db = abrirBanco(arquivo);
  const mudar = (status: string) => db.prepare('UPDATE escritorios SET status = ?').run(status);
  mudar('suspenso');
  mudar('arquivado');
  // The check was widened and not dropped: an unknown state is still refused.
  expect(() => mudar('outro')).toThrow('CHECK constraint failed');
  expect(db.pragma('integrity_check', { simple: true })).toBe('ok');
  const depois = esquema(db);
  db.close();
  expect(esquema(abrirBanco(arquivo))).toEqual(depois);
});

test('what is no database is said to be none, and stays as it was', () => {
  const arquivo = join(novaPasta(), 'central.db');
  writeFileSync(arquivo, 'Contrato de honorários'.repeat(100));
  expect(() => abrirBanco(arquivo)).toThrow('está danificado ou não é do Vestorin');
  // The refusal must come before anything is written to the file.
  expect(readFileSync(arquivo, 'utf8')).toContain('Contrato');
});

test('a copy opens as it was made, also where a killed server has left its journal', async () => {
  const pasta = novaPasta();
  const [arquivo, copia] = [join(pasta, 'central.db'), join(pasta, 'copia.db')];
  const db = abrirBanco(arquivo);
  const incluir = db.prepare("INSERT INTO escritorios (id, nome, status, criado_em) VALUES (?, 'Prado', 'ativo', '')");
  const incluidos = (onde: string) => abrirBanco(onde).prepare('SELECT id FROM escritorios').pluck().all();
  incluir.run('a');
  await copiar(db, copia);
  // Somebody has looked into it.
  fecharBanco(abrirBanco(copia));
  // These rows come after the copy was made, so they are in the original's journal and not in the
  // copy.
  for (let n = 0; n < 500; n++) incluir.run(`depois ${n}`);
  // Read while the database is open, because SQLite removes both files when the last connection
  // closes.
  const restos = ['-wal', '-shm'].map((fim) => [fim, readFileSync(arquivo + fim)] as const);
  db.close();

  // Put in the place of the database.
  const noLugar = join(pasta, 'no-lugar.db');
  copyFileSync(copia, noLugar);
  // A journal of another state now lies beside the copy. Were it replayed, the `depois` rows would
  // appear.
  for (const [fim, conteudo] of restos) writeFileSync(noLugar + fim, conteudo);
  expect(incluidos(noLugar)).toEqual(['a']);

  // Made under the name of a database that was deleted.
  const outra = join(pasta, 'outra.db');
  // Here only the leftovers exist, without a database file, so the name still counts as free.
  for (const [fim, conteudo] of restos) writeFileSync(outra + fim, conteudo);
  await copiar(abrirBanco(copia), outra);
  expect(incluidos(outra)).toEqual(['a']);
  await expect(copiar(db, outra)).rejects.toThrow('já existe');
  await expect(copiar(db, join(pasta, 'nenhuma', 'copia.db'))).rejects.toThrow(/^A pasta .*nenhuma não existe$/);
});

test('an operation that fails leaves nothing behind, and the next one can begin', () => {
  const db = abrirBanco(join(novaPasta(), 'central.db'));
  const criar = (id: string) =>
    db.prepare("INSERT INTO escritorios (id, nome, status, criado_em) VALUES (?, 'Prado', 'ativo', '')").run(id);
  // Three ways to fail: an error after a write, a promise, whose insert has already run by the
  // time it is returned, and a foreign key that is checked only at the commit.
  const falhas: readonly (() => unknown)[] = [
    () => {
      criar('a');
      throw new Error('não');
    },
    async () => criar('b'),
    () => {
      criar('c');
      // Only the end of the transaction notices.
      db.pragma('defer_foreign_keys = ON');
      // No user has this id, and with the check deferred the insert itself passes.
      db.prepare("INSERT INTO sessoes VALUES ('t', 'ninguém', NULL, 0, '')").run();
    },
  ];
  for (const falha of falhas) expect(() => transacao(db, falha)).toThrow();
  // Would fail if one of the failures had left its transaction open.
  transacao(db, () => criar('d'));
  expect(db.prepare('SELECT id FROM escritorios').pluck().all()).toEqual(['d']);
});

test('a prepared statement that another caller has changed or is still reading comes as new', () => {
  const db = abrirBanco(join(novaPasta(), 'central.db'));
  const consulta = 'SELECT 1 AS um UNION SELECT 2';
  // `pluck` changes the statement itself, so a reused one would go on giving bare values to the
  // next caller.
  expect(db.prepare(consulta).pluck().all()).toEqual([1, 2]);
  for (const linha of db.prepare(consulta).iterate()) {
    expect(linha).toHaveProperty('um');
    // Same SQL text while the outer loop is still reading: it needs a statement of its own, and
    // the outer one must carry on undisturbed.
    expect(db.prepare(consulta).all()).toEqual([{ um: 1 }, { um: 2 }]);
  }
});

test('one server at a time owns a database', () => {
  const arquivo = join(novaPasta(), 'central.db');
  const liberar = reservar(abrirBanco(arquivo));
  // Another connection in the same process is refused as well, so the reservation belongs to the
  // call and not to the process.
  expect(() => reservar(abrirBanco(arquivo))).toThrow(`Outro servidor do escritório já usa ${arquivo}`);
  liberar();
  // Reserving works again after the release, and the second pair of parentheses releases it at
  // once.
  reservar(abrirBanco(arquivo))();
});
