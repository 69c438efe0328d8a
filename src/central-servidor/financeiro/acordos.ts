/*
 * Keeps an office's settlement agreements in SQLite and answers with each agreement and its
 * totals. Totals are not stored: SELECAO sums the movements on each read, and formatar passes the
 * sums to calcularTotais. A write runs in one transaction that checks the member and the lawsuit,
 * reads the body through the rules from criarRegras, stores the row, records an event and reads
 * the agreement again, so its answer shows the new totals. A revision overwrites the amount and
 * percentage but first keeps the old pair in fin002_revisoes. preparar must have created the
 * tables before anything else runs.
 */
import { randomUUID } from 'node:crypto';
import { calcularTotais, criarRegras, type Movimentado } from '../../contracts/acordos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { Acordo, DetalheAcordo, LancamentoAcordo, RevisaoAcordo } from '../../shared/server/acordos.js';
import { registrarEvento } from '../atividade/atividade.js';
import { exigirModulo, exigirVinculo, gestor, type Membro } from '../contas/sessoes.js';
import { checarAcessoRegistro, idsVisiveis } from '../registros/visibilidade.js';
import { type Banco, transacao } from '../transacao.js';

/**
 * Settlement agreements: what was received of each, what the client got and what the office took. Nothing here moves
 * money, and nothing that was once entered changes.
 */

export const preparar = (db: Banco): void =>
  void db.exec(`
CREATE TABLE IF NOT EXISTS fin002_acordos (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id),
  processo_id TEXT NOT NULL REFERENCES registros(id), titulo TEXT NOT NULL,
  valor_causa_original INTEGER NOT NULL CHECK (valor_causa_original >= 0),
  valor_acordo INTEGER NOT NULL CHECK (valor_acordo > 0),
  percentual_bp INTEGER NOT NULL CHECK (percentual_bp BETWEEN 0 AND 10000),
  criado_por TEXT NOT NULL REFERENCES usuarios(id), criado_em TEXT NOT NULL, atualizado_em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS fin002_acordos_office ON fin002_acordos (escritorio_id, processo_id);
CREATE TABLE IF NOT EXISTS fin002_revisoes (
  id INTEGER PRIMARY KEY AUTOINCREMENT, acordo_id TEXT NOT NULL REFERENCES fin002_acordos(id),
  valor_anterior INTEGER NOT NULL, valor_novo INTEGER NOT NULL,
  percentual_anterior INTEGER NOT NULL, percentual_novo INTEGER NOT NULL,
  justificativa TEXT NOT NULL, autor_id TEXT NOT NULL REFERENCES usuarios(id), em TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS fin002_lancamentos (
  id TEXT PRIMARY KEY, acordo_id TEXT NOT NULL REFERENCES fin002_acordos(id),
  tipo TEXT NOT NULL CHECK (tipo IN ('recebimento', 'repasse_cliente', 'retirada_escritorio')),
  valor INTEGER NOT NULL CHECK (valor > 0), descricao TEXT NOT NULL,
  autor_id TEXT NOT NULL REFERENCES usuarios(id), em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS fin002_lancamentos_acordo ON fin002_lancamentos (acordo_id, em);`);

type Corpo = Readonly<Record<string, unknown>>;
/**
 * A row of SELECAO: the agreement's own fields with the four sums still flat beside them.
 * Required, because COALESCE makes each sum a number even where nothing has moved.
 */
type LinhaDeAcordo = Omit<Acordo, 'totais'> & Required<Movimentado>;

/**
 * The kind is both the value searched for and the name of the column, so it has to match a key
 * that formatar takes out of the row. It is written into the SQL text and not bound, so pass only
 * fixed words, as SELECAO does.
 */
const soma = (tipo: string): string =>
  `(SELECT COALESCE(SUM(valor), 0) FROM fin002_lancamentos WHERE acordo_id = a.id AND tipo = '${tipo}') AS ${tipo}`;

/** The agreements of an office with what has moved in each. */
const SELECAO = `SELECT a.id, a.processo_id AS processoId,
  (SELECT titulo FROM registros WHERE id = a.processo_id) AS processoTitulo, a.titulo,
  a.valor_causa_original AS valorCausaOriginalCentavos, a.valor_acordo AS valorAcordoCentavos,
  a.percentual_bp AS percentualBp, a.criado_em AS criadoEm, a.atualizado_em AS atualizadoEm,
  ${soma('recebimento')}, ${soma('repasse_cliente')}, ${soma('retirada_escritorio')},
  (SELECT COALESCE(SUM(valor), 0) FROM finp_repasses WHERE acordo_id = a.id) AS repasseEscritorio
  FROM fin002_acordos a WHERE a.escritorio_id = ?`;

/**
 * Splits a row in two: the four sums go to calcularTotais and the remaining fields become the
 * agreement. A sum added to SELECAO must be taken out here too, or it would leak into the answer
 * as a field of the agreement.
 */
function formatar(linha: LinhaDeAcordo): Acordo {
  const { recebimento, repasse_cliente, retirada_escritorio, repasseEscritorio, ...acordo } = linha;
  const movimentado = { recebimento, repasse_cliente, retirada_escritorio, repasseEscritorio };
  return { ...acordo, totais: calcularTotais(acordo, movimentado) };
}

/**
 * The shared rules get their messages here, and the three readers they return are what criar,
 * revisar and lancar put a body through before anything is written. The keys under saldos are the
 * same three kinds that the CHECK on fin002_lancamentos.tipo accepts.
 */
const { lerAcordo, lerRevisao, lerLancamento } = criarRegras({
  valor: 'Informe um valor maior que zero.',
  percentual: 'Informe o percentual (0 a 100).',
  titulo: 'Dê um título ao acordo, de até 160 caracteres.',
  justificativa: 'Escreva a justificativa, com 8 caracteres ou mais.',
  naoComporta: 'O novo acordo não comporta o que já foi recebido ou repassado.',
  semMudanca: 'O acordo já tem estes valores.',
  tipo: 'Escolha a operação',
  descricao: 'Escreva a descrição.',
  gerente: 'Só o gerente registra repasses e retiradas',
  saldos: {
    recebimento: 'O valor passa do que falta receber neste acordo.',
    repasse_cliente: 'O valor passa do que há para repassar ao cliente.',
    retirada_escritorio: 'O valor passa dos honorários já recebidos.',
  },
});

/** Whoever may see or change the office's money. */
export function exigirFinanceiro(db: Banco, token: string, acao: 'visualizar' | 'editar'): Membro {
  // The membership comes first, since the permission for the module is looked up in its vinculo.
  // The member is returned so that callers take the office and the author from the session and not
  // from the body.
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, 'financeiro', acao, 'Peça ao gerente do escritório o acesso ao financeiro');
  return membro;
}

/** An agreement of the member's office, whoever may see its lawsuit. */
export function acharAcordo(db: Banco, { vinculo }: Membro, id: string): Acordo | undefined {
  // The office is part of the condition, so the id of another office's agreement gives undefined,
  // just like an id that doesn't exist. The lawsuit is not checked here; abrir does that.
  const linha = db.prepare<string[], LinhaDeAcordo>(`${SELECAO} AND a.id = ?`).get(vinculo.escritorio_id, id);
  return linha && formatar(linha);
}

/**
 * The common way into one agreement: permission for the module, then the agreement within the
 * office, then access to its lawsuit. The last step needs processoId, so it can't come before the
 * read. detalhes, revisar and lancar rely on it for all three checks.
 */
function abrir(db: Banco, token: string, id: string, acao: 'visualizar' | 'editar') {
  const membro = exigirFinanceiro(db, token, acao);
  const acordo = acharAcordo(db, membro, id) ?? erro('Este acordo não existe mais', 404);
  checarAcessoRegistro(db, token, 'processos', acordo.processoId);
  return { membro, acordo };
}

/**
 * Opens an agreement on a lawsuit that the member can reach. If any step throws, the transaction
 * leaves neither an agreement nor an event behind.
 */
export const criar = (db: Banco, token: string, corpo: Corpo): { acordo: Acordo } =>
  transacao(db, () => {
    const membro = exigirFinanceiro(db, token, 'editar');
    // The id stored is that of the record the check found, not the raw value of the body, which is
    // still unknown.
    const processoId = checarAcessoRegistro(db, token, 'processos', corpo.processoId).registro.id;
    const novo = lerAcordo(corpo);
    const id = randomUUID();
    // Read once, so that a new agreement has the same criado_em and atualizado_em.
    const agora = agoraIso();
    // Amounts are whole centavos and the percentage is in hundredths of a percent: 30 % is stored
    // as 3000, and the CHECK ends at 10000, which is 100 %.
    db.prepare(
      `INSERT INTO fin002_acordos (id, escritorio_id, processo_id, titulo, valor_causa_original, valor_acordo,
       percentual_bp, criado_por, criado_em, atualizado_em) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      id,
      membro.vinculo.escritorio_id,
      processoId,
      novo.titulo,
      novo.valorCausaOriginalCentavos,
      novo.valorAcordoCentavos,
      novo.percentualBp,
      membro.usuario.id,
      agora,
      agora,
    );
    registrarEvento(db, membro, { modulo: 'financeiro', acao: 'acordo-criado', registroId: id, titulo: novo.titulo });
    // Can't be missing: the row was inserted above for the same office, within this transaction.
    return { acordo: acharAcordo(db, membro, id)! };
  });

/** Every agreement whose lawsuit the member may see, the latest revised first. */
export function listar(db: Banco, token: string): { acordos: Acordo[] } {
  const membro = exigirFinanceiro(db, token, 'visualizar');
  // The query knows only the office, so the lawsuits are filtered afterwards in memory. Without
  // that filter the list would show titles and amounts of lawsuits closed to the member.
  const visiveis = idsVisiveis(db, membro);
  const linhas = db
    .prepare<string[], LinhaDeAcordo>(`${SELECAO} ORDER BY a.atualizado_em DESC, a.rowid DESC`)
    .all(membro.vinculo.escritorio_id);
  return { acordos: linhas.filter(({ processoId }) => visiveis.has(processoId)).map(formatar) };
}

export function detalhes(db: Banco, token: string, id: string): DetalheAcordo {
  // abrir has to come before the two queries, because they select by acordo_id alone and check no
  // office. Entries are listed from the oldest, revisions from the newest.
  const { acordo } = abrir(db, token, id, 'visualizar');
  return {
    acordo,
    lancamentos: db
      .prepare<string[], LancamentoAcordo>(
        `SELECT tipo, valor AS valorCentavos, descricao, em, id FROM fin002_lancamentos
         WHERE acordo_id = ? ORDER BY em, id`,
      )
      .all(id),
    revisoes: db
      .prepare<string[], RevisaoAcordo>(
        `SELECT valor_anterior AS valorAnterior, valor_novo AS valorNovo, percentual_anterior AS percentualAnteriorBp,
         percentual_novo AS percentualNovoBp, justificativa, em FROM fin002_revisoes
         WHERE acordo_id = ? ORDER BY id DESC`,
      )
      .all(id),
  };
}

export const revisar = (db: Banco, token: string, id: string, corpo: Corpo): { acordo: Acordo } =>
  transacao(db, () => {
    // Read inside the transaction, so the old values written to the history are the ones that the
    // UPDATE replaces.
    const { membro, acordo } = abrir(db, token, id, 'editar');
    // The permission to edit finances is enough to open the agreement here, but not to change its
    // terms.
    if (!gestor(membro.vinculo)) erro('Só o gerente revisa acordos', 403);
    // The rules get the current agreement and its totals, since they refuse a revision that
    // changes nothing or that leaves less than what has already moved.
    const { valorAcordoCentavos, percentualBp, justificativa } = lerRevisao(corpo, acordo, acordo.totais);
    const agora = agoraIso();
    // The old values come from the agreement read before the UPDATE; read again after it, they
    // would equal the new ones and the history would lose them.
    db.prepare(
      `INSERT INTO fin002_revisoes (acordo_id, valor_anterior, valor_novo, percentual_anterior, percentual_novo,
       justificativa, autor_id, em) VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      id,
      acordo.valorAcordoCentavos,
      valorAcordoCentavos,
      acordo.percentualBp,
      percentualBp,
      justificativa,
      membro.usuario.id,
      agora,
    );
    // The new atualizado_em is what lifts the agreement to the top of listar.
    db.prepare('UPDATE fin002_acordos SET valor_acordo = ?, percentual_bp = ?, atualizado_em = ? WHERE id = ?').run(
      valorAcordoCentavos,
      percentualBp,
      agora,
      id,
    );
    const { titulo } = acordo;
    registrarEvento(db, membro, { modulo: 'financeiro', acao: 'acordo-revisado', registroId: id, titulo });
    return { acordo: acharAcordo(db, membro, id)! };
  });

export const lancar = (db: Banco, token: string, id: string, corpo: Corpo): { acordo: Acordo } =>
  transacao(db, () => {
    // The totals are read in the same transaction as the insert, so the balance that the amount is
    // checked against is the one it is added to.
    const { membro, acordo } = abrir(db, token, id, 'editar');
    // Whether the member is a manager goes into the rules as a flag, since it depends on the kind:
    // others may enter a recebimento, but not a repasse or a retirada.
    const { tipo, valorCentavos, descricao } = lerLancamento(corpo, acordo.totais, gestor(membro.vinculo));
    // Only an entry is added; the agreement's row and its atualizado_em stay as they were, so an
    // entry doesn't change the order of listar.
    db.prepare(
      'INSERT INTO fin002_lancamentos (id, acordo_id, tipo, valor, descricao, autor_id, em) VALUES (?, ?, ?, ?, ?, ?, ?)',
    ).run(randomUUID(), id, tipo, valorCentavos, descricao, membro.usuario.id, agoraIso());
    // The kind of the entry serves as the action of the event, and its description as the title.
    registrarEvento(db, membro, { modulo: 'financeiro', acao: tipo, registroId: id, titulo: descricao });
    return { acordo: acharAcordo(db, membro, id)! };
  });
