import { type Cancelado, evento, local } from '../pedidos.js';
import type { MotivoDaFonte } from '../research/motivos.js';
import type { ListaParcial, Movimentacao, RespostaDaFonte, SituacaoProcesso } from '../research/pesquisa.js';
import type { BuscaNoTribunal } from '../research/tribunais.js';

/** What the courts' own pages answer to a consultation that the lawyer asks for. */

/** The lawsuit was read in its court. */
export interface ResultadoConsultaTribunal {
  atualizado: true;
  resultado: RespostaDaFonte;
  /** 20 digits. */
  numero: string;
  tribunal: string;
  classe: string;
  situacao?: string;
  situacaoDetalhada?: SituacaoProcesso | null;
  movimentos: number;
  partes: number;
  ultimoMovimento: Movimentacao | null;
  /** Movements that the process bank didn't know yet. */
  novidades?: number;
  avisos: readonly string[];
  /** Where a copy of the screen lies, when it wasn't read completely; else empty. */
  diagnostico: string;
}

/** The court asks for the lawyer, or its page couldn't be read. */
export interface ConsultaPendente {
  pendente: 'verificacao' | 'login' | 'falhou';
  /** Why it couldn't be read, where that is known. */
  motivo?: MotivoDaFonte;
  mensagem: string;
  tribunal: string;
  numero: string;
  /** The lawyer didn't come in time. */
  expirou?: true;
}

export interface ProcessoEncontrado {
  numero: string;
  numeroFormatado: string;
  resumo: string;
  data: string;
  /** The court opened the lawsuit itself, and it was read whole. */
  completo: boolean;
  jaAcompanhado: boolean;
}

export interface ResultadoBuscaTribunal {
  sigla: string;
  tribunal: string;
  tipo: BuscaNoTribunal;
  valor: string;
  /** The court said that it found nothing. */
  vazio: boolean;
  resultados: readonly ProcessoEncontrado[];
  parcial?: ListaParcial;
  /** Found by the registration's number alone: lawsuits of other states' lawyers may be among them. */
  semUf?: true;
  /** Why a page of the court gave no answer, while others found these. */
  falha?: { motivo?: MotivoDaFonte; mensagem: string };
}

export interface BuscaEmTribunal {
  sigla: string;
  tipo?: BuscaNoTribunal;
  valor: string;
  sistema?: string;
  /** The lawyer searches himself, on the court's page. */
  manual?: boolean;
  /** By which the next page can have the answer, when this one has gone before it came. */
  id?: string;
}

/** How many lawsuits one request puts among the followed ones; those beyond it are left out. */
export const MAXIMO_DE_ACOMPANHADOS = 200;

export interface PedidoDeAcompanhamento {
  itens: readonly { numero: string; resumo?: string }[];
  sigla?: string;
  cliente?: { id: string; nome: string } | null;
}

type PorNumero = (
  numero: string,
  opcoes?: { sistema?: string; manual?: boolean },
) => ResultadoConsultaTribunal | ConsultaPendente | Cancelado;

export const pedidosDeConsultaTribunal = {
  consultaAssistida: local<PorNumero>('consulta:assistida'),
  consultaTribunalBuscar:
    local<(busca: BuscaEmTribunal) => ResultadoBuscaTribunal | Cancelado>('consulta:tribunalBuscar'),
  /** What came of a search, or will; null for one that isn't remembered. */
  consultaTribunalResposta:
    local<(id: string) => ResultadoBuscaTribunal | Cancelado | null>('consulta:tribunalResposta'),
  consultaTribunalAcompanhar:
    local<(pedido: PedidoDeAcompanhamento) => { acompanhados: number; monitorados: number }>(
      'consulta:tribunalAcompanhar',
    ),
  /** Shows or ends the consultations whose windows stand: of one court, or of all. */
  consultaJanelaAuto: local<(acao: 'ver' | 'cancelar', sigla?: string) => true>('consulta:janelaAuto'),
  /** The courts whose windows stand before the lawyer and go no further without him. */
  consultaQuemEspera: local<() => string[]>('consulta:quemEspera'),
  mostrarDiagnostico: local<(arquivo: string) => true>('diagnostico:mostrar'),
};

export const eventosDeConsultaTribunal = {
  /** A court's window stands before the lawyer and goes no further without him; or that is over. */
  consultaAoEsperarAdvogado: evento<{ sigla: string; espera: boolean }>('consulta:esperaAdvogado'),
};
