/*
 * Keeps the phases of lawsuits in proc_fases as a log to which rows are only added. The row with
 * the highest id gives a lawsuit's current phase, both in its history and in the office's count.
 * Single lawsuits are reached through an access check, while the summary filters by the ids that
 * its caller may see.
 */
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import {
  type HistoricoDeFases,
  type ResumoDeFases,
  SUGESTOES_DE_FASE,
} from '../../shared/server/andamento-do-processo.js';
import { comoTexto, cortar, ordemDeTexto } from '../../shared/texto.js';
import { registrarEvento } from '../atividade/atividade.js';
import { exigirModulo, exigirVinculo } from '../contas/sessoes.js';
import { checarAcessoRegistro, idsVisiveis } from '../registros/visibilidade.js';
import { type Banco, transacao } from '../transacao.js';

/** Where each lawsuit stands. A phase is whatever the office calls it; the latest change holds, and none is ever lost. */

export const preparar = (db: Banco) =>
  db.exec(`
CREATE TABLE IF NOT EXISTS proc_fases (
  id INTEGER PRIMARY KEY AUTOINCREMENT, escritorio_id TEXT NOT NULL REFERENCES escritorios(id),
  registro_id TEXT NOT NULL REFERENCES registros(id), fase TEXT NOT NULL, observacao TEXT NOT NULL DEFAULT '',
  autor_id TEXT NOT NULL REFERENCES usuarios(id), autor_email TEXT NOT NULL DEFAULT '', em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_proc_fases_reg ON proc_fases (registro_id, id);
CREATE INDEX IF NOT EXISTS idx_proc_fases_office ON proc_fases (escritorio_id);`);

type Mudanca = HistoricoDeFases['historico'][number];

/**
 * Checks no access itself, so callers must pass an id that was already let through. The newest row
 * comes first and gives the current phase; without rows it is null. Older changes than the latest
 * 200 stay in the table but aren't returned.
 */
function historicoDe(db: Banco, registroId: string): HistoricoDeFases {
  const historico = db
    .prepare<[string], Mudanca>(
      `SELECT fase, observacao, autor_email AS autor, em FROM proc_fases
       WHERE registro_id = ? ORDER BY id DESC LIMIT 200`,
    )
    .all(registroId);
  return { registroId, atual: historico[0]?.fase ?? null, sugestoes: SUGESTOES_DE_FASE, historico };
}

export const historico = (db: Banco, token: string, id: string): HistoricoDeFases =>
  historicoDe(db, checarAcessoRegistro(db, token, 'processos', id).registro.id);

export const definir = (
  db: Banco,
  token: string,
  id: string,
  corpo: { readonly fase?: unknown; readonly observacao?: unknown },
): HistoricoDeFases =>
  transacao(db, () => {
    const { registro, ...membro } = checarAcessoRegistro(db, token, 'processos', id, 'editar');
    const fase = comoTexto(corpo.fase).trim();
    const observacao = cortar(corpo.observacao, 400);
    // The length counts after trimming: ' x ' is one character and is refused, 60 pass and 61
    // don't.
    if (fase.length < 2 || fase.length > 60) erro('Informe a fase.');
    // The same phase can be entered again only with a note, which then makes it a new row in the
    // history.
    if (!observacao && historicoDe(db, registro.id).atual === fase) erro('O processo já está nesta fase.');
    const { usuario, vinculo } = membro;
    db.prepare(
      `INSERT INTO proc_fases (escritorio_id, registro_id, fase, observacao, autor_id, autor_email, em)
       VALUES (?, ?, ?, ?, ?, ?, ?)`,
    ).run(vinculo.escritorio_id, registro.id, fase, observacao, usuario.id, usuario.email, agoraIso());
    registrarEvento(db, membro, {
      modulo: 'processos',
      acao: 'fase alterada',
      registroId: registro.id,
      titulo: `Fase: ${fase}`,
    });
    return historicoDe(db, registro.id);
  });

/** How many of the lawsuits that the caller may see stand in each phase. */
export function resumo(db: Banco, token: string): ResumoDeFases {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, 'processos', 'visualizar', 'Peça ao gerente do escritório o acesso aos processos');
  // This set is both the filter and the total, so semFase can't fall below zero.
  const visiveis = idsVisiveis(db, membro);
  // The other columns of a group are those of the row that has its maximum.
  const atuais = db
    .prepare<[string], { registro_id: string; fase: string }>(
      'SELECT registro_id, fase, MAX(id) FROM proc_fases WHERE escritorio_id = ? GROUP BY registro_id',
    )
    .all(membro.vinculo.escritorio_id)
    .filter(({ registro_id }) => visiveis.has(registro_id));
  // A Map, because phases are free text: on a plain object, 'constructor' or '__proto__' would
  // meet inherited properties.
  const quantidades = new Map<string, number>();
  for (const { fase } of atuais) quantidades.set(fase, (quantidades.get(fase) ?? 0) + 1);
  // With 5 visible lawsuits, 4 of them in a phase, semFase is 1. Phases with equal counts are
  // ordered by name.
  return {
    totalProcessos: visiveis.size,
    classificados: atuais.length,
    semFase: visiveis.size - atuais.length,
    porFase: [...quantidades]
      .map(([fase, quantidade]) => ({ fase, quantidade }))
      .sort((a, b) => b.quantidade - a.quantidade || ordemDeTexto(a.fase, b.fase)),
    sugestoes: SUGESTOES_DE_FASE,
  };
}
