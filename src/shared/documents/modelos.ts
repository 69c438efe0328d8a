import { local } from '../pedidos.js';
import type { Processo } from '../store/processos.js';

/** A kind of document that the office writes by filling in a form. */
export interface ModeloPeca {
  /** What a document keeps as its `tipo`. */
  id: string;
  nome: string;
  categoria: string;
}

export interface CampoModelo {
  id: string;
  rotulo: string;
  /** One line of text where nothing else is said. */
  tipo?: 'select' | 'textarea';
  options?: readonly string[];
  padrao?: string;
  /** Said under it. */
  ajuda?: string;
  /** Only natural persons have it, or only legal ones. */
  pessoa?: 'pf' | 'pj';
  obrigatorio: boolean;
  /** Who the client is, what the document says, and what this one kind of document needs besides. */
  grupo: 'identificacao' | 'juridico' | 'especifico';
}

export interface ModeloComCampos extends ModeloPeca {
  /** The client alone signs it, where he lives. */
  soDoCliente?: true;
  campos: readonly CampoModelo[];
}

/** What was filled in, by the ids of the fields. */
export type ValoresModelo = Readonly<Record<string, unknown>>;

export const PESSOA_JURIDICA = 'Pessoa jurídica';

export const pessoaDe = ({ clienteTipo }: ValoresModelo): 'pf' | 'pj' =>
  clienteTipo === PESSOA_JURIDICA ? 'pj' : 'pf';

export interface TextoDeModelo {
  titulo: string;
  texto: string;
  /** What the drafter still has to see to, a sentence each. It stands beside the text and never in it. */
  pendencias: readonly string[];
  /** Whether the first of them names what the document can't do without. */
  incompleta: boolean;
}

export const pedidosDeModelos = {
  listarModelos: local<() => readonly ModeloComCampos[]>('pecas:templates'),
  /** The document's text; nothing is stored. */
  criarMinuta: local<(tipo: string, processo: Processo, valores: ValoresModelo) => TextoDeModelo>('pecas:criar'),
};
