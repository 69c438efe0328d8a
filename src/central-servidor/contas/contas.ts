/*
 * Registers people, signs them in and out, and keeps the office in which each session works.
 * Signing in ends in `abrirSessao`, which gives the token to the caller and stores only its hash,
 * so later requests are matched by hashing what they bring. The session row holds just the id of
 * an office, or null; `status` looks the membership up anew each time, so that a change in it
 * shows without a new sign-in.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import {
  conferirSenha,
  hashSenha,
  hashToken,
  lerEmail,
  lerSenha,
  novoToken,
  SENHA_DE_NINGUEM,
  type SenhaGuardada,
} from '../../http/seguranca.js';
import type { ContaDoServidor, SessaoOperacional } from '../../shared/acesso.js';
import { agoraIso } from '../../shared/datas.js';
import type { Perfil } from '../../shared/server/permissoes.js';
import { comoTexto } from '../../shared/texto.js';
import { auditar } from '../atividade/atividade.js';
import { semInvisiveis } from '../marcas-invisiveis.js';
import { type Banco, transacao } from '../transacao.js';
import { permissaoLista, sessao, vinculoEm } from './sessoes.js';

/** Accounts of people, and their sessions. An account alone reaches nothing: a manager makes it a member. */

const DURACAO_MS = 8 * 60 * 60_000;

/** The terminal shows whose account it is by this name, which anybody may have chosen. */
export function lerNome(valor: unknown): string {
  // White space is made plain before the invisible characters go, so that a tab between two words
  // leaves a space. Trimming comes last, because what is removed may uncover spaces at the ends.
  const nome = semInvisiveis(comoTexto(valor).replace(/\s+/g, ' ')).trim();
  return nome.length >= 3 && nome.length <= 120 ? nome : erro('Informe o nome, com 3 a 120 caracteres');
}

/**
 * `email = ?` is 1 for the exact spelling and 0 for the decomposed one, so in descending order the
 * exact one wins if both exist.
 */
export const contaDoEmail = (db: Banco, email: string) =>
  db
    .prepare<string[], ContaDoServidor & SenhaGuardada & { criado_em: string }>(
      'SELECT * FROM usuarios WHERE email IN (?, ?) ORDER BY email = ? DESC',
    )
    // Some were kept as they had been typed.
    .get(email, email.normalize('NFD'), email);

/** What can be an account: whatever can't is refused before anything is counted or derived. */
export const lerNovaConta = ({ email, nome, senha }: Readonly<Record<string, unknown>>) => ({
  email: lerEmail(email),
  nome: lerNome(nome),
  senha: lerSenha(senha),
});

export async function registrar(
  db: Banco,
  corpo: Readonly<Record<string, unknown>>,
): Promise<ContaDoServidor & { criadoEm: string }> {
  const { email, nome, senha } = lerNovaConta(corpo);
  const exigirLivre = () => contaDoEmail(db, email) && erro('Já existe uma conta com este e-mail', 409);
  // Asked first here as well, to spare the derivation when the address is already taken.
  exigirLivre();
  const { salt, hash } = await hashSenha(senha);
  // The derivation has to be awaited outside, for the transaction's function runs through without
  // a pause: nothing else in this process can come between the second check and the insert.
  return transacao(db, () => {
    // Somebody else may have registered it while the password was being derived.
    exigirLivre();
    const conta = { id: randomUUID(), email, nome, criadoEm: agoraIso() };
    db.prepare('INSERT INTO usuarios (id, email, nome, salt, hash, criado_em) VALUES (?, ?, ?, ?, ?, ?)').run(
      conta.id,
      email,
      nome,
      salt,
      hash,
      conta.criadoEm,
    );
    auditar(db, 'conta-criada', conta.id, null);
    return conta;
  });
}

export async function login(db: Banco, corpo: Readonly<Record<string, unknown>>): Promise<{ token: string }> {
  const conta = contaDoEmail(db, lerEmail(corpo.email));
  // An unknown address goes through a password check as well and gets the same message as a wrong
  // password, so the answer doesn't tell whether the account exists.
  const confere = await conferirSenha(corpo.senha, conta ?? SENHA_DE_NINGUEM);
  if (!conta || !confere) erro('E-mail ou senha incorretos', 401);
  return { token: abrirSessao(db, conta.id) };
}

/** The session belongs to the office whose member the account has been for the longest time. */
export function abrirSessao(db: Banco, usuarioId: string): string {
  // Ended memberships and suspended offices are passed over. If none is left, the session still
  // opens, with a null office.
  const atual = db
    .prepare<[string], { id: string }>(
      `SELECT e.id FROM vinculos v JOIN escritorios e ON e.id = v.escritorio_id
       WHERE v.usuario_id = ? AND v.ativa = 1 AND e.status = 'ativo' ORDER BY v.criado_em LIMIT 1`,
    )
    .get(usuarioId);
  const token = novoToken(32);
  // `expira_em` is a number of milliseconds, as `limparSessoes` compares it, while `criado_em` is
  // text.
  db.prepare(
    'INSERT INTO sessoes (token_hash, usuario_id, escritorio_id, expira_em, criado_em) VALUES (?, ?, ?, ?, ?)',
  ).run(hashToken(token), usuarioId, atual?.id ?? null, Date.now() + DURACAO_MS, agoraIso());
  return token;
}

export function status(db: Banco, token: string): Omit<SessaoOperacional, 'modoCentral'> {
  const { usuario, escritorio_id } = sessao(db, token);
  const vinculo = vinculoEm(db, usuario.id, escritorio_id);
  // Without a membership the person stays signed in but has no office, profile or permissions, and
  // the reason is added where there is one.
  return {
    usuario,
    autenticado: true,
    ativado: vinculo !== null,
    escritorio: vinculo && { id: vinculo.escritorio_id, nome: vinculo.escritorio_nome },
    perfil: vinculo?.perfil ?? null,
    permissoes: permissaoLista(vinculo),
    ...(!vinculo && impedimentoDe(db, usuario.id)),
  };
}

/** Why a former member waits in vain. */
function impedimentoDe(db: Banco, usuarioId: string): Pick<SessaoOperacional, 'impedimento'> {
  // Active rows come first: values 0 and 1 give 1 and so `suspenso`, only zeros give `encerrado`.
  // Whoever never was a member has no row, and the field is left out.
  const ativa = db
    .prepare<[string], 0 | 1>('SELECT ativa FROM vinculos WHERE usuario_id = ? ORDER BY ativa DESC LIMIT 1')
    .pluck()
    .get(usuarioId);
  return ativa === undefined ? {} : { impedimento: ativa ? 'suspenso' : 'encerrado' };
}

export function alternar(db: Banco, token: string, escritorioId: unknown) {
  const { usuario, token_hash } = sessao(db, token);
  // The membership is checked before the row changes, so a refusal leaves the session in its
  // present office. The token stays the same.
  const vinculo = vinculoEm(db, usuario.id, comoTexto(escritorioId));
  if (!vinculo) erro('Você não faz parte deste escritório', 403);
  db.prepare('UPDATE sessoes SET escritorio_id = ? WHERE token_hash = ?').run(vinculo.escritorio_id, token_hash);
  return status(db, token);
}

export const escritoriosDoUsuario = (db: Banco, token: string): { id: string; nome: string; perfil: Perfil }[] =>
  db
    .prepare<[string], { id: string; nome: string; perfil: Perfil }>(
      `SELECT e.id, e.nome, v.perfil FROM vinculos v JOIN escritorios e ON e.id = v.escritorio_id
       WHERE v.usuario_id = ? AND v.ativa = 1 AND e.status = 'ativo' ORDER BY e.nome`,
    )
    .all(sessao(db, token).usuario.id);

export function sair(db: Banco, token: string): { saiu: true } {
  // Deletes without looking the session up first, so a repeated or unknown token gets the same
  // answer.
  db.prepare('DELETE FROM sessoes WHERE token_hash = ?').run(hashToken(token));
  return { saiu: true };
}

/** Those that have ended open nothing any more; they only fill the table. */
export function limparSessoes(db: Banco): void {
  db.prepare('DELETE FROM sessoes WHERE expira_em <= ?').run(Date.now());
}
