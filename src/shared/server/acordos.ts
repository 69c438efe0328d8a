import { servidor } from '../pedidos.js';

/** Settlement agreements of an office's lawsuits: what was received, and whose money it is. All amounts are centavos. */

export interface TotaisAcordo {
  recebimento: number;
  repasse_cliente: number;
  retirada_escritorio: number;
  /** The shares of the whole agreement. */
  previstoEscritorio: number;
  previstoCliente: number;
  /** The shares of what was received. */
  parteEscritorio: number;
  parteCliente: number;
  /** What lawyers and partners got of the office's share; only a central server keeps it. */
  repasseEscritorio?: number;
  saldoEscritorio: number;
  saldoCliente: number;
  pendenteReceber: number;
}

export interface Acordo {
  id: string;
  processoId: string;
  processoTitulo: string;
  titulo: string;
  valorCausaOriginalCentavos: number;
  valorAcordoCentavos: number;
  /** The office's share in hundredths of a percent. */
  percentualBp: number;
  criadoEm: string;
  atualizadoEm: string;
  totais: TotaisAcordo;
}

export type TipoDeLancamentoDoAcordo = 'recebimento' | 'repasse_cliente' | 'retirada_escritorio';

export interface LancamentoAcordo {
  id: string;
  tipo: TipoDeLancamentoDoAcordo;
  valorCentavos: number;
  descricao: string;
  em: string;
}

export interface RevisaoAcordo {
  valorAnterior: number;
  valorNovo: number;
  percentualAnteriorBp: number;
  percentualNovoBp: number;
  justificativa: string;
  em: string;
}

export interface DetalheAcordo {
  acordo: Acordo;
  /** Oldest first. */
  lancamentos: readonly LancamentoAcordo[];
  /** Newest first. */
  revisoes: readonly RevisaoAcordo[];
}

interface DadosDoAcordo {
  processoId: string;
  titulo?: string;
  valorAcordoCentavos: number;
  valorCausaOriginalCentavos?: number;
  percentualBp: number;
}

export const pedidosDeAcordos = {
  operacionalAcordos: servidor<() => { acordos: readonly Acordo[] }>(
    'operacional:financeiro:acordos',
    'GET financeiro/acordos',
  ),
  operacionalCriarAcordo: servidor<(dados: DadosDoAcordo, chave?: string) => { acordo: Acordo }>(
    'operacional:financeiro:criarAcordo',
    'POST financeiro/acordos',
  ),
  operacionalDetalheAcordo: servidor<(id: string) => DetalheAcordo>(
    'operacional:financeiro:detalheAcordo',
    'GET financeiro/acordos/{}',
  ),
  operacionalRevisarAcordo: servidor<
    (
      id: string,
      dados: { valorAcordoCentavos: number; percentualBp: number; justificativa: string },
    ) => { acordo: Acordo }
  >('operacional:financeiro:revisarAcordo', 'POST financeiro/acordos/{}'),
  operacionalLancarAcordo: servidor<
    (
      id: string,
      dados: Pick<LancamentoAcordo, 'tipo' | 'valorCentavos' | 'descricao'>,
      chave?: string,
    ) => { acordo: Acordo }
  >('operacional:financeiro:lancarAcordo', 'POST financeiro/acordos/{}/lancamentos'),
};
