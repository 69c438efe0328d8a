/*
 * Takes an invitation from its creation to an active delegate account. The owner's call stores the
 * invitation and returns its code; accepting with that code creates an inactive account and
 * returns its TOTP secret; activating with the password and a TOTP code turns the account on. An
 * invitation's state is worked out from its flags and expiry whenever it is asked for, so nothing
 * has to run when one expires.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import {
  CONFIRA_O_RELOGIO,
  conferirSenha,
  conferirTotp,
  emailValido,
  hashSenha,
  hashToken,
  novoToken,
  SENHA_DE_NINGUEM,
} from '../../http/seguranca.js';
import { agoraIso } from '../../shared/datas.js';
import {
  type ConviteAdministrativo,
  PERMISSOES_ADMINISTRATIVAS,
  type PermissaoAdministrativa,
} from '../../shared/server/administracao.js';
import { comoTexto, emailComparavel } from '../../shared/texto.js';
import type { ContaDoConsole, ConviteGuardado, EstadoAdministrativo } from '../estado.js';
import type { Local } from '../local.js';
import {
  ativar,
  contaDoEmail,
  exigirPermissao,
  exigirProprietario,
  incluirConta,
  lerNome,
} from './contas-do-console.js';

/** How somebody becomes an administrator: the owner invites him, and his code is good for a day. */

type Corpo = Readonly<Record<string, unknown>>;

const VALIDADE_MS = 24 * 60 * 60_000;

/**
 * Duplicates are refused because the set would be smaller than the list: two equal codes give size
 * 1 against length 2. An empty list passes, so a caller that needs at least one permission checks
 * that itself.
 */
export function lerPermissoes(lista: unknown): PermissaoAdministrativa[] {
  const aceita =
    Array.isArray(lista) &&
    new Set(lista).size === lista.length &&
    lista.every((codigo) => PERMISSOES_ADMINISTRATIVAS.includes(codigo));
  return aceita ? [...lista] : erro('Permissões inválidas');
}

/**
 * The order decides when several apply: a used invitation past its expiry still reads as accepted.
 * The dates are compared as text, which needs both in the same ISO format.
 */
function estadoDoConvite({ revogado, usado, expiraEm }: ConviteGuardado): ConviteAdministrativo['estado'] {
  if (revogado) return 'revogado';
  if (usado) return 'aceito';
  return expiraEm > agoraIso() ? 'pendente' : 'expirado';
}

export function convitePublico(convite: ConviteGuardado): ConviteAdministrativo {
  const { id, email, permissoes, criadoEm, expiraEm } = convite;
  return { id, email, permissoes, criadoEm: criadoEm ?? null, expiraEm, estado: estadoDoConvite(convite) };
}

/** One who lost the secret before he proved it is invited anew: nobody could ever activate that account. */
const temConta = (estado: EstadoAdministrativo, email: unknown): boolean =>
  contaDoEmail(estado, email)?.ativadoEm !== undefined;

export function convidar({ estado, salvar, auditar }: Local, quem: ContaDoConsole, corpo: Corpo) {
  exigirPermissao(quem, 'administradores.gerenciar');
  exigirProprietario(quem, 'Só o proprietário convida administradores');
  const email = emailComparavel(corpo.email);
  if (!emailValido(email) || temConta(estado, email)) erro('Confira o e-mail: ele não é válido ou já tem uma conta');
  // Only a pending invitation blocks a new one; after it is revoked or expires, the same e-mail
  // can be invited again.
  if (estado.invitations.some((convite) => convite.email === email && estadoDoConvite(convite) === 'pendente')) {
    erro('Esta pessoa já tem um convite', 409);
  }
  const permissoes = lerPermissoes(corpo.permissoes);
  if (!permissoes.length) erro('Permissões inválidas');
  if (permissoes.includes('administradores.gerenciar')) erro('Só o proprietário cuida dos administradores', 403);
  // The state keeps only the hash of the code. The code itself leaves once, in this function's
  // result, and cannot be shown again later.
  const codigo = novoToken(32);
  const convite: ConviteGuardado = {
    id: randomUUID(),
    email,
    permissoes,
    hash: hashToken(codigo),
    usado: false,
    revogado: false,
    criadoEm: agoraIso(),
    expiraEm: new Date(Date.now() + VALIDADE_MS).toISOString(),
    criadoPor: quem.id,
  };
  estado.invitations.push(convite);
  salvar();
  auditar('convite-criado', quem.id, { convite: convite.id, email });
  return { convite: codigo, expiraEm: convite.expiraEm };
}

export function revogarConvite({ estado, salvar, auditar }: Local, quem: ContaDoConsole, id: string) {
  exigirProprietario(quem, 'Só o proprietário cancela convites');
  // Expiry is not looked at, so an expired invitation that was never used can still be revoked.
  const convite = estado.invitations.find((um) => um.id === id && !um.usado && !um.revogado);
  if (!convite) erro('Este convite já não vale', 409);
  convite.revogado = true;
  salvar();
  auditar('convite-revogado', quem.id, { convite: id, email: convite.email });
  return { revogado: true };
}

export async function aceitarConvite(local: Local, { convite: codigo, email, senha, nome }: Corpo) {
  const { estado, auditar } = local;
  const texto = comoTexto(codigo);
  if (texto.length < 35 || texto.length > 200) erro('Confira o código do convite', 403);
  // Runs on both sides of the password derivation: first to refuse early, then because other
  // requests may have run during the wait. If two requests bring the same code, the later one
  // finds it used and is refused.
  const exigirConvite = (): ConviteGuardado => {
    const convite = estado.invitations.find((um) => um.hash === hashToken(texto) && estadoDoConvite(um) === 'pendente');
    if (!convite) erro('Este convite já não vale. Peça outro', 403);
    if (convite.email !== emailComparavel(email) || temConta(estado, email)) {
      erro('O convite é para outro e-mail', 403);
    }
    return convite;
  };
  exigirConvite();
  const guardada = await hashSenha(senha);
  const convite = exigirConvite();
  // From the second check to the new account there is no await, so no other request can take the
  // invitation in between.
  convite.usado = true;
  // Any account dropped here was never activated, since temConta has just ruled out the others.
  // Removing it keeps one account for each e-mail, and incluirConta saves this together with the
  // used flag.
  estado.accounts = estado.accounts.filter((conta) => conta.email !== convite.email);
  const conta = incluirConta(local, {
    email: convite.email,
    nome: lerNome(nome, 'Administrador'),
    papel: 'delegado',
    permissoes: convite.permissoes,
    ...guardada,
  });
  auditar('convite-aceito', conta.id, { por: convite.criadoPor });
  return { pendente: true, secretTotp: conta.totpSecret };
}

export async function ativarConvite(local: Local, { email, senha, codigo }: Corpo) {
  const confere = await conferirSenha(senha, contaDoEmail(local.estado, email) ?? SENHA_DE_NINGUEM);
  // Looked up again because the account may have been replaced or revoked while the password was
  // being checked.
  const conta = contaDoEmail(local.estado, email);
  // A revoked delegate is inactive as well, so the revocation date is what tells him from one
  // still waiting to activate.
  const pendente = conta?.papel === 'delegado' && !conta.ativo && !conta.revogadoEm;
  // All failures share one message, which does not tell the caller which part was wrong.
  if (!pendente || !confere || !conferirTotp(conta.totpSecret, codigo)) {
    erro(`O código não confere. ${CONFIRA_O_RELOGIO}`, 403);
  }
  return ativar(local, conta, 'delegado-ativado');
}
