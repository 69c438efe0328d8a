import Sqlite from 'better-sqlite3';
import { prepararTabelas } from './tabelas.js';
import type { Banco } from './transacao.js';

/** What a column may hold, as its table's text says it: `CHECK (status IN ('a_fazer', 'fazendo', 'feito'))`. */
const LISTA = /CHECK \((\w+) IN \(([^()]*)\)\)/g;

/** The tables that have such lists, each with its text. */
const textos = (db: Banco): Map<string, string> =>
  new Map(
    db
      .prepare<[], [string, string]>("SELECT name, sql FROM sqlite_schema WHERE type = 'table' AND sql LIKE '% IN (%'")
      .raw()
      .all(),
  );

const valores = (lista: string): string[] => lista.split(',').map((valor) => valor.trim());

/**
 * A table is made once, and with it the lists of what its columns may hold. Where this version knows a state or a kind
 * that the one which made the table didn't, the list in the file gains it. None is taken out: a newer version may have
 * put it there.
 */
export function alargarListas(db: Banco): void {
  const novo = new Sqlite(':memory:');
  prepararTabelas(novo);
  const atuais = textos(novo);
  novo.close();
  for (const [tabela, antigo] of textos(db)) {
    const listas = new Map([...(atuais.get(tabela) ?? '').matchAll(LISTA)].map(([, coluna, lista]) => [coluna, lista]));
    const texto = antigo.replace(LISTA, (regra, coluna: string, lista: string) => {
      const faltam = valores(listas.get(coluna) ?? lista).filter((valor) => !valores(lista).includes(valor));
      return faltam.length > 0 ? `CHECK (${coluna} IN (${[lista, ...faltam].join(', ')}))` : regra;
    });
    if (texto !== antigo) reescrever(db, tabela, texto);
  }
}

/** SQLite can't change a rule of a table. Its text may be written anew where the rows stay as they are. */
function reescrever(db: Banco, tabela: string, texto: string): void {
  db.unsafeMode(true);
  db.pragma('writable_schema = ON');
  try {
    db.prepare("UPDATE sqlite_schema SET sql = ? WHERE type = 'table' AND name = ?").run(texto, tabela);
    // Whoever has the file open reads the tables' texts again.
    db.pragma(`schema_version = ${Number(db.pragma('schema_version', { simple: true })) + 1}`);
  } finally {
    db.pragma('writable_schema = OFF');
    db.unsafeMode(false);
  }
}
