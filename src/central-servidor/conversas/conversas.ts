/*
 * Keeps an office's conversations, their participants and their messages in SQLite, and opens the
 * event streams that tell members of changes. Every operation starts from the session token:
 * exigirVinculo yields the member and his office, and conversa then admits him to a single
 * conversation. The writing functions work inside transacao and return, beside their result, the
 * participants to be told; they publish nothing themselves, which is left to the caller with
 * publicar. The tables from preparar must exist before anything else here is called.
 */
import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { ehIdentificador, PAGINA, PREVIA, textoDaMensagem } from '../../contracts/conversas.js';
import { criarFluxos } from '../../http/fluxos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import {
  type Colega,
  type ConversaChat,
  type EventoDoServidor,
  MAIS_CONTADAS,
  type MensagemChat,
  type PaginaDaConversa,
  type Participante,
} from '../../shared/server/conversas.js';
import { comoTexto } from '../../shared/texto.js';
import { exigirVinculo, type Membro, vinculoEm } from '../contas/sessoes.js';
import { type Banco, transacao } from '../transacao.js';

/** The chat of an office: any two members, or named groups. What was written is never changed or taken away. */

export function preparar(db: Banco): void {
  // Every statement has IF NOT EXISTS, so running this on a prepared database changes nothing. seq
  // is one counter for the whole table: it grows within a conversation but may skip numbers there.
  // A read mark starts at 0, below every seq. UNIQUE lets many rows without a key stand side by
  // side, because SQLite treats NULLs as distinct.
  db.exec(`
CREATE TABLE IF NOT EXISTS chat003_conversas (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id),
  tipo TEXT NOT NULL CHECK (tipo IN ('individual', 'grupo')), titulo TEXT NOT NULL DEFAULT '',
  criado_por TEXT NOT NULL REFERENCES usuarios(id), criado_em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_chat003_office ON chat003_conversas (escritorio_id, criado_em);
CREATE TABLE IF NOT EXISTS chat003_participantes (
  conversa_id TEXT NOT NULL REFERENCES chat003_conversas(id) ON DELETE CASCADE,
  usuario_id TEXT NOT NULL REFERENCES usuarios(id), ultima_lida_seq INTEGER NOT NULL DEFAULT 0,
  adicionado_em TEXT NOT NULL, PRIMARY KEY (conversa_id, usuario_id));
CREATE INDEX IF NOT EXISTS idx_chat003_part_user ON chat003_participantes (usuario_id, conversa_id);
CREATE TABLE IF NOT EXISTS chat003_mensagens (
  seq INTEGER PRIMARY KEY AUTOINCREMENT, conversa_id TEXT NOT NULL REFERENCES chat003_conversas(id),
  autor_id TEXT NOT NULL REFERENCES usuarios(id), texto TEXT NOT NULL, em TEXT NOT NULL, chave_cliente TEXT,
  UNIQUE (conversa_id, autor_id, chave_cliente));
CREATE INDEX IF NOT EXISTS idx_chat003_messages ON chat003_mensagens (conversa_id, seq);`);
}

/** What a write answers besides: whom to tell about it. */
interface Destino {
  /**
   * Holds everyone in the conversation, the one who wrote included.
   */
  conversaId: string;
  escritorioId: string;
  participantes: readonly string[];
}

/**
 * Shared by the SELECTs and the INSERT's RETURNING, so a message has the same shape whether it was
 * just stored or read again.
 */
const MENSAGEM = 'seq, texto, em, autor_id AS autorId';

/**
 * Takes no notice of whether a membership is still active: someone who has left the office remains
 * listed in his conversations.
 */
const participantesDe = (db: Banco, conversaId: string): Participante[] =>
  db
    .prepare<[string], Participante>(
      `SELECT u.id, u.nome, u.email, p.ultima_lida_seq AS ultimaLidaSeq
       FROM chat003_participantes p JOIN usuarios u ON u.id = p.usuario_id WHERE p.conversa_id = ? ORDER BY u.nome`,
    )
    .all(conversaId);

/**
 * Reads the participants from the table, so criar must call it after its inserts.
 */
function destino(db: Banco, conversaId: string, { vinculo }: Membro): Destino {
  const participantes = participantesDe(db, conversaId).map(({ id }) => id);
  return { conversaId, escritorioId: vinculo.escritorio_id, participantes };
}

/** A conversation of the session's office in which the caller takes part. */
function conversa(
  db: Banco,
  { usuario, vinculo }: Membro,
  id: unknown,
): Omit<PaginaDaConversa['conversa'], 'participantes'> {
  // Stops a malformed id before it gets to the query, and narrows the unknown to a string.
  if (!ehIdentificador(id)) erro('Esta conversa não existe mais', 404);
  const achada = db
    .prepare<[string, string, string], Pick<ConversaChat, 'id' | 'tipo' | 'titulo'>>(
      `SELECT c.id, c.tipo, c.titulo FROM chat003_conversas c JOIN chat003_participantes p ON p.conversa_id = c.id
       WHERE c.id = ? AND c.escritorio_id = ? AND p.usuario_id = ?`,
    )
    .get(id, vinculo.escritorio_id, usuario.id);
  // The join finds nothing if the id is unknown, if the conversation is another office's or if the
  // caller isn't in it. All three get this one answer, which doesn't reveal whether the
  // conversation exists.
  return achada ?? erro('Esta conversa não é sua', 404);
}

/** The colleagues among whom participants are chosen. */
export function listarEquipe(db: Banco, token: string): Colega[] {
  const { usuario, vinculo } = exigirVinculo(db, token);
  return db
    .prepare<[string, string], Colega>(
      `SELECT u.id, u.nome, u.email FROM vinculos v JOIN usuarios u ON u.id = v.usuario_id
       WHERE v.escritorio_id = ? AND v.ativa = 1 AND u.id <> ? ORDER BY u.nome LIMIT 500`,
    )
    .all(vinculo.escritorio_id, usuario.id);
}

function membros(db: Banco, lista: unknown, escritorioId: string): string[] {
  // Checks the whole list before any single id, so at most 50 membership lookups are made. The
  // caller may be among the 50, since lerNova takes him out only afterwards.
  if (!Array.isArray(lista) || !lista.length || lista.length > 50) erro('Escolha até 50 colegas.');
  if (new Set(lista).size !== lista.length) erro('Escolha cada colega uma vez.');
  return lista.map((id) => {
    if (!ehIdentificador(id)) erro('Participante inválido');
    // Asks for an active membership in this very office, so ids of former members and of other
    // offices' accounts are refused.
    if (!vinculoEm(db, id, escritorioId)) {
      erro('Escolha só colegas do escritório.', 403);
    }
    return id;
  });
}

/** What a conversation is to be, its participants besides the one who begins it. */
function lerNova(db: Banco, { usuario, vinculo }: Membro, corpo: Readonly<Record<string, unknown>>) {
  const { tipo } = corpo;
  if (tipo !== 'individual' && tipo !== 'grupo') erro('Escolha com quem conversar');
  // A missing list becomes an empty one, which membros refuses. Dropping the caller makes [Ana,
  // Helena] sent by Helena the same as [Ana], while a list of nobody but the caller ends up empty
  // and fails below.
  const outros = membros(db, corpo.participantes ?? [], vinculo.escritorio_id).filter((id) => id !== usuario.id);
  if (tipo === 'individual') {
    if (outros.length !== 1) erro('Escolha um colega.');
    return { tipo, outros, titulo: '' } as const;
  }
  // With the caller a group has 3 to 50 members.
  if (outros.length < 2 || outros.length > 49) erro('Escolha de 2 a 49 colegas para o grupo.');
  const titulo = comoTexto(corpo.titulo).trim();
  if (titulo.length < 3 || titulo.length > 100) erro('Informe o nome do grupo, com 3 a 100 caracteres.');
  return { tipo, outros, titulo } as const;
}

/** Two members share one conversation, whoever begins it; the same members may form several groups. */
export function criar(
  db: Banco,
  token: string,
  corpo: Readonly<Record<string, unknown>>,
): Destino & { reutilizada: boolean } {
  // Looking for an existing conversation and inserting a new one happen in the same transacao, so
  // that the answer to the first still holds for the second.
  return transacao(db, () => {
    const membro = exigirVinculo(db, token);
    const { usuario, vinculo } = membro;
    const { tipo, outros, titulo } = lerNova(db, membro, corpo);
    // Groups skip the search and are always created. For an individual conversation lerNova has
    // made sure of exactly one other member, which is what the ! relies on.
    const existente = tipo === 'individual' && conversaEntre(db, vinculo.escritorio_id, usuario.id, outros[0]!);
    if (existente) return { ...destino(db, existente, membro), reutilizada: true };
    const [id, agora] = [randomUUID(), agoraIso()];
    db.prepare(
      `INSERT INTO chat003_conversas (id, escritorio_id, tipo, titulo, criado_por, criado_em)
       VALUES (?, ?, ?, ?, ?, ?)`,
    ).run(id, vinculo.escritorio_id, tipo, titulo, usuario.id, agora);
    const incluir = db.prepare(
      'INSERT INTO chat003_participantes (conversa_id, usuario_id, adicionado_em) VALUES (?, ?, ?)',
    );
    // The one who begins it gets a row as well; without it conversa would turn him away from his
    // own conversation.
    for (const participante of [usuario.id, ...outros]) incluir.run(id, participante, agora);
    return { ...destino(db, id, membro), reutilizada: false };
  });
}

/**
 * Joins the participants twice, once for each member, so the order of the two ids makes no
 * difference. The type must be checked too, or a group that holds both would match.
 */
const conversaEntre = (db: Banco, escritorioId: string, um: string, outro: string): string | undefined =>
  db
    .prepare<[string, string, string], { id: string }>(
      `SELECT c.id FROM chat003_conversas c
       JOIN chat003_participantes a ON a.conversa_id = c.id JOIN chat003_participantes b ON b.conversa_id = c.id
       WHERE c.escritorio_id = ? AND c.tipo = 'individual' AND a.usuario_id = ? AND b.usuario_id = ?`,
    )
    .get(escritorioId, um, outro)?.id;

/** The caller's conversations, of very many those that were written in last. */
export function listar(db: Banco, token: string): ConversaChat[] {
  const { usuario, vinculo } = exigirVinculo(db, token);
  // Prepared once and run again for each conversation in the list.
  const ultima = db.prepare<[string], MensagemChat>(
    `SELECT ${MENSAGEM} FROM chat003_mensagens WHERE conversa_id = ? ORDER BY seq DESC LIMIT 1`,
  );
  // Counting stops at MAIS_CONTADAS + 1, which is enough to know that there are more than
  // MAIS_CONTADAS without going through a long backlog. The caller's own messages don't count. The
  // order follows the time of the last message, or the creation time where there is none; on equal
  // times the conversation stored later comes first. Only then does the limit of 300 cut.
  return db
    .prepare<[string, string], Pick<ConversaChat, 'id' | 'tipo' | 'titulo' | 'naoLidas'>>(
      `SELECT c.id, c.tipo, c.titulo,
         (SELECT count(*) FROM (SELECT 1 FROM chat003_mensagens m
          WHERE m.conversa_id = c.id AND m.seq > p.ultima_lida_seq AND m.autor_id <> p.usuario_id
          LIMIT ${MAIS_CONTADAS + 1})) AS naoLidas
       FROM chat003_participantes p JOIN chat003_conversas c ON c.id = p.conversa_id
       WHERE p.usuario_id = ? AND c.escritorio_id = ? ORDER BY coalesce(
         (SELECT m.em FROM chat003_mensagens m WHERE m.conversa_id = c.id ORDER BY m.seq DESC LIMIT 1),
         c.criado_em) DESC, c.rowid DESC LIMIT 300`,
    )
    .all(usuario.id, vinculo.escritorio_id)
    .map((linha) => {
      const participantes = participantesDe(db, linha.id);
      const colega = participantes.find(({ id }) => id !== usuario.id);
      const mensagem = ultima.get(linha.id);
      // An individual conversation is stored with an empty title and takes the other member's
      // name, so Ana reads "Helena Prado" where Helena reads "Ana Lemos". The last message is
      // shortened to PREVIA characters; historico gives it in full.
      return {
        ...linha,
        titulo: linha.tipo === 'grupo' ? linha.titulo : (colega?.nome ?? 'Colega'),
        participantes,
        ultimaMensagem: mensagem ? { ...mensagem, texto: mensagem.texto.slice(0, PREVIA) } : null,
      };
    });
}

/**
 * Give one of depois and antes: if both are above 0, historico follows depois. A value of 0 or
 * less counts as not given.
 */
interface Trecho {
  /** Messages after this one, the oldest first to be counted. */
  depois?: number;
  /** Messages before this one, the newest first to be counted. */
  antes?: number;
  limite?: number;
}

/** One page of a conversation, by default its end. */
export function historico(db: Banco, token: string, id: unknown, trecho: Trecho = {}): PaginaDaConversa {
  const achada = conversa(db, exigirVinculo(db, token), id);
  const { depois = 0, antes = 0, limite = PAGINA } = trecho;
  // Keeps the page between 1 and 200 messages. 500 becomes 200 and -5 becomes 1, while 0, 0.5 and
  // NaN fall back to PAGINA.
  const quantas = Math.min(200, Math.max(1, Math.trunc(limite) || PAGINA));
  // The condition becomes part of the SQL text, so it must stay one of the fixed strings below;
  // the values from the caller are bound.
  const ler = (condicao: string, seq: number) =>
    db
      .prepare<[string, number, number], MensagemChat>(
        `SELECT ${MENSAGEM} FROM chat003_mensagens WHERE conversa_id = ? AND ${condicao} LIMIT ?`,
      )
      .all(achada.id, seq, quantas);
  // Both ways return the oldest message first. Reading backwards takes the newest ones before the
  // limit cuts, then turns them round: of 150 messages with a page of 100, it reads 150 down to 51
  // and returns 51 to 150. Without antes, the largest integer stands for the end.
  const mensagens =
    depois > 0
      ? ler('seq > ? ORDER BY seq', depois)
      : ler('seq < ? ORDER BY seq DESC', antes > 0 ? antes : Number.MAX_SAFE_INTEGER).reverse();
  // An empty page has no first message to look behind, so maisAntigas is then false.
  const [primeira] = mensagens;
  return {
    conversa: { ...achada, participantes: participantesDe(db, achada.id) },
    mensagens,
    maisAntigas:
      primeira !== undefined &&
      db.prepare('SELECT 1 FROM chat003_mensagens WHERE conversa_id = ? AND seq < ?').get(achada.id, primeira.seq) !==
        undefined,
  };
}

/** A message sent again with its key is answered like the first time, and stored once. */
export function enviar(
  db: Banco,
  token: string,
  id: unknown,
  corpo: Readonly<Record<string, unknown>>,
): Destino & { mensagem: MensagemChat } {
  return transacao(db, () => {
    const membro = exigirVinculo(db, token);
    const conversaId = conversa(db, membro, id).id;
    // Comes after the check of the conversation, so an outsider is refused as such whatever he
    // wrote. A repeated message needs a valid text too, although the stored one is returned.
    const texto = textoDaMensagem(corpo.texto) ?? erro('A mensagem vai até 4.000 caracteres.');
    const chave = corpo.chaveCliente ?? null;
    // Tests for the presence of the field, not its value: without it the message has no key,
    // whereas an explicit null is refused.
    if ('chaveCliente' in corpo && !ehIdentificador(chave)) erro('Identificador da mensagem inválido');
    const autor = membro.usuario.id;
    // The message is looked up by its key first and inserted only if none is found. Without a key
    // the comparison with NULL matches no row, so the insert always follows. The author is part of
    // the lookup, so two members may use the same key.
    const mensagem =
      db
        .prepare<unknown[], MensagemChat>(
          `SELECT ${MENSAGEM} FROM chat003_mensagens WHERE conversa_id = ? AND autor_id = ? AND chave_cliente = ?`,
        )
        .get(conversaId, autor, chave) ??
      db
        .prepare<unknown[], MensagemChat>(
          `INSERT INTO chat003_mensagens (conversa_id, autor_id, texto, em, chave_cliente) VALUES (?, ?, ?, ?, ?)
           RETURNING ${MENSAGEM}`,
        )
        .get(conversaId, autor, texto, agoraIso(), chave)!;
    return { ...destino(db, conversaId, membro), mensagem };
  });
}

/** Moves the caller's read mark forward, never back and never past what has been written. */
export function marcarLido(
  db: Banco,
  token: string,
  id: unknown,
  seq: unknown,
): Destino & { usuarioId: string; ultimaLidaSeq: number } {
  return transacao(db, () => {
    const membro = exigirVinculo(db, token);
    const conversaId = conversa(db, membro, id).id;
    // Converts first, so "5" counts as 5; 1.5, negative numbers and whatever gives NaN are
    // refused.
    const lida = Number(seq);
    if (!Number.isSafeInteger(lida) || lida < 0) erro('Leitura inválida');
    // The inner min holds the mark to the conversation's last seq, or 0 if it is empty, and the
    // outer max keeps the old mark if that is higher. With a mark of 0 and a last seq of 2, asking
    // for 99 gives 2, and asking for 0 afterwards leaves 2. conversa has shown that the caller's
    // row exists, so RETURNING yields one.
    const { ultimaLidaSeq } = db
      .prepare<[number, string, string, string], { ultimaLidaSeq: number }>(
        `UPDATE chat003_participantes SET ultima_lida_seq = max(ultima_lida_seq,
           min(?, (SELECT coalesce(max(seq), 0) FROM chat003_mensagens WHERE conversa_id = ?)))
         WHERE conversa_id = ? AND usuario_id = ? RETURNING ultima_lida_seq AS ultimaLidaSeq`,
      )
      .get(lida, conversaId, conversaId, membro.usuario.id)!;
    return { ...destino(db, conversaId, membro), usuarioId: membro.usuario.id, ultimaLidaSeq };
  });
}

/** The open event streams of the server's members. */
export function eventos({ db }: { db: Banco }) {
  // Each call makes its own set of streams, so whoever publishes must hold the same object that
  // opened them.
  const { abrir, publicar, parar } = criarFluxos<EventoDoServidor>();
  return {
    publicar,
    parar,
    abrir: (resposta: ServerResponse, token: string) =>
      abrir(resposta, () => {
        // Handed over as a function instead of a finished answer: each call reads the session and
        // the membership from the database again, and throws once either has ended.
        const { usuario, vinculo } = exigirVinculo(db, token);
        return { usuarioId: usuario.id, escritorioId: vinculo.escritorio_id };
      }),
  };
}

export type Eventos = ReturnType<typeof eventos>;
