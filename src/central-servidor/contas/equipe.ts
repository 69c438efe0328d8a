/*
 * Decides who belongs to an office and what each collaborator may do there. A manager's requests
 * pass through `exigirGestor`, and the office comes from his session, never from the request, so
 * he reaches only his own. The functions for the terminal, at the end, take ids directly and ask
 * for no session. Both ways meet in `vincular`, which adds a membership, and in `encerrar`, which
 * ends one by clearing `ativa` and keeps the row. Where a change is audited, both are written in
 * one transaction, so that neither stands without the other.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { lerEmail } from '../../http/seguranca.js';
import { agoraIso } from '../../shared/datas.js';
import { type ContaAIncluir, type MembroDaEquipe, VINCULO_ENCERRADO } from '../../shared/server/membros.js';
import { type Perfil, permissoesValidas } from '../../shared/server/permissoes.js';
import { comoTexto } from '../../shared/texto.js';
import { auditar } from '../atividade/atividade.js';
import { copiaDiariaEm } from '../copias.js';
import { type Banco, transacao } from '../transacao.js';
import { contaDoEmail, lerNome } from './contas.js';
import { exigirVinculo, gestor, type Membro, permissaoLista } from './sessoes.js';

/** The members of an office. */

interface LinhaDeVinculo {
  id: string;
  /**
   * As given when the person was let in; for a manager added at the terminal it is the e-mail
   * itself.
   */
  nome: string;
  email: string;
  perfil: Perfil;
  /**
   * Zero once the membership has ended.
   */
  ativa: 0 | 1;
  usuario_id: string | null;
  /**
   * A list kept as JSON text, which `salvarPermissoesEquipe` replaces as a whole.
   */
  permissoes: string;
}

export function exigirGestor(db: Banco, token: string): Membro {
  const membro = exigirVinculo(db, token);
  return gestor(membro.vinculo) ? membro : erro('Só o gerente cuida da equipe', 403);
}

export function equipe(db: Banco, token: string): { escritorio: string; vinculos: MembroDaEquipe[]; copiaEm?: string } {
  const { vinculo } = exigirGestor(db, token);
  // There is no filter on `ativa`, so former members are listed too, and the left join keeps a row
  // that has no account.
  const linhas = db
    .prepare<[string], LinhaDeVinculo & { nome_da_conta: string | null }>(
      `SELECT v.*, u.nome AS nome_da_conta FROM vinculos v LEFT JOIN usuarios u ON u.id = v.usuario_id
       WHERE v.escritorio_id = ? ORDER BY v.email`,
    )
    .all(vinculo.escritorio_id);
  // For a manager whose name equals his e-mail the first choice is false, so the name of his
  // account is shown, and the e-mail only if that is missing too.
  return {
    escritorio: vinculo.escritorio_nome,
    copiaEm: copiaDiariaEm(db),
    vinculos: linhas.map((linha) => ({
      id: linha.id,
      // A first manager is let in by his address alone.
      nome: (linha.nome !== linha.email && linha.nome) || linha.nome_da_conta || linha.email,
      email: linha.email,
      perfil: linha.perfil,
      ativo: linha.ativa,
      usuarioId: linha.usuario_id,
      permissoes: permissaoLista(linha),
    })),
  };
}

/** The account of an e-mail that the office hasn't had yet; an ended membership doesn't come back. */
function exigirConta(db: Banco, escritorioId: string, email: string) {
  // Finds ended memberships as well, which is what keeps a former member from being added again.
  // Both cases answer 409, each with its own message.
  const existente = db
    .prepare<string[], { ativa: 0 | 1 }>('SELECT ativa FROM vinculos WHERE escritorio_id = ? AND email = ?')
    .get(escritorioId, email);
  if (existente) erro(existente.ativa ? 'Esta pessoa já está no escritório' : VINCULO_ENCERRADO, 409);
  return contaDoEmail(db, email) ?? erro('Ninguém tem conta com este e-mail. A pessoa precisa criá-la antes.', 409);
}

/** Binds the account of an e-mail to an office; it must exist, so that nobody else can take the place. */
function vincular(db: Banco, vinculo: { escritorioId: string; email: string; nome: string; perfil: Perfil }): string {
  const { escritorioId, email, nome, perfil } = vinculo;
  // Checking and inserting are two steps, so the caller must hold a transaction around them, as
  // both callers do.
  const conta = exigirConta(db, escritorioId, email);
  const id = randomUUID();
  // `ativa` and `permissoes` aren't given here and take what the table sets by default.
  db.prepare(
    'INSERT INTO vinculos (id, escritorio_id, email, nome, perfil, usuario_id, criado_em) VALUES (?, ?, ?, ?, ?, ?, ?)',
  ).run(id, escritorioId, email, nome, perfil, conta.id, agoraIso());
  return id;
}

/** Whose account a manager is about to let in. */
export function contaAIncluir(db: Banco, token: string, endereco: unknown): { conta: ContaAIncluir } {
  const { vinculo } = exigirGestor(db, token);
  // Goes through the same check as the inclusion itself, so a manager learns of a refusal before
  // he confirms. Nothing is written here.
  const conta = exigirConta(db, vinculo.escritorio_id, lerEmail(endereco));
  return { conta: { nome: conta.nome, email: conta.email, criadaEm: conta.criado_em } };
}

export const adicionarColaborador = (db: Banco, token: string, corpo: Readonly<Record<string, unknown>>) =>
  transacao(db, () => {
    const { usuario, vinculo } = exigirGestor(db, token);
    const email = lerEmail(corpo.email);
    // The name is the one the manager gives, which may differ from that of the account.
    const nome = lerNome(corpo.nome);
    const id = vincular(db, { escritorioId: vinculo.escritorio_id, email, nome, perfil: 'colaborador' });
    auditar(db, 'colaborador-incluido', usuario.id, vinculo.escritorio_id, { vinculoId: id });
    return { vinculo: { id, email, perfil: 'colaborador' as const } };
  });

export const salvarPermissoesEquipe = (db: Banco, token: string, vinculoId: unknown, lista: unknown) =>
  transacao(db, () => {
    const { usuario, vinculo } = exigirGestor(db, token);
    // Another office's membership isn't found, and neither is a manager's: only the permissions of
    // collaborators can be set.
    const membro = db
      .prepare<[string, string], { id: string; email: string }>(
        "SELECT id, email FROM vinculos WHERE id = ? AND escritorio_id = ? AND perfil = 'colaborador'",
      )
      .get(comoTexto(vinculoId), vinculo.escritorio_id);
    if (!membro) erro('Esta pessoa não está mais no escritório', 404);
    // A list that isn't valid is refused as a whole and the stored one stays. A valid one replaces
    // it, so a permission left out is taken away.
    const permissoes = permissoesValidas(lista) ?? erro('Permissões inválidas');
    db.prepare('UPDATE vinculos SET permissoes = ? WHERE id = ?').run(JSON.stringify(permissoes), membro.id);
    auditar(db, 'permissoes-colaborador-alteradas', usuario.id, vinculo.escritorio_id, {
      vinculoId: membro.id,
      permissoes,
    });
    return { vinculo: { ...membro, permissoes } };
  });

/** Ends a membership for good. The office keeps a manager, for nobody ends his own. */
export const encerrarVinculo = (db: Banco, token: string, vinculoId: unknown): { encerrado: true } =>
  transacao(db, () => {
    const { usuario, vinculo } = exigirGestor(db, token);
    if (vinculoId === vinculo.vinculo_id) erro('Peça a outro gerente que desligue você', 409);
    // An ended membership isn't found, so a second request gets 404 and leaves no second entry in
    // the audit.
    const membro = db
      .prepare<string[], { id: string }>('SELECT id FROM vinculos WHERE id = ? AND escritorio_id = ? AND ativa = 1')
      .get(comoTexto(vinculoId), vinculo.escritorio_id);
    if (!membro) erro('Esta pessoa não está mais no escritório', 404);
    encerrar(db, membro.id, usuario.id, vinculo.escritorio_id);
    return { encerrado: true };
  });

/** What only the server's own terminal does. */

export const criarEscritorio = (db: Banco, corpo: { nome: unknown }): { id: string; nome: string } =>
  transacao(db, () => {
    // The new office has no members yet; `incluirGerente` needs the id returned here to give it a
    // first one.
    const escritorio = { id: randomUUID(), nome: lerNome(corpo.nome) };
    db.prepare("INSERT INTO escritorios (id, nome, status, criado_em) VALUES (?, ?, 'ativo', ?)").run(
      escritorio.id,
      escritorio.nome,
      agoraIso(),
    );
    return escritorio;
  });

export const incluirGerente = (db: Banco, escritorioId: string, endereco: unknown): string =>
  transacao(db, () => {
    // An unknown office and a suspended one get the same refusal.
    const ativo = db.prepare("SELECT 1 FROM escritorios WHERE id = ? AND status = 'ativo'").get(escritorioId);
    if (!ativo) erro('Escritório inválido');
    const email = lerEmail(endereco);
    // Nobody types a name at this point, so the e-mail stands in for it, and `equipe` recognises
    // that by comparing the two.
    return vincular(db, { escritorioId, email, nome: email, perfil: 'gerente' });
  });

function encerrar(db: Banco, vinculoId: string, autorId: string | null, escritorioId: string): void {
  // Sessions aren't touched: since the membership is read anew for each status, an open one loses
  // the office anyway. `autorId` is null when the terminal ends the membership.
  db.prepare('UPDATE vinculos SET ativa = 0 WHERE id = ?').run(vinculoId);
  auditar(db, 'vinculo-revogado', autorId, escritorioId, { vinculoId });
}

export const revogar = (db: Banco, vinculoId: string): true =>
  transacao(db, () => {
    // The terminal gives only the membership, so its office is read here for the audit entry.
    const vinculo = db
      .prepare<[string], { escritorio_id: string }>('SELECT escritorio_id FROM vinculos WHERE id = ?')
      .get(vinculoId);
    if (!vinculo) erro('Esta pessoa não está mais no escritório', 404);
    encerrar(db, vinculoId, null, vinculo.escritorio_id);
    return true;
  });

/** A suspended office is closed to all its members, from their next request on. */
export const mudarSituacao = (db: Banco, escritorioId: string, situacao: 'ativo' | 'suspenso'): void =>
  transacao(db, () => {
    // Memberships keep their own `ativa`, so that reopening the office lets back in just those who
    // hadn't been taken out.
    db.prepare('UPDATE escritorios SET status = ? WHERE id = ?').run(situacao, escritorioId);
    auditar(db, situacao === 'ativo' ? 'escritorio-reativado' : 'escritorio-suspenso', null, escritorioId);
  });
