import { hashToken } from '../http/seguranca.js';
import { chaveDe, comoFeita, type Escrita, type EscritaFeita, repetir, VALIDADE_MS } from '../http/uma-vez.js';
import { exigirVinculo } from './contas/sessoes.js';
import { type Banco, transacao } from './transacao.js';

export const preparar = (db: Banco) =>
  db.exec(`
CREATE TABLE IF NOT EXISTS escritas_feitas (
  chave TEXT PRIMARY KEY, corpo TEXT NOT NULL, nome TEXT NOT NULL, em INTEGER NOT NULL, resposta TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_escritas_feitas_em ON escritas_feitas (em);`);

/** Who signed in with a token: the key outlives his session. */
const contaDe = (db: Banco, token: string): string | undefined =>
  db
    .prepare<[string, number], string>('SELECT usuario_id FROM sessoes WHERE token_hash = ? AND expira_em > ?')
    .pluck()
    .get(hashToken(token), Date.now());

const mudancas = (db: Banco): number => db.prepare<[], number>('SELECT total_changes()').pluck().get()!;

/**
 * Does what a key names and keeps the key, both or neither: a server that is killed in between leaves nothing to be done
 * twice. What only reads, or waits for something, may be asked again.
 */
export function fazerUmaVez(db: Banco, escrita: Escrita, fazer: () => unknown): unknown {
  const conta = contaDe(db, escrita.token);
  if (!conta) return fazer();
  const chave = chaveDe(conta, escrita);
  // Within an object, a promise may leave the transaction: whoever gives one hasn't written yet.
  const { resposta } = transacao(db, () => {
    const feita = db.prepare<[string], EscritaFeita>('SELECT * FROM escritas_feitas WHERE chave = ?').get(chave);
    if (feita) {
      exigirVinculo(db, escrita.token);
      return { resposta: repetir(feita, escrita) };
    }
    const antes = mudancas(db);
    const feito = fazer();
    const escreveu = mudancas(db) > antes && db.inTransaction;
    if (escreveu && !(feito instanceof Promise)) {
      db.prepare('INSERT INTO escritas_feitas VALUES (@chave, @corpo, @nome, @em, @resposta)').run(
        comoFeita(chave, escrita, feito),
      );
    }
    return { resposta: feito };
  });
  return resposta;
}

export const esquecerAntigas = (db: Banco) =>
  db.prepare('DELETE FROM escritas_feitas WHERE em < ?').run(Date.now() - VALIDADE_MS);
