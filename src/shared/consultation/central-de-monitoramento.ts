import { local } from '../pedidos.js';
import type { Tarefa } from '../store/cadastros.js';

/** The office's desk for news of its lawsuits that a person must confirm. */

/** Events that wait for a decision stay, however many they are. */
export const LIMITES_DA_CENTRAL = { alvos: 500, eventos: 5000, historico: 1000 } as const;
export const MAXIMO_NO_PILOTO = 250;

export const FREQUENCIAS_DE_CONFERENCIA = [1, 3, 7, 15, 30] as const;

/** How often somebody looks a lawsuit up at its source. It is only a reminder: nothing runs by itself. */
export interface AgendaConferencia {
  id: string;
  processoId: string;
  frequenciaDias: number;
  responsavelId: string;
  ultimaConferenciaEm: string;
  ultimaFalha: string;
  ultimaFalhaEm: string;
  criadoEm: string;
  atualizadoEm: string;
}

export type SituacaoDaAgenda = 'Não conferido' | 'Atrasado' | 'Em dia' | 'Nunca conferido';

export type FonteDeEvento = 'manual' | 'djen-pontual' | 'tjmrs-piloto' | 'treap-piloto' | 'datajud-laboratorio';
/** Where a piece of news came from. */
export const FONTES: Readonly<Record<FonteDeEvento, string>> = {
  manual: 'Registro manual',
  'djen-pontual': 'DJEN',
  'datajud-laboratorio': 'DataJud (CNJ)',
  'tjmrs-piloto': 'TJMRS',
  'treap-piloto': 'TRE-AP',
};

export type DecisaoDeEvento = 'revisado' | 'ignorado' | 'reabrir';

export interface EventoMonitoramento {
  id: string;
  processoId: string;
  fonte: FonteDeEvento;
  titulo: string;
  /** YYYY-MM-DD, or empty. */
  data: string;
  orgao: string;
  detalhes: string;
  referenciaExterna: string;
  assinatura: string;
  estado: 'pendente' | 'revisado' | 'ignorado' | 'tarefa-criada';
  criadoEm: string;
  revisadoEm: string;
  tarefaId: string;
  observacaoRevisao?: string;
  historicoTratamentos?: readonly {
    em: string;
    anterior: EventoMonitoramento['estado'];
    decisao: DecisaoDeEvento;
    observacao: string;
  }[];
}

/** An event as whoever found it hands it on. */
export interface NovoEvento {
  titulo: string;
  data?: string;
  orgao?: string;
  detalhes?: string;
  referenciaExterna?: string;
}

export interface ConteudoCentral {
  versao: 1;
  alvos: readonly AgendaConferencia[];
  eventos: readonly EventoMonitoramento[];
  /** Newest first. */
  historico: readonly { id: string; em: string; acao: string; detalhe: string }[];
}

export interface PainelCentral {
  modo: string;
  alvos: readonly (AgendaConferencia & { situacao: SituacaoDaAgenda })[];
  eventos: readonly EventoMonitoramento[];
  historico: ConteudoCentral['historico'];
  totalPendentes: number;
  totalConferenciasPendentes: number;
}

export interface ImportacaoDeEventos {
  importados: number;
  duplicados: number;
  eventos: readonly EventoMonitoramento[];
}

/** A lawsuit that the pilot monitor compares with an official source while the application is open. */
export interface AlvoPiloto {
  id: string;
  processoId: string;
  fonte: 'datajud' | 'tjmrs' | 'treap';
  aliasDatajud: string;
  ativo: boolean;
  criadoEm: string;
  ultimaTentativaEm: string;
  ultimaVerificacaoEm: string;
  ultimaFalha: string;
  /** What the next answer is compared with; null until there was one. */
  ultimoEstado: { situacao: string; orgao: string; classe: string; movIds?: readonly string[] } | null;
  /** The number that it was read under. Earlier versions kept none. */
  numero?: string;
  proximaTentativaEm: string;
}

export interface ConteudoPiloto {
  versao: 1;
  alvos: readonly AlvoPiloto[];
}

export interface ResumoPiloto {
  modo: 'piloto_local_com_app_aberto';
  intervaloMinimoHoras: number;
  alvos: readonly AlvoPiloto[];
}

export interface PassadaPiloto {
  emExecucao: boolean;
  consultados: number;
  novidades: number;
  falhas: number;
  ignorados?: number;
}

export const pedidosDaCentral = {
  painelCentral: local<() => PainelCentral>('central:painel'),
  salvarAgendaCentral:
    local<
      (dados: { processoId: string; responsavelId?: string; frequenciaDias: number | string }) => AgendaConferencia
    >('central:salvarAlvo'),
  removerAgendaCentral: local<(id: string) => true>('central:removerAlvo'),
  registrarConferenciaCentral:
    local<(id: string, dados: { resultado: 'conferido' | 'falha'; observacao?: string }) => AgendaConferencia>(
      'central:conferencia',
    ),
  registrarMovimentacaoManual:
    local<(dados: { processoId: string; eventos: readonly NovoEvento[] }) => ImportacaoDeEventos>(
      'central:registrarManual',
    ),
  decidirMovimentacao:
    local<(id: string, dados: { decisao: DecisaoDeEvento; observacao?: string }) => EventoMonitoramento>(
      'central:decidir',
    ),
  criarTarefaMovimentacao:
    local<(id: string, responsavelId: string) => { evento: EventoMonitoramento; tarefa: Tarefa }>(
      'central:criarTarefa',
    ),
  importarNovidadesDJEN:
    local<
      (acompanhamentoId: string) => {
        importados: number;
        duplicados: number;
        semVinculo: number;
        ambiguos: number;
      }
    >('central:importarDjen'),
};

export const pedidosDoPiloto = {
  listarMonitoramentoOficial: local<() => ResumoPiloto>('central:monitor:lista'),
  registrarMonitoramentoOficial:
    local<
      (dados: {
        processoId: string;
        fonte: AlvoPiloto['fonte'];
        aceitouConsulta?: boolean;
        aliasDatajud?: string;
      }) => AlvoPiloto
    >('central:monitor:registrar'),
  removerMonitoramentoOficial: local<(id: string) => true>('central:monitor:remover'),
  verificarMonitoramentoOficial: local<(forcar?: boolean) => PassadaPiloto>('central:monitor:verificar'),
};
