import { agoraIso } from '../shared/datas.js';
import type { Banco } from './transacao.js';

/** When the system was told to copy everything each day, and when it last did: one that stops says nothing by itself. */

export const preparar = (db: Banco) =>
  db.exec(`CREATE TABLE IF NOT EXISTS copias_diarias (passo TEXT PRIMARY KEY, em TEXT NOT NULL)`);

export const anotarCopia = (db: Banco, passo: 'agendada' | 'feita') =>
  db.prepare('INSERT OR REPLACE INTO copias_diarias (passo, em) VALUES (?, ?)').run(passo, agoraIso());

/** Since when a daily copy is there, or was to be; nothing where none was asked for. */
export const copiaDiariaEm = (db: Banco): string | undefined =>
  db
    .prepare<[], string | null>("SELECT max(em) FROM copias_diarias HAVING sum(passo = 'agendada') > 0")
    .pluck()
    .get() ?? undefined;
