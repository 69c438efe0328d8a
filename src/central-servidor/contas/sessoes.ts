import { erro } from '../../http/recusa.js';
import { hashToken } from '../../http/seguranca.js';
import type { ContaDoServidor } from '../../shared/acesso.js';
import {
  type Acao,
  ehGestor,
  PADRAO_COLABORADOR,
  PERMISSOES_COLABORADOR,
  type Perfil,
  type Permissao,
  permissoesValidas,
  permite,
} from '../../shared/server/permissoes.js';
import type { Banco } from '../transacao.js';

/** Who asks, and what he may do: every operation of an office begins here, so that a right withdrawn counts at once. */

interface Sessao {
  token_hash: string;
  escritorio_id: string | null;
  usuario: ContaDoServidor;
}

/** The membership in the session's office. */
export interface Vinculo {
  vinculo_id: string;
  perfil: Perfil;
  /** As stored, in JSON. */
  permissoes: string;
  escritorio_id: string;
  escritorio_nome: string;
}

export interface Membro {
  usuario: ContaDoServidor;
  vinculo: Vinculo;
}

export function sessao(db: Banco, token: string): Sessao {
  if (!/^[\w-]{35,150}$/.test(token)) erro('Entre com a sua conta', 401);
  const linha = db
    .prepare<[string, number], { token_hash: string; usuario_id: string; escritorio_id: string | null }>(
      'SELECT token_hash, usuario_id, escritorio_id FROM sessoes WHERE token_hash = ? AND expira_em > ?',
    )
    .get(hashToken(token), Date.now());
  if (!linha) erro('Entre de novo para continuar', 401);
  const usuario = db
    .prepare<[string], ContaDoServidor>('SELECT id, email, nome FROM usuarios WHERE id = ?')
    .get(linha.usuario_id);
  if (!usuario) erro('Esta conta não entra mais', 401);
  return { token_hash: linha.token_hash, escritorio_id: linha.escritorio_id, usuario };
}

/** The active membership of an account in an active office. */
export const vinculoEm = (db: Banco, usuarioId: string, escritorioId: string | null): Vinculo | null =>
  db
    .prepare<[string, string | null], Vinculo>(
      `SELECT v.id AS vinculo_id, v.perfil, v.permissoes, e.id AS escritorio_id, e.nome AS escritorio_nome
     FROM vinculos v JOIN escritorios e ON e.id = v.escritorio_id
     WHERE v.usuario_id = ? AND v.escritorio_id = ? AND v.ativa = 1 AND e.status = 'ativo'`,
    )
    .get(usuarioId, escritorioId) ?? null;

export function exigirVinculo(db: Banco, token: string): Membro {
  const { usuario, escritorio_id } = sessao(db, token);
  const vinculo = vinculoEm(db, usuario.id, escritorio_id);
  return vinculo ? { usuario, vinculo } : erro('Você não faz parte deste escritório', 403);
}

export const gestor = ({ perfil }: Pick<Vinculo, 'perfil'>): boolean => ehGestor(perfil);

/** What a member may do in effect; a stored list that can't be read counts as the default one. */
export function permissaoLista(vinculo: Pick<Vinculo, 'perfil' | 'permissoes'> | null): readonly Permissao[] {
  if (!vinculo) return [];
  if (gestor(vinculo)) return PERMISSOES_COLABORADOR;
  try {
    return permissoesValidas(JSON.parse(vinculo.permissoes)) ?? PADRAO_COLABORADOR;
  } catch {
    return PADRAO_COLABORADOR;
  }
}

export const moduloPermitido = (vinculo: Vinculo, modulo: string, acao: Acao): boolean =>
  permite(permissaoLista(vinculo), modulo, acao);

/** Refuses whoever may not do this in a module; a subject that has words of its own for it hands them in. */
export function exigirModulo(
  vinculo: Vinculo,
  modulo: string,
  acao: Acao,
  recusa = `Seu perfil não permite ${acao === 'editar' ? 'alterar' : 'consultar'} ${modulo}`,
): void {
  if (!moduloPermitido(vinculo, modulo, acao)) erro(recusa, 403);
}
