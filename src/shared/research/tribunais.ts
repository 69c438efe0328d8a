import { local } from '../pedidos.js';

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
  /** An address that opens one lawsuit, given its formatted number, where the court has such addresses. */
  enderecoDoProcesso?(numero: string): string;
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

/** A court as the screens offer it. */
export interface TribunalListado extends Omit<Required<Tribunal>, 'consultas'> {
  consultas: readonly (Pick<Required<ConsultaCatalogo>, 'sistema' | 'rotulo' | 'url' | 'buscas' | 'dica'> & {
    sistemaNome: string;
  })[];
  /** What at least one of its pages can be searched by. */
  buscas: readonly BuscaNoTribunal[];
}

/** Where to open a court's query, and how. */
export interface DestinoConsulta {
  consultaId?: string;
  sigla: string;
  tribunal: string;
  portal: string;
  tipo: BuscaNoTribunal;
  valor: string;
  /** `portal` when no query page of the court is known. */
  sistema: SistemaDeTribunal | 'portal';
  rotulo: string;
  url: string;
  /** The address itself carries the search. */
  preenchidoNaUrl: boolean;
  /** Where the address leads to the lawsuit itself: the page to search on when it shows none. */
  urlDaBusca?: string;
  dica: string;
  alternativas: readonly Pick<ConsultaCatalogo, 'id' | 'sistema' | 'rotulo' | 'url' | 'buscas'>[];
}

export const pedidosDeTribunais = {
  tribunaisListar: local<() => readonly TribunalListado[]>('tribunais:listar'),
};

/** Every court of the country answers under this domain. */
const DOMINIO_DOS_TRIBUNAIS = 'jus.br';

/** Whether an address is a court's own page, over a protected connection. */
export function enderecoOficial(endereco: string): boolean {
  if (!URL.canParse(endereco)) return false;
  const { protocol, hostname } = new URL(endereco);
  return protocol === 'https:' && `.${hostname}`.endsWith(`.${DOMINIO_DOS_TRIBUNAIS}`);
}
