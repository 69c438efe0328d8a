import { erro } from '../../http/recusa.js';
import { CONFIRA_O_RELOGIO, conferirSenha, conferirTotp, SENHA_DE_NINGUEM } from '../../http/seguranca.js';
import { agoraIso } from '../../shared/datas.js';
import type { ContaDoConsole } from '../estado.js';
import type { Local } from '../local.js';
import { formaDeToken } from '../sessoes.js';
import { contaDoEmail, contaPublica, trocarSenha } from './contas-do-console.js';

/** The sessions of the administration, which have nothing to do with those of an office. */

type Corpo = Readonly<Record<string, unknown>>;

export async function entrar(local: Local, { email, senha, codigo }: Corpo, endereco: string) {
  const { estado, limitar, salvar, auditar, sessoesDoConsole } = local;
  const tentativa = limitar(endereco, email);
  const conferida = contaDoEmail(estado, email);
  // A session of the version that was checked: a change meanwhile ends it before it begins.
  const versao = conferida?.versaoPermissoes ?? 0;
  const confere = await tentativa.naVez(() => conferirSenha(senha, conferida ?? SENHA_DE_NINGUEM));
  const conta = contaDoEmail(estado, email);
  if (!conta?.ativo || !confere || !conferirTotp(conta.totpSecret, codigo)) {
    erro('E-mail, senha ou código incorretos', 401);
  }
  tentativa.acertou();
  conta.ultimoAcessoEm = agoraIso();
  salvar();
  const token = sessoesDoConsole.abrir({ contaId: conta.id, versao });
  auditar('login', conta.id);
  return { token, conta: contaPublica(conta) };
}

/** The account of an open session, or a refusal. */
export function contaDaSessao({ estado, sessoesDoConsole }: Local, token: string): ContaDoConsole {
  if (!formaDeToken(token)) erro('Entre na administração', 401);
  const sessao = sessoesDoConsole.de(token) ?? erro('Entre de novo na administração', 401);
  const conta = estado.accounts.find(({ id }) => id === sessao.contaId);
  if (conta?.ativo && conta.versaoPermissoes === sessao.versao) return conta;
  sessoesDoConsole.encerrar(token);
  return erro('Entre de novo na administração', 401);
}

export async function alterarSenha(local: Local, conta: ContaDoConsole, { senhaAtual, codigo, novaSenha }: Corpo) {
  // As it was checked: another change meanwhile is noticed by it.
  const conferida = { ...conta };
  if (!(await conferirSenha(senhaAtual, conferida)) || !conferirTotp(conferida.totpSecret, codigo)) {
    erro(`Senha ou código incorretos. ${CONFIRA_O_RELOGIO}`, 401);
  }
  await trocarSenha(local, conferida, novaSenha);
  local.auditar('senha-administrativa-alterada', conta.id);
  return { alterada: true, sessoesEncerradas: true };
}
