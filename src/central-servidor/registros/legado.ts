/*
 * Copies the clients and lawsuits of a desktop package into the office's records, as restricted
 * entries that remember their id of origin. The manager check and the reading of the package come
 * before the transaction. Inside it clients go before lawsuits, since a lawsuit is linked to the
 * central id of its client, and one audit entry closes the run with the counts.
 */
import { randomUUID } from 'node:crypto';
import { type ItemDoLote, preparar } from '../../contracts/migracao-juridica.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { TipoDeRegistro } from '../../shared/server/registros.js';
import { auditar } from '../atividade/atividade.js';
import { exigirGestor } from '../contas/equipe.js';
import { type Banco, transacao } from '../transacao.js';

/** Copies clients and lawsuits of a desktop for checking, each once; only managers see them until they let others in. */
export function importarLegado(db: Banco, token: string, corpo: Readonly<Record<string, unknown>>) {
  const { usuario, vinculo } = exigirGestor(db, token);
  const lote = preparar(corpo);
  const escritorioId = vinculo.escritorio_id;
  return transacao(db, () => {
    const importados = { clientes: 0, processos: 0 };
    const ignorados = { clientes: 0, processos: 0 };
    // Office, type and id of origin together identify a copy, so a client and a lawsuit may share
    // the same local id.
    const busca = db
      .prepare<string[], string>(
        `SELECT id FROM registros WHERE escritorio_id = ? AND tipo = ? AND origem = 'legado-local' AND id_origem = ?`,
      )
      .pluck();
    const insercao = db.prepare(
      `INSERT INTO registros (id, escritorio_id, tipo, titulo, descricao, criado_por, criado_em, visibilidade, origem,
         id_origem, conteudo, cliente_central_id)
       VALUES (?, ?, ?, ?, 'Cópia importada do cadastro local', ?, ?, 'restrito', 'legado-local', ?, ?, ?)`,
    );
    const copiaDe = (tipo: TipoDeRegistro, idOrigem: string) => busca.get(escritorioId, tipo, idOrigem);
    // The client may also come from an earlier package. If there is none, the error abandons the
    // whole transaction, including what was copied before it.
    const clienteDe = (idLocal: string): string =>
      copiaDe('clientes', idLocal) ?? erro('O cliente deste processo ainda não foi copiado', 409);

    function copiar(tipo: 'clientes' | 'processos', { idOrigem, titulo, referencia, conteudo }: ItemDoLote): void {
      // A copy that exists is left as it is, even if the desktop's content has changed since. Rows
      // inserted earlier in this run are found too, so a duplicate within the package is counted
      // as ignored.
      if (copiaDe(tipo, idOrigem)) {
        ignorados[tipo]++;
        return;
      }
      // Without a reference no client is looked up, and the value is stored as it came.
      const cliente = referencia && clienteDe(referencia);
      const texto = JSON.stringify(conteudo);
      insercao.run(randomUUID(), escritorioId, tipo, titulo, usuario.id, agoraIso(), idOrigem, texto, cliente);
      importados[tipo]++;
    }
    // Lawsuits find the clients of their own package.
    for (const cliente of lote.clientes) copiar('clientes', cliente);
    for (const processo of lote.processos) copiar('processos', processo);
    // Sending a package of 3 clients and 5 lawsuits a second time records none as imported and 3
    // and 5 as ignored.
    auditar(db, 'migracao-juridica-004a', usuario.id, escritorioId, { importados, ignorados });
    return { importados, ignorados, restritos: true, originaisPreservados: true };
  });
}
