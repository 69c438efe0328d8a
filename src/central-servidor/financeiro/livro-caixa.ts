/*
 * Keeps the office's income and expenses in one SQLite table, where an entry starts pending or
 * settled and may later be settled again or cancelled. Writes run in a transaction that checks the
 * member, validates the body, stores the row and records an event. Reads of many entries share
 * VISIVEIS and the parameters from escopoDe, so lists and sums hide the same lawsuits. Empty text
 * stands for a missing date throughout. preparar must have created the table first.
 */
import { randomUUID } from 'node:crypto';
import { MAIOR_VALOR } from '../../contracts/acordos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso, dataReal, formatoDeData, hoje } from '../../shared/datas.js';
import {
  ENCERRADOS_NA_LISTA,
  type LancamentoProfissional,
  type LivroCaixa,
  NATUREZAS,
  type Natureza,
  type TipoProfissional,
} from '../../shared/server/livro-caixa.js';
import { comoTexto } from '../../shared/texto.js';
import { registrarEvento } from '../atividade/atividade.js';
import { gestor, type Membro } from '../contas/sessoes.js';
import { checarAcessoRegistro, idsVisiveis } from '../registros/visibilidade.js';
import { type Banco, transacao } from '../transacao.js';
import { exigirFinanceiro } from './acordos.js';

/** The office's own books: fees, costs and expenses. */

export const preparar = (db: Banco): void =>
  void db.exec(`
CREATE TABLE IF NOT EXISTS finp_lancamentos (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id),
  processo_id TEXT REFERENCES registros(id), tipo TEXT NOT NULL CHECK (tipo IN ('receita', 'despesa')),
  natureza TEXT NOT NULL, descricao TEXT NOT NULL, valor INTEGER NOT NULL CHECK (valor > 0),
  contraparte TEXT NOT NULL DEFAULT '', vencimento TEXT NOT NULL DEFAULT '',
  situacao TEXT NOT NULL DEFAULT 'pendente' CHECK (situacao IN ('pendente', 'liquidado', 'cancelado')),
  data_liquidacao TEXT NOT NULL DEFAULT '', reembolsavel INTEGER NOT NULL DEFAULT 0 CHECK (reembolsavel IN (0, 1)),
  minutos INTEGER NOT NULL DEFAULT 0, criado_por TEXT NOT NULL REFERENCES usuarios(id),
  criado_em TEXT NOT NULL, atualizado_em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_finp_lanc_office ON finp_lancamentos (escritorio_id, situacao);
CREATE INDEX IF NOT EXISTS idx_finp_lanc_proc ON finp_lancamentos (processo_id);`);

type Corpo = Readonly<Record<string, unknown>>;

/** What each nature is; `outro` may be either. */
const RECEITAS: readonly Natureza[] = [
  'honorario_contratual',
  'honorario_exito',
  'honorario_sucumbencial',
  'mensalidade_cliente',
];

/**
 * Accepts whole numbers from 1 to MAIOR_VALOR. A number sent as text is refused and not converted,
 * since isSafeInteger is false for strings.
 */
export const centavos = (valor: unknown): number =>
  Number.isSafeInteger(valor) && (valor as number) > 0 && (valor as number) <= MAIOR_VALOR
    ? (valor as number)
    : erro('Informe um valor maior que zero.');

/**
 * An entry as the table gives it, with the flag still as 0 or 1; formatar turns it into a boolean.
 */
interface Linha extends Omit<LancamentoProfissional, 'reembolsavel'> {
  reembolsavel: 0 | 1;
}

/**
 * The aliases are the field names of LancamentoProfissional, so a row needs no renaming. The title
 * is looked up for each row and is null for an entry without a lawsuit.
 */
const COLUNAS = `id, processo_id AS processoId,
  (SELECT titulo FROM registros WHERE id = processo_id) AS processoTitulo, tipo, natureza, descricao,
  valor AS valorCentavos, contraparte, vencimento, situacao, data_liquidacao AS dataLiquidacao, reembolsavel, minutos,
  criado_em AS criadoEm`;

const formatar = (linha: Linha): LancamentoProfissional => ({ ...linha, reembolsavel: linha.reembolsavel === 1 });

/**
 * Finds an entry by id within the member's office and doesn't look at the lawsuit, so a caller
 * that acts for a user has to check that access itself, as mudarSituacao does.
 */
const obter = (db: Banco, { vinculo }: Membro, id: string): LancamentoProfissional | undefined => {
  const linha = db
    .prepare<string[], Linha>(`SELECT ${COLUNAS} FROM finp_lancamentos WHERE id = ? AND escritorio_id = ?`)
    .get(id, vinculo.escritorio_id);
  return linha && formatar(linha);
};

/** The entries of an office that a member sees: its own, and those of lawsuits that he may read. */
export const VISIVEIS = `escritorio_id = :escritorio AND
  (:processos IS NULL OR processo_id IS NULL OR processo_id IN (SELECT value FROM json_each(:processos)))`;

/**
 * The named parameters of VISIVEIS. A null processos lifts the limit on lawsuits, while '[]'
 * leaves only entries that belong to none, so the two must not be mixed up.
 */
interface Escopo {
  escritorio: string;
  /** The ids of the lawsuits in JSON; managers read all. */
  processos: string | null;
}

export const escopoDe = (db: Banco, membro: Membro): Escopo => ({
  escritorio: membro.vinculo.escritorio_id,
  processos: gestor(membro.vinculo) ? null : JSON.stringify([...idsVisiveis(db, membro)]),
});

/**
 * A missing or empty value gives '', the table's sign for no date; anything else must be a real
 * day or is refused with the given message.
 */
const lerData = (valor: unknown, recusa: string): string => (valor ? (dataReal(valor) ? valor : erro(recusa)) : '');

/** Today where no date was given; one that the calendar lacks would book the money on a day that never came. */
const diaDaLiquidacao = (valor: unknown): string =>
  formatoDeData(comoTexto(valor)) ? lerData(valor, 'Informe uma data válida.') : hoje();

/**
 * The amount comes either straight from the body or from hours, and the presence of minutos
 * decides. With minutos given, valorCentavos is ignored.
 */
function lerValor(corpo: Corpo): { valor: number; minutos: number } {
  if (corpo.minutos === undefined || corpo.minutos === null)
    return { valor: centavos(corpo.valorCentavos), minutos: 0 };
  const minutos = Number(corpo.minutos);
  // The upper limit holds for whoever sends minutes, through registrarHoras too, since that ends
  // in criarLancamento.
  if (!Number.isInteger(minutos) || minutos < 1 || minutos > 100_000) erro('Informe os minutos trabalhados.');
  // 90 minutes at 10 000 centavos an hour are 1.5 * 10 000 = 15 000. The hourly rate goes through
  // the same limits as an amount.
  const valor = Math.round((minutos / 60) * centavos(corpo.valorHoraCentavos));
  // Few minutes at a low rate can round to 0, which the CHECK (valor > 0) of the table would
  // reject with a bare database error.
  if (!valor) erro('As horas não dão nenhum valor.');
  // Rate and minutes may each be within their limits while the product isn't, so it is checked
  // again.
  return { valor: valor > MAIOR_VALOR ? erro('O valor das horas é grande demais.') : valor, minutos };
}

/**
 * Enters one entry. The checks stand before the insert, and the transaction keeps the entry and
 * its event together.
 */
export const criarLancamento = (db: Banco, token: string, corpo: Corpo): { lancamento: LancamentoProfissional } =>
  transacao(db, () => {
    const membro = exigirFinanceiro(db, token, 'editar');
    const pedida = comoTexto(corpo.natureza) || 'outro';
    // Searched in the list and not looked up as a key, so a word such as 'constructor' finds
    // nothing and is refused.
    const natureza = NATUREZAS.find((uma) => uma === pedida) ?? erro('Escolha a natureza.');
    // The nature settles the kind; the tipo of the body counts only for outro, and whatever isn't
    // 'receita' there makes an expense.
    const receita = RECEITAS.includes(natureza) || (natureza === 'outro' && corpo.tipo === 'receita');
    const tipo: TipoProfissional = receita ? 'receita' : 'despesa';
    const descricao = comoTexto(corpo.descricao).trim();
    // Measured after trimming, so ' x ' has one character and is too short.
    if (descricao.length < 2 || descricao.length > 240) erro('Escreva a descrição.');
    const { valor, minutos } = lerValor(corpo);
    // An entry may stand without a lawsuit. If one is named, the member must have access to it,
    // and the id stored is that of the record found.
    const processoId = corpo.processoId
      ? checarAcessoRegistro(db, token, 'processos', corpo.processoId).registro.id
      : null;
    const vencimento = lerData(corpo.vencimento, 'Informe uma data válida.');
    // Anything but 'liquidado' starts as pending, 'cancelado' included. A pending entry gets no
    // settlement date, even if the body has one.
    const liquidado = corpo.situacao === 'liquidado';
    const id = randomUUID();
    const agora = agoraIso();
    db.prepare(
      `INSERT INTO finp_lancamentos (id, escritorio_id, processo_id, tipo, natureza, descricao, valor, contraparte,
       vencimento, situacao, data_liquidacao, reembolsavel, minutos, criado_por, criado_em, atualizado_em)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      id,
      membro.vinculo.escritorio_id,
      processoId,
      tipo,
      natureza,
      descricao,
      valor,
      comoTexto(corpo.contraparte).slice(0, 160),
      vencimento,
      liquidado ? 'liquidado' : 'pendente',
      liquidado ? diaDaLiquidacao(corpo.dataLiquidacao) : '',
      Number(natureza === 'despesa_reembolsavel' || corpo.reembolsavel === true),
      minutos,
      membro.usuario.id,
      agora,
      agora,
    );
    registrarEvento(db, membro, {
      modulo: 'financeiro',
      acao: `lancamento-${tipo}`,
      registroId: id,
      titulo: descricao,
    });
    // Read back through COLUNAS, so the answer has the lawsuit's title and the same shape as the
    // list.
    return { lancamento: obter(db, membro, id)! };
  });

/** Billable hours become a pending fee. */
export function registrarHoras(db: Banco, token: string, corpo: Corpo): { lancamento: LancamentoProfissional } {
  const minutos = Number(corpo.minutos);
  // Needed although lerValor checks the minutes too: without minutos the entry would be taken as a
  // plain amount, and the user would get a message about the amount.
  if (!Number.isInteger(minutos) || minutos < 1) erro('Informe os minutos trabalhados.');
  const { valorHoraCentavos, processoId, contraparte, vencimento } = corpo;
  // Cut to 240 characters, because criarLancamento refuses a longer description.
  const descricao = (comoTexto(corpo.descricao).trim() || 'Honorários por hora trabalhada').slice(0, 240);
  const horas = { minutos, valorHoraCentavos, processoId, contraparte, vencimento, descricao };
  // Only the named fields go on, so a situacao or tipo in the body has no effect here and the
  // entry is always pending.
  return criarLancamento(db, token, { ...horas, natureza: 'honorario_contratual' });
}

/** When an entry counts in the order of the list: settled, due, or entered. */
export const QUANDO = "COALESCE(NULLIF(data_liquidacao, ''), NULLIF(vencimento, ''), criado_em)";

type Filtro = Partial<Pick<LancamentoProfissional, 'situacao' | 'processoId' | 'natureza'>>;

/** All that is pending and the latest of the rest, or all of it; the latest first. */
export function listarLancamentos(
  db: Banco,
  token: string,
  { situacao = undefined, processoId = undefined, natureza = undefined }: Filtro = {},
  inteiro = false,
): LivroCaixa {
  // The permission comes first; which entries are shown is then up to VISIVEIS within the query.
  const membro = exigirFinanceiro(db, token, 'visualizar');
  // Each filter that is left out makes its own condition true through IS NULL, so one statement
  // serves all combinations.
  const escolhidos = `SELECT ${COLUNAS}, ${QUANDO} AS quando FROM finp_lancamentos WHERE ${VISIVEIS}
    AND (:situacao IS NULL OR situacao = :situacao) AND (:processoId IS NULL OR processo_id = :processoId)
    AND (:natureza IS NULL OR natureza = :natureza)`;
  // Pending and closed entries are read apart, so that the limit falls on the closed ones alone;
  // both halves are then sorted together. In SQLite a LIMIT of -1 means no limit, which is how
  // inteiro gets everything. The inner ORDER BY is needed as well, or the limit would keep
  // arbitrary rows and not the latest.
  const linhas = db
    .prepare<object, Linha & { quando?: string }>(
      `SELECT * FROM (${escolhidos} AND situacao = 'pendente')
       UNION ALL SELECT * FROM (${escolhidos} AND situacao <> 'pendente' ORDER BY quando DESC LIMIT :limite)
       ORDER BY quando DESC`,
    )
    .all({ ...escopoDe(db, membro), situacao, processoId, natureza, limite: inteiro ? -1 : ENCERRADOS_NA_LISTA });
  const encerrados = linhas.filter((linha) => linha.situacao !== 'pendente').length;
  return {
    lancamentos: linhas.map(({ quando: _quando, ...linha }) => formatar(linha)),
    cortado: !inteiro && encerrados === ENCERRADOS_NA_LISTA,
  };
}

/**
 * Nothing returns to pendente: an entry can only be settled or cancelled.
 */
type NovaSituacao = Exclude<LancamentoProfissional['situacao'], 'pendente'>;
/** What each action of the list makes of an entry. */
const SITUACOES: Readonly<Record<string, NovaSituacao>> = { liquidar: 'liquidado', cancelar: 'cancelado' };

/**
 * Settles or cancels one entry. A cancelled entry is final, while a settled one can be settled
 * again to correct its date, or be cancelled by a manager.
 */
export const mudarSituacao = (
  db: Banco,
  token: string,
  id: string,
  acao: string,
  corpo: Corpo = {},
): LancamentoProfissional & { jaBaixado: boolean } =>
  transacao(db, () => {
    const membro = exigirFinanceiro(db, token, 'editar');
    const lancamento = obter(db, membro, id) ?? erro('Este lançamento não existe mais', 404);
    // obter looks only at the office, so without this check an entry of a closed lawsuit could be
    // changed by whoever knows its id.
    if (lancamento.processoId) checarAcessoRegistro(db, token, 'processos', lancamento.processoId);
    if (lancamento.situacao === 'cancelado') erro('Um lançamento cancelado não muda.');
    const situacao = SITUACOES[acao] ?? erro('Situação inválida.');
    if (situacao === 'cancelado' && !gestor(membro.vinculo)) erro('Só o gerente cancela lançamentos.', 403);
    // Cancelling keeps the settlement date the entry had, '' if it was never settled. Sums must
    // therefore go by situacao and not by the presence of a date.
    const dia = situacao === 'liquidado' ? diaDaLiquidacao(corpo.dataLiquidacao) : lancamento.dataLiquidacao;
    db.prepare('UPDATE finp_lancamentos SET situacao = ?, data_liquidacao = ?, atualizado_em = ? WHERE id = ?').run(
      situacao,
      dia,
      agoraIso(),
      id,
    );
    const titulo = lancamento.descricao;
    registrarEvento(db, membro, { modulo: 'financeiro', acao: `lancamento-${situacao}`, registroId: id, titulo });
    // Built from the entry as it was before the UPDATE, which is how jaBaixado can tell a repeated
    // settlement from a first one.
    return { ...lancamento, situacao, dataLiquidacao: dia, jaBaixado: lancamento.situacao === 'liquidado' };
  });
