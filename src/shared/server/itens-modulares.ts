import { servidor } from '../pedidos.js';
import { semAcentos } from '../texto.js';
import type { Visibilidade } from './registros.js';

/** What an office on a server keeps besides its lawsuits, clients and documents, and what its members did last. */

/** Whose permission each module follows; only managers open what belongs to `gestor`. */
export const MODULOS = Object.freeze({
  minutas: 'documentos',
  assinaturas: 'documentos',
  publicacoes: 'processos',
  prazos: 'agenda',
  tarefas: 'agenda',
  agenda: 'agenda',
  departamentos: 'gestor',
  financeiro: 'financeiro',
  carteira: 'financeiro',
  notificacoes: 'gestor',
  relatorios: 'gestor',
  configuracoes: 'gestor',
});
export type TipoDeItem = keyof typeof MODULOS;
export type ClasseDePermissao = (typeof MODULOS)[TipoDeItem];

export interface ItemModular {
  id: string;
  titulo: string;
  descricao: string;
  dados: Readonly<Record<string, string>>;
  situacao: string;
  criadoPor: string;
  atualizadoPor: string;
  criadoEm: string;
  atualizadoEm: string;
  visibilidade: Visibilidade;
  /** A copy of a desktop's own record, which nobody changes. */
  origem?: 'legado-local' | null;
  idOrigem?: string | null;
}

/** Whether nothing is left to do about an item, as people write it; whatever else they wrote, it is still open. */
export const encerrado = ({ situacao }: Pick<ItemModular, 'situacao'>): boolean =>
  /^(concluid|realizad|cancelad|cumprid|encerrad|finalizad|feit)[oa]s?$/.test(semAcentos(situacao).trim());

/** What the office is told of a change: that something has ended is more than that somebody touched it. */
export function nomeDaMudanca(antes: Pick<ItemModular, 'situacao'>, depois: Pick<ItemModular, 'situacao'>): string {
  if (encerrado(antes) === encerrado(depois)) return 'atualizado';
  return encerrado(depois) ? depois.situacao.trim().toLowerCase() : 'reaberto';
}

/** A list holds all that is open, and the latest of what is finished. */
export const ENCERRADOS_NA_LISTA = 500;

export interface ListaDeItens {
  registros: readonly ItemModular[];
  /** How many finished ones the list leaves out. */
  omitidos: number;
}

/** As a server answers it, which may know no list that leaves something out. */
type ListaRecebida = Omit<ListaDeItens, 'omitidos'> & Partial<ListaDeItens>;

type DadosDoItem = Pick<ItemModular, 'titulo' | 'descricao' | 'dados' | 'situacao'>;

export interface EventoOperacional {
  id: number;
  modulo: string;
  acao: string;
  titulo: string;
  autorEmail: string;
  em: string;
  registroId: string | null;
}

/** One event tells of a whole copy from a desktop, whatever was in it. */
export const COPIA = { modulo: 'migracao', acao: 'importado', registroId: null, titulo: 'Registros para conferência' };
/** Its packages follow each other sooner than that: its preview doesn't hold longer. */
export const ENTRE_PACOTES_MS = 10 * 60_000;

export interface Atividades {
  /** Newest first. */
  eventos: readonly EventoOperacional[];
  /** Grows with everything that happens in the office, also with what the reader may not see. */
  cursor: number;
  gerente: boolean;
}

export const pedidosDeItens = {
  operacionalListarModulo: servidor<(tipo: TipoDeItem) => ListaRecebida>(
    'operacional:modulos:listar',
    'GET modulos/{}',
  ),
  operacionalListarModuloInteiro: servidor<(tipo: TipoDeItem) => ListaDeItens>(
    'operacional:modulos:todos',
    'GET modulos/{}/todos',
  ),
  operacionalCriarModulo: servidor<
    (tipo: TipoDeItem, dados: DadosDoItem, chave?: string) => { registro: Partial<ItemModular> }
  >('operacional:modulos:criar', 'POST modulos/{}'),
  operacionalDetalharModulo: servidor<(tipo: TipoDeItem, id: string) => { registro: ItemModular }>(
    'operacional:modulos:detalhar',
    'GET modulos/{}/{}',
  ),
  operacionalAtualizarModulo: servidor<
    (tipo: TipoDeItem, id: string, dados: Partial<DadosDoItem>) => { registro: Partial<ItemModular> }
  >('operacional:modulos:atualizar', 'POST modulos/{}/{}'),
  operacionalAtividades: servidor<() => Atividades>('operacional:atividade', 'GET atividade'),
};
