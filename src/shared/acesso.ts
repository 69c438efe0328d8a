/** The local access status that the login page and the panels read. */
export interface EstadoAcessoLocal {
  inicializado: boolean;
  email: string;
  autenticado: boolean;
  lembrar: ResumoCredencial;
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
