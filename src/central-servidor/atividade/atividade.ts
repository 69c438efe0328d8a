import { agoraIso } from '../../shared/datas.js';
import { COPIA, ENTRE_PACOTES_MS } from '../../shared/server/itens-modulares.js';
import { mensagemDe } from '../../shared/texto.js';
import type { Membro } from '../contas/sessoes.js';
import type { Banco } from '../transacao.js';

/** What happened in an office: `registrarEvento` for its members, `auditar` for the trail that managers read. */

interface Evento {
  /** A kind of record or item, or the name of the subject that writes. */
  modulo: string;
  acao: string;
  registroId: string | null;
  titulo: string;
}

/** A member, or a part of the server that works for the office. */
interface Autor {
  usuario: Pick<Membro['usuario'], 'id' | 'email'>;
  vinculo: Pick<Membro['vinculo'], 'escritorio_id'>;
}

/** Adds a line to the office's feed, inside the transaction of what it tells about. */
export function registrarEvento(db: Banco, { usuario, vinculo }: Autor, evento: Evento): void {
  db.prepare(
    `INSERT INTO eventos_operacionais (escritorio_id, modulo, acao, registro_id, titulo, autor_id, autor_email, em)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
  ).run(
    vinculo.escritorio_id,
    evento.modulo,
    evento.acao,
    evento.registroId,
    evento.titulo.slice(0, 180),
    usuario.id,
    usuario.email,
    agoraIso(),
  );
}

/**
 * Tells that data of a desktop were copied up. They come in many packages, and thousands of lines would push all that the
 * others did out of the feed: the latest package of a copy takes the place of the one before it.
 */
export function anunciarCopia(db: Banco, membro: Membro): void {
  const anterior = db
    .prepare<[string], { id: number; autor_id: string; em: string }>(
      `SELECT id, autor_id, em FROM eventos_operacionais WHERE escritorio_id = ? AND modulo = '${COPIA.modulo}'
       ORDER BY id DESC LIMIT 1`,
    )
    .get(membro.vinculo.escritorio_id);
  const continua = anterior?.autor_id === membro.usuario.id && Date.now() - Date.parse(anterior.em) < ENTRE_PACOTES_MS;
  if (continua) db.prepare('DELETE FROM eventos_operacionais WHERE id = ?').run(anterior.id);
  registrarEvento(db, membro, COPIA);
}

/** The same for news that nobody misses: what they tell about holds without them. */
export function anunciar(db: Banco, membro: Membro, evento: Evento): void {
  try {
    registrarEvento(db, membro, evento);
  } catch (falha) {
    console.error('Uma novidade do escritório não foi registrada:', mensagemDe(falha));
  }
}

export function auditar(
  db: Banco,
  acao: string,
  autorId: string | null,
  escritorioId: string | null,
  detalhe: object = {},
): void {
  db.prepare('INSERT INTO auditoria (em, autor_id, escritorio_id, acao, detalhe) VALUES (?, ?, ?, ?, ?)').run(
    agoraIso(),
    autorId,
    escritorioId,
    acao,
    JSON.stringify(detalhe),
  );
}
