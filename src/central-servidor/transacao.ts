import type { Database } from 'better-sqlite3';
import { mensagemDe } from '../shared/texto.js';

export type Banco = Database;

/** Does all of `fazer` or nothing of it. Whatever it calls must open no transaction of its own. */
export function transacao<T>(db: Banco, fazer: () => T): T {
  db.exec('BEGIN IMMEDIATE');
  try {
    const resultado = fazer();
    if (resultado instanceof Promise) throw new Error('Uma transação não espera por promessas');
    db.exec('COMMIT');
    return resultado;
  } catch (falha) {
    // A failed COMMIT leaves the transaction open too, and no other could begin.
    if (db.inTransaction) desfazer(db);
    throw falha;
  }
}

function desfazer(db: Banco): void {
  try {
    db.exec('ROLLBACK');
  } catch (falha) {
    // What went wrong first is what counts.
    console.error('Transação não desfeita:', mensagemDe(falha));
  }
}
