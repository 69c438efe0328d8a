import type { Database } from 'better-sqlite3';
import { mensagemDe } from '../shared/texto.js';

export type Banco = Database;

const INTEIRA = { abrir: 'BEGIN IMMEDIATE', fechar: 'COMMIT', desfazer: 'ROLLBACK' };
const PARTE = { abrir: 'SAVEPOINT parte', fechar: 'RELEASE parte', desfazer: 'ROLLBACK TO parte; RELEASE parte' };

/** Does all of `fazer` or nothing of it. Within another one it counts only once that one does. */
export function transacao<T>(db: Banco, fazer: () => T): T {
  const { abrir, fechar, desfazer } = db.inTransaction ? PARTE : INTEIRA;
  db.exec(abrir);
  try {
    const resultado = fazer();
    if (resultado instanceof Promise) throw new Error('Uma transação não espera por promessas');
    db.exec(fechar);
    return resultado;
  } catch (falha) {
    // A failed COMMIT leaves the transaction open too, and no other could begin.
    if (db.inTransaction) tentarDesfazer(db, desfazer);
    throw falha;
  }
}

function tentarDesfazer(db: Banco, desfazer: string): void {
  try {
    db.exec(desfazer);
  } catch (falha) {
    // What went wrong first is what counts.
    console.error('Transação não desfeita:', mensagemDe(falha));
  }
}
