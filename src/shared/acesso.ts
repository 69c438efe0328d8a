import { livre } from './pedidos.js';

/** The local access status that the login page and the panels read. */
export interface EstadoAcessoLocal {
  inicializado: boolean;
  email: string;
  /** Whether the address is only what the first-start page was told: until an account has it, it may be mended. */
  emailCorrigivel: boolean;
  autenticado: boolean;
  lembrar: ResumoCredencial;
  /** Whether features on trial are on, which nobody should trust real data to. */
  homologacao: boolean;
}

/** What may be told of a stored secret. */
export interface ResumoCredencial {
  disponivel: boolean;
  lembrado: boolean;
  email: string;
}

/** The office-server session; the server adds fields of its own. */
export interface SessaoOperacional {
  autenticado: boolean;
  ativado: boolean;
  modoCentral: boolean;
  usuario?: { email?: string; nome?: string };
  [campo: string]: unknown;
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
};
