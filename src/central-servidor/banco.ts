import { chmodSync, closeSync, existsSync, mkdirSync, openSync, readSync, realpathSync } from 'node:fs';
import { dirname, isAbsolute } from 'node:path';
import Sqlite, { type Statement } from 'better-sqlite3';
import { renomear } from '../disk/arquivo.js';
import { abrirDiario } from './diario.js';
import { alargarListas } from './listas-das-tabelas.js';
import { prepararTabelas } from './tabelas.js';
import { type Banco, transacao } from './transacao.js';

const DANIFICADO = ['SQLITE_CORRUPT', 'SQLITE_NOTADB'];

/** Opens the office server's database, and brings an older one up to date. Nothing is ever taken out of it. */
export function abrirBanco(arquivo: string): Banco {
  if (!arquivo || !isAbsolute(arquivo)) {
    throw new Error('VESTORIN_CENTRAL_DB deve ser um caminho absoluto fora do diretório do aplicativo');
  }
  mkdirSync(dirname(arquivo), { recursive: true, mode: 0o700 });
  afastarDiarioAlheio(arquivo);
  const db = new Sqlite(arquivo, { timeout: 5_000 });
  try {
    // Before the journal exists: its files get the mode of this one.
    fecharAosOutros(arquivo);
    db.pragma('journal_mode = WAL');
    // What was confirmed outlasts a power cut too.
    db.pragma('synchronous = FULL');
    db.pragma('foreign_keys = ON');
    // 64 MB: what an office's books and lists are summed from stays in memory between two questions.
    db.pragma('cache_size = -64000');
    guardarPreparadas(db);
    transacao(db, () => {
      prepararTabelas(db);
      alargarListas(db);
    });
    abrirDiario(db);
    return db;
  } catch (falha) {
    db.close();
    if (!DANIFICADO.includes((falha as { code?: string }).code ?? '')) throw falha;
    throw new Error(`${arquivo} está danificado ou não é do Vestorin. Uma cópia feita antes pode tomar o lugar dele`);
  }
}

/** Where a file says whether it is written through a journal beside it, as those of a server are from their first moment. */
const COM_DIARIO = { posicao: 18, valor: 2 };

/**
 * A copy that was put in the place of a database finds the journal of that one beside it, and would take over what the
 * other had last written. The journal is kept: the database that it belongs to may be elsewhere.
 */
function afastarDiarioAlheio(arquivo: string): void {
  const diario = `${arquivo}-wal`;
  if (!existsSync(arquivo) || !existsSync(diario)) return;
  const inicio = Buffer.alloc(COM_DIARIO.posicao + 1);
  const descritor = openSync(arquivo, 'r');
  readSync(descritor, inicio);
  closeSync(descritor);
  if (inicio[COM_DIARIO.posicao] !== COM_DIARIO.valor) renomear(diario, `${diario}.de-outro-banco-${Date.now()}`);
}

/**
 * Ends the work on a database, which then is one file without a journal: put in the place of another one, it is known for
 * what it is.
 */
export function fecharBanco(db: Banco): void {
  try {
    db.pragma('busy_timeout = 0');
    db.pragma('journal_mode = DELETE');
  } catch {
    // The server or a command still works with it, and keeps the journal.
  }
  db.close();
}

const MAIS_PREPARADAS = 1_000;

/**
 * Preparing a statement takes longer than running most of them, so each is prepared once, wherever it is written. Who
 * writes the same text gets the same statement: run it where it is prepared, and keep none whose rows come by `pluck`.
 */
function guardarPreparadas(db: Banco): void {
  const preparar = db.prepare.bind(db) as (sql: string) => Statement;
  const guardadas = new Map<string, Statement>();
  db.prepare = ((sql: string) => {
    const guardada = guardadas.get(sql);
    // One whose rows are still being read can't start again.
    if (guardada && !guardada.busy) return guardada.reader ? guardada.pluck(false).raw(false).expand(false) : guardada;
    if (guardadas.size >= MAIS_PREPARADAS) guardadas.clear();
    const nova = preparar(sql);
    guardadas.set(sql, nova);
    return nova;
  }) as typeof db.prepare;
}

/**
 * Keeps a second server off the database, until this process ends in whatever way: each would know nothing of the
 * other's conversations and monitoring. Commands of the terminal may work beside it.
 */
export function reservar(db: Banco): () => void {
  const reserva = new Sqlite(`${realpathSync(db.name)}.servidor`, { timeout: 0 });
  try {
    reserva.exec('BEGIN EXCLUSIVE');
  } catch {
    reserva.close();
    db.close();
    throw new Error(`Outro servidor do escritório já usa ${db.name}`);
  }
  return () => reserva.close();
}

function fecharAosOutros(arquivo: string): void {
  try {
    chmodSync(arquivo, 0o600);
  } catch (falha) {
    if (process.platform !== 'win32') throw falha;
  }
}
