import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import Sqlite from 'better-sqlite3';

/** What nobody can do without to answer a list of records: the same query of the same database, and its rows as JSON. */
export async function abrirServidorNu(arquivo: string, escritorioId: string, tipo: string) {
  const banco = new Sqlite(arquivo);
  banco.pragma('synchronous = FULL');
  const consulta = banco.prepare(
    'SELECT * FROM registros WHERE escritorio_id = ? AND tipo = ? ORDER BY criado_em DESC, rowid DESC',
  );
  const servidor = createServer((_, resposta) => resposta.end(JSON.stringify(consulta.all(escritorioId, tipo))));
  await once(servidor.listen(0, '127.0.0.1'), 'listening');
  return {
    banco,
    endereco: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`,
    fechar(): void {
      banco.close();
      servidor.close();
      servidor.closeAllConnections();
    },
  };
}
