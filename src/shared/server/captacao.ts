/*
 * Describes leads, the figures drawn from them, and the requests that create, edit, move, convert
 * and remove them. Editing, moving and converting are separate requests, and each answers with the
 * lead, which the caller can put in place of the one it held. The funnel and the origins are read
 * through requests of their own, so a changed lead doesn't bring new figures with it.
 */
import { servidor } from '../pedidos.js';

/** Who may become a client of the office, from the first conversation to the contract. */

export const ETAPAS_DO_LEAD = ['novo', 'contato', 'proposta', 'ganho', 'perdido'] as const;
export type EtapaDoLead = (typeof ETAPAS_DO_LEAD)[number];

export interface LeadCaptacao {
  id: string;
  nome: string;
  contato: string;
  origem: string;
  area: string;
  etapa: EtapaDoLead;
  etapaRotulo: string;
  /**
   * Whole centavos, as in the sums below: 150000 is R$ 1.500,00.
   */
  valorCentavos: number;
  responsavelId: string;
  observacoes: string;
  /** The client record that the lead became; empty before. */
  clienteId: string;
  criadoEm: string;
  atualizadoEm: string;
}

/**
 * Leaves out `etapa` and `clienteId` on purpose of typing: an edit can't carry them, so the stage
 * goes through `capMoverLead` and the client through `capConverterLead`. Only creation adds an
 * optional stage.
 */
type DadosDoLead = Partial<
  Pick<LeadCaptacao, 'nome' | 'contato' | 'origem' | 'area' | 'valorCentavos' | 'responsavelId' | 'observacoes'>
>;

/**
 * Shared by the whole funnel and by each origin. With 3 won, 1 lost and 6 open, `taxaConversao` is
 * 75, because open leads don't count.
 */
interface Figuras {
  total: number;
  ganhos: number;
  perdidos: number;
  emAberto: number;
  /** Whole percent of the closed ones. */
  taxaConversao: number;
  valorGanhoCentavos: number;
}

export interface FunilCaptacao extends Figuras {
  colunas: readonly { etapa: EtapaDoLead; rotulo: string; quantidade: number; valorCentavos: number }[];
  valorEmAbertoCentavos: number;
}

export interface OrigemCaptacao extends Figuras {
  origem: string;
}

export interface ListaDeLeads {
  leads: readonly LeadCaptacao[];
  etapas: readonly { etapa: EtapaDoLead; rotulo: string }[];
  origensSugeridas: readonly string[];
}

export const pedidosDaCaptacao = {
  capLeads: servidor<() => ListaDeLeads>('operacional:cap:leads', 'GET captacao/leads'),
  capCriarLead: servidor<(dados: DadosDoLead & { etapa?: EtapaDoLead }, chave?: string) => { lead: LeadCaptacao }>(
    'operacional:cap:criar',
    'POST captacao/leads',
  ),
  capAtualizarLead: servidor<(id: string, dados: DadosDoLead) => { lead: LeadCaptacao }>(
    'operacional:cap:atualizar',
    'POST captacao/leads/{}',
  ),
  capMoverLead: servidor<(id: string, dados: { etapa: EtapaDoLead }) => { lead: LeadCaptacao }>(
    'operacional:cap:mover',
    'POST captacao/leads/{}/etapa',
  ),
  capConverterLead: servidor<(id: string) => { lead: LeadCaptacao; clienteCriado: boolean; clienteId: string }>(
    'operacional:cap:converter',
    'POST captacao/leads/{}/converter',
  ),
  capRemoverLead: servidor<(id: string) => { removido: true }>(
    'operacional:cap:remover',
    'POST captacao/leads/{}/remover',
  ),
  capFunil: servidor<() => FunilCaptacao>('operacional:cap:funil', 'GET captacao/funil'),
  capOrigens: servidor<() => { origens: readonly OrigemCaptacao[] }>('operacional:cap:origens', 'GET captacao/origens'),
};
