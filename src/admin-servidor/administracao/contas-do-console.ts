import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { conferirSenha, hashSenha, secretTotp } from '../../http/seguranca.js';
import { agoraIso } from '../../shared/datas.js';
import {
  type ContaAdministrativa,
  PERMISSOES_ADMINISTRATIVAS,
  type PermissaoAdministrativa,
} from '../../shared/server/administracao.js';
import { cortar, emailComparavel } from '../../shared/texto.js';
import type { ContaDoConsole, EstadoAdministrativo } from '../estado.js';
import type { Local } from '../local.js';

/**
 * The accounts of those who administer an installation: one owner and whom he invites. None of them is a member of an
 * office by it.
 */

export const contaPublica = (conta: ContaDoConsole): ContaAdministrativa => ({
  id: conta.id,
  email: conta.email,
  nome: conta.nome,
  papel: conta.papel,
  ativo: conta.ativo,
  ativadoEm: conta.ativadoEm ?? null,
  ultimoAcessoEm: conta.ultimoAcessoEm ?? null,
  revogadoEm: conta.revogadoEm ?? null,
  permissoes: conta.papel === 'proprietario' ? PERMISSOES_ADMINISTRATIVAS : (conta.permissoes ?? []),
  criadoEm: conta.criadoEm,
});

/** Passes the owner, and whoever holds one of the permissions. */
export function exigirPermissao(conta: ContaDoConsole, ...codigos: PermissaoAdministrativa[]): void {
  if (codigos.some((codigo) => contaPublica(conta).permissoes.includes(codigo))) return;
  erro('Você não tem acesso a isto. Peça-o ao proprietário', 403);
}

export function exigirProprietario(conta: ContaDoConsole, recusa: string): void {
  if (conta.papel !== 'proprietario') erro(recusa, 403);
}

export const contaDoEmail = ({ accounts }: EstadoAdministrativo, email: unknown): ContaDoConsole | undefined =>
  accounts.find((conta) => conta.email === emailComparavel(email));

/** Adds an account that is still to be activated with its secret. */
export function incluirConta(
  { estado, salvar }: Local,
  dados: Pick<ContaDoConsole, 'email' | 'nome' | 'papel' | 'permissoes' | 'salt' | 'hash'>,
): ContaDoConsole {
  const conta: ContaDoConsole = {
    id: randomUUID(),
    ...dados,
    ativo: false,
    versaoPermissoes: 1,
    totpSecret: secretTotp(),
    criadoEm: agoraIso(),
  };
  estado.accounts.push(conta);
  salvar();
  return conta;
}

export const lerNome = (nome: unknown, padrao: string): string => cortar(nome, 120) || padrao;

export function ativar({ salvar, auditar }: Local, conta: ContaDoConsole, acao: string): { ativo: true } {
  conta.ativo = true;
  conta.ativadoEm = agoraIso();
  salvar();
  auditar(acao, conta.id);
  return { ativo: true };
}

/** Changes what an account may or is known by, which ends all its sessions. */
export function mudarAcesso(local: Local, conta: ContaDoConsole, mudanca: Partial<ContaDoConsole>): void {
  Object.assign(conta, mudanca, { versaoPermissoes: conta.versaoPermissoes + 1 });
  local.salvar();
  local.sessoesDoConsole.encerrarTodas(({ contaId }) => contaId === conta.id);
}

/**
 * A password takes a noticeable time to derive, and the service goes on meanwhile: whatever was checked before is looked
 * up and checked again after it.
 */
export async function trocarSenha(local: Local, conferida: ContaDoConsole, nova: unknown): Promise<void> {
  const { id, versaoPermissoes } = conferida;
  if (await conferirSenha(nova, conferida)) erro('Escolha uma senha diferente da atual');
  const senha = await hashSenha(nova);
  const conta = local.estado.accounts.find((atual) => atual.id === id);
  if (!conta?.ativo || conta.versaoPermissoes !== versaoPermissoes) {
    erro('A conta mudou enquanto isso. Tente de novo', 409);
  }
  mudarAcesso(local, conta, senha);
}
