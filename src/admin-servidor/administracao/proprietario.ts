/*
 * Sets up the first owner in two steps and lets an owner replace a forgotten password.
 * prepararProprietario stores an inactive account and hands out its TOTP secret;
 * ativarProprietario activates it once a code from that secret is shown. Both steps ask for the
 * same bootstrap token, while recovery asks for the e-mail and a code and works only on an active
 * owner.
 */
import { erro } from '../../http/recusa.js';
import { CONFIRA_O_RELOGIO, conferirTotp, hashSenha, hashToken } from '../../http/seguranca.js';
import { emailComparavel } from '../../shared/texto.js';
import type { Local } from '../local.js';
import { ativar, incluirConta, lerNome, trocarSenha } from './contas-do-console.js';

/** How an installation gets its owner, and how he gets back in without his password. */

type Corpo = Readonly<Record<string, unknown>>;

/**
 * primeiroAcesso holds the hash of the token, so what was sent is hashed before it is compared;
 * anything but a string fails first.
 */
const tokenConfere = ({ primeiroAcesso }: Local, token: unknown): boolean =>
  typeof token === 'string' && hashToken(token) === primeiroAcesso.token;

export async function prepararProprietario(local: Local, { email, senha, nome, bootstrapToken }: Corpo) {
  const { estado, auditar, primeiroAcesso } = local;
  // One who lost the secret before he proved it begins again: nobody could ever activate that account.
  const exigirPrimeira = () =>
    estado.accounts.some(({ ativo }) => ativo) && erro('A administração já tem proprietário', 409);
  exigirPrimeira();
  if (!tokenConfere(local, bootstrapToken) || emailComparavel(email) !== primeiroAcesso.email) {
    erro('O e-mail ou a frase de segurança não confere', 403);
  }
  const guardada = await hashSenha(senha);
  // Asked again because hashing was awaited: another request may have activated an owner
  // meanwhile, and the next line would wipe his account.
  exigirPrimeira();
  // Only inactive accounts can be left here, so a second attempt replaces the first one and its
  // secret.
  estado.accounts = [];
  const conta = incluirConta(local, {
    email: primeiroAcesso.email,
    nome: lerNome(nome, 'Proprietário'),
    papel: 'proprietario',
    permissoes: [],
    ...guardada,
  });
  auditar('bootstrap-criado', 'sistema', { conta: conta.id });
  return { pendente: true, secretTotp: conta.totpSecret };
}

export function ativarProprietario(local: Local, { bootstrapToken, codigo }: Corpo) {
  // Once activated, the owner is no longer found here, and repeating the call ends in the same 403
  // as a wrong code.
  const conta = local.estado.accounts.find(({ papel, ativo }) => papel === 'proprietario' && !ativo);
  if (!conta || !tokenConfere(local, bootstrapToken) || !conferirTotp(conta.totpSecret, codigo)) {
    erro(`O código não confere. ${CONFIRA_O_RELOGIO}`, 403);
  }
  return ativar(local, conta, 'proprietario-ativado');
}

const RECUPERACAO = { janela: 15 * 60_000, tentativas: 5 };

/** For the owner who forgot his password. Only the desktop itself calls it, never a request. */
export function criarRecuperacao(local: Local) {
  // The counter belongs to the returned function, so that one function must be kept and reused.
  // With inicio at 0 the first call opens a new window.
  let { inicio, tentativas } = { inicio: 0, tentativas: 0 };
  return async function recuperar(dados: Record<'email' | 'codigo' | 'novaSenha', unknown>): Promise<{
    alterada: true;
  }> {
    const { email, codigo, novaSenha } = dados;
    // The window runs from its first attempt, not its last: after five failures between minute 0
    // and 4, a call at minute 10 gets 429, and one at minute 15 starts again from zero.
    if (Date.now() - inicio >= RECUPERACAO.janela) [inicio, tentativas] = [Date.now(), 0];
    if (tentativas >= RECUPERACAO.tentativas) {
      erro('Muitas tentativas. Espere 15 minutos', 429);
    }
    // Counted before anything is checked or awaited, so calls that overlap count too. Only a
    // completed change sets it back; a new password that trocarSenha refuses has used up an
    // attempt.
    tentativas++;
    const conta = local.estado.accounts.find(({ papel, ativo }) => papel === 'proprietario' && ativo);
    if (!conta || emailComparavel(email) !== conta.email || !conferirTotp(conta.totpSecret, codigo)) {
      local.auditar('recuperacao-senha-negada', 'sistema');
      erro(`E-mail ou código incorretos. ${CONFIRA_O_RELOGIO}`, 401);
    }
    await trocarSenha(local, conta, novaSenha);
    tentativas = 0;
    local.auditar('senha-proprietario-recuperada', conta.id);
    return { alterada: true };
  };
}
