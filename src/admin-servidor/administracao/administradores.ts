/*
 * Shows the owner the console accounts and invitations, lets him change or revoke a delegate, and
 * gives readers of the audit log its latest lines. Both changes take the same path: exigirDelegado
 * checks the caller and finds the target, mudarAcesso stores the change and ends the target's
 * sessions, and only then is the audit line written.
 */
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { LinhaAuditoria } from '../../shared/server/administracao.js';
import type { ContaDoConsole } from '../estado.js';
import type { Local } from '../local.js';
import { contaPublica, exigirPermissao, exigirProprietario, mudarAcesso } from './contas-do-console.js';
import { convitePublico, lerPermissoes } from './convites.js';

/** What the owner decides about those who administer with him, and what all of them did. */

export function listar({ estado }: Local, quem: ContaDoConsole) {
  exigirPermissao(quem, 'administradores.gerenciar');
  exigirProprietario(quem, 'Só o proprietário vê os administradores');
  return { contas: estado.accounts.map(contaPublica), convites: estado.invitations.map(convitePublico) };
}

function exigirDelegado({ estado }: Local, quem: ContaDoConsole, id: string): ContaDoConsole {
  exigirPermissao(quem, 'administradores.gerenciar');
  const conta = estado.accounts.find((outra) => outra.id === id);
  // An unknown id and the owner's own account get the same refusal, so nobody can revoke the owner
  // or cut his permissions through here.
  if (!conta || conta.papel === 'proprietario') erro('Esta conta não muda', 403);
  exigirProprietario(quem, 'Só o proprietário muda os administradores');
  return conta;
}

export function alterarPermissoes(local: Local, quem: ContaDoConsole, id: string, lista: unknown) {
  const conta = exigirDelegado(local, quem, id);
  // Read before mudarAcesso, so a malformed list leaves the account and its sessions as they were.
  const permissoes = lerPermissoes(lista);
  mudarAcesso(local, conta, { permissoes });
  local.auditar('permissoes-alteradas', quem.id, { conta: id, permissoes });
  return { conta: contaPublica(conta) };
}

export function revogar(local: Local, quem: ContaDoConsole, id: string) {
  const conta = exigirDelegado(local, quem, id);
  // The account stays in the list with its revocation date, which is what makes ativarConvite
  // refuse to activate it again.
  mudarAcesso(local, conta, { ativo: false, revogadoEm: agoraIso() });
  local.auditar('conta-revogada', quem.id, { conta: id });
  return { conta: contaPublica(conta) };
}

/** The newest entries of the log, oldest first. */
export function eventos({ estado, auditoria }: Local, quem: ContaDoConsole): { eventos: Partial<LinhaAuditoria>[] } {
  exigirPermissao(quem, 'auditoria.ler');
  // An e-mail stored in the line wins over the account's present one; a fixed label covers authors
  // that match no account.
  const autorDe = ({ autorEmail, ator }: Partial<LinhaAuditoria>): string =>
    autorEmail ??
    estado.accounts.find(({ id }) => id === ator)?.email ??
    (ator === 'sistema' ? 'Sistema' : 'Conta não identificada');
  return { eventos: auditoria(100).map((linha) => ({ ...linha, autorEmail: autorDe(linha) })) };
}
