import { evento, livre } from './pedidos.js';

/** What the pages are told of new versions of the application. */

export interface NovaVersao {
  versao: string;
  notas: string;
}

export interface EstadoAtualizacao {
  versaoAtual: string;
  /** Downloaded, checked and waiting for the user's word. */
  pronta: NovaVersao | null;
  /** Why the last check failed. */
  erro?: string;
  /** This installation doesn't update itself. */
  desligada?: true;
}

export interface VerificacaoDeAtualizacao {
  nova: boolean;
  pronta?: true;
  versao?: string;
  erro?: string;
  desligada?: true;
}

export interface AtualizacaoIniciada {
  instalando: true;
  versao: string;
}

export const pedidosDeAtualizacao = {
  atualizacaoStatus: livre<() => EstadoAtualizacao>('atualizacao:status'),
  atualizacaoVerificar: livre<() => VerificacaoDeAtualizacao>('atualizacao:verificar'),
  atualizacaoInstalar: livre<() => AtualizacaoIniciada>('atualizacao:instalar'),
};

export const eventosDeAtualizacao = {
  atualizacaoAoPronta: evento<NovaVersao>('atualizacao:pronta'),
};
