import { mensagemDe } from '../../shared/texto.js';
import * as autenticacao from './conta-local.js';
import type { Credenciais } from './credenciais-seguras.js';
import type { SessaoLocal } from './sessao.js';

/** Remembering is a convenience: when it fails, the sign-in that asked for it stands and nothing is remembered. */
export function lembrar(credenciais: Credenciais, email: string, senha: unknown): void {
  try {
    credenciais.salvar('escritorio', email, senha);
  } catch (erro) {
    console.warn('Acesso local não memorizado:', mensagemDe(erro));
    esquecer(credenciais);
  }
}

export function esquecer(credenciais: Credenciais): void {
  try {
    credenciais.limpar('escritorio');
  } catch (erro) {
    console.warn('Acesso local salvo não removido:', mensagemDe(erro));
  }
}

/** Signs the owner in at start-up; only for local mode. A refused login is forgotten, the account never touched. */
export function entrarComAcessoSalvo(pasta: string, credenciais: Credenciais, sessao: SessaoLocal): void {
  const salvo = credenciais.ler('escritorio');
  if (!salvo || !autenticacao.status(pasta).inicializado) return;
  try {
    sessao.ativa = autenticacao.autenticar(pasta, salvo.email, salvo.segredo);
  } catch {
    console.warn('Acesso local salvo precisa ser confirmado novamente');
    esquecer(credenciais);
  }
}
