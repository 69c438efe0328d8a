/*
 * Brings a database to the shape that the server's queries expect, be it new or years old. The
 * base tables come first, then the columns that older files lack, then the indexes over those
 * columns, and at the end what the subjects prepare for themselves. The statements written here
 * pass over what already exists, so a run that broke off can simply be repeated.
 */
import { PADRAO_COLABORADOR } from '../shared/server/permissoes.js';
import { preparar as prepararBiblioteca } from './biblioteca/biblioteca.js';
import { preparar as prepararCaptacao } from './captacao/captacao.js';
import { preparar as prepararConversas } from './conversas/conversas.js';
import { preparar as prepararCopias } from './copias.js';
import { preparar as prepararEscritas } from './escritas-feitas.js';
import { preparar as prepararAcordos } from './financeiro/acordos.js';
import { preparar as prepararLivroCaixa } from './financeiro/livro-caixa.js';
import { preparar as prepararRepasses } from './financeiro/repasses.js';
import { prepararBanco as prepararMonitor } from './monitor/tabelas.js';
import { preparar as prepararFases } from './processos/fases.js';
import { preparar as prepararProvidencias } from './processos/providencias.js';
import type { Banco } from './transacao.js';

/**
 * What each subject keeps. They are prepared in this order, for some point to the tables of others; a subject that needs
 * tables adds its `preparar` here.
 */
const PREPAROS: readonly ((db: Banco) => void)[] = [
  prepararAcordos,
  prepararConversas,
  prepararLivroCaixa,
  prepararRepasses,
  prepararFases,
  prepararProvidencias,
  prepararCaptacao,
  prepararBiblioteca,
  prepararMonitor,
  prepararEscritas,
  prepararCopias,
];

/**
 * `IF NOT EXISTS` leaves an existing table as it is: a column added to this text would never reach
 * older files, so new ones belong in `COLUNAS`. A membership is unique by office and address, also
 * when `ativa` is 0, and its `usuario_id` may be null. Sessions are stored under the hash of their
 * token. Whoever may edit must be able to read: `pode_editar` 1 with `pode_ler` 0 fails the check,
 * as 1 <= 0 is false.
 */
const NUCLEO = `
CREATE TABLE IF NOT EXISTS usuarios (
  id TEXT PRIMARY KEY, email TEXT UNIQUE NOT NULL, nome TEXT NOT NULL, salt TEXT NOT NULL, hash TEXT NOT NULL,
  criado_em TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS escritorios (
  id TEXT PRIMARY KEY, nome TEXT NOT NULL, status TEXT NOT NULL CHECK (status IN ('ativo', 'suspenso')),
  criado_em TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS vinculos (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id), email TEXT NOT NULL,
  nome TEXT NOT NULL DEFAULT '',
  perfil TEXT NOT NULL CHECK (perfil IN ('colaborador', 'gerente', 'administrador_escritorio')),
  ativa INTEGER NOT NULL DEFAULT 1 CHECK (ativa IN (0, 1)), usuario_id TEXT REFERENCES usuarios(id),
  criado_em TEXT NOT NULL, UNIQUE (escritorio_id, email));
CREATE TABLE IF NOT EXISTS sessoes (
  token_hash TEXT PRIMARY KEY, usuario_id TEXT NOT NULL REFERENCES usuarios(id),
  escritorio_id TEXT REFERENCES escritorios(id), expira_em INTEGER NOT NULL, criado_em TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS registros (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id),
  tipo TEXT NOT NULL CHECK (tipo IN ('clientes', 'processos', 'documentos')), titulo TEXT NOT NULL,
  descricao TEXT NOT NULL, criado_por TEXT NOT NULL REFERENCES usuarios(id), criado_em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_registros_escritorio_tipo ON registros (escritorio_id, tipo);
CREATE TABLE IF NOT EXISTS permissoes_registros (
  registro_id TEXT NOT NULL REFERENCES registros(id) ON DELETE CASCADE,
  usuario_id TEXT NOT NULL REFERENCES usuarios(id),
  pode_ler INTEGER NOT NULL DEFAULT 0 CHECK (pode_ler IN (0, 1)),
  pode_editar INTEGER NOT NULL DEFAULT 0 CHECK (pode_editar IN (0, 1)),
  concedido_por TEXT NOT NULL REFERENCES usuarios(id), atualizado_em TEXT NOT NULL,
  PRIMARY KEY (registro_id, usuario_id), CHECK (pode_editar <= pode_ler));
CREATE INDEX IF NOT EXISTS idx_permissoes_registros_usuario ON permissoes_registros (usuario_id);
CREATE INDEX IF NOT EXISTS idx_sessoes_usuario ON sessoes (usuario_id);
CREATE INDEX IF NOT EXISTS idx_vinculos_usuario ON vinculos (usuario_id);
CREATE TABLE IF NOT EXISTS auditoria (
  id INTEGER PRIMARY KEY AUTOINCREMENT, em TEXT NOT NULL, autor_id TEXT, escritorio_id TEXT, acao TEXT NOT NULL,
  detalhe TEXT NOT NULL DEFAULT '{}');`;

/**
 * Event ids come from AUTOINCREMENT and are not used twice, so a higher id is a later event.
 * `autor_id` refers to no table, which lets `monitor-006` stand where a person's id would. Two
 * partial indexes divide the events between that author and everybody else; SQLite uses them only
 * for queries whose own condition implies theirs.
 */
const ATIVIDADE = `
CREATE TABLE IF NOT EXISTS itens_modulares (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id), modulo TEXT NOT NULL,
  titulo TEXT NOT NULL, descricao TEXT NOT NULL, dados TEXT NOT NULL, situacao TEXT NOT NULL,
  criado_por TEXT NOT NULL REFERENCES usuarios(id), atualizado_por TEXT NOT NULL REFERENCES usuarios(id),
  criado_em TEXT NOT NULL, atualizado_em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_modulo_office ON itens_modulares (escritorio_id, modulo, atualizado_em);
CREATE TABLE IF NOT EXISTS eventos_operacionais (
  id INTEGER PRIMARY KEY AUTOINCREMENT, escritorio_id TEXT NOT NULL REFERENCES escritorios(id), modulo TEXT NOT NULL,
  acao TEXT NOT NULL, registro_id TEXT, titulo TEXT NOT NULL, autor_id TEXT NOT NULL, autor_email TEXT NOT NULL,
  em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_evento_office ON eventos_operacionais (escritorio_id, id);
CREATE INDEX IF NOT EXISTS idx_evento_pessoas ON eventos_operacionais (escritorio_id, id) WHERE autor_id <> 'monitor-006';
CREATE INDEX IF NOT EXISTS idx_evento_monitor ON eventos_operacionais (escritorio_id, id) WHERE autor_id = 'monitor-006';`;

/** After the columns that they cover. */
const FINAL = `
CREATE UNIQUE INDEX IF NOT EXISTS idx_modulos_origem ON itens_modulares (escritorio_id, modulo, origem, id_origem)
  WHERE id_origem IS NOT NULL;
CREATE UNIQUE INDEX IF NOT EXISTS idx_origem_unica ON registros (escritorio_id, tipo, origem, id_origem)
  WHERE id_origem IS NOT NULL;
CREATE INDEX IF NOT EXISTS idx_registros_lista ON registros
  (escritorio_id, tipo, criado_em, criado_por, visibilidade, id);
CREATE INDEX IF NOT EXISTS idx_registros_restritos ON registros (escritorio_id, tipo, id) WHERE visibilidade = 'restrito';
CREATE TABLE IF NOT EXISTS anexos_centr_004 (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id),
  tipo TEXT NOT NULL CHECK (tipo IN ('processos', 'clientes', 'documentos')),
  registro_id TEXT NOT NULL REFERENCES registros(id) ON DELETE CASCADE, nome TEXT NOT NULL, mime TEXT NOT NULL,
  bytes INTEGER NOT NULL CHECK (bytes > 0 AND bytes <= 5242880), sha256 TEXT NOT NULL, conteudo BLOB NOT NULL,
  autor_id TEXT NOT NULL REFERENCES usuarios(id), criado_em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_anexos_centr_registro ON anexos_centr_004 (escritorio_id, tipo, registro_id);
CREATE INDEX IF NOT EXISTS idx_anexos_centr_datas ON anexos_centr_004
  (escritorio_id, tipo, registro_id, nome, criado_em);`;

/** Columns that came later: files of earlier versions gain them, and their rows the default. */
const COLUNAS: readonly (readonly [tabela: string, coluna: string, tipo: string])[] = [
  ['vinculos', 'permissoes', `TEXT NOT NULL DEFAULT '${JSON.stringify(PADRAO_COLABORADOR)}'`],
  ['escritorios', 'situacao', "TEXT NOT NULL DEFAULT 'ativo'"],
  ['escritorios', 'documento', "TEXT NOT NULL DEFAULT ''"],
  ['escritorios', 'responsavel', "TEXT NOT NULL DEFAULT ''"],
  ['escritorios', 'email_contato', "TEXT NOT NULL DEFAULT ''"],
  ['escritorios', 'atualizado_em', 'TEXT'],
  [
    'registros',
    'visibilidade',
    "TEXT NOT NULL DEFAULT 'escritorio' CHECK (visibilidade IN ('escritorio', 'restrito'))",
  ],
  ['registros', 'atualizado_em', 'TEXT'],
  ['registros', 'origem', 'TEXT'],
  ['registros', 'id_origem', 'TEXT'],
  ['registros', 'conteudo', 'TEXT'],
  ['registros', 'cliente_central_id', 'TEXT'],
  ['itens_modulares', 'origem', 'TEXT'],
  ['itens_modulares', 'id_origem', 'TEXT'],
];

/**
 * Adds what is missing and leaves the rest, so a second run changes nothing. SQLite accepts a new
 * NOT NULL column only with a default other than null; entries in `COLUNAS` must keep to that. A
 * default is fixed when the column is added: a later change to `PADRAO_COLABORADOR` doesn't alter
 * files that already have `permissoes`.
 */
function completar(db: Banco): void {
  for (const [tabela, coluna, tipo] of COLUNAS) {
    // Asked anew for each entry, since SQLite has no `IF NOT EXISTS` for columns and adding one
    // twice is an error.
    const colunas = db.pragma(`table_info(${tabela})`) as { name: string }[];
    // Names can't be bound as parameters and are written into the statement; they come from the
    // constant list above. An apostrophe inside a default would end its quoted text too early.
    if (!colunas.some(({ name }) => name === coluna)) db.exec(`ALTER TABLE ${tabela} ADD COLUMN ${coluna} ${tipo}`);
  }
}

/** About a gigabyte, in pages. */
const MUITOS_ARQUIVOS = 250_000;

/** An index over the dates of attached files reads through all of them once: an old disk takes minutes, in silence. */
function avisarDaEspera(db: Banco): void {
  // If the index is there, the long reading is already behind this file. A new file lacks it as
  // well, which is why the size is also looked at.
  const pronto = db.prepare("SELECT 1 FROM sqlite_master WHERE name = 'idx_anexos_centr_datas'").get();
  // With SQLite's usual pages of 4,096 bytes, 250,000 of them are 1,024,000,000 bytes. One page
  // fewer, and the work goes on without a word.
  if (pronto || Number(db.pragma('page_count', { simple: true })) < MUITOS_ARQUIVOS) return;
  console.log('Preparando os dados para esta versão. Com muitos arquivos, leva alguns minutos, só desta vez.');
}

/** Makes the tables that are missing and adds to older ones what they lack. Nothing is ever taken out. */
export function prepararTabelas(db: Banco): void {
  // Both texts end in a semicolon, so they run as one. The tables have to exist before `completar`
  // can alter them.
  db.exec(NUCLEO + ATIVIDADE);
  completar(db);
  // Must stand before the next line: `exec` holds up the whole process until the indexes are
  // built, and a notice after it would come too late.
  avisarDaEspera(db);
  // Fails on an older file unless `completar` has run, since these indexes name `origem`,
  // `id_origem` and `visibilidade`. The unique ones bind only rows with an `id_origem`: the same
  // origin can't enter an office twice under one type or module, while rows without it may be as
  // many as they like.
  db.exec(FINAL);
  // Comes last, when the base tables, which the subjects may point to, are complete.
  for (const preparar of PREPAROS) preparar(db);
}
