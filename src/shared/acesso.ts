import { livre } from './pedidos.js';
import type { Perfil, Permissao } from './server/permissoes.js';

/** The local access status that the login page and the panels read. */
export interface EstadoAcessoLocal {
  inicializado: boolean;
  email: string;
  /** Whether the address is only what the first-start page was told: until an account has it, it may be mended. */
  emailCorrigivel: boolean;
  autenticado: boolean;
  /** Whether others than the owner have accounts: on an office's server, or where this computer holds a team's office. */
  comEquipe: boolean;
  lembrar: ResumoCredencial;
  /** Whether features on trial are on, which nobody should trust real data to. */
  homologacao: boolean;
  /** Where the office's server is, for a computer that works with one, and why its address can't be used. */
  servidor?: string;
  servidorRecusado?: string;
  /** The other one that it worked with until now: whoever hands out a server's file gets what is typed here. */
  servidorAnterior?: string;
}

/** What may be told of a stored secret. */
export interface ResumoCredencial {
  disponivel: boolean;
  lembrado: boolean;
  email: string;
}

/** An account of the office server. */
export interface ContaDoServidor {
  id: string;
  email: string;
  nome: string;
}

/** The session on the office server; without an active membership there is an account and nothing else. */
export interface SessaoOperacional {
  autenticado: boolean;
  /** Whether the account is an active member of an active office. */
  ativado: boolean;
  /** Whether the office lives on a central server, not on this computer. */
  modoCentral: boolean;
  /** The server didn't answer: the session may still hold, and what it was stays on the screen. */
  semResposta?: true;
  /** Why an account that belonged to an office doesn't get in: its membership was ended, or the office is closed. */
  impedimento?: 'encerrado' | 'suspenso';
  usuario?: ContaDoServidor;
  escritorio?: { id: string; nome: string } | null;
  perfil?: Perfil | null;
  permissoes?: readonly Permissao[];
}

export const pedidosDeAcesso = {
  statusLocal: livre<() => EstadoAcessoLocal>('local:status'),
  definirEmailProprietario: livre<(email: string) => true>('local:definirEmail'),
  criarContaLocal: livre<(senha: string, lembrar?: boolean) => true>('local:criar'),
  entrarLocal: livre<(email: string, senha: string, lembrar?: boolean) => true>('local:entrar'),
  sairLocal: livre<() => true>('local:sair'),
  esquecerAcessoLocal: livre<() => true>('local:esquecer'),
  alterarSenhaLocal: livre<(atual: string, nova: string) => true>('local:alterarSenha'),

  operacionalRegistrar:
    livre<(dados: { email: string; nome: string; senha: string }) => unknown>('operacional:registrar'),
  operacionalLogin: livre<(dados: { email: string; senha: string }) => SessaoOperacional>('operacional:login'),
  operacionalStatus: livre<() => SessaoOperacional>('operacional:status'),
  operacionalSair: livre<() => { saiu: true }>('operacional:sair'),
  operacionalAlternar: livre<(escritorioId: string) => SessaoOperacional>('operacional:alternar'),
};
