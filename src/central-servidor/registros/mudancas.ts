import { randomUUID } from 'node:crypto';
import type { TipoDeRegistro } from '../../shared/server/registros.js';
import { exigirModulo, exigirVinculo, gestor } from '../contas/sessoes.js';
import type { Banco } from '../transacao.js';

/**
 * Tells whether a list of records is still the same without reading it: whatever happens in an office, all its open panels
 * ask for their lists again.
 */

interface Contagem {
  /** Another start may write records in another way, and begins to count anew. */
  inicio: string;
  /** How many changes this connection has made, by office and kind. */
  mudancas: Map<string, number>;
}

const contagens = new WeakMap<Banco, Contagem>();

const chaveDe = (escritorioId: unknown, tipo: unknown): string => `${escritorioId}.${tipo}`;

/** Begins to count. The triggers live as long as the connection, and nothing of them is in the file. */
export function contarMudancas(db: Banco): void {
  const mudancas = new Map<string, number>();
  contagens.set(db, { inicio: randomUUID(), mudancas });
  db.function('registro_mudou', (escritorioId, tipo) => {
    const chave = chaveDe(escritorioId, tipo);
    mudancas.set(chave, (mudancas.get(chave) ?? 0) + 1);
    return null;
  });
  for (const [mudanca, linha] of Object.entries({ INSERT: 'new', UPDATE: 'new', DELETE: 'old' })) {
    db.exec(`
CREATE TEMP TRIGGER registros_${mudanca} AFTER ${mudanca} ON main.registros BEGIN
  SELECT registro_mudou(${linha}.escritorio_id, ${linha}.tipo); END;
CREATE TEMP TRIGGER permissoes_registros_${mudanca} AFTER ${mudanca} ON main.permissoes_registros BEGIN
  SELECT registro_mudou(escritorio_id, tipo) FROM registros WHERE id = ${linha}.registro_id; END;`);
  }
}

/** The mark of the list that a member gets. Each record says whether he may change it, so only managers share theirs. */
export function marcaDosRegistros(db: Banco, token: string, tipo: TipoDeRegistro): string {
  const { usuario, vinculo } = exigirVinculo(db, token);
  exigirModulo(vinculo, tipo, 'visualizar');
  const chave = chaveDe(vinculo.escritorio_id, tipo);
  const { inicio, mudancas } = contagens.get(db)!;
  // Commands of the terminal work beside the server.
  const deOutros = db.pragma('data_version', { simple: true });
  return [inicio, chave, mudancas.get(chave) ?? 0, deOutros, gestor(vinculo) ? 'gestor' : usuario.id].join('.');
}
