/** A court's page in a window of its own, as the platform offers it and a consultation drives it. */

export interface TelaDoTribunal {
  /** Does nothing with an address that isn't the court system's own. */
  carregar(endereco: string): void;
  voltar(): void;
  recarregar(): void;
  /** Of the part of the page that `executar` works in. */
  endereco(): string;
  carregando(): boolean;
  /**
   * Runs a script where the page's own scripts can't reach it and answers its value, or what its promise brings. After
   * `limite` milliseconds it fails with "tempo". Where a court puts its whole consultation into a frame, it runs there.
   */
  executar(script: string, limite?: number): Promise<unknown>;
  /** Runs a script in the page that holds all others. */
  executarNoTopo(script: string): Promise<unknown>;
  /** Brings the window, which starts out of sight, before the lawyer. */
  mostrar(): void;
  fechar(): void;
}

export interface EventosDaTela {
  /** The page has gone to another address, or to another place of its own; `enviou` when it sent a form. */
  aoNavegar(enviou?: boolean): void;
  /** A page, or a new place inside it, is ready to be looked at. */
  aoCarregar(): void;
  /** The page couldn't be opened; the window stays. */
  aoFalhar(descricao: string): void;
  /** The user has found the window in his taskbar, and opened it himself. */
  aoAparecer(): void;
  /** The window is gone: the user closed it, or something failed. */
  aoFechar(falha?: string): void;
}

/** Opens a window that bears a name of its own. Fails when no browser can be started. */
export type AbrirTela = (eventos: EventosDaTela, titulo?: string) => Promise<TelaDoTribunal>;
