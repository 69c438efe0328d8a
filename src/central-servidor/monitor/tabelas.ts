import type { FonteDoMonitor } from '../../shared/server/monitor-do-servidor.js';
import { somenteDigitos } from '../../shared/texto.js';
import type { Banco } from '../transacao.js';

/** One source of one followed lawsuit. */
export interface Alvo {
  escritorio_id: string;
  registro_id: string;
  fonte: FonteDoMonitor;
  numero: string;
  /** Whether it has been read once: only what comes later is news. */
  baseline: 0 | 1;
  ultima_tentativa: string | null;
  ultima_consulta: string | null;
  proxima_consulta: string | null;
  ultima_falha: string;
  falhas: number;
  /** What its last answer lacked: the lawsuit goes on elsewhere in its court. */
  falta: string;
}

/** Whatever a source ever told of a lawsuit; it stays when the lawsuit goes. */
export interface Evento {
  id: string;
  escritorio_id: string;
  registro_id: string;
  fonte: FonteDoMonitor;
  assinatura: string;
  numero: string;
  titulo: string;
  data_evento: string | null;
  detalhes: string;
  detectado_em: string;
  resumo_ia: string;
  revisao_ia_em: string | null;
  tarefa_id: string | null;
  /** News, which members are told of. */
  notificavel: 0 | 1;
}

export const prepararBanco = (db: Banco): void => {
  // An agency's number is often written with words: "NB 42/123.456.789-0".
  db.function('digitos', { deterministic: true }, somenteDigitos);
  db.exec(`
CREATE TABLE IF NOT EXISTS monitor006_alvos (
  escritorio_id TEXT NOT NULL, registro_id TEXT NOT NULL, fonte TEXT NOT NULL, numero TEXT NOT NULL,
  baseline INTEGER NOT NULL DEFAULT 0, ultima_tentativa TEXT, ultima_consulta TEXT, proxima_consulta TEXT,
  ultima_falha TEXT NOT NULL DEFAULT '', falhas INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (escritorio_id, registro_id, fonte));
CREATE TABLE IF NOT EXISTS monitor006_eventos (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL, registro_id TEXT NOT NULL, fonte TEXT NOT NULL,
  assinatura TEXT NOT NULL, numero TEXT NOT NULL, titulo TEXT NOT NULL, data_evento TEXT, detalhes TEXT NOT NULL,
  detectado_em TEXT NOT NULL, resumo_ia TEXT NOT NULL DEFAULT '', revisao_ia_em TEXT, tarefa_id TEXT,
  notificavel INTEGER NOT NULL DEFAULT 0, UNIQUE (escritorio_id, registro_id, fonte, assinatura));
CREATE INDEX IF NOT EXISTS idx_monitor006_eventos_office ON monitor006_eventos (escritorio_id, detectado_em);
CREATE INDEX IF NOT EXISTS idx_monitor006_alertas ON monitor006_eventos (escritorio_id, detectado_em, data_evento)
  WHERE notificavel = 1;
CREATE INDEX IF NOT EXISTS idx_monitor006_eventos_numero ON monitor006_eventos (escritorio_id, numero);
CREATE INDEX IF NOT EXISTS idx_monitor006_alvos_numero ON monitor006_alvos (escritorio_id, numero);
CREATE TABLE IF NOT EXISTS monitor006_leituras (
  usuario_id TEXT NOT NULL, evento_id TEXT NOT NULL, lido_em TEXT NOT NULL, PRIMARY KEY (usuario_id, evento_id));
CREATE INDEX IF NOT EXISTS idx_monitor006_leituras_evento ON monitor006_leituras (evento_id, usuario_id);
CREATE INDEX IF NOT EXISTS idx_monitor006_desmarcadas ON monitor006_leituras (evento_id) WHERE lido_em = '';`);
  if (!db.prepare("SELECT 1 FROM pragma_table_info('monitor006_alvos') WHERE name = 'falta'").get())
    db.exec("ALTER TABLE monitor006_alvos ADD COLUMN falta TEXT NOT NULL DEFAULT ''");
  // Tasks of earlier versions don't say of which lawsuit they are.
  const daNovidade = "FROM monitor006_eventos e WHERE e.id = dados ->> '$.eventoMonitoramentoId'";
  db.exec(`UPDATE itens_modulares SET dados = json_set(dados, '$.processoId', (SELECT e.registro_id ${daNovidade}))
    WHERE modulo = 'tarefas' AND iif(json_valid(dados), dados ->> '$.processoId' IS NULL AND EXISTS (SELECT 1 ${daNovidade}), 0)`);
};
