import { local } from '../pedidos.js';

/** What the application looks up again by itself, and the alerts that come of it. */

/** One piece of news, as whoever found it hands it on. */
export interface NovidadeDjen {
  processo: string;
  tipo: string;
  orgao: string;
  /** YYYY-MM-DD */
  data: string;
  /** The same news always has the same key, and is told once. */
  chave: string;
}

export interface AlertaDjen extends NovidadeDjen {
  id: string;
  acompanhamentoId: string;
  /** Who found it, in words. */
  origem: string;
  lido: boolean;
  criadoEm: string;
  lidoEm?: string;
}

/** A lawsuit or a lawyer's registration that is watched in the national gazette. */
export interface AcompanhamentoDjen {
  id: string;
  tipo: 'cnj' | 'oab';
  valor: string;
  uf: string;
  criadoEm: string;
  ultimaConsultaEm: string | null;
  ultimoResultado: number;
  /** Until the first answer, which only tells what is there already. */
  primeiraConsulta: boolean;
  assinaturasVistas: readonly string[];
  novidades: readonly NovidadeDjen[];
  estado: string;
  erro: string;
  cobertura: string;
  /** Where there was more than the first answer carried: what is as old as this day was there from the start. */
  conhecidoAte?: string;
}

export interface VerificacaoDjen {
  registro: AcompanhamentoDjen;
  novidades: readonly NovidadeDjen[];
  primeiraConsulta: boolean;
  coberturaIncompleta: boolean;
}

/** A pass was asked for while another one runs. */
export interface Ocupado {
  ocupado: true;
}

export interface PassadaDjen {
  verificados: number;
  referencias: number;
  novos: number;
  falhas: number;
  pendentes: number;
}

export interface PassadaProcessos {
  atualizados: number;
  novidades: number;
  falhas: number;
  pendentesRestantes: number;
}

export type ProcessoAtualizado = { atualizado: true; novidades: number } | { atualizado: false; erro: string };

export const pedidosDeAlertas = {
  alertasListar:
    local<(opcoes?: { apenasNaoLidos?: boolean; limite?: number }) => readonly AlertaDjen[]>('alertas:listar'),
  alertasContar: local<() => number>('alertas:contar'),
  alertasMarcarLido: local<(id: string) => AlertaDjen>('alertas:marcarLido'),
  alertasMarcarTodos: local<() => { marcados: number }>('alertas:marcarTodos'),
  alertasRemover: local<(id: string) => true>('alertas:remover'),
};

export const pedidosDeAcompanhamentos = {
  alertasVerificarAgora: local<() => PassadaDjen | Ocupado>('alertas:verificarAgora'),
  listarAcompanhamentos: local<() => readonly AcompanhamentoDjen[]>('acompanhamento:listar'),
  adicionarAcompanhamento:
    local<(dados: { tipo: AcompanhamentoDjen['tipo']; valor: string }) => AcompanhamentoDjen>(
      'acompanhamento:adicionar',
    ),
  removerAcompanhamento: local<(id: string) => true>('acompanhamento:remover'),
  verificarAcompanhamento: local<(id: string) => VerificacaoDjen>('acompanhamento:verificar'),
};

export const pedidosDoAtualizador = {
  bancoAtualizarAgora: local<() => PassadaProcessos | Ocupado>('banco:atualizarAgora'),
  bancoAtualizarUm: local<(numero: string) => ProcessoAtualizado>('banco:atualizarUm'),
};
