import { ENTRE_PACOTES_MS } from '../../shared/server/itens-modulares.js';
import type { EventoDeAuditoria } from '../../shared/server/registros.js';
import { exigirGestor } from '../contas/equipe.js';
import type { Banco } from '../transacao.js';

const ULTIMOS = 100;

/** Lawsuits and clients of a desktop come in many packages, each with its line: the last one speaks for all. */
const DE_COPIA_QUE_CONTINUOU = `a.acao = 'migracao-juridica-004a' AND EXISTS (
    SELECT 1 FROM auditoria b WHERE b.id > a.id AND b.escritorio_id = a.escritorio_id AND b.acao = a.acao
      AND b.autor_id = a.autor_id AND unixepoch(b.em) - unixepoch(a.em) < ${ENTRE_PACOTES_MS / 1_000})`;

/** Records write both trails, so theirs are read from the first alone. What the monitor found, nobody did. */
const TRILHAS = `SELECT * FROM (
    SELECT a.em, a.acao, coalesce(u.email, 'Sistema Vestorin') AS autorEmail
    FROM auditoria a LEFT JOIN usuarios u ON u.id = a.autor_id
    WHERE a.escritorio_id = @escritorio AND NOT (${DE_COPIA_QUE_CONTINUOU}) ORDER BY a.id DESC LIMIT @ultimos)
  UNION ALL SELECT * FROM (
    SELECT em, modulo || '-' || acao, autor_email FROM eventos_operacionais
    WHERE escritorio_id = @escritorio AND autor_id <> 'monitor-006'
      AND NOT (modulo IN ('processos', 'clientes', 'documentos') AND acao IN ('criado', 'atualizado', 'acesso-alterado'))
    ORDER BY id DESC LIMIT @ultimos)
  ORDER BY em DESC LIMIT @ultimos`;

/** What was done in an office at last and by whom, for its managers. */
export function auditoria(db: Banco, token: string): { escritorioId: string; eventos: EventoDeAuditoria[] } {
  const escritorioId = exigirGestor(db, token).vinculo.escritorio_id;
  const eventos = db.prepare<object, EventoDeAuditoria>(TRILHAS).all({ escritorio: escritorioId, ultimos: ULTIMOS });
  return { escritorioId, eventos };
}
