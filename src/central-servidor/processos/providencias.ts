/*
 * Keeps the to-do items of lawsuits in one table and serves them in two shapes: the list of a
 * single lawsuit and a board for the whole office. Calls about one lawsuit or one item depend on
 * checarAcessoRegistro, the board on exigirVinculo and exigirModulo. Rows are read with the same
 * set of columns and go out through formatar, which adds the label and the overdue flag; neither
 * is stored. Creating items and changing a status write their event in the same transaction as the
 * row. The table from preparar must exist before the other functions run.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { agoraIso, dataReal, hoje } from '../../shared/datas.js';
import {
  type ListaDeProvidencias,
  type Providencia,
  type QuadroDeProvidencias,
  STATUS_DA_PROVIDENCIA,
  type StatusDaProvidencia,
} from '../../shared/server/andamento-do-processo.js';
import { comoRegistro, comoTexto, cortar, ordemDeTexto } from '../../shared/texto.js';
import { registrarEvento } from '../atividade/atividade.js';
import { exigirModulo, exigirVinculo, gestor } from '../contas/sessoes.js';
import { marcaDe } from '../diario.js';
import { checarAcessoRegistro, quemPede, VISIVEIS, visaoDe } from '../registros/visibilidade.js';
import { type Banco, transacao } from '../transacao.js';

/** What is still to be done in a lawsuit, by whom and until when, as the office has written it down. */

export const preparar = (db: Banco) =>
  db.exec(`
CREATE TABLE IF NOT EXISTS proc_providencias (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id),
  registro_id TEXT NOT NULL REFERENCES registros(id), titulo TEXT NOT NULL, responsavel TEXT NOT NULL DEFAULT '',
  prazo TEXT NOT NULL DEFAULT '',
  status TEXT NOT NULL DEFAULT 'a_fazer' CHECK (status IN ('a_fazer', 'fazendo', 'feito')),
  criado_por TEXT NOT NULL REFERENCES usuarios(id), criado_em TEXT NOT NULL, concluido_em TEXT NOT NULL DEFAULT '',
  atualizado_em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_prov_reg ON proc_providencias (registro_id, status);
CREATE INDEX IF NOT EXISTS idx_prov_office ON proc_providencias (escritorio_id, status);`);

/**
 * The Record type demands a label for each status, so a new one fails to compile until it is named
 * here. The CHECK in the table lists the same three values and has to be widened with it.
 */
const ROTULO: Readonly<Record<StatusDaProvidencia, string>> = {
  a_fazer: 'Aberto',
  fazendo: 'Em andamento',
  feito: 'Concluído',
};

/**
 * The names after AS are those of Linha, so a row needs no mapping. Queries that use these columns
 * must give the table the alias i.
 */
const COLUNAS = `i.id, i.registro_id AS processoId, i.titulo, i.responsavel, i.prazo, i.status,
  i.concluido_em AS concluidoEm, i.criado_em AS criadoEm`;
type Linha = Omit<Providencia, 'statusRotulo' | 'atrasada'>;

/**
 * A caller with many rows passes the day in, so that all of them are judged by the same one even
 * if midnight falls in between.
 */
function formatar(linha: Linha, dia = hoje()): Providencia {
  const { id, processoId, titulo, responsavel, prazo, status, concluidoEm, criadoEm } = linha;
  // The dates are compared as text, which needs both in the same year-first form. An item due
  // today is not yet late, and one without a deadline would sort before any day, hence the test
  // for it.
  const atrasada = status !== 'feito' && prazo !== '' && prazo < dia;
  const statusRotulo = ROTULO[status];
  // The fields are picked by name, so further columns of a query, such as criado_por in alcancar,
  // don't reach the caller.
  return { id, processoId, titulo, responsavel, prazo, status, statusRotulo, concluidoEm, criadoEm, atrasada };
}

/** Open ones before done ones, the next deadline first. */
const listaDe = (db: Banco, processoId: string): ListaDeProvidencias => ({
  processoId,
  providencias: db
    .prepare<[string], Linha>(
      `SELECT ${COLUNAS} FROM proc_providencias i WHERE i.registro_id = ?
       ORDER BY i.status = 'feito', i.prazo = '', i.prazo, i.criado_em, i.rowid`,
    )
    .all(processoId)
    .map((linha) => formatar(linha)),
});

export const listar = (db: Banco, token: string, id: string): ListaDeProvidencias =>
  listaDe(db, checarAcessoRegistro(db, token, 'processos', id).registro.id);

/**
 * Checks one item of unknown shape and returns just the three fields that a caller may set;
 * status, author and times come from elsewhere. Input that is no record is treated as one without
 * fields.
 */
function conferir(item: unknown): Pick<Providencia, 'titulo' | 'responsavel' | 'prazo'> {
  const dados = comoRegistro(item) ?? {};
  const titulo = comoTexto(dados.titulo).trim();
  // The length counts after trimming, so a single letter among blanks is refused.
  if (titulo.length < 2 || titulo.length > 200) erro('Escreva o que fazer.');
  const prazo = comoTexto(dados.prazo);
  // An item may go without a deadline; only a deadline that was given has to be a real date.
  if (prazo && !dataReal(prazo)) erro('Informe uma data válida.');
  return { titulo, prazo, responsavel: cortar(dados.responsavel, 160) };
}

/** Adds one item, or all of a list or none of it. */
export const criar = (
  db: Banco,
  token: string,
  id: string,
  corpo: Readonly<Record<string, unknown>>,
): ListaDeProvidencias =>
  transacao(db, () => {
    const { registro, ...membro } = checarAcessoRegistro(db, token, 'processos', id, 'editar');
    // A body without a filled list of items is itself taken as the one item, so enviados holds at
    // least one entry.
    const enviados = Array.isArray(corpo.itens) && corpo.itens.length ? corpo.itens : [corpo];
    if (enviados.length > 50) erro('No máximo 50 providências por vez.');
    // All items are checked before the first is written, so one bad title among fifty refuses the
    // fifty.
    const itens = enviados.map(conferir);
    // Items of one call share this time. The list therefore falls back on rowid to keep them in
    // the order in which they were sent.
    const agora = agoraIso();
    const inserir = db.prepare(
      `INSERT INTO proc_providencias
       (id, escritorio_id, registro_id, titulo, responsavel, prazo, criado_por, criado_em, atualizado_em)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    );
    const { usuario, vinculo } = membro;
    for (const { titulo, responsavel, prazo } of itens) {
      inserir.run(
        randomUUID(),
        vinculo.escritorio_id,
        registro.id,
        titulo,
        responsavel,
        prazo,
        usuario.id,
        agora,
        agora,
      );
    }
    // One event stands for the whole call: three items are titled "3 providências", a single one
    // by its own title.
    registrarEvento(db, membro, {
      modulo: 'processos',
      acao: 'providência',
      registroId: registro.id,
      titulo: itens.length > 1 ? `${itens.length} providências` : itens[0]!.titulo,
    });
    return listaDe(db, registro.id);
  });

/** An item that the caller may change, with its author. */
function alcancar(db: Banco, token: string, id: string) {
  // The row has to be read before access can be checked, since only it tells which lawsuit the
  // item belongs to. Nothing of it is returned until the check below has passed.
  const item =
    db
      .prepare<[string], Linha & { criado_por: string }>(
        `SELECT ${COLUNAS}, i.criado_por FROM proc_providencias i WHERE i.id = ?`,
      )
      .get(id) ?? erro('Isto não existe mais', 404);
  const { registro: _, ...membro } = checarAcessoRegistro(db, token, 'processos', item.processoId, 'editar');
  return { item, membro };
}

export const mudarStatus = (db: Banco, token: string, id: string, corpo: { readonly status?: unknown }): Providencia =>
  transacao(db, () => {
    const { item, membro } = alcancar(db, token, id);
    // Taking the value out of the list, not out of the body, narrows its type and keeps others
    // away from the table's CHECK.
    const status = STATUS_DA_PROVIDENCIA.find((um) => um === corpo.status) ?? erro('Status inválido.');
    const agora = agoraIso();
    // Moving an item back from done clears its time of completion; marking a done one as done
    // again sets a new time.
    const concluidoEm = status === 'feito' ? agora : '';
    db.prepare('UPDATE proc_providencias SET status = ?, concluido_em = ?, atualizado_em = ? WHERE id = ?').run(
      status,
      concluidoEm,
      agora,
      id,
    );
    registrarEvento(db, membro, {
      modulo: 'processos',
      acao: `providência ${status.replace('_', ' ')}`,
      registroId: item.processoId,
      titulo: item.titulo,
    });
    // The answer is put together from the row read earlier and the two changed fields, without a
    // second query.
    return formatar({ ...item, status, concluidoEm });
  });

export const remover = (db: Banco, token: string, id: string): { removido: true } =>
  transacao(db, () => {
    const { item, membro } = alcancar(db, token, id);
    // Comes on top of the right to edit, which alcancar has already demanded: a member who may
    // edit the lawsuit still can't delete what a colleague added, unless he is a manager.
    if (!gestor(membro.vinculo) && item.criado_por !== membro.usuario.id) {
      erro('Só o gerente ou quem criou pode excluir.', 403);
    }
    db.prepare('DELETE FROM proc_providencias WHERE id = ?').run(id);
    return { removido: true };
  });

/**
 * Rows that the ordinary board holds, unless more than that are still open.
 */
const MAIOR_QUADRO = 2_000;

/** By due date, those without one last. */
const porPrazo = (a: Linha, b: Linha): number =>
  Number(!a.prazo) - Number(!b.prazo) || ordemDeTexto(a.prazo, b.prazo) || ordemDeTexto(a.criadoEm, b.criadoEm);

/** The mark of the office's board, which changes with its items, their lawsuits and the day. */
export function marcaDoQuadro(db: Banco, token: string): string {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, 'processos', 'visualizar', 'Peça ao gerente do escritório o acesso aos processos');
  // The day belongs in the mark because an item becomes overdue overnight without any write to the
  // database.
  return `${marcaDe(db, membro.vinculo.escritorio_id, visaoDe(db, membro), 'providencias', 'processos')}.${hoje()}`;
}

/**
 * The office's items of all lawsuits that the caller may see: all that is still to be done, and as much of what was done
 * last as a board holds; the rest too where `inteiro` asks for it.
 */
export function kanban(db: Banco, token: string, inteiro = false): QuadroDeProvidencias {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, 'processos', 'visualizar', 'Peça ao gerente do escritório o acesso aos processos');
  const dia = hoje();
  // Open items sort first and the limit is never below their number in the office, so only done
  // ones are cut, the oldest completions first. With 300 open, all visible to the caller, up to
  // 1,700 done ones fit; with 2,500 open the limit rises to 2,500. In SQLite -1 means no limit,
  // and the window count is taken before the limit, so total covers the omitted rows too.
  const linhas = db
    .prepare<object, Linha & { processoTitulo: string; total: number }>(
      `SELECT ${COLUNAS}, r.titulo AS processoTitulo, count(*) OVER () AS total
       FROM proc_providencias i JOIN ${VISIVEIS} r ON r.id = i.registro_id WHERE i.escritorio_id = @escritorio
       ORDER BY i.status = 'feito', i.concluido_em DESC, i.prazo = '', i.prazo, i.criado_em
       LIMIT ${
         inteiro
           ? -1
           : `max(${MAIOR_QUADRO}, (SELECT count(*) FROM proc_providencias
         WHERE escritorio_id = @escritorio AND status <> 'feito'))`
       }`,
    )
    .all(quemPede(membro, 'processos'));
  const itens = linhas.map(({ processoTitulo, ...linha }) => ({ ...formatar(linha, dia), processoTitulo }));
  // Each column is sorted again by deadline, the done one included; the order of the query only
  // decides which rows are kept. The overdue count is complete despite the limit, as open items
  // aren't cut. With 2,600 visible rows and 2,000 fetched, omitidos is 600; with no rows it is 0.
  return {
    colunas: STATUS_DA_PROVIDENCIA.map((status) => ({
      status,
      rotulo: ROTULO[status],
      itens: itens.filter((item) => item.status === status).sort(porPrazo),
    })),
    atrasadas: itens.filter(({ atrasada }) => atrasada).length,
    omitidos: (linhas[0]?.total ?? 0) - linhas.length,
  };
}
