/*
 * Keeps the payouts made from the office's share of an agreement in a table of their own, which
 * preparar creates and which must exist before the other two functions run. A payout is checked
 * field by field, held against the balance that acharAcordo reports, and then stored together with
 * an event for the activity feed, all inside one transacao call. Listing needs no more than the
 * right to view and returns the rows of one agreement within the member's office. Amounts are
 * whole cents throughout.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { RepasseAcordo } from '../../shared/server/livro-caixa.js';
import { comoTexto, cortar } from '../../shared/texto.js';
import { registrarEvento } from '../atividade/atividade.js';
import { gestor } from '../contas/sessoes.js';
import { checarAcessoRegistro } from '../registros/visibilidade.js';
import { type Banco, transacao } from '../transacao.js';
import { acharAcordo, exigirFinanceiro } from './acordos.js';
import { centavos } from './livro-caixa.js';

/** What lawyers and partners got of an agreement, out of the office's share. */

export const preparar = (db: Banco): void =>
  void db.exec(`
CREATE TABLE IF NOT EXISTS finp_repasses (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id),
  acordo_id TEXT NOT NULL REFERENCES fin002_acordos(id),
  beneficiario TEXT NOT NULL CHECK (beneficiario IN ('advogado', 'parceiro')), nome TEXT NOT NULL,
  valor INTEGER NOT NULL CHECK (valor > 0), descricao TEXT NOT NULL,
  autor_id TEXT NOT NULL REFERENCES usuarios(id), em TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS idx_finp_repasses_acordo ON finp_repasses (acordo_id);`);

/** Never more than is left. */
export const repasseAcordo = (
  db: Banco,
  token: string,
  acordoId: string,
  corpo: Readonly<Record<string, unknown>>,
): { repasse: RepasseAcordo } =>
  transacao(db, () => {
    const membro = exigirFinanceiro(db, token, 'editar');
    // The right to edit the finances isn't enough here: the member must also pass gestor, or the
    // answer is 403.
    if (!gestor(membro.vinculo)) erro('Só o gerente registra repasses.', 403);
    const acordo = acharAcordo(db, membro, acordoId) ?? erro('Este acordo não existe mais', 404);
    const { beneficiario } = corpo;
    // erro doesn't return, so from here on the type is narrowed to the two values that the table's
    // CHECK also accepts.
    if (beneficiario !== 'advogado' && beneficiario !== 'parceiro') {
      erro('Escolha advogado ou parceiro.');
    }
    const nome = comoTexto(corpo.nome).trim();
    // The length counts after trimming: " A " has one character left and is refused.
    if (nome.length < 2 || nome.length > 160) erro('Informe o nome.');
    const valorCentavos = centavos(corpo.valorCentavos);
    // A description that comes out empty becomes 'Repasse', so the column and the title of the
    // event have some text.
    const descricao = cortar(corpo.descricao, 240) || 'Repasse';
    // An amount equal to the balance passes: with 50000 cents left, 50000 is accepted and 50001 is
    // answered with 409. The balance is read in the same transacao call as the insert below, so
    // keep the two together.
    if (valorCentavos > acordo.totais.saldoEscritorio) {
      erro('O valor passa dos honorários que há para retirar.', 409);
    }
    const repasse: RepasseAcordo = { id: randomUUID(), beneficiario, nome, valorCentavos, descricao };
    db.prepare(
      `INSERT INTO finp_repasses (id, escritorio_id, acordo_id, beneficiario, nome, valor, descricao, autor_id, em)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      repasse.id,
      membro.vinculo.escritorio_id,
      acordoId,
      beneficiario,
      nome,
      valorCentavos,
      descricao,
      membro.usuario.id,
      agoraIso(),
    );
    // The event points to the agreement, not to the payout, and its action carries the
    // beneficiary, as in 'repasse-parceiro'.
    registrarEvento(db, membro, {
      modulo: 'financeiro',
      acao: `repasse-${beneficiario}`,
      registroId: acordoId,
      titulo: `${nome}: ${descricao}`,
    });
    return { repasse };
  });

export function repassesAcordoLista(db: Banco, token: string, acordoId: string): { repasses: RepasseAcordo[] } {
  const membro = exigirFinanceiro(db, token, 'visualizar');
  const acordo = acharAcordo(db, membro, acordoId);
  if (acordo) checarAcessoRegistro(db, token, 'processos', acordo.processoId);
  // Payouts with the same time keep the order of their insertion through rowid, and valor is
  // renamed so that the rows already have the shape the caller gets.
  return {
    repasses: db
      .prepare<string[], RepasseAcordo>(
        `SELECT id, beneficiario, nome, valor AS valorCentavos, descricao, em FROM finp_repasses
         WHERE acordo_id = ? AND escritorio_id = ? ORDER BY em, rowid`,
      )
      .all(acordoId, membro.vinculo.escritorio_id),
  };
}
