/*
 * Declares the shapes of library items and a table of requests, each pairing a typed signature
 * with a name and a server route. Listing and searching answer with items that carry only
 * `resumo`; creating, reading or updating one answers with its full `texto`. The types bind
 * callers at compile time only, so nothing here checks what a server really sends.
 */
import { servidor } from '../pedidos.js';

/** What an office has written or won with before, to be found again. */

export const TIPOS_DA_BIBLIOTECA = ['peca', 'decisao', 'tese', 'modelo', 'parecer', 'outro'] as const;
/**
 * Derived from the array, so a type added there widens this union and whatever is keyed by it.
 */
export type TipoDaBiblioteca = (typeof TIPOS_DA_BIBLIOTECA)[number];
export const RESULTADOS_DA_BIBLIOTECA = ['', 'ganho', 'parcial', 'perdido'] as const;
export type ResultadoDaBiblioteca = (typeof RESULTADOS_DA_BIBLIOTECA)[number];

interface Comum {
  id: string;
  titulo: string;
  tipo: TipoDaBiblioteca;
  tipoRotulo: string;
  area: string;
  tags: readonly string[];
  resultado: ResultadoDaBiblioteca;
  resultadoRotulo: string;
  referencia: string;
  autorId: string;
  criadoEm: string;
  atualizadoEm: string;
}
/** In lists, the beginning of the text stands for it. */
export interface ItemDaLista extends Comum {
  resumo: string;
}
export interface ItemBiblioteca extends Comum {
  texto: string;
}

/**
 * Serves both creating and updating, hence every field is optional. `tipo` and `resultado` are
 * plain strings here, so the compiler won't hold a caller to the lists above.
 */
interface DadosDaBiblioteca {
  titulo?: string;
  tipo?: string;
  area?: string;
  /**
   * One string or a list may be sent, but items that come back are typed with a list.
   */
  tags?: string | readonly string[];
  resultado?: string;
  texto?: string;
  referencia?: string;
}

interface Achados {
  /** The latest that a list holds. */
  itens: readonly ItemDaLista[];
  /** Whether there are others; servers of earlier versions don't say. */
  haMais?: boolean;
}

export const pedidosDaBiblioteca = {
  bibListar: servidor<
    () => Achados & {
      tipos: readonly { tipo: TipoDaBiblioteca; rotulo: string }[];
      resultados: readonly { resultado: ResultadoDaBiblioteca; rotulo: string }[];
    }
  >('operacional:bib:listar', 'GET biblioteca'),
  bibCriar: servidor<(dados: DadosDaBiblioteca, chave?: string) => { item: ItemBiblioteca }>(
    'operacional:bib:criar',
    'POST biblioteca',
  ),
  bibBuscar: servidor<
    (dados: { q?: string; tipo?: string; resultado?: string }) => Achados & {
      total: number;
      termos: readonly string[];
    }
  >('operacional:bib:buscar', 'POST biblioteca/buscar'),
  bibObter: servidor<(id: string) => { item: ItemBiblioteca }>('operacional:bib:obter', 'GET biblioteca/{}'),
  bibAtualizar: servidor<(id: string, dados: DadosDaBiblioteca) => { item: ItemBiblioteca }>(
    'operacional:bib:atualizar',
    'POST biblioteca/{}',
  ),
  bibRemover: servidor<(id: string) => { removido: true }>('operacional:bib:remover', 'POST biblioteca/{}/remover'),
};
