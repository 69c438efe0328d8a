/** The courts as the catalogue knows them. */

export type BuscaNoTribunal = 'numero' | 'documento' | 'nome' | 'oab';

export type SistemaDeTribunal = 'esaj' | 'eproc' | 'pje' | 'pjejt' | 'projudi' | 'proprio';

/** One public page where a court can be searched. */
export interface ConsultaCatalogo {
  id?: string;
  sistema: SistemaDeTribunal;
  rotulo: string;
  url: string;
  /** e-SAJ only: the prefix of the addresses of its query application. */
  base?: string;
  buscas: readonly BuscaNoTribunal[];
  dica?: string;
}

export interface Tribunal {
  sigla: string;
  nome: string;
  ramo: 'estadual' | 'federal' | 'trabalho' | 'eleitoral' | 'militar' | 'superior';
  /** Segment and court inside a CNJ number. */
  j: string;
  tr: string;
  uf?: string;
  portal: string;
  consultas: readonly ConsultaCatalogo[];
}
