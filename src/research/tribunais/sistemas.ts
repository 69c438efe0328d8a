import type { BuscaNoTribunal, SistemaDeTribunal } from '../../shared/research/tribunais.js';

interface Sistema {
  nome: string;
  /** What its query page can be searched by, where a court's own doesn't say otherwise. */
  buscas: readonly BuscaNoTribunal[];
}

export const SISTEMAS: Readonly<Record<SistemaDeTribunal, Sistema>> = {
  esaj: { nome: 'e-SAJ', buscas: ['numero', 'documento', 'nome', 'oab'] },
  eproc: { nome: 'eproc', buscas: ['numero', 'documento', 'nome', 'oab'] },
  pje: { nome: 'PJe', buscas: ['numero', 'documento', 'nome', 'oab'] },
  pjejt: { nome: 'PJe (Justiça do Trabalho)', buscas: ['numero'] },
  projudi: { nome: 'Projudi', buscas: ['numero', 'documento', 'nome'] },
  proprio: { nome: 'Consulta do tribunal', buscas: ['numero'] },
};

/** The system as the lawyer reads it; a court's portal is none. */
export const nomeDoSistema = (sistema: string): string =>
  Object.hasOwn(SISTEMAS, sistema) ? SISTEMAS[sistema as SistemaDeTribunal].nome : 'consulta do tribunal';
